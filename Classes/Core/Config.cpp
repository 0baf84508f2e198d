#include "Classes/Core/Config.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "Classes/Core/Format.h"
#include "engine/Device.h"
#include "engine/InstalledFiles.h"
#include "engine/PropertyList.h"

namespace Halvorn::Config {

int32_t g_iPlatfromID = 0;
std::string g_szLanguage;
bool isVerifty = true;
bool isVerExtreme = true;
bool UsDollarOrCNY = true;
bool crossSuitOpen = false;

std::string g_szPlatformAlly = "unknown";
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
int32_t g_iMainVersion = 0, g_iMajorVersion = 0, g_iMinorVersion = 0;

std::string JNI_CLASSNAME, VoPath, IMEI, MAC;
int32_t g_iResVersion = 0, g_iDBVersion = 0;

namespace {

constexpr const char* kPlatform = "android";

void take(const engine::PropertyList& entry, std::string& value) {
  if (!entry.empty()) value = entry.text();
}

}  // namespace

void initializeLocalization() {
  g_iPlatfromID = 0;
  const auto config = engine::PropertyList::load(g_ConfigFile[0]);
  if (config.empty()) return;

  g_szLanguage = engine::deviceLanguage() == "zh" ? "_chs" : "_eng";
  isVerifty = config["isVerifty"].flag(isVerifty);
  isVerExtreme = config["isVerExtreme"].flag(isVerExtreme);
  UsDollarOrCNY = config["UsDollarOrCNY"].flag(UsDollarOrCNY);
  crossSuitOpen = config["crossSuitOpen"].flag(crossSuitOpen);

  int32_t main, major, minor;
  if (std::ranges::count(g_Version, '.') == 2 &&
      std::sscanf(g_Version.c_str(), "%d.%d.%d", &main, &major, &minor) == 3) {
    g_iMainVersion = main;
    g_iMajorVersion = major;
    g_iMinorVersion = minor;
  }

  // Who sends an update must not be able to send the players and their passwords elsewhere.
  const auto installed = engine::PropertyList::load(engine::files::installedPath(g_ConfigFile[0]));
  const auto ofAlly = [&](const char* key) { return installed[key][kPlatform][g_szPlatformAlly]; };
  const std::string loginServer = ofAlly("LoginAlly").text();
  if (const size_t colon = loginServer.rfind(':'); colon != std::string::npos) {
    g_szIpAddress = loginServer.substr(0, colon);
    g_szServerPort = loginServer.substr(colon + 1);
  }
  if (const auto& url = installed["updatecfgUrl"][kPlatform]; !url.empty()) {
    g_szUpdateCfgUrl = formatText(url.text(), g_szPlatformAlly);
  }
  take(ofAlly("URL_TRANSACTIONCODE"), URL_TRANSACTIONCODE);
  take(ofAlly("URL_VERIFYRECEIPT"), URL_VERIFYRECEIPT);
  take(ofAlly("pCallBackUrl"), URL_PAY);
  take(ofAlly("notifyUrl"), g_szNotifyUrl);
  take(ofAlly("feedbackUrl"), g_szFeedbackUrl);

  take(installed["handshakeKey"], handshakeKey);
  take(installed["resourceScramblerKey"], resourceScramblerKey);
  take(installed["resourceCipherKey"], resourceCipherKey);

  take(installed["voiceApplicationId"], voiceApplicationId);
  take(installed["analyticsApplicationId"], analyticsApplicationId);
  take(installed["analyticsChannel"], analyticsChannel);
}

bool isIp(const char* text) {
  return text && std::string_view(text).substr(0, 128).find_first_not_of("0123456789.") == std::string_view::npos;
}

}  // namespace Halvorn::Config
