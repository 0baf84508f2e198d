#include "sdk/Analytics.h"

namespace Halvorn::analytics {
namespace {
std::shared_ptr<Sdk> current;
}

void setSdk(std::shared_ptr<Sdk> sdk) { current = std::move(sdk); }

void start(const std::string& applicationId, const std::string& channel) {
  if (current) current->start(applicationId, channel);
}
void account(const Account& player) {
  if (current) current->account(player);
}
void event(const std::string& name, const Details& details) {
  if (current) current->event(name, details);
}
void purchase(const std::string& what, int32_t count, double price) {
  if (current) current->purchase(what, count, price);
}
void itemUse(const std::string& item, int32_t count) {
  if (current) current->itemUse(item, count);
}
void recharged(const std::string& order) {
  if (current) current->recharged(order);
}

}  // namespace Halvorn::analytics
