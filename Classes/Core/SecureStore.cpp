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

// "secrets.bin" holds a random nonce and the encrypted list of all secrets, "secrets.key" the random key.
class FileSecureStore : public SecureStore {
 public:
  std::string fetch(const std::string& name) override {
    const std::optional<Bytes> key = readKey();
    if (!key) return {};
    const Secrets secrets = read(*key);
    const auto found = secrets.find(name);
    return found == secrets.end() ? "" : found->second;
  }

  bool store(const std::string& name, const std::string& secret) override {
    if (sodium_init() < 0) return false;
    std::optional<Bytes> key = readKey();
    if (!key) {
      if (secret.empty()) return true;
      key = makeKey();
      if (!key) return false;
    }
    const Secrets former = read(*key);
    Secrets secrets = former;
    if (secret.empty()) {
      secrets.erase(name);
    } else {
      secrets[name] = secret;
    }
    return secrets == former || write(*key, secrets);
  }

 private:
  using Secrets = std::map<std::string, std::string>;

  static std::string path(const char* name) { return files::writablePath() + name; }
  static std::string keyPath() { return path("secrets.key"); }
  static std::string secretsPath() { return path("secrets.bin"); }

  static std::optional<Bytes> readKey() {
    std::optional<Bytes> key = files::read(keyPath(), files::Form::Raw);
    if (key && key->size() != crypto_secretbox_KEYBYTES) key.reset();
    return key;
  }

  static std::optional<Bytes> makeKey() {
    Bytes key(crypto_secretbox_KEYBYTES);
    randombytes_buf(key.data(), key.size());
    if (!files::write(keyPath(), key.data(), key.size(), files::Readers::Owner)) return std::nullopt;
    return key;
  }

  static Secrets read(const Bytes& key) {
    const std::optional<Bytes> file = files::read(secretsPath(), files::Form::Raw);
    if (!file) return {};
    constexpr size_t kOverhead = crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES;
    if (file->size() >= kOverhead) {
      Bytes plain(file->size() - kOverhead);
      const uint8_t* const box = file->data() + crypto_secretbox_NONCEBYTES;
      if (crypto_secretbox_open_easy(plain.data(), box, file->size() - crypto_secretbox_NONCEBYTES, file->data(),
                                     key.data()) == 0) {
        const auto list = nlohmann::json::from_msgpack(plain, true, false);
        const auto isText = [](const nlohmann::json& secret) { return secret.is_string(); };
        if (list.is_object() && std::ranges::all_of(list, isText)) return list.get<Secrets>();
      }
    }
    engine::log("%s: damaged, or of another key; starting anew", secretsPath().c_str());
    return {};
  }

  static bool write(const Bytes& key, const Secrets& secrets) {
    const Bytes plain = nlohmann::json::to_msgpack(secrets);
    Bytes file(crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES + plain.size());
    randombytes_buf(file.data(), crypto_secretbox_NONCEBYTES);
    crypto_secretbox_easy(file.data() + crypto_secretbox_NONCEBYTES, plain.data(), plain.size(), file.data(),
                          key.data());
    return files::write(secretsPath(), file.data(), file.size(), files::Readers::Owner);
  }
};

std::unique_ptr<SecureStore> current;

}  // namespace

std::unique_ptr<SecureStore> makeFileStore() { return std::make_unique<FileSecureStore>(); }

SecureStore& secureStore() {
  if (!current) current = makeFileStore();
  return *current;
}

void setSecureStore(std::unique_ptr<SecureStore> store) { current = std::move(store); }

}  // namespace Halvorn
