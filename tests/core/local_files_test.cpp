/*
 * Checks the small files that the game keeps in its writable folder: the latest logins, the
 * encrypted secrets, the session, the opened features and the sound switches. Most of the state is
 * in global variables, so the tests imitate a restart by resetting these variables and reading the
 * files again; what is there afterwards must come from the files. Passwords are kept apart from
 * the login file, in the secure store under the name of the account, so the login tests cover
 * both. Damaged and older files are built byte by byte and written directly to the folder.
 */
#include "Classes/Core/LocalFiles.h"

#include <sodium.h>
#include <sys/stat.h>

#include <nlohmann/json.hpp>
#include <string>
#include <utility>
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
// A record in the file is a copy of the struct's memory. A new, moved or resized field therefore
// changes the format of the file.
constexpr size_t kRecordSize = sizeof(GameNet::_SLastLoginInfo);

class LastLoginTest : public test::CoreTest {
 protected:
  // The constructor of CoreTest has already set up an empty folder, so this finds no file and only
  // removes what an earlier test has left in the variables.
  LastLoginTest() { restartGame(); }

  // Resets the variables of the login, and then reads the file, as the game does when it starts.
  static void restartGame() {
    // Must be set before the file is read, because a file of another version is ignored.
    Config::g_Version = kAppVersion;
    GameNet::lastLoginInfo.clear();
    Data::g_lastLoginServerNum = 0;
    GameNet::g_bFirstLogin = true;
    appMemset(GameNet::g_szLoginAccount, 0, sizeof GameNet::g_szLoginAccount);
    appMemset(GameNet::g_szLoginPassword, 0, sizeof GameNet::g_szLoginPassword);
    readLastLoginInfo();
  }

  // The braces set all fields to zero first, so the texts are followed by zeros and the rest of
  // the record is defined. Texts that are too long for their arrays are cut by appStrcpy.
  static GameNet::_SLastLoginInfo makeRecord(const std::string& account, const std::string& password = "",
                                             uint16_t server = 1) {
    GameNet::_SLastLoginInfo record{};
    record.server.number = server;
    appStrcpy(record.account, account.c_str());
    appStrcpy(record.password, password.c_str());
    return record;
  }
  // Takes the path of a successful login: the record enters the list in memory, the list is
  // written, and reading it back fills the variables for the suggested login.
  static void logIn(const std::string& account, const std::string& password = "secret", uint16_t server = 1) {
    addLastLoginInfo(makeRecord(account, password, server));
    WriteLastLoginFile();
    readLastLoginInfo();
  }

  // Returns the names of the remembered accounts, latest login first.
  static std::vector<std::string> accounts() {
    EXPECT_EQ(getLoginInfo(-1), nullptr) << "No account has a negative index.";
    std::vector<std::string> names;
    // getLoginInfo() returns null for an index after the last account, which ends the loop.
    for (int i = 0; const GameNet::_SLastLoginInfo* info = getLoginInfo(i); ++i) {
      names.emplace_back(info->account);
    }
    EXPECT_EQ(Data::g_lastLoginServerNum, names.size()) << "In spite of its name, this is the number of accounts.";
    return names;
  }

  // These functions return the parts of the file: a header with the version of the app and the number of records, and
  // a record.
  static std::string fileHeader(std::string version, uint8_t recordCount) {
    // Pads the version with zeros to 16 bytes. "1.0.3" becomes five characters and eleven zeros,
    // and the number of records follows as byte 17.
    version.resize(kHeaderSize - 1, '\0');
    return version + static_cast<char>(recordCount);
  }
  static std::string recordBytes(const GameNet::_SLastLoginInfo& record) {
    return {reinterpret_cast<const char*>(&record), sizeof record};
  }
};

// Six logins exceed the limit by one, so the earliest account, "a", drops out. The restart shows
// that the order is stored, too.
TEST_F(LastLoginTest, FiveLatestAccountsAreRememberedAfterARestart) {
  for (const char* account : {"a", "b", "c", "d", "e", "f"}) {
    logIn(account);
  }
  restartGame();
  EXPECT_THAT(accounts(), ElementsAre("f", "e", "d", "c", "b"));
  EXPECT_EQ(folder.read(kLastLoginFile).size(), kHeaderSize + 5 * kRecordSize) << "The file must have five records.";
}

// The sixth login pushes out "oldest". Its secret is in another file than its record, so it has to
// be deleted separately; otherwise it would stay there without an account.
TEST_F(LastLoginTest, PasswordIsDeletedWhenAnAccountIsForgotten) {
  for (const char* account : {"oldest", "b", "c", "d", "e", "f"}) {
    logIn(account, "secret");
  }
  EXPECT_EQ(secureStore().fetch("oldest"), "") << "Only the five latest accounts are remembered.";
}

// The account must move instead of being entered twice, which would take up one of the five
// places.
TEST_F(LastLoginTest, AnotherLoginMovesAnAccountToTheFront) {
  logIn("a");
  logIn("b");
  logIn("a");
  EXPECT_THAT(accounts(), ElementsAre("a", "b"));
}

// After the restart, the records and the secrets come from different files and must be matched by
// account. Index 0 is the latest login.
TEST_F(LastLoginTest, EachAccountKeepsItsPassword) {
  logIn("a", "secret of a");
  logIn("b", "secret of b");
  restartGame();
  constexpr int kLatest = 0, kEarlier = 1;
  EXPECT_EQ(loginPassword(*getLoginInfo(kLatest)), "secret of b");
  EXPECT_EQ(loginPassword(*getLoginInfo(kEarlier)), "secret of a");
}

TEST_F(LastLoginTest, NoFileContainsAReadablePassword) {
  logIn("a", "secret");
  for (const char* name : {kLastLoginFile, "secrets.bin"}) {
    EXPECT_THAT(folder.read(name), Not(HasSubstr("secret"))) << name;
  }
}

// restartGame() empties these variables before it reads the file. The values below therefore come
// from the stored login, with the password fetched from the secure store.
TEST_F(LastLoginTest, GameSuggestsTheLastLogin) {
  EXPECT_TRUE(GameNet::g_bFirstLogin) << "There is no earlier login yet.";
  constexpr uint16_t kServer = 7;
  logIn("liyun", "secret", kServer);
  restartGame();
  EXPECT_FALSE(GameNet::g_bFirstLogin);
  EXPECT_EQ(GameNet::g_lastServerInfo.number, kServer);
  EXPECT_STREQ(GameNet::g_szLoginAccount, "liyun");
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
}

TEST_F(LastLoginTest, ReadingTheRememberedAccountsResetsTheProgressOfTheCurrentLogin) {
  constexpr uint16_t kNoProgress = 0, kServerListReceived = 3;
  logIn("a");
  // Set by hand to imitate a login that is already under way.
  GameNet::g_uLoginAction = kServerListReceived;
  readLastLoginInfo();
  EXPECT_EQ(GameNet::g_uLoginAction, kNoProgress) << "The login begins anew with the latest account.";
}

TEST_F(LastLoginTest, NoFileIsWrittenWithoutAnAccount) {
  WriteLastLoginFile();
  // folder.read() gives an empty text for a file that doesn't exist.
  EXPECT_EQ(folder.read(kLastLoginFile), "");
}

// An empty password means "unchanged" here, whereas the secure store deletes a secret when it is
// given an empty text. The login code must therefore not pass the empty password on to the store.
TEST_F(LastLoginTest, LoginWithoutAPasswordKeepsTheStoredOne) {
  logIn("a", "secret");
  logIn("a", "");
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
}

// The game no longer writes passwords into this file, but still reads them.
TEST_F(LastLoginTest, PlainPasswordsAreMovedToTheSecureStore) {
  // The record is written directly to the file, since WriteLastLoginFile() would leave out the
  // password.
  const std::string recordWithPassword = recordBytes(makeRecord("a", "secret"));
  folder.write(kLastLoginFile, fileHeader(kAppVersion, /*recordCount=*/1) + recordWithPassword);
  restartGame();
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
  // Rewriting the file removes the password from it. The secret must be in the store by then, or
  // it would be lost.
  WriteLastLoginFile();
  EXPECT_THAT(folder.read(kLastLoginFile), Not(HasSubstr("secret")));
  restartGame();
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret") << "Now the password comes from the secure store.";
}

// The count claims 255 records, but the file has one and a half. The reader must go by the bytes
// that are there: it keeps the complete record and drops the half one.
TEST_F(LastLoginTest, CompleteRecordsOfADamagedFileAreKept) {
  constexpr uint8_t kWrongCount = 255;
  const std::string incompleteRecord = recordBytes(makeRecord("b")).substr(0, kRecordSize / 2);
  folder.write(kLastLoginFile, fileHeader(kAppVersion, kWrongCount) + recordBytes(makeRecord("a")) + incompleteRecord);
  restartGame();
  EXPECT_THAT(accounts(), ElementsAre("a"));
}

// Every byte of the record is an 'x', so no text in it has an end. Without a zero in the last
// place of the array, reading the account would run on into the next fields.
TEST_F(LastLoginTest, TextsWithoutAFinalZeroAreCut) {
  const std::string recordWithoutZeros(kRecordSize, 'x');
  folder.write(kLastLoginFile, fileHeader(kAppVersion, /*recordCount=*/1) + recordWithoutZeros);
  restartGame();
  constexpr size_t kAccountSize = sizeof(GameNet::_SLastLoginInfo::account);
  EXPECT_THAT(accounts(), ElementsAre(std::string(kAccountSize - 1, 'x')))
      << "The last character of the account must be replaced by a zero.";
}

TEST_F(LastLoginTest, UnusableFilesAreIgnored) {
  const std::string header = fileHeader(kAppVersion, /*recordCount=*/1), record = recordBytes(makeRecord("a"));
  // One byte less is the smallest damage, so it tests the exact limit of the length checks.
  const auto withoutLastByte = [](const std::string& bytes) { return bytes.substr(0, bytes.size() - 1); };
  const std::pair<const char*, std::string> unusableFiles[] = {
      {"file of another version of the game", fileHeader(kOtherVersion, /*recordCount=*/1) + record},
      {"incomplete header", withoutLastByte(header)},
      {"incomplete record", header + withoutLastByte(record)},
      {"empty file", ""},
  };
  for (const auto& [label, file] : unusableFiles) {
    folder.write(kLastLoginFile, file);
    // Empties the list before reading, so an account from the previous case can't be mistaken for
    // one from this file.
    restartGame();
    EXPECT_THAT(accounts(), ElementsAre()) << label;
    EXPECT_TRUE(GameNet::g_bFirstLogin) << label << ": If no account is remembered, the next login is the first one.";
  }
}

class SecureStoreTest : public test::CoreTest {
 protected:
  // The library returns bytes, whereas the store and the folder work with strings.
  static std::string toMessagePack(const nlohmann::json& value) {
    const std::vector<uint8_t> bytes = nlohmann::json::to_msgpack(value);
    return {bytes.begin(), bytes.end()};
  }
  // Replaces the contents of the store. Encrypts the new ones with its key.
  void replaceAllSecretsWith(const std::string& contents) const {
    // The key file is created when the first secret is stored, so a test has to store one before
    // it calls this function.
    const std::string key = folder.read("secrets.key");
    // Any nonce will do, because it is stored in front of the encrypted contents and is read from
    // there for decryption.
    const std::string nonce(crypto_secretbox_NONCEBYTES, 'n');
    // The encrypted text is longer than the contents by the authentication code, which libsodium
    // puts in front.
    std::string encrypted(crypto_secretbox_MACBYTES + contents.size(), '\0');
    const auto bytes = [](const std::string& text) { return reinterpret_cast<const uint8_t*>(text.data()); };
    crypto_secretbox_easy(reinterpret_cast<uint8_t*>(encrypted.data()), bytes(contents), contents.size(), bytes(nonce),
                          bytes(key));
    // The file consists of the nonce, the authentication code and the encrypted contents. With
    // this layout and the right key, decryption succeeds, so a test reaches the checks that come
    // after it.
    folder.write("secrets.bin", nonce + encrypted);
  }
};

// A name has one secret: the second text for "a" takes the place of the first.
TEST_F(SecureStoreTest, SecretsCanBeReplaced) {
  EXPECT_TRUE(secureStore().store("a", "old"));
  EXPECT_TRUE(secureStore().store("b", "other"));
  EXPECT_TRUE(secureStore().store("a", "new"));
  EXPECT_EQ(secureStore().fetch("a"), "new");
  EXPECT_EQ(secureStore().fetch("b"), "other") << "The other secret must not change.";
}

// The byte 0xFF is not valid in UTF-8, so the store must not treat a secret as text. JSON output,
// for instance, would fail, because the library's dump() rejects such bytes by default. The line
// break would upset a format based on lines.
TEST_F(SecureStoreTest, ASecretCanConsistOfAnyBytes) {
  const std::string invalidUtf8 = "\xFF\n";
  EXPECT_TRUE(secureStore().store("a", invalidUtf8));
  EXPECT_EQ(secureStore().fetch("a"), invalidUtf8);
}

// There is no separate function for deleting. Only the named secret may disappear, although all of
// them are in one file.
TEST_F(SecureStoreTest, StoringAnEmptyTextDeletesASecret) {
  secureStore().store("a", "secret");
  secureStore().store("b", "other");
  EXPECT_TRUE(secureStore().store("a", ""));
  EXPECT_EQ(secureStore().fetch("a"), "");
  EXPECT_EQ(secureStore().fetch("b"), "other");
}

// Neither reading nor deleting needs a key if nothing is stored. Deleting a missing secret still
// counts as a success.
TEST_F(SecureStoreTest, DeletingAMissingSecretCreatesNoKey) {
  EXPECT_EQ(secureStore().fetch("missing"), "");
  EXPECT_TRUE(secureStore().store("missing", "")) << "An empty text deletes the secret.";
  EXPECT_EQ(folder.read("secrets.key"), "");
}

TEST_F(SecureStoreTest, OnlyTheOwnerCanReadTheFiles) {
  constexpr mode_t kPermissions = 0777, kOnlyForOwner = 0600;
  secureStore().store("a", "secret");
  for (const char* name : {"secrets.bin", "secrets.key"}) {
    // The mode also contains the type of the file, so the mask keeps just the nine permission
    // bits.
    struct stat status{};
    ASSERT_EQ(stat((folder.path / name).c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & kPermissions, kOnlyForOwner) << name;
  }
}

// After damage to either file the old secrets are lost, but the store must stay usable. Each round
// damages one file in one way and then stores a new secret.
TEST_F(SecureStoreTest, SecretsCanBeStoredAgainAfterAFileWasDamaged) {
  using Damage = std::string (*)(const std::string& file);
  const std::pair<const char*, Damage> damages[] = {
      {"one byte left", [](const std::string&) { return std::string("x"); }},
      {"second half missing", [](const std::string& file) { return file.substr(0, file.size() / 2); }},
      {"one byte too many", [](const std::string& file) { return file + "x"; }},
  };
  for (const char* name : {"secrets.bin", "secrets.key"}) {
    for (const auto& [label, damage] : damages) {
      SCOPED_TRACE(std::string(name) + ": " + label);
      // Also repairs what the previous round has left, so that both files are complete before one
      // is damaged.
      ASSERT_TRUE(secureStore().store("a", "old"));
      folder.write(name, damage(folder.read(name)));
      // Even one additional byte makes a file unusable: a longer key isn't cut to the right
      // length, and longer contents no longer match their authentication code.
      EXPECT_EQ(secureStore().fetch("a"), "");
      EXPECT_TRUE(secureStore().store("a", "new"));
      EXPECT_EQ(secureStore().fetch("a"), "new");
    }
  }
}

// The store encrypts a map of texts in the format MessagePack.
TEST_F(SecureStoreTest, StoreIsEmptyIfItsEncryptedContentsHaveAnotherFormat) {
  // These contents are encrypted correctly and differ only in what is inside. The byte 0xC1 is
  // never used in MessagePack. The last case has the right name, "a", but a number in place of a
  // text.
  const std::pair<const char*, std::string> invalidContents[] = {
      {"nothing", ""},
      {"invalid MessagePack", "\xC1"},
      {"list", toMessagePack(nlohmann::json::array({1, 2}))},
      {"map with a number", toMessagePack(nlohmann::json::object({{"a", 7}}))},
  };
  for (const auto& [label, contents] : invalidContents) {
    // Creates the key that replaceAllSecretsWith() needs, and shows that the store works again
    // after the previous case.
    ASSERT_TRUE(secureStore().store("a", "secret"));
    replaceAllSecretsWith(contents);
    EXPECT_EQ(secureStore().fetch("a"), "") << label;
  }
}

// SetSidSavaTzo and GetSidSavaTzo change and return the session id. The id "$" means that there is no session.
class SessionIdTest : public test::CoreTest {
 protected:
  static constexpr const char* kFile = "LastLoginWebInfo.bin";

  // Sets both variables first, because SaveSidTzoToFile() takes its values from them.
  static void saveSession(const std::string& id, int32_t registrationStatus = 0) {
    Game::SetSidSavaTzo(id);
    Game::g_iRegisterStatus = registrationStatus;
    Game::SaveSidTzoToFile();
  }
  // Resets the variables of the session, and then reads the file, as the game does when it starts.
  static void restartGame() {
    // This text is neither a stored id nor "$", so a test notices if reading leaves the variable
    // as it was.
    Game::SetSidSavaTzo("not read yet");
    Game::g_iRegisterStatus = 0;
    Game::ReadSidTzoFromFile();
  }
  static std::string sessionId() { return Game::GetSidSavaTzo(); }

  // Returns the contents of the file: the registration status, the length of the session id, and the id.
  static std::string fileWith(int32_t status, int32_t idLength, const std::string& id) {
    // Two numbers of four bytes each, in the byte order of the machine, come before the id. Status
    // 7 with "$" gives nine bytes: 7, 1 and the sign.
    const int32_t numbers[] = {status, idLength};
    return std::string(reinterpret_cast<const char*>(numbers), sizeof numbers) + id;
  }
};

// The file holds just a placeholder, so the restored id must come from another place, while the
// registration status does come from this file.
TEST_F(SessionIdTest, SessionIsRestoredAlthoughItsFileLacksTheSecretId) {
  constexpr int32_t kRegistrationStatus = 7, kLengthOfDollarSign = 1;
  saveSession("session-1", kRegistrationStatus);
  EXPECT_EQ(folder.read(kFile), fileWith(kRegistrationStatus, kLengthOfDollarSign, "$"))
      << "The file must contain a dollar sign in place of the id.";
  restartGame();
  EXPECT_EQ(sessionId(), "session-1");
  EXPECT_EQ(Game::g_iRegisterStatus, kRegistrationStatus);
}

// It isn't enough to leave the id out of the file, which never holds it anyway. The id stored by
// the first call must be deleted, or the restart would bring it back.
TEST_F(SessionIdTest, AnEmptyIdEndsTheStoredSession) {
  constexpr const char* kNoSession = "$";
  saveSession("session-1");
  saveSession("");
  restartGame();
  EXPECT_EQ(sessionId(), kNoSession);
}

// The length claims about two billion bytes, but nine follow. The reader must limit it to the
// bytes that are there. An id other than "$" is taken from the file itself.
TEST_F(SessionIdTest, SessionIdInAFileOfAnEarlierVersionIsReadInSpiteOfADamagedLength) {
  folder.write(kFile, fileWith(0, INT32_MAX, "session-2"));
  Game::ReadSidTzoFromFile();
  EXPECT_EQ(sessionId(), "session-2");
}

class LocalFilesTest : public test::CoreTest {
 protected:
  // Mask of the features that the player has opened. The buttons of the others have a marker.
  uint16_t& openedFeatures = Data::isShowNewFuture;

  // These are references to the game's own variables, so assigning to them changes the state that
  // the functions below read and write. The values outlive a test, so each test sets them first.
  bool& isMusicOn = Sound::g_bMusicVolumeValid;
  bool& areEffectsOn = Sound::g_bEffectsVolumeValid;
};

TEST_F(LocalFilesTest, OpenedFeaturesAreStored) {
  // All 16 bits of the mask are set, which is also the largest value of its type. It is written as
  // a decimal number.
  constexpr uint16_t kAllFeatures = 65535;
  openedFeatures = kAllFeatures;
  saveLocalFlag();
  EXPECT_EQ(folder.read("localFlag.bin"), "65535|0|0|0") << "Three unused numbers must follow.";

  // Cleared so that the value below can only come from the file.
  openedFeatures = 0;
  loadLocalFlag();
  EXPECT_EQ(openedFeatures, kAllFeatures);
}

// The mask is the first number. A fifth number does no harm, but with fewer than four the file is
// ignored and the mask keeps its value, here 0.
TEST_F(LocalFilesTest, OpenedFeaturesAreOnlyReadFromAFileWithAtLeastFourNumbers) {
  for (const auto& [file, expected] : {std::pair("5|0|0|0", 5), {"5|0|0|0|9", 5}, {"5|0", 0}, {"", 0}}) {
    openedFeatures = 0;
    folder.write("localFlag.bin", file);
    loadLocalFlag();
    EXPECT_EQ(openedFeatures, expected) << '"' << file << '"';
  }
}

TEST_F(LocalFilesTest, SoundSwitchesAreStored) {
  isMusicOn = false;
  areEffectsOn = true;
  Sound::writeSwitches();
  // One byte for each switch, the music first. The length must be given, because the text starts
  // with a zero and would otherwise be empty.
  const std::string musicOffEffectsOn("\0\1", 2);
  EXPECT_EQ(folder.read("Music.bin"), musicOffEffectsOn);

  // Both switches are set to the opposite of what was stored, so reading must change both of them.
  isMusicOn = true;
  areEffectsOn = false;
  Sound::readSwitches();
  EXPECT_FALSE(isMusicOn);
  EXPECT_TRUE(areEffectsOn);
}

// Without a file, reading must leave the variables alone instead of setting them to false, which
// would make the game silent at its first start.
TEST_F(LocalFilesTest, SoundStaysOnIfNoSwitchesAreStored) {
  isMusicOn = true;
  areEffectsOn = true;
  Sound::readSwitches();
  EXPECT_TRUE(isMusicOn);
  EXPECT_TRUE(areEffectsOn);
}

}  // namespace
