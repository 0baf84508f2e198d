#include "Classes/Core/SecureStore.h"

#include <sodium.h>

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <utility>

#include "engine/Files.h"
#include "engine/Log.h"

namespace Halvorn {
namespace {

using engine::Bytes;
namespace files = engine::files;

using Secrets = std::map<std::string, std::string>;  // secrets by name

// --- Encryption. The encrypted data are a random nonce, followed by the encrypted list of all secrets.

constexpr size_t kNonceSize = crypto_secretbox_NONCEBYTES;
constexpr size_t kOverhead = kNonceSize + crypto_secretbox_MACBYTES;  // bytes that the encryption adds

// Returns the secrets, or null if the data are damaged or encrypted with another key.
std::optional<Secrets> decrypt(const Bytes& data, const Bytes& key) {
  if (data.size() < kOverhead) return std::nullopt;

  Bytes plain(data.size() - kOverhead);
  const uint8_t* const nonce = data.data();
  const uint8_t* const encrypted = data.data() + kNonceSize;
  const int error = crypto_secretbox_open_easy(plain.data(), encrypted, data.size() - kNonceSize, nonce, key.data());
  if (error != 0) return std::nullopt;

  constexpr bool kStrict = true, kThrows = false;
  const auto list = nlohmann::json::from_msgpack(plain, kStrict, kThrows);
  const auto isText = [](const nlohmann::json& secret) { return secret.is_string(); };
  if (!list.is_object() || !std::ranges::all_of(list, isText)) return std::nullopt;
  return list.get<Secrets>();
}

Bytes encrypt(const Secrets& secrets, const Bytes& key) {
  const Bytes plain = nlohmann::json::to_msgpack(secrets);
  Bytes data(kOverhead + plain.size());
  uint8_t* const nonce = data.data();
  uint8_t* const encrypted = data.data() + kNonceSize;
  randombytes_buf(nonce, kNonceSize);
  crypto_secretbox_easy(encrypted, plain.data(), plain.size(), nonce, key.data());
  return data;
}

// --- The store

class FileSecureStore : public SecureStore {
 public:
  std::string fetch(const std::string& name) override {
    const std::optional<Bytes> key = readKey();
    if (!key) return {};

    const Secrets secrets = readSecrets(*key);
    const auto found = secrets.find(name);
    return found == secrets.end() ? "" : found->second;
  }

  bool store(const std::string& name, const std::string& secret) override {
    if (sodium_init() < 0) return false;

    std::optional<Bytes> key = readKey();
    if (!key) {
      const bool isRemoval = secret.empty();
      if (isRemoval) return true;  // there is nothing to remove
      key = createKey();
      if (!key) return false;
    }

    const Secrets before = readSecrets(*key);
    Secrets after = before;
    if (secret.empty()) {
      after.erase(name);
    } else {
      after[name] = secret;
    }
    if (after == before) return true;
    return writeSecrets(after, *key);
  }

 private:
  static std::string keyPath() { return files::writablePath() + "secrets.key"; }
  static std::string secretsPath() { return files::writablePath() + "secrets.bin"; }

  // Returns the key, or null if its file is missing or damaged.
  static std::optional<Bytes> readKey() {
    std::optional<Bytes> key = files::read(keyPath(), files::Form::Raw);
    if (key && key->size() != crypto_secretbox_KEYBYTES) key.reset();
    return key;
  }

  // Writes a random key to the file and returns it. Returns null if the file can't be written.
  static std::optional<Bytes> createKey() {
    Bytes key(crypto_secretbox_KEYBYTES);
    randombytes_buf(key.data(), key.size());
    const bool isWritten = files::write(keyPath(), key.data(), key.size(), files::Readers::Owner);
    if (!isWritten) return std::nullopt;
    return key;
  }

  // Returns all secrets, or an empty list if the file is missing or unreadable.
  static Secrets readSecrets(const Bytes& key) {
    const std::optional<Bytes> data = files::read(secretsPath(), files::Form::Raw);
    if (!data) return {};

    const std::optional<Secrets> secrets = decrypt(*data, key);
    if (!secrets) engine::log("%s: damaged, or of another key; starting anew", secretsPath().c_str());
    return secrets.value_or(Secrets());
  }

  static bool writeSecrets(const Secrets& secrets, const Bytes& key) {
    const Bytes data = encrypt(secrets, key);
    return files::write(secretsPath(), data.data(), data.size(), files::Readers::Owner);
  }
};

std::unique_ptr<SecureStore> currentStore;  // null until the first use

}  // namespace

std::unique_ptr<SecureStore> makeFileStore() { return std::make_unique<FileSecureStore>(); }

SecureStore& secureStore() {
  if (!currentStore) currentStore = makeFileStore();
  return *currentStore;
}

void setSecureStore(std::unique_ptr<SecureStore> store) { currentStore = std::move(store); }

}  // namespace Halvorn
