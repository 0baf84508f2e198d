#pragma once

#include <cstdint>
#include <string>

namespace Halvorn {

// Names of the configuration, the string table and the log.
inline constexpr const char* g_ConfigFile[] = {"localization/config.xml", "localization/chs/fonts/strings.xml",
                                               "game.log"};

// What config.xml and the platform side say about this installation.
namespace Config {

extern int32_t g_iPlatfromID;
extern std::string g_szLanguage;  // "_chs" or "_eng", as the device speaks; nobody reads it yet
extern bool isVerifty;
extern bool isVerExtreme;
extern bool UsDollarOrCNY;
extern bool crossSuitOpen;

extern std::string g_szPlatformAlly;
extern std::string g_szIpAddress, g_szServerPort;  // the login server
extern std::string g_szUpdateCfgUrl;
extern std::string g_szNotifyUrl;  // format with one %d, the server number
extern std::string URL_TRANSACTIONCODE, URL_VERIFYRECEIPT, URL_PAY;
extern std::string g_szFeedbackUrl;

// Key of the transport's handshake and the two keys of the protected resource files. Settings: there is none in the
// code.
extern std::string handshakeKey;
extern std::string resourceScramblerKey, resourceCipherKey;

// The app's version "a.b.c" as the platform side tells it, and its parts.
extern std::string g_Version;
extern int32_t g_iMainVersion, g_iMajorVersion, g_iMinorVersion;

// Who the app is to the SDKs of others.
extern std::string voiceApplicationId;  // 6 digits
extern std::string analyticsApplicationId, analyticsChannel;

// The class that answers for the platform side; it names itself at start.
extern std::string JNI_CLASSNAME;
extern std::string VoPath;  // the folder for voice recordings
// Device identifiers; either may be empty.
extern std::string IMEI, MAC;
// Version of the downloaded resources: in force, and as the platform side remembers it (0 for none).
extern int32_t g_iResVersion, g_iDBVersion;

// Reads config.xml. What it doesn't say keeps its value.
void initializeLocalization();

bool isIp(const char* text);

}  // namespace Config
}  // namespace Halvorn
