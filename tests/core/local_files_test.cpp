#include "Classes/Core/LocalFiles.h"

#include <sodium.h>
#include <sys/stat.h>

#include <string>
#include <vector>

#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/Memory.h"
#include "Classes/Core/SecureStore.h"
#include "tests/core/Fixture.h"

using namespace Halvorn;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr const char* kLastLoginFile = "lastLoginInfo.bin";
constexpr const char *kAppVersion = "1.0.3", *kOtherVersion = "1.0.2";
constexpr size_t kHeaderSize = 16 + 1;  // bytes for the version of the app, and for the number of records
constexpr size_t kRecordSize = sizeof(GameNet::_SLastLoginInfo);

class LastLoginTest : public test::CoreTest {
 protected:
  LastLoginTest() { restartGame(); }

  // Resets the variables of the login, and then reads the file, as the game does when it starts.
  static void restartGame() {
    Config::g_Version = kAppVersion;
    GameNet::lastLoginInfo.clear();
    GameNet::g_bFirstLogin = true;
    GameNet::g_uLoginAction = 3;  // any value except 0
    appMemset(GameNet::g_szLoginAccount, 0, sizeof GameNet::g_szLoginAccount);
    appMemset(GameNet::g_szLoginPassword, 0, sizeof GameNet::g_szLoginPassword);
    readLastLoginInfo();
  }

  static GameNet::_SLastLoginInfo makeRecord(const std::string& account, const std::string& password,
                                             uint16_t server = 1) {
    GameNet::_SLastLoginInfo record{};
    record.server.number = server;
    appStrcpy(record.account, account.c_str());
    appStrcpy(record.password, password.c_str());
    return record;
  }
  static void logIn(const std::string& account, const std::string& password, uint16_t server = 1) {
    addLastLoginInfo(makeRecord(account, password, server));
    WriteLastLoginFile();
    readLastLoginInfo();
  }

  static std::vector<std::string> accounts() {
    std::vector<std::string> names;
    for (int i = 0; const GameNet::_SLastLoginInfo* info = getLoginInfo(i); ++i) {
      names.emplace_back(info->account);
    }
    return names;
  }
  // Returns the number of remembered accounts. In spite of its name, the variable has nothing to do with servers.
  static int accountCount() { return Data::g_lastLoginServerNum; }

  // These functions return the parts of the file: a header with the version of the app and the number of records, and
  // a record.
  static std::string fileHeader(std::string version, uint8_t recordCount) {
    version.resize(kHeaderSize - 1, '\0');
    return version + static_cast<char>(recordCount);
  }
  static std::string recordBytes(const GameNet::_SLastLoginInfo& record) {
    return {reinterpret_cast<const char*>(&record), sizeof record};
  }
};

TEST_F(LastLoginTest, FiveLatestAccountsAreRememberedAfterARestart) {
  for (const char* account : {"a", "b", "c", "d", "e", "f"}) {
    logIn(account, std::string("secret-") + account);
  }
  logIn("d", "secret-d");  // moves this account to the front
  restartGame();
  EXPECT_THAT(accounts(), ElementsAre("d", "f", "e", "c", "b"));
  EXPECT_EQ(getLoginInfo(-1), nullptr);
  EXPECT_EQ(accountCount(), 5);

  constexpr int kOldestAccount = 4;
  EXPECT_EQ(loginPassword(*getLoginInfo(kOldestAccount)), "secret-b");
  EXPECT_EQ(secureStore().fetch("a"), "") << "The password of a forgotten account must be deleted.";

  EXPECT_EQ(folder.read(kLastLoginFile).size(), kHeaderSize + 5 * kRecordSize);
  for (const char* name : {kLastLoginFile, "secrets.bin"}) {
    EXPECT_THAT(folder.read(name), Not(HasSubstr("secret"))) << "No file may contain a readable password.";
  }
}

TEST_F(LastLoginTest, GameSuggestsTheLastLogin) {
  EXPECT_TRUE(GameNet::g_bFirstLogin);
  WriteLastLoginFile();
  EXPECT_EQ(folder.read(kLastLoginFile), "") << "There is no account to remember.";

  constexpr uint16_t kServer = 7;
  logIn("d", "secret-d", kServer);
  restartGame();
  EXPECT_FALSE(GameNet::g_bFirstLogin);
  EXPECT_EQ(GameNet::g_uLoginAction, 0) << "The new login has made no progress yet.";
  EXPECT_EQ(GameNet::g_lastServerInfo.number, kServer);
  EXPECT_STREQ(GameNet::g_szLoginAccount, "d");
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret-d");
}

TEST_F(LastLoginTest, LoginWithoutAPasswordKeepsTheStoredOne) {
  logIn("a", "secret");
  logIn("a", "");
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
}

// Files of earlier versions contain the passwords themselves.
TEST_F(LastLoginTest, PlainPasswordsAreMovedToTheSecureStore) {
  folder.write(kLastLoginFile, fileHeader(kAppVersion, 1) + recordBytes(makeRecord("a", "secret")));
  restartGame();
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
  WriteLastLoginFile();
  EXPECT_THAT(folder.read(kLastLoginFile), Not(HasSubstr("secret")));
  restartGame();
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret") << "Now the password comes from the secure store.";
}

TEST_F(LastLoginTest, CompleteRecordsOfADamagedFileAreKept) {
  constexpr uint8_t kWrongCount = 255;
  const std::string incompleteRecord = recordBytes(makeRecord("b", "")).substr(0, 100);
  folder.write(kLastLoginFile,
               fileHeader(kAppVersion, kWrongCount) + recordBytes(makeRecord("a", "")) + incompleteRecord);
  restartGame();
  EXPECT_THAT(accounts(), ElementsAre("a"));
  EXPECT_EQ(accountCount(), 1);
}

TEST_F(LastLoginTest, TextsWithoutAFinalZeroAreCut) {
  folder.write(kLastLoginFile, fileHeader(kAppVersion, 2) + std::string(2 * kRecordSize, 'x'));
  restartGame();
  EXPECT_EQ(accounts().at(0), std::string(sizeof(GameNet::_SLastLoginInfo::account) - 1, 'x'))
      << "The last character of the account must be replaced by a zero.";
}

TEST_F(LastLoginTest, FilesOfOtherVersionsAndFilesWithoutACompleteRecordAreIgnored) {
  const std::string record = recordBytes(makeRecord("a", ""));
  const std::string incompleteHeader = fileHeader(kAppVersion, 1).substr(0, 10);
  for (const std::string& unusable : {fileHeader(kOtherVersion, 1) + record, incompleteHeader,
                                      fileHeader(kAppVersion, 1) + record.substr(0, 100), std::string()}) {
    folder.write(kLastLoginFile, unusable);
    restartGame();
    EXPECT_THAT(accounts(), ElementsAre());
    EXPECT_TRUE(GameNet::g_bFirstLogin);
  }
}

class SecureStoreTest : public test::CoreTest {
 protected:
  // Replaces the encrypted contents of the store. The key stays the same.
  void replaceContents(const std::string& contents) const {
    const std::string key = folder.read("secrets.key");
    const std::string nonce(crypto_secretbox_NONCEBYTES, 'n');
    std::string encrypted(crypto_secretbox_MACBYTES + contents.size(), '\0');
    const auto bytes = [](const std::string& text) { return reinterpret_cast<const uint8_t*>(text.data()); };
    crypto_secretbox_easy(reinterpret_cast<uint8_t*>(encrypted.data()), bytes(contents), contents.size(), bytes(nonce),
                          bytes(key));
    folder.write("secrets.bin", nonce + encrypted);
  }
};

TEST_F(SecureStoreTest, SecretsCanBeReplacedAndDeleted) {
  EXPECT_EQ(secureStore().fetch("a"), "");
  EXPECT_TRUE(secureStore().store("a", ""));
  EXPECT_EQ(folder.read("secrets.key"), "") << "Without secrets, no key is necessary.";

  const std::string anyBytes = "\xFFnot a text\n";
  EXPECT_TRUE(secureStore().store("a", "old"));
  EXPECT_TRUE(secureStore().store("b", anyBytes));
  EXPECT_TRUE(secureStore().store("a", "new"));
  EXPECT_EQ(secureStore().fetch("a"), "new");
  EXPECT_EQ(secureStore().fetch("b"), anyBytes);

  EXPECT_TRUE(secureStore().store("a", ""));  // deletes the secret
  EXPECT_EQ(secureStore().fetch("a"), "");
  EXPECT_EQ(secureStore().fetch("b"), anyBytes);
}

TEST_F(SecureStoreTest, OnlyTheOwnerCanReadTheFiles) {
  constexpr mode_t kPermissions = 0777, kOnlyForOwner = 0600;
  secureStore().store("a", "secret");
  for (const char* name : {"secrets.bin", "secrets.key"}) {
    struct stat status{};
    ASSERT_EQ(stat((folder.path / name).c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & kPermissions, kOnlyForOwner) << name;
  }
}

TEST_F(SecureStoreTest, SecretsCanBeStoredAgainAfterTheFilesWereDamaged) {
  for (const char* name : {"secrets.bin", "secrets.key"}) {
    // One wrong byte replaces the rest of the file. The key has 32 bytes, so the last case only makes it too long.
    for (const size_t intactBytes : {0, 20, 32}) {
      ASSERT_TRUE(secureStore().store("a", "secret"));
      folder.write(name, folder.read(name).substr(0, intactBytes) + "x");
      EXPECT_EQ(secureStore().fetch("a"), "");
      EXPECT_TRUE(secureStore().store("b", "other"));
      EXPECT_EQ(secureStore().fetch("b"), "other");
    }
  }
}

// The store encrypts a map of secrets, which has the format MessagePack.
TEST_F(SecureStoreTest, InvalidContentsWithTheRightKeyAreIgnored) {
  const std::string invalidByte = "\xC1", array = "\x93\1\2\3";
  const std::string mapWithANumber("\x81\xA1\x61\7", 4);  // {"a": 7}
  for (const std::string& contents : {std::string(), invalidByte, array, mapWithANumber}) {
    ASSERT_TRUE(secureStore().store("a", "secret"));
    replaceContents(contents);
    EXPECT_EQ(secureStore().fetch("a"), "");
  }
}

// SetSidSavaTzo and GetSidSavaTzo change and return the session id. The id "$" means that there is no session.
class SessionIdTest : public test::CoreTest {
 protected:
  static constexpr const char* kFile = "LastLoginWebInfo.bin";

  // Returns the contents of the file: the registration status, the length of the session id, and the id.
  static std::string fileWith(int32_t status, int32_t idLength, const std::string& id) {
    const int32_t numbers[] = {status, idLength};
    return std::string(reinterpret_cast<const char*>(numbers), sizeof numbers) + id;
  }
};

TEST_F(SessionIdTest, SessionIdIsOnlyInTheSecureStore) {
  Game::g_iRegisterStatus = 7;
  Game::SetSidSavaTzo("session-1");
  Game::SaveSidTzoToFile();
  EXPECT_EQ(folder.read(kFile), fileWith(7, 1, "$")) << "The file must contain \"$\" instead of the id.";

  Game::SetSidSavaTzo("$");  // as after a restart
  Game::g_iRegisterStatus = 0;
  Game::ReadSidTzoFromFile();
  EXPECT_EQ(Game::GetSidSavaTzo(), "session-1");
  EXPECT_EQ(Game::g_iRegisterStatus, 7);

  Game::SetSidSavaTzo("");
  Game::SaveSidTzoToFile();
  Game::ReadSidTzoFromFile();
  EXPECT_EQ(Game::GetSidSavaTzo(), "$") << "An empty id must end the stored session.";
}

TEST_F(SessionIdTest, SessionIdInAFileOfAnEarlierVersionIsReadInSpiteOfADamagedLength) {
  folder.write(kFile, fileWith(0, INT32_MAX, "session-2"));
  Game::ReadSidTzoFromFile();
  EXPECT_EQ(Game::GetSidSavaTzo(), "session-2");
}

class LocalFilesTest : public test::CoreTest {};

// A new feature has a marker until the player opens it. The file contains a mask of the opened features, and three
// unused numbers. If one of the four numbers is missing, the file is ignored. A fifth one has no effect.
TEST_F(LocalFilesTest, MarkersForNewFeaturesAreStored) {
  uint16_t& openedFeatures = Data::isShowNewFuture;
  const struct {
    const char* file;
    uint16_t openedFeatures;
  } cases[] = {{"5|0|0|0", 5}, {"5|0", 0}, {"", 0}, {"65535|0|0|0|9", 65535}};
  for (const auto& c : cases) {
    openedFeatures = 0;
    folder.write("localFlag.bin", c.file);
    loadLocalFlag();
    EXPECT_EQ(openedFeatures, c.openedFeatures) << c.file;
  }
  openedFeatures = 6;
  saveLocalFlag();
  EXPECT_EQ(folder.read("localFlag.bin"), "6|0|0|0");
}

TEST_F(LocalFilesTest, SoundSwitchesAreStored) {
  Sound::g_bMusicVolumeValid = true;
  Sound::g_bEffectsVolumeValid = true;
  Sound::readSwitches();
  EXPECT_TRUE(Sound::g_bMusicVolumeValid && Sound::g_bEffectsVolumeValid) << "Without a file, nothing changes.";

  Sound::g_bMusicVolumeValid = false;
  Sound::writeSwitches();
  const std::string musicOffEffectsOn("\0\1", 2);
  EXPECT_EQ(folder.read("Music.bin"), musicOffEffectsOn);

  Sound::g_bMusicVolumeValid = true;
  Sound::readSwitches();
  EXPECT_FALSE(Sound::g_bMusicVolumeValid);
  EXPECT_TRUE(Sound::g_bEffectsVolumeValid);
}

}  // namespace
