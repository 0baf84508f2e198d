/*
 * Checks how Config reads its settings from a property list in XML into static members. The tests
 * build such lists from small text functions, write them to the temporary folder, call
 * Config::initializeLocalization() and compare the members. The members keep their values from one
 * test to the next, so a test first sets or reads the values that it relies on. A hook for paths
 * stands in for an update that has downloaded another settings file, and the last tests with the
 * fixture read the settings in the source folder.
 */
#include "Classes/Core/Config.h"

#include <string>
#include <vector>

#include "engine/Device.h"
#include "tests/core/Fixture.h"
#include "tests/support/Places.h"

using namespace Halvorn;
using testing::Each;
using testing::ElementsAre;
using testing::MatchesRegex;
using testing::StartsWith;

namespace {

class ConfigTest : public test::CoreTest {
 protected:
  // The device's language is global. Without this reset, the language of one test would decide the
  // results of later ones.
  ~ConfigTest() override { engine::setDeviceLanguage(""); }

  void readSettings(const std::string& entries) const {
    folder.write(kSettingsFile, plist(entries));
    Config::initializeLocalization();
  }
  // For tests that need a reading to take place, but not a particular setting.
  void readAnySettings() const { readSettings(allFeaturesEntry(true)); }
  // Reads the settings when an update has downloaded another settings file.
  void readSettingsAfterUpdate(const std::string& installedEntries, const std::string& downloadedEntries) const {
    folder.write("download.xml", plist(downloadedEntries));
    // The hook answers each path with the downloaded file, whatever name is asked for. It uses the
    // folder of this fixture, so it must be removed after the reading, before the fixture is
    // destroyed.
    engine::files::setPathHook([&](const std::string&) { return folder.path / "download.xml"; });
    readSettings(installedEntries);
    engine::files::setPathHook({});
  }
  // Reads the settings that are installed with the game.
  void readInstalledSettings() const {
    readSettings(addressesAndKeys("old"));  // replaces the values of earlier tests
    // From here on, files come from the source folder instead of the temporary one. The
    // constructor of CoreTest sets the root again for the next test.
    engine::files::setRoots({kSourceFolder + "/content"});
    Config::initializeLocalization();
  }

  static std::string plist(const std::string& entries) { return "<plist><dict>" + entries + "</dict></plist>"; }
  static std::string entry(const std::string& key, const std::string& value) {
    return "<key>" + key + "</key><string>" + value + "</string>";
  }
  // Returns a setting whose value depends on the platform. The game reads the value for "android".
  static std::string platformEntry(const std::string& key, const std::string& valueTag) {
    // The value is wrapped in a dictionary whose key is the platform. The tag comes from the
    // caller, so the value can be a text or another dictionary.
    return "<key>" + key + "</key><dict><key>android</key>" + valueTag + "</dict>";
  }
  // Returns a setting whose value also depends on the distribution channel.
  static std::string channelEntry(const std::string& key, const std::string& entriesOfChannels) {
    // This gives three levels: the setting, the platform and the channel. For example, notifyUrl
    // contains android, which contains "unknown" with the address.
    return platformEntry(key, "<dict>" + entriesOfChannels + "</dict>");
  }
  static constexpr const char* kOwnChannel = "unknown";  // distribution channel of the tests

  // The switch is stored as a text, and Config::showsAllFeatures() returns it.
  static std::string allFeaturesEntry(bool areShown) { return entry("isVerifty", areShown ? "1" : "0"); }
  static std::string loginServersEntry(const std::string& addressesOfChannels) {
    return channelEntry("LoginAlly", addressesOfChannels);
  }
  static std::string updateUrl(const std::string& url) {
    return platformEntry("updatecfgUrl", "<string>" + url + "</string>");
  }

  // Returns settings in which all addresses and keys have the same value.
  static std::string addressesAndKeys(const std::string& value) {
    // A login server without a port would be ignored, hence the ":1". Config splits it off, so
    // that g_szIpAddress is equal to the plain value again.
    std::string entries = updateUrl(value) + loginServersEntry(entry(kOwnChannel, value + ":1")) +
                          entry("handshakeKey", value) + entry("resourceScramblerKey", value) +
                          entry("resourceCipherKey", value);
    for (const char* url : {"URL_TRANSACTIONCODE", "URL_VERIFYRECEIPT", "pCallBackUrl", "notifyUrl", "feedbackUrl"}) {
      entries += channelEntry(url, entry(kOwnChannel, value));
    }
    return entries;
  }
  // The members that are filled from updateUrl() and the five keys in the loop of
  // addressesAndKeys(). The login server and the keys aren't among them, so tests check those
  // separately.
  static std::vector<std::string> webAddresses() {
    return {Config::g_szUpdateCfgUrl,  Config::g_szNotifyUrl, Config::URL_TRANSACTIONCODE,
            Config::URL_VERIFYRECEIPT, Config::URL_PAY,       Config::g_szFeedbackUrl};
  }
};

// The feedback address and the switch are set by hand and are missing from the file. The changed
// feature switch proves that the file was read at all.
TEST_F(ConfigTest, MissingSettingsKeepTheirValues) {
  Config::g_szFeedbackUrl = "old";
  Config::isVerExtreme = true;
  readSettings(allFeaturesEntry(false));
  EXPECT_FALSE(Config::showsAllFeatures()) << "This is the only setting in the file.";
  EXPECT_EQ(Config::g_szFeedbackUrl, "old");
  EXPECT_TRUE(Config::isVerExtreme);
}

// The 5 must be overwritten although the file has no entry for the platform.
TEST_F(ConfigTest, PlatformIdIsAlwaysZero) {
  Config::g_iPlatfromID = 5;
  readAnySettings();
  EXPECT_EQ(Config::g_iPlatfromID, 0);
}

// In both halves the file names the other language, so the result can't come from the file.
TEST_F(ConfigTest, LanguageIsThatOfTheDevice) {
  engine::setDeviceLanguage("zh");
  readSettings(entry("Language", "_eng"));
  EXPECT_EQ(Config::g_szLanguage, "_chs") << "The device's language takes precedence over the file.";
  engine::setDeviceLanguage("de");
  readSettings(entry("Language", "_chs"));
  EXPECT_EQ(Config::g_szLanguage, "_eng") << "The game is in English for all languages except Chinese.";
}

// The text is split into address and port at the colon. The entry of the other channel must have
// no effect.
TEST_F(ConfigTest, EachDistributionChannelHasItsOwnLoginServer) {
  readSettings(loginServersEntry(entry(kOwnChannel, "own.example:7001") + entry("other", "other.example:7002")));
  EXPECT_EQ(Config::g_szIpAddress, "own.example");
  EXPECT_EQ(Config::g_szServerPort, "7001");
}

// The first reading sets a known server. The second has no colon, so it must leave that server in
// place.
TEST_F(ConfigTest, ALoginServerWithoutAPortIsIgnored) {
  readSettings(loginServersEntry(entry(kOwnChannel, "old.example:7001")));
  readSettings(loginServersEntry(entry(kOwnChannel, "new.example")));
  EXPECT_EQ(Config::g_szIpAddress, "old.example");
}

TEST_F(ConfigTest, OnlyPercentSInTheUpdateUrlIsReplacedByTheDistributionChannel) {
  readSettings(updateUrl("http://host/%s/%n") + channelEntry("notifyUrl", entry(kOwnChannel, "http://host/%d")));
  EXPECT_EQ(Config::g_szUpdateCfgUrl, "http://host/" + std::string(kOwnChannel) + "/%n");
  EXPECT_EQ(Config::g_szNotifyUrl, "http://host/%d") << "Other addresses must not change.";
}

// Both files contain the same settings with different values, so each member shows which file it
// comes from. The feature switch is the counter-check: its value shows that the downloaded file
// was really read.
TEST_F(ConfigTest, DownloadedSettingsCannotChangeAddressesAndKeys) {
  const std::string installedSettings = addressesAndKeys("installed") + allFeaturesEntry(true);
  const std::string downloadedSettings = addressesAndKeys("downloaded") + allFeaturesEntry(false);
  readSettingsAfterUpdate(installedSettings, downloadedSettings);
  EXPECT_THAT(webAddresses(), Each("installed"));
  EXPECT_EQ(Config::g_szIpAddress, "installed");
  EXPECT_EQ(Config::handshakeKey, "installed");
  EXPECT_FALSE(Config::showsAllFeatures()) << "A download may change other settings.";
}

TEST_F(ConfigTest, VersionsWithoutExactlyThreeNumbersAreIgnored) {
  const auto readVersion = [this](const char* version) {
    Config::g_Version = version;
    readAnySettings();  // also splits the version into its numbers
    return std::vector{Config::g_iMainVersion, Config::g_iMajorVersion, Config::g_iMinorVersion};
  };
  // This valid version must come first, because the loop below expects its numbers to survive each
  // invalid one.
  EXPECT_THAT(readVersion("1.20.3"), ElementsAre(1, 20, 3));
  for (const char* invalid : {"2.1", "2.1.0.4", "", "a.b.c"}) {
    EXPECT_THAT(readVersion(invalid), ElementsAre(1, 20, 3)) << '"' << invalid << "\" must not change the numbers.";
  }
}

// The addresses can't be left over from the temporary file, in which all of them are "old".
TEST_F(ConfigTest, InstalledAddressesAreThoseOfTheTestServers) {
  readInstalledSettings();
  EXPECT_EQ(Config::g_szIpAddress + ":" + Config::g_szServerPort, "127.0.0.1:7001");
  EXPECT_THAT(webAddresses(), Each(StartsWith("http://127.0.0.1:7080/")));
}

TEST_F(ConfigTest, InstalledKeysHaveTheRequiredForm) {
  readInstalledSettings();
  // The expression must match the whole key: three pairs of a digit and a capital, and then a
  // digit, seven characters in all.
  EXPECT_THAT(Config::handshakeKey, MatchesRegex("([0-9][A-Z]){3}[0-9]")) << "Digits and capitals must alternate.";
  EXPECT_THAT(Config::resourceScramblerKey, MatchesRegex("[0-9]{6}")) << "This key must have six digits.";
  EXPECT_EQ(Config::resourceCipherKey.size(), 16u) << "This key must have 16 characters.";
}

// The check looks only at the characters, so it doesn't prove that a text is a complete address. A
// null pointer gives false.
TEST(IpAddressTest, AddressesConsistOfDigitsAndDots) {
  EXPECT_TRUE(Config::isIp("127.0.0.1"));
  EXPECT_TRUE(Config::isIp("")) << "An empty text has no other characters.";
  EXPECT_FALSE(Config::isIp("login.example"));
  EXPECT_FALSE(Config::isIp(nullptr));
}

}  // namespace
