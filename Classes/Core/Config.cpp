#include "Classes/Core/Config.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "Classes/Core/Format.h"
#include "engine/Device.h"
#include "engine/InstalledFiles.h"
#include "engine/PropertyList.h"

namespace Halvorn::Config {

bool isVerifty = true;
bool isVerExtreme = true;
bool UsDollarOrCNY = true;
bool crossSuitOpen = false;

std::string g_szIpAddress, g_szServerPort;
std::string g_szUpdateCfgUrl;
std::string g_szNotifyUrl;
std::string URL_TRANSACTIONCODE, URL_VERIFYRECEIPT, URL_PAY;
std::string g_szFeedbackUrl;

std::string handshakeKey;
std::string resourceScramblerKey, resourceCipherKey;

std::string voiceApplicationId;
std::string analyticsApplicationId, analyticsChannel;

std::string g_Version;
int32_t g_iMainVersion = 0;
int32_t g_iMajorVersion = 0;
int32_t g_iMinorVersion = 0;

std::string JNI_CLASSNAME, VoPath, IMEI, MAC;

std::string g_szPlatformAlly = "unknown";
int32_t g_iPlatfromID = 0;
std::string g_szLanguage;
int32_t g_iResVersion = 0;
int32_t g_iDBVersion = 0;

namespace {

// Platform whose addresses the game reads from config.xml. The desktop uses those of phones.
constexpr const char* kPlatform = "android";

void readSwitches(const engine::PropertyList& config) {
  isVerifty = config["isVerifty"].flag(isVerifty);
  isVerExtreme = config["isVerExtreme"].flag(isVerExtreme);
  UsDollarOrCNY = config["UsDollarOrCNY"].flag(UsDollarOrCNY);
  crossSuitOpen = config["crossSuitOpen"].flag(crossSuitOpen);
}

// Splits the app's version into its three numbers. Ignores a version that has another form.
void splitVersion() {
  if (std::ranges::count(g_Version, '.') != 2) return;

  int32_t mainVersion = 0, majorVersion = 0, minorVersion = 0;
  const int numbersRead = std::sscanf(g_Version.c_str(), "%d.%d.%d", &mainVersion, &majorVersion, &minorVersion);
  if (numbersRead != 3) return;

  g_iMainVersion = mainVersion;
  g_iMajorVersion = majorVersion;
  g_iMinorVersion = minorVersion;
}

// Copies the text of an entry. If the entry is missing, the value stays as it is.
void readText(const engine::PropertyList& entry, std::string& value) {
  if (!entry.empty()) value = entry.text();
}

void readAddresses(const engine::PropertyList& config) {
  const auto entryOfChannel = [&](const char* key) { return config[key][kPlatform][g_szPlatformAlly]; };

  const std::string loginServer = entryOfChannel("LoginAlly").text();  // "address:port"
  const size_t colon = loginServer.rfind(':');
  if (colon != std::string::npos) {
    g_szIpAddress = loginServer.substr(0, colon);
    g_szServerPort = loginServer.substr(colon + 1);
  }

  // All channels share this address, which contains "%s" in place of the channel's name.
  const engine::PropertyList& updateUrl = config["updatecfgUrl"][kPlatform];
  if (!updateUrl.empty()) g_szUpdateCfgUrl = formatText(updateUrl.text(), g_szPlatformAlly);

  readText(entryOfChannel("URL_TRANSACTIONCODE"), URL_TRANSACTIONCODE);
  readText(entryOfChannel("URL_VERIFYRECEIPT"), URL_VERIFYRECEIPT);
  readText(entryOfChannel("pCallBackUrl"), URL_PAY);
  readText(entryOfChannel("notifyUrl"), g_szNotifyUrl);
  readText(entryOfChannel("feedbackUrl"), g_szFeedbackUrl);
}

void readKeysAndIds(const engine::PropertyList& config) {
  readText(config["handshakeKey"], handshakeKey);
  readText(config["resourceScramblerKey"], resourceScramblerKey);
  readText(config["resourceCipherKey"], resourceCipherKey);

  readText(config["voiceApplicationId"], voiceApplicationId);
  readText(config["analyticsApplicationId"], analyticsApplicationId);
  readText(config["analyticsChannel"], analyticsChannel);
}

}  // namespace

void initializeLocalization() {
  g_iPlatfromID = 0;
  const auto config = engine::PropertyList::load(kSettingsFile);
  if (config.empty()) return;

  g_szLanguage = engine::deviceLanguage() == "zh" ? "_chs" : "_eng";
  readSwitches(config);
  splitVersion();

  // `config` can come from a downloaded update. Addresses and keys must come from the installed file. Otherwise, a
  // forged update could send the players and their passwords to another server.
  const auto installedConfig = engine::PropertyList::load(engine::files::installedPath(kSettingsFile));
  readAddresses(installedConfig);
  readKeysAndIds(installedConfig);
}

bool isIp(const char* text) {
  if (!text) return false;
  const std::string_view checked = std::string_view(text).substr(0, 128);
  return checked.find_first_not_of("0123456789.") == std::string_view::npos;
}

}  // namespace Halvorn::Config
