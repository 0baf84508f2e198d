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
  // Returns a setting whose value depends on the platform and the distribution channel.
  static std::string platformEntry(const std::string& key, const std::string& value) {
    return "<key>" + key + "</key><dict><key>android</key><dict><key>unknown</key><string>" + value +
           "</string></dict></dict>";
  }
};

TEST_F(ConfigTest, SettingsThatTheFileLacksKeepTheirValues) {
  Config::g_szFeedbackUrl = "old";
  Config::g_szIpAddress = "old";
  Config::isVerExtreme = true;
  Config::g_iPlatfromID = 5;
  engine::setDeviceLanguage("zh");
  readSettings("<key>Language</key><string>_eng</string><key>isVerifty</key><string>0</string>" +
               platformEntry("LoginAlly", "no port") + platformEntry("notifyUrl", "http://host/%d"));
  EXPECT_EQ(Config::g_iPlatfromID, 0);
  EXPECT_EQ(Config::g_szLanguage, "_chs") << "The device's language takes precedence over the file.";
  EXPECT_FALSE(Config::isVerifty);
  EXPECT_TRUE(Config::isVerExtreme);
  EXPECT_EQ(Config::g_szNotifyUrl, "http://host/%d");
  EXPECT_EQ(Config::g_szFeedbackUrl, "old");
  EXPECT_EQ(Config::g_szIpAddress, "old") << "An address without a port is invalid.";

  engine::setDeviceLanguage("de");
  readSettings("<key>updatecfgUrl</key><dict><key>android</key><string>http://host/%s/%n</string></dict>" +
               platformEntry("LoginAlly", "login.example:7001"));
  EXPECT_EQ(Config::g_szLanguage, "_eng");
  EXPECT_EQ(Config::g_szUpdateCfgUrl, "http://host/unknown/%n");
  EXPECT_EQ(Config::g_szIpAddress, "login.example");
  EXPECT_EQ(Config::g_szServerPort, "7001");
}

TEST_F(ConfigTest, DownloadedSettingsCannotChangeServersAndKeys) {
  const auto settingsFile = [](const std::string& host, const char* isVerifty) {
    std::string entries = "<key>isVerifty</key><string>" + std::string(isVerifty) + "</string>" +
                          platformEntry("LoginAlly", host + ":7001") +
                          "<key>updatecfgUrl</key><dict><key>android</key><string>" + host +
                          "</string></dict><key>handshakeKey</key><string>" + host + "</string>";
    for (const char* url : {"URL_TRANSACTIONCODE", "URL_VERIFYRECEIPT", "pCallBackUrl", "notifyUrl", "feedbackUrl"}) {
      entries += platformEntry(url, host);
    }
    return "<plist><dict>" + entries + "</dict></plist>";
  };
  folder.write(kSettingsFile, settingsFile("installed", "1"));
  folder.write("update/config.xml", settingsFile("downloaded", "0"));
  engine::files::setPathHook([&](const std::string&) { return folder.path / "update/config.xml"; });
  Config::initializeLocalization();
  engine::files::setPathHook({});
  EXPECT_FALSE(Config::isVerifty) << "A download may change this setting, which isn't about servers or keys.";
  for (const std::string& value :
       {Config::g_szIpAddress, Config::g_szUpdateCfgUrl, Config::g_szNotifyUrl, Config::URL_TRANSACTIONCODE,
        Config::URL_VERIFYRECEIPT, Config::URL_PAY, Config::g_szFeedbackUrl, Config::handshakeKey}) {
    EXPECT_EQ(value, "installed");
  }
}

TEST_F(ConfigTest, VersionsWithoutExactlyThreeNumbersAreIgnored) {
  for (const char* version : {"1.20.3", "2.1", "2.1.0.4", "", "a.b.c"}) {
    Config::g_Version = version;
    readSettings("<key>Language</key><string>_chs</string>");
    EXPECT_EQ(Config::g_iMainVersion, 1) << version;
    EXPECT_EQ(Config::g_iMajorVersion, 20) << version;
    EXPECT_EQ(Config::g_iMinorVersion, 3) << version;
  }
}

TEST_F(ConfigTest, InstalledFileHasEverySetting) {
  for (std::string* value :
       {&Config::g_szIpAddress, &Config::g_szServerPort, &Config::g_szUpdateCfgUrl, &Config::g_szNotifyUrl,
        &Config::URL_TRANSACTIONCODE, &Config::URL_VERIFYRECEIPT, &Config::URL_PAY, &Config::g_szFeedbackUrl,
        &Config::handshakeKey, &Config::resourceScramblerKey, &Config::resourceCipherKey}) {
    value->clear();
  }
  engine::files::setRoots({kSourceFolder + "/content"});
  Config::initializeLocalization();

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
  EXPECT_TRUE(Config::isIp(""));
  EXPECT_FALSE(Config::isIp("login.example"));
  EXPECT_FALSE(Config::isIp(nullptr));
}

}  // namespace
