#pragma once

#include <memory>
#include <string>

namespace Halvorn {

// Keeps secrets by name, out of reach of other apps and users. Main thread.
class SecureStore {
 public:
  virtual ~SecureStore() = default;
  virtual std::string fetch(const std::string& name) = 0;                      // "" when there is none
  virtual bool store(const std::string& name, const std::string& secret) = 0;  // "" removes it
};

// The store in use. The desktop has a file in the writable folder, encrypted with a random key that only the user can
// read. Who hosts the game elsewhere sets another one before start-up: backups would take file and key together.
SecureStore& secureStore();
void setSecureStore(std::unique_ptr<SecureStore> store);  // null returns to the file
std::unique_ptr<SecureStore> makeFileStore();

}  // namespace Halvorn
