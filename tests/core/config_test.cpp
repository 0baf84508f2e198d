#include "Classes/Core/Config.h"

#include <string>

#include "engine/Device.h"
#include "tests/core/Fixture.h"
#include "tests/support/Places.h"

using namespace Halvorn;

namespace {

class ConfigTest : public test::CoreTest {
 protected:
  ~ConfigTest() override { engine::setDeviceLanguage(""); }

  void readSettings(const std::string& entries) {
    folder.write(kSettingsFile, "<plist><dict>" + entries + "</dict></plist>");
    Config::initializeLocalization();
  }
  static std::string entry(const std::string& key, const std::string& value) {
    return "<key>" + key + "</key><string>" + value + "</string>";
  }
  // Returns a setting whose value depends on the platform and the distribution channel. The game reads the values for
  // "android", and the channel of the tests is "unknown".
  static std::string channelEntry(const std::string& key, const std::string& value) {
    return "<key>" + key + "</key><dict><key>android</key><dict>" + entry("unknown", value) + "</dict></dict>";
  }
};

TEST_F(ConfigTest, MissingAndInvalidSettingsKeepTheirValues) {
  Config::g_szFeedbackUrl = "old";
  Config::g_szIpAddress = "old";
  Config::isVerExtreme = true;
  Config::g_iPlatfromID = 5;

  readSettings(entry("isVerifty", "0") + channelEntry("LoginAlly", "no port") +
               channelEntry("notifyUrl", "http://host/%d"));
  EXPECT_FALSE(Config::isVerifty) << "A valid setting must be read.";
  EXPECT_EQ(Config::g_szNotifyUrl, "http://host/%d");

  EXPECT_TRUE(Config::isVerExtreme) << "This setting is missing in the file.";
  EXPECT_EQ(Config::g_szFeedbackUrl, "old") << "This setting is missing in the file.";
  EXPECT_EQ(Config::g_szIpAddress, "old") << "An address without a port is invalid.";
  EXPECT_EQ(Config::g_iPlatfromID, 0) << "The platform's id isn't a setting. It is reset each time.";
}

TEST_F(ConfigTest, LanguageIsThatOfTheDevice) {
  engine::setDeviceLanguage("zh");
  readSettings(entry("Language", "_eng"));
  EXPECT_EQ(Config::g_szLanguage, "_chs") << "The device's language takes precedence over the file.";
  engine::setDeviceLanguage("de");
  readSettings(entry("Language", "_chs"));
  EXPECT_EQ(Config::g_szLanguage, "_eng") << "The game is in English for all languages except Chinese.";
}

TEST_F(ConfigTest, AddressesDependOnTheDistributionChannel) {
  readSettings("<key>updatecfgUrl</key><dict>" + entry("android", "http://host/%s/%n") + "</dict>" +
               channelEntry("LoginAlly", "login.example:7001"));
  EXPECT_EQ(Config::g_szUpdateCfgUrl, "http://host/unknown/%n")
      << "Only \"%s\" stands for the channel, which is \"unknown\".";
  EXPECT_EQ(Config::g_szIpAddress, "login.example");
  EXPECT_EQ(Config::g_szServerPort, "7001");
}

TEST_F(ConfigTest, DownloadedSettingsCannotChangeServersAndKeys) {
  // Returns the text of a settings file in which all addresses and keys have the same value. `isVerifty` is a setting
  // that isn't about servers or keys.
  const auto settings = [](const std::string& value, const std::string& isVerifty) {
    std::string entries = entry("isVerifty", isVerifty) + entry("handshakeKey", value) +
                          channelEntry("LoginAlly", value + ":7001") + "<key>updatecfgUrl</key><dict>" +
                          entry("android", value) + "</dict>";
    for (const char* url : {"URL_TRANSACTIONCODE", "URL_VERIFYRECEIPT", "pCallBackUrl", "notifyUrl", "feedbackUrl"}) {
      entries += channelEntry(url, value);
    }
    return "<plist><dict>" + entries + "</dict></plist>";
  };

  folder.write(kSettingsFile, settings("installed", "1"));
  folder.write("update/config.xml", settings("downloaded", "0"));
  // The game now reads the download.
  engine::files::setPathHook([&](const std::string&) { return folder.path / "update/config.xml"; });
  Config::initializeLocalization();
  engine::files::setPathHook({});

  EXPECT_FALSE(Config::isVerifty) << "A download may change this setting.";
  for (const std::string& value :
       {Config::g_szIpAddress, Config::g_szUpdateCfgUrl, Config::g_szNotifyUrl, Config::URL_TRANSACTIONCODE,
        Config::URL_VERIFYRECEIPT, Config::URL_PAY, Config::g_szFeedbackUrl, Config::handshakeKey}) {
    EXPECT_EQ(value, "installed");
  }
}

TEST_F(ConfigTest, VersionsWithoutExactlyThreeNumbersAreIgnored) {
  constexpr const char* kValidVersion = "1.20.3";
  for (const char* version : {kValidVersion, "2.1", "2.1.0.4", "", "a.b.c"}) {
    Config::g_Version = version;
    readSettings(entry("Language", "_chs"));  // also reads the version
    SCOPED_TRACE("version \"" + Config::g_Version + "\": the numbers must be those of the valid version");
    EXPECT_EQ(Config::g_iMainVersion, 1);
    EXPECT_EQ(Config::g_iMajorVersion, 20);
    EXPECT_EQ(Config::g_iMinorVersion, 3);
  }
}

TEST_F(ConfigTest, InstalledFileHasEverySetting) {
  // Earlier tests may have read other settings.
  for (std::string* value :
       {&Config::g_szIpAddress, &Config::g_szServerPort, &Config::g_szUpdateCfgUrl, &Config::g_szNotifyUrl,
        &Config::URL_TRANSACTIONCODE, &Config::URL_VERIFYRECEIPT, &Config::URL_PAY, &Config::g_szFeedbackUrl,
        &Config::handshakeKey, &Config::resourceScramblerKey, &Config::resourceCipherKey}) {
    value->clear();
  }
  engine::files::setRoots({kSourceFolder + "/content"});
  Config::initializeLocalization();

  // All addresses are those of the test servers.
  EXPECT_EQ(Config::g_szIpAddress + ":" + Config::g_szServerPort, "127.0.0.1:7001");
  for (const std::string& url : {Config::g_szUpdateCfgUrl, Config::g_szNotifyUrl, Config::URL_TRANSACTIONCODE,
                                 Config::URL_VERIFYRECEIPT, Config::URL_PAY, Config::g_szFeedbackUrl}) {
    EXPECT_TRUE(url.starts_with("http://127.0.0.1:7080/")) << url;
  }
  EXPECT_THAT(Config::handshakeKey, testing::MatchesRegex("([0-9][A-Z]){3}[0-9]"));
  EXPECT_THAT(Config::resourceScramblerKey, testing::MatchesRegex("[0-9]{6}"));
  EXPECT_EQ(Config::resourceCipherKey.size(), 16u);
}

TEST(IpAddressTest, AddressesConsistOfDigitsAndDots) {
  EXPECT_TRUE(Config::isIp("127.0.0.1"));
  EXPECT_TRUE(Config::isIp("")) << "An empty text has no other characters.";
  EXPECT_FALSE(Config::isIp("login.example"));
  EXPECT_FALSE(Config::isIp(nullptr));
}

}  // namespace
