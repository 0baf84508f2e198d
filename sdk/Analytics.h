#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// The statistics of how the game is played. The SDK behind it belongs to a closed library; without one, nothing is
// told.
namespace Halvorn::analytics {

using Details = std::vector<std::pair<std::string, std::string>>;

struct Account {
  std::string id;  // "server address:port-account"
  std::string name, server;
  int level = 0;
  enum Gender { Unknown, Male, Female } gender = Unknown;
};

class Sdk {
 public:
  virtual ~Sdk() = default;
  virtual void start(const std::string& applicationId, const std::string& channel) = 0;
  virtual void account(const Account& account) = 0;
  virtual void event(const std::string& name, const Details& details) = 0;
  virtual void purchase(const std::string& what, int32_t count, double price) = 0;
  virtual void itemUse(const std::string& item, int32_t count) = 0;
  virtual void recharged(const std::string& order) = 0;
};
void setSdk(std::shared_ptr<Sdk> sdk);

void start(const std::string& applicationId, const std::string& channel);
void account(const Account& account);
void event(const std::string& name, const Details& details = {});
void purchase(const std::string& what, int32_t count, double price);
void itemUse(const std::string& item, int32_t count);
void recharged(const std::string& order);

}  // namespace Halvorn::analytics
