#include "vmlib/Util.h"

#include <gmock/gmock.h>
#include <zlib.h>

#include <numbers>
#include <random>

#include "engine/Log.h"
#include "tests/vmlib/Fixture.h"
#include "vmlib/Protection.h"
#include "vmlib/Xxtea.h"
#include "vmlib/ZipUtils.h"

namespace {

using engine::Bytes;
using testing::ElementsAre;
using testing::HasSubstr;
namespace Util = VM::Util;

Bytes bytes(std::string_view text) { return {text.begin(), text.end()}; }

// Returns a random text of 16 different characters, which can be compressed about as well as a table of the game.
Bytes compressibleText(size_t size) {
  constexpr const char* kCharacters = "0123456789,\n\t +-";
  std::minstd_rand random(1);
  Bytes result(size);
  for (uint8_t& byte : result) {
    byte = kCharacters[random() % 16];
  }
  return result;
}

std::string hexDigits(const Bytes& data) {
  std::string digits;
  for (const uint8_t byte : data) {
    char pair[3];
    std::snprintf(pair, sizeof pair, "%02x", byte);
    digits += pair;
  }
  return digits;
}

Bytes compressed(const Bytes& plain) {
  uLongf length = compressBound(plain.size());
  Bytes data(length);
  EXPECT_EQ(compress(data.data(), &length, plain.data(), plain.size()), Z_OK);
  data.resize(length);
  return data;
}

// Marks at the beginning of protected files. They say how the rest of the file is encoded.
constexpr std::string_view kScrambledMark = "{vm#ef01}", kEncryptedMark = "{vm#ef02}", kUnknownMark = "{vm#ef03}";

Bytes withMark(std::string_view mark, const Bytes& contents) {
  Bytes file = bytes(mark);
  file.insert(file.end(), contents.begin(), contents.end());
  return file;
}

// Scrambles the contents of a file, or restores scrambled ones.
void scramble(Bytes& contents, std::string_view key = test::kScramblerKey) { Util::getDecryptData1(contents, key); }

TEST(Xxtea, PublishedExampleIsEncryptedAndDecrypted) {
  const std::string key = "1234567890";
  const Bytes plain = bytes("Hello World! 你好，中国！");
  const Bytes encrypted = VM::xxtea_encrypt(plain, key);
  EXPECT_EQ(hexDigits(encrypted), "427701d42d2b1d0a19d5e4623cce1db19b518bda4dae9eecaaf5fbe9c157bebac81d72fa");
  EXPECT_EQ(VM::xxtea_decrypt(encrypted, key), plain);
}

TEST(Xxtea, WrongKeysAndIncompleteDataAreNoticed) {
  const Bytes encrypted = VM::xxtea_encrypt(bytes("Hello World!"), "right key");
  EXPECT_FALSE(VM::xxtea_decrypt(encrypted, "wrong key"));
  EXPECT_FALSE(VM::xxtea_decrypt(Bytes(4), "right key")) << "Encrypted data has at least eight bytes.";
}

TEST(Inflate, DataOfAnySizeIsDecompressed) {
  const Bytes longText = compressibleText(700'000), nothing;
  EXPECT_EQ(VM::ZipUtils::inflateMemory(compressed(longText)), longText);
  EXPECT_EQ(VM::ZipUtils::inflateMemory(compressed(nothing)), nothing);
}

// Callers can pass the expected size of the result. It only makes the function faster, so it needn't be right.
TEST(Inflate, SizeLimitAppliesForAnyExpectedSize) {
  const Bytes plain = compressibleText(700'000), data = compressed(plain);
  constexpr size_t kUnknownSize = 0, kWrongSize = 100;
  for (const size_t expectedSize : {kUnknownSize, kWrongSize}) {
    EXPECT_EQ(VM::ZipUtils::inflateMemoryWithHint(data, expectedSize, plain.size()), plain);
    EXPECT_FALSE(VM::ZipUtils::inflateMemoryWithHint(data, expectedSize, plain.size() - 1)) << "The limit is too low.";
  }
}

TEST(Inflate, DamagedDataIsRejected) {
  Bytes data = compressed(compressibleText(700'000));
  EXPECT_FALSE(VM::ZipUtils::inflateMemory(std::span(data).first(data.size() / 2))) << "The second half is missing.";
  EXPECT_FALSE(VM::ZipUtils::inflateMemory({}));
  data[data.size() / 2] ^= 0x55;
  EXPECT_FALSE(VM::ZipUtils::inflateMemory(data)) << "One byte is wrong.";
}

class ProtectedFiles : public test::ResourceTest {};

// The game's files are scrambled already, so a key must always have the same effect on a file.
TEST_F(ProtectedFiles, KnownExamplesAreScrambledAndRestored) {
  const struct {
    const char* key;
    Bytes plain;
    std::string knownResult;  // as hexadecimal digits
  } cases[] = {
      {"271828", Bytes(20, 0), "383838383838383838383838383838380a383838"},
      {"123450", Bytes(2, 0), "3534"},
  };
  for (const auto& c : cases) {
    Bytes file = c.plain;
    scramble(file, c.key);
    EXPECT_EQ(hexDigits(file), c.knownResult) << "key " << c.key;
    scramble(file, c.key);
    EXPECT_EQ(file, c.plain) << "The second call must restore the file.";
  }
}

// Protected files begin with a mark that says how they are encoded: scrambled, or compressed and then encrypted.
TEST_F(ProtectedFiles, FilesAreDecodedWhenTheyAreRead) {
  const Bytes plain = compressibleText(30'000);
  Bytes scrambled = plain;
  scramble(scrambled);
  constexpr size_t kLargestFile = 10 << 20;
  const Bytes encrypted = VM::xxtea_encrypt(compressed(plain), test::kCipherKey);
  const Bytes encryptedOnly = VM::xxtea_encrypt(plain, test::kCipherKey);
  const Bytes tooLarge = VM::xxtea_encrypt(compressed(Bytes(kLargestFile + 1)), test::kCipherKey);

  const Bytes incompleteMark = bytes(kScrambledMark.substr(0, 7));
  const struct {
    const char* name;
    Bytes contents;
    std::optional<Bytes> decoded;
  } cases[] = {
      // Without a known mark, a file isn't changed.
      {"plain", plain, plain},
      {"empty", {}, Bytes()},
      {"incompleteMark", incompleteMark, incompleteMark},
      {"unknownMark", withMark(kUnknownMark, plain), withMark(kUnknownMark, plain)},

      {"scrambled", withMark(kScrambledMark, scrambled), plain},
      {"scrambledNothing", withMark(kScrambledMark, {}), Bytes()},
      {"encrypted", withMark(kEncryptedMark, encrypted), plain},

      // If the contents don't fit the mark, the file can't be read.
      {"onlyEncryptedMark", withMark(kEncryptedMark, {}), std::nullopt},
      {"plainWithEncryptedMark", withMark(kEncryptedMark, plain), std::nullopt},
      {"encryptedButNotCompressed", withMark(kEncryptedMark, encryptedOnly), std::nullopt},
      {"encryptedAndTooLarge", withMark(kEncryptedMark, tooLarge), std::nullopt},
  };
  for (const auto& file : cases) {
    folder.write(std::string("package/") + file.name, {file.contents.begin(), file.contents.end()});
    EXPECT_TRUE(Util::getFileData(file.name) == file.decoded) << file.name;
    // In its raw form, a file is never decoded.
    EXPECT_TRUE(engine::files::read(file.name, engine::files::Form::Raw) == file.contents) << file.name;
  }

  const std::string noKey;
  Util::setProtectionKeys(noKey, noKey);
  EXPECT_FALSE(Util::getFileData("scrambled"));
  EXPECT_FALSE(Util::getFileData("encrypted"));
  EXPECT_EQ(Util::getFileData("plain"), plain);
}

class ResourceFolder : public test::ResourceTest {};

// The resource folder "Res" contains downloaded files. Its subfolder "assets" can contain copies of packaged files.
TEST_F(ResourceFolder, DownloadedFilesReplaceCopiedOnesAndThoseReplacePackagedOnes) {
  folder.write("package/ui/a", "packaged");
  folder.write("package/ui/b", "packaged");
  folder.write("package/ui/c", "packaged");
  folder.write("Res/ui/a", "downloaded");
  folder.write("Res/assets/ui/a", "copied");
  folder.write("Res/assets/ui/b", "copied");
  const auto read = [](const char* name) { return engine::files::readText(name).value_or("none"); };
  EXPECT_EQ(read("ui/a"), "downloaded");
  EXPECT_EQ(read("ui/b"), "copied");
  EXPECT_EQ(read("ui/c"), "packaged");
  EXPECT_EQ(read("ui"), "none") << "This is a folder.";

  Util::setResPath("");
  EXPECT_EQ(read("ui/a"), "packaged") << "There is no resource folder any more.";
}

TEST_F(ResourceFolder, PathOfTheResourceFolderEndsWithASlash) {
  const std::string withoutFinalSlash = resources.substr(0, resources.size() - 1);
  Util::setResPath(withoutFinalSlash);
  EXPECT_EQ(Util::RES_PATH.get(), resources);
}

class Folders : public test::ResourceTest {
 protected:
  static constexpr int kFolder = 0, kFile = 1, kMissing = -1;
  static int kindOf(const std::string& path) { return Util::is_dir(path); }

  static constexpr int kDeleted = 0, kFailed = -1;  // results of delete_dir
};

TEST_F(Folders, FoldersWithLongPathsAreCreatedAndDeleted) {
  const std::string outer = std::string(200, 'd') + "/";
  const std::string inner = outer + std::string(200, 'e') + "/";
  Util::mkMultiDir(root + inner + "file");
  EXPECT_EQ(kindOf(root + inner), kFolder);
  EXPECT_EQ(kindOf(root + inner + "file"), kMissing) << "Only the folders of this path must be created.";
  folder.write(inner + "file", "x");
  EXPECT_EQ(kindOf(root + inner + "file"), kFile);

  EXPECT_EQ(Util::delete_dir(root + outer), kDeleted);
  EXPECT_EQ(kindOf(root + outer), kMissing);
}

TEST_F(Folders, DeletingAFolderDoesNotDeleteTheTargetsOfItsLinks) {
  folder.write("outside/kept", "x");
  folder.write("deleted/file", "x");
  std::filesystem::create_directory_symlink(root + "outside", root + "deleted/link");
  EXPECT_EQ(Util::delete_dir(root + "deleted/"), kDeleted);
  EXPECT_EQ(kindOf(root + "outside/kept"), kFile);
}

TEST_F(Folders, FilesAndMissingFoldersAreNotDeletedAsFolders) {
  folder.write("file", "x");
  EXPECT_EQ(Util::delete_dir(root + "file"), kFailed);
  EXPECT_EQ(Util::delete_dir(root + "missing"), kFailed);
}

TEST(Helpers, TextsAreSplitAtASeparator) {
  EXPECT_THAT(Util::splitString("a,,b", ","), ElementsAre("a", "", "b"));
  EXPECT_THAT(Util::splitString("a##b##", "##"), ElementsAre("a", "b", ""));
  EXPECT_THAT(Util::splitString("", ","), ElementsAre(""));
}

TEST(Helpers, PartsOfATextAreReplacedOnce) {
  std::string text = "aXaXX";
  Util::string_replace(text, "X", "XX");
  EXPECT_EQ(text, "aXXaXXXX");
}

TEST(Helpers, OnlyEnglishLettersChangeTheirCase) {
  char letters[] = "Abäz{";
  Util::toUpper(letters);
  EXPECT_STREQ(letters, "ABäZ{");
  Util::toLower(letters);
  EXPECT_STREQ(letters, "abäz{");
}

TEST(Helpers, TimeBetweenTwoMomentsIsInMilliseconds) {
  const timeval early{10, 900'000}, late{12, 100'000};  // seconds and microseconds
  EXPECT_DOUBLE_EQ(Util::timesub(&late, &early), 1200);
  EXPECT_DOUBLE_EQ(Util::timesub(&late, nullptr), 0);
}

TEST(Helpers, DistancesAndAnglesOfPointsAreCalculated) {
  constexpr float kPi = std::numbers::pi_v<float>;
  EXPECT_FLOAT_EQ(Util::distance(1, 1, 4, 5), 5) << "The differences are 3 and 4.";
  EXPECT_FLOAT_EQ(Util::getRadian(0, 0, 0, -2), -kPi / 2) << "The second point is below the first one.";
  EXPECT_FLOAT_EQ(Util::getRadian(0, 0, -1, 0), kPi) << "The second point is to the left of the first one.";
}

TEST(Helpers, DebugLogCanBeSwitchedOffAndInsertsValuesAndCutsLongTexts) {
  constexpr size_t kLongestText = 16'384;
  std::vector<std::string> lines;
  const engine::LogSink previousSink = engine::setLogSink([&](const std::string& line) { lines.push_back(line); });

  Util::enableLog(false);
  Util::log("not logged");
  Util::enableLog(true);
  Util::log("%s %d", "100%s", 7);
  Util::log("%s", std::string(kLongestText + 1, 'x').c_str());
  engine::setLogSink(previousSink);

  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0], "base debug info: 100%s 7") << "A percent sign in a value has no effect.";
  EXPECT_EQ(lines[1], "base debug info: " + std::string(kLongestText, 'x')) << "A longer text must be cut.";
}

}  // namespace
