#include "vmlib/Util.h"

#include <gmock/gmock.h>
#include <zlib.h>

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

// Text that packs about as well as a table of the game.
Bytes sample(size_t size) {
  Bytes result(size);
  uint32_t state = 1;
  for (uint8_t& byte : result) {
    state = state * 1664525 + 1013904223;
    byte = "0123456789,\n\t +-"[state >> 28];
  }
  return result;
}

Bytes deflated(const Bytes& plain) {
  uLongf length = compressBound(plain.size());
  Bytes packed(length);
  EXPECT_EQ(compress(packed.data(), &length, plain.data(), plain.size()), Z_OK);
  packed.resize(length);
  return packed;
}

Bytes marked(std::string_view mark, const Bytes& payload) {
  Bytes file = bytes(mark);
  file.insert(file.end(), payload.begin(), payload.end());
  return file;
}

TEST(Xxtea, AgreesWithThePublishedExample) {
  const Bytes packed = VM::xxtea_encrypt(bytes("Hello World! 你好，中国！"), "1234567890");
  std::string hex;
  for (const uint8_t byte : packed) {
    char pair[3];
    std::snprintf(pair, sizeof pair, "%02x", byte);
    hex += pair;
  }
  EXPECT_EQ(hex, "427701d42d2b1d0a19d5e4623cce1db19b518bda4dae9eecaaf5fbe9c157bebac81d72fa");
  EXPECT_EQ(VM::xxtea_decrypt(packed, "1234567890"), bytes("Hello World! 你好，中国！"));
  EXPECT_FALSE(VM::xxtea_decrypt(packed, "1234567891"));
  EXPECT_FALSE(VM::xxtea_decrypt(Bytes(4), "1234567890"));
}

TEST(Inflate, GrowsAsNeededAndKnowsDamage) {
  const Bytes plain = sample(700'000);
  Bytes packed = deflated(plain);
  EXPECT_EQ(VM::ZipUtils::inflateMemory(packed), plain);
  EXPECT_EQ(VM::ZipUtils::inflateMemoryWithHint(packed, 0, plain.size()), plain);
  EXPECT_FALSE(VM::ZipUtils::inflateMemoryWithHint(packed, 100, plain.size() - 1));
  EXPECT_EQ(VM::ZipUtils::inflateMemory(deflated({})), Bytes());

  EXPECT_FALSE(VM::ZipUtils::inflateMemory(std::span(packed).first(packed.size() / 2)));
  EXPECT_FALSE(VM::ZipUtils::inflateMemory({}));
  packed[packed.size() / 2] ^= 0x55;
  EXPECT_FALSE(VM::ZipUtils::inflateMemory(packed));
}

class Protection : public test::ResourceTest {};

TEST_F(Protection, ScramblerFollowsItsDigits) {
  // Step 8: the places 16, 72 and so on get a digit of the key each, then all bytes the fourth digit.
  Bytes file(20, 0);
  Util::getDecryptData1(file, "271828");
  Bytes expected(20, '8');
  expected[16] ^= '2';
  EXPECT_EQ(file, expected);
  Util::getDecryptData1(file, "271828");
  EXPECT_EQ(file, Bytes(20, 0));

  Bytes standing(2, 0);
  Util::getDecryptData1(standing, "123450");
  EXPECT_THAT(standing, ElementsAre('1' ^ '2' ^ '3' ^ '4' ^ '5' ^ '0' ^ '4', '4'));
}

TEST_F(Protection, FilesAreRestoredAsTheyAreRead) {
  const Bytes plain = sample(30'000);
  Bytes scrambled = plain;
  Util::getDecryptData1(scrambled, "271828");
  const Bytes encrypted = VM::xxtea_encrypt(deflated(plain), "0123456789abcdef");
  const Bytes tooLong = VM::xxtea_encrypt(deflated(Bytes((10 << 20) + 1)), "0123456789abcdef");

  const struct {
    const char* name;
    Bytes stored;
    std::optional<Bytes> read;
  } cases[] = {
      {"plain", plain, plain},
      {"empty", {}, Bytes()},
      {"short", bytes("{vm#ef0"), bytes("{vm#ef0")},
      {"otherMark", bytes("{vm#ef03}abc"), bytes("{vm#ef03}abc")},
      {"scrambled", marked("{vm#ef01}", scrambled), plain},
      {"scrambledNothing", bytes("{vm#ef01}"), Bytes()},
      {"encrypted", marked("{vm#ef02}", encrypted), plain},
      {"encryptedNothing", bytes("{vm#ef02}"), std::nullopt},
      {"encryptedDamage", marked("{vm#ef02}", plain), std::nullopt},
      {"encryptedPlain", marked("{vm#ef02}", VM::xxtea_encrypt(plain, "0123456789abcdef")), std::nullopt},
      {"encryptedTooLong", marked("{vm#ef02}", tooLong), std::nullopt},
  };
  for (const auto& file : cases) {
    folder.write(std::string("package/") + file.name, {file.stored.begin(), file.stored.end()});
    EXPECT_TRUE(Util::getFileData(file.name) == file.read) << file.name;
    EXPECT_TRUE(engine::files::read(file.name, engine::files::Form::Raw) == file.stored) << file.name;
  }

  Util::setProtectionKeys("", "");
  EXPECT_FALSE(Util::getFileData("scrambled"));
  EXPECT_FALSE(Util::getFileData("encrypted"));
  EXPECT_EQ(Util::getFileData("plain"), plain);
}

TEST_F(Protection, ResourceFolderWinsOverThePackage) {
  folder.write("package/ui/a", "packaged");
  folder.write("package/ui/b", "packaged");
  folder.write("package/ui/c", "packaged");
  folder.write("Res/ui/a", "downloaded");
  folder.write("Res/assets/ui/a", "unpacked");
  folder.write("Res/assets/ui/b", "unpacked");
  const auto read = [](const char* name) { return engine::files::readText(name).value_or("none"); };
  EXPECT_EQ(read("ui/a"), "downloaded");
  EXPECT_EQ(read("ui/b"), "unpacked");
  EXPECT_EQ(read("ui/c"), "packaged");
  EXPECT_EQ(read("ui"), "none");
  Util::setResPath("");
  EXPECT_EQ(read("ui/a"), "packaged");
  Util::setResPath(resources.substr(0, resources.size() - 1));
  EXPECT_EQ(Util::RES_PATH.get(), resources);
}

class Folders : public test::ResourceTest {};

TEST_F(Folders, AreMadeAndDeletedWithoutFollowingLinks) {
  const std::string top = std::string(200, 'd') + "/", inner = top + std::string(200, 'e') + "/", deep = root + inner;
  Util::mkMultiDir(deep + "file");
  EXPECT_EQ(Util::is_dir(deep), 0);
  EXPECT_EQ(Util::is_dir(deep + "file"), -1);
  folder.write(inner + "file", "x");
  EXPECT_EQ(Util::is_dir(deep + "file"), 1);

  folder.write("outside/kept", "x");
  std::filesystem::create_directory_symlink(root + "outside", deep + "link");
  EXPECT_EQ(Util::delete_dir(deep + "file"), -1);
  EXPECT_EQ(Util::delete_dir(root + top), 0);
  EXPECT_EQ(Util::is_dir(root + top), -1);
  EXPECT_EQ(Util::is_dir(root + "outside/kept"), 1);
  EXPECT_EQ(Util::delete_dir(root + "nowhere"), -1);
}

TEST(Helpers, TextsAreCutAndChanged) {
  EXPECT_THAT(Util::splitString("a,,b", ","), ElementsAre("a", "", "b"));
  EXPECT_THAT(Util::splitString("a##b##", "##"), ElementsAre("a", "b", ""));
  EXPECT_THAT(Util::splitString("", ","), ElementsAre(""));

  std::string text = "aXaXX";
  Util::string_replace(text, "X", "XX");
  EXPECT_EQ(text, "aXXaXXXX");
  char letters[] = "Ab\xC3\xA4z{";
  Util::toUpper(letters);
  EXPECT_STREQ(letters, "AB\xC3\xA4Z{");
  Util::toLower(letters);
  EXPECT_STREQ(letters, "ab\xC3\xA4z{");
}

TEST(Helpers, TimeAndGeometry) {
  const timeval early{10, 900'000}, late{12, 100'000};
  EXPECT_DOUBLE_EQ(Util::timesub(&late, &early), 1200);
  EXPECT_DOUBLE_EQ(Util::timesub(&late, nullptr), 0);
  EXPECT_FLOAT_EQ(Util::distance(1, 1, 4, 5), 5);
  EXPECT_FLOAT_EQ(Util::getRadian(0, 0, 0, -2), -1.5707964f);
  EXPECT_FLOAT_EQ(Util::getRadian(0, 0, -1, 0), 3.1415927f);
}

TEST(Helpers, DebugLogCanBeSwitchedAndCutsLongLines) {
  std::vector<std::string> lines;
  const engine::LogSink former = engine::setLogSink([&](const std::string& line) { lines.push_back(line); });
  Util::enableLog(false);
  Util::log("unheard");
  Util::enableLog(true);
  Util::log("%s %d", "100%s", 7);
  Util::log("%s", std::string(20'000, 'x').c_str());
  engine::setLogSink(former);
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0], "base debug info: 100%s 7");
  EXPECT_EQ(lines[1], "base debug info: " + std::string(16'384, 'x'));
}

}  // namespace
