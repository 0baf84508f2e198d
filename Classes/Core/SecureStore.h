#pragma once

#include <memory>
#include <string>

namespace Halvorn {

// Stores secrets such as passwords by name, so that other apps and other users of the device can't read them. Main
// thread only.
class SecureStore {
 public:
  virtual ~SecureStore() = default;

  // Returns a secret, or "" if there is none with this name.
  virtual std::string fetch(const std::string& name) = 0;
  // Stores a secret, or removes it if `secret` is "". Returns false if that failed.
  virtual bool store(const std::string& name, const std::string& secret) = 0;
};

// Returns the store that the game uses. By default, this is a file store.
SecureStore& secureStore();

// Replaces the store before the game starts. Null restores the file store. Phones need a store of their own, because
// their backups would contain the file together with its key.
void setSecureStore(std::unique_ptr<SecureStore> store);

// Creates a store that uses two files in the writable folder: one with the encrypted secrets, one with the key. Only
// the user who runs the game can read them.
std::unique_ptr<SecureStore> makeFileStore();

}  // namespace Halvorn
