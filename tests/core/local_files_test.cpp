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

class LastLoginTest : public test::CoreTest {
 protected:
  LastLoginTest() { restart(); }

  static void restart() {
    Config::g_Version = "1.0.3";
    GameNet::lastLoginInfo.clear();
    GameNet::g_bFirstLogin = true;
    GameNet::g_uLoginAction = 3;
    appMemset(GameNet::g_szLoginAccount, 0, sizeof GameNet::g_szLoginAccount);
    appMemset(GameNet::g_szLoginPassword, 0, sizeof GameNet::g_szLoginPassword);
    readLastLoginInfo();
  }

  static GameNet::_SLastLoginInfo record(const std::string& account, const std::string& password, uint16_t server = 1) {
    GameNet::_SLastLoginInfo record{};
    record.server.number = server;
    appStrcpy(record.account, account.c_str());
    appStrcpy(record.password, password.c_str());
    return record;
  }
  static void login(const std::string& account, const std::string& password, uint16_t server = 1) {
    addLastLoginInfo(record(account, password, server));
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
};

TEST_F(LastLoginTest, RemembersTheLastFiveAccountsOverARestart) {
  EXPECT_TRUE(GameNet::g_bFirstLogin);
  WriteLastLoginFile();
  EXPECT_EQ(folder.read("lastLoginInfo.bin"), "") << "nothing to remember";

  for (const char* account : {"a", "b", "c", "d", "e", "f"}) {
    login(account, std::string("secret-") + account);
  }
  login("d", "secret-d", 7);
  restart();
  EXPECT_THAT(accounts(), ElementsAre("d", "f", "e", "c", "b"));
  EXPECT_EQ(getLoginInfo(-1), nullptr);
  EXPECT_EQ(Data::g_lastLoginServerNum, 5);
  EXPECT_FALSE(GameNet::g_bFirstLogin);
  EXPECT_EQ(GameNet::g_uLoginAction, 0);
  EXPECT_EQ(GameNet::g_lastServerInfo.number, 7);
  EXPECT_STREQ(GameNet::g_szLoginAccount, "d");
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret-d");
  EXPECT_EQ(loginPassword(*getLoginInfo(4)), "secret-b");
  EXPECT_EQ(secureStore().fetch("a"), "") << "a forgotten account leaves no password behind";

  EXPECT_EQ(folder.read("lastLoginInfo.bin").size(), 17u + 5 * 168);
  for (const char* name : {"lastLoginInfo.bin", "secrets.bin"}) {
    EXPECT_THAT(folder.read(name), Not(HasSubstr("secret")));
  }
}

TEST_F(LastLoginTest, KeepsAPasswordWhenTheNextLoginHasNone) {
  login("a", "secret");
  login("a", "");
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
}

TEST_F(LastLoginTest, MovesAPasswordInTheClearToTheStore) {
  const auto old = record("a", "secret");
  folder.write("lastLoginInfo.bin", std::string("1.0.3\0\0\0\0\0\0\0\0\0\0\0\1", 17) +
                                        std::string(reinterpret_cast<const char*>(&old), sizeof old));
  restart();
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
  WriteLastLoginFile();
  EXPECT_THAT(folder.read("lastLoginInfo.bin"), Not(HasSubstr("secret")));
  restart();
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
}

TEST_F(LastLoginTest, TakesNothingFromFilesThatAreNotItsOwn) {
  login("b", "");
  login("a", "");
  const std::string file = folder.read("lastLoginInfo.bin");

  std::string damaged = file.substr(0, 17 + 168 + 100);
  damaged[16] = '\xFF';
  folder.write("lastLoginInfo.bin", damaged);
  restart();
  EXPECT_THAT(accounts(), ElementsAre("a")) << "whole records only";
  EXPECT_EQ(Data::g_lastLoginServerNum, 1);

  std::string unterminated = file;
  for (size_t i = 17; i < file.size(); ++i) {
    unterminated[i] = 'x';
  }
  folder.write("lastLoginInfo.bin", unterminated);
  restart();
  EXPECT_EQ(accounts().at(0), std::string(39, 'x'));

  std::string otherVersion = file;
  otherVersion[4] = '2';
  for (const std::string& foreign : {otherVersion, file.substr(0, 10), file.substr(0, 100), std::string()}) {
    folder.write("lastLoginInfo.bin", foreign);
    restart();
    EXPECT_THAT(accounts(), ElementsAre());
    EXPECT_TRUE(GameNet::g_bFirstLogin);
  }
}

class SecureStoreTest : public test::CoreTest {};

TEST_F(SecureStoreTest, KeepsSecretsForTheirOwnerAlone) {
  EXPECT_EQ(secureStore().fetch("a"), "");
  EXPECT_TRUE(secureStore().store("a", ""));
  EXPECT_EQ(folder.read("secrets.key"), "") << "nothing to keep, no key";

  EXPECT_TRUE(secureStore().store("a", "old"));
  EXPECT_TRUE(secureStore().store("b", "\xFFnot a text\n"));
  EXPECT_TRUE(secureStore().store("a", "new"));
  EXPECT_EQ(secureStore().fetch("a"), "new");
  EXPECT_EQ(secureStore().fetch("b"), "\xFFnot a text\n");
  EXPECT_TRUE(secureStore().store("a", ""));
  EXPECT_EQ(secureStore().fetch("a"), "");
  EXPECT_EQ(secureStore().fetch("b"), "\xFFnot a text\n");

  for (const char* name : {"secrets.bin", "secrets.key"}) {
    struct stat status{};
    ASSERT_EQ(stat((folder.path / name).c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u) << name;
  }
}

TEST_F(SecureStoreTest, StartsAnewWhenItsFilesAreDamaged) {
  for (const char* name : {"secrets.bin", "secrets.key"}) {
    for (const size_t kept : {0, 20, 32}) {
      ASSERT_TRUE(secureStore().store("a", "secret"));
      folder.write(name, folder.read(name).substr(0, kept) + "x");
      EXPECT_EQ(secureStore().fetch("a"), "");
      EXPECT_TRUE(secureStore().store("b", "other"));
      EXPECT_EQ(secureStore().fetch("b"), "other");
    }
  }
}

// Written with the right key, but by nobody who knows what belongs there.
TEST_F(SecureStoreTest, TakesOtherContentsForNone) {
  for (const std::string contents : {"", "\xC1", "\x93\1\2\3",
                                     "\x81\xA1"
                                     "a\7"}) {
    ASSERT_TRUE(secureStore().store("a", "secret"));
    const std::string key = folder.read("secrets.key"), nonce(crypto_secretbox_NONCEBYTES, 'n');
    std::string box(crypto_secretbox_MACBYTES + contents.size(), '\0');
    const auto bytes = [](const std::string& text) { return reinterpret_cast<const uint8_t*>(text.data()); };
    crypto_secretbox_easy(reinterpret_cast<uint8_t*>(box.data()), bytes(contents), contents.size(), bytes(nonce),
                          bytes(key));
    folder.write("secrets.bin", nonce + box);
    EXPECT_EQ(secureStore().fetch("a"), "");
  }
}

class LocalFilesTest : public test::CoreTest {};

TEST_F(LocalFilesTest, KeepsTheSessionOutOfItsFile) {
  const std::string none("\7\0\0\0\1\0\0\0$", 9);
  Game::g_iRegisterStatus = 7;
  Game::SetSidSavaTzo("session-1");
  Game::SaveSidTzoToFile();
  EXPECT_EQ(folder.read("LastLoginWebInfo.bin"), none);
  Game::SetSidSavaTzo("$");
  Game::g_iRegisterStatus = 0;
  Game::ReadSidTzoFromFile();
  EXPECT_EQ(Game::GetSidSavaTzo(), "session-1");
  EXPECT_EQ(Game::g_iRegisterStatus, 7);

  Game::SetSidSavaTzo("");
  Game::SaveSidTzoToFile();
  Game::ReadSidTzoFromFile();
  EXPECT_EQ(Game::GetSidSavaTzo(), "$");

  // Files of former versions hold the id itself; a damaged length must not lead out of the file.
  folder.write("LastLoginWebInfo.bin", std::string("\0\0\0\0\xFF\xFF\xFF\x7F", 8) + "session-2");
  Game::ReadSidTzoFromFile();
  EXPECT_EQ(Game::GetSidSavaTzo(), "session-2");
}

TEST_F(LocalFilesTest, KeepsTheSeenHints) {
  const struct {
    const char* file;
    uint16_t flags;
  } cases[] = {{"5|0|0|0", 5}, {"5|0", 0}, {"", 0}, {"65535|0|0|0|9", 65535}};
  for (const auto& c : cases) {
    Data::isShowNewFuture = 0;
    folder.write("localFlag.bin", c.file);
    loadLocalFlag();
    EXPECT_EQ(Data::isShowNewFuture, c.flags) << c.file;
  }
  Data::isShowNewFuture = 6;
  saveLocalFlag();
  EXPECT_EQ(folder.read("localFlag.bin"), "6|0|0|0");
}

TEST_F(LocalFilesTest, KeepsTheSoundSwitches) {
  Sound::g_bMusicVolumeValid = Sound::g_bEffectsVolumeValid = true;
  Sound::readSwitches();
  EXPECT_TRUE(Sound::g_bMusicVolumeValid && Sound::g_bEffectsVolumeValid);
  Sound::g_bMusicVolumeValid = false;
  Sound::writeSwitches();
  EXPECT_EQ(folder.read("Music.bin"), std::string("\0\1", 2));
  Sound::g_bMusicVolumeValid = true;
  Sound::readSwitches();
  EXPECT_FALSE(Sound::g_bMusicVolumeValid);
  EXPECT_TRUE(Sound::g_bEffectsVolumeValid);
}

}  // namespace
