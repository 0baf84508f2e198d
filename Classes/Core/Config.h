#pragma once

#include <cstdint>
#include <string>

namespace Halvorn {

// Names of three files. The constants below say which.
inline constexpr const char* g_ConfigFile[] = {"localization/config.xml", "localization/chs/fonts/strings.xml",
                                               "game.log"};
inline constexpr const char* kSettingsFile = g_ConfigFile[0];
inline constexpr const char* kStringTableFile = g_ConfigFile[1];
inline constexpr const char* kLogFile = g_ConfigFile[2];

// Settings of this installation. Most of them come from config.xml, the others from the platform side.
namespace Config {

// --- Reading config.xml

// Reads config.xml and splits g_Version into its numbers. Settings that the file lacks keep their values.
void initializeLocalization();

// --- Settings from config.xml that a downloaded update can change

// Whether all features are shown. If not, the hub hides some buttons, for example those of the arena, the guild and the
// chat. Gift codes and the notice are hidden, too.
extern bool isVerifty;
inline bool showsAllFeatures() { return isVerifty; }

extern bool isVerExtreme;   // the shop sells the supremacy card
extern bool UsDollarOrCNY;  // true for prices in dollars, false for yuan
extern bool crossSuitOpen;  // duels between servers are open

// --- Settings from config.xml that an update can't change

// Address and port of the login server.
extern std::string g_szIpAddress, g_szServerPort;

extern std::string g_szUpdateCfgUrl;     // reports the newest version
extern std::string g_szNotifyUrl;        // notices; %d stands for the server's number
extern std::string URL_TRANSACTIONCODE;  // creates an order for a recharge
extern std::string URL_VERIFYRECEIPT;    // verifies a payment; unused
extern std::string URL_PAY;              // receives the publisher's report of a payment
extern std::string g_szFeedbackUrl;      // page for the players' feedback

// Keys for the handshake with the servers, and for protected resource files.
extern std::string handshakeKey;
extern std::string resourceScramblerKey, resourceCipherKey;

// Ids under which the app is registered with the SDKs for voice and statistics.
extern std::string voiceApplicationId;  // 6 digits
extern std::string analyticsApplicationId, analyticsChannel;

// --- Settings from the platform side

// Version of the app, such as "1.20.3", and its three numbers.
extern std::string g_Version;
extern int32_t g_iMainVersion, g_iMajorVersion, g_iMinorVersion;

// Java class that contains the functions of the platform side.
extern std::string JNI_CLASSNAME;

// Folder for voice recordings.
extern std::string VoPath;

// Identifiers of the device. Each can be empty.
extern std::string IMEI, MAC;

// --- Other settings

// Distribution channel of the app. Some addresses in config.xml differ by channel. "unknown" is the game's own edition.
extern std::string g_szPlatformAlly;

// Number of the platform in messages to the servers. Always 0.
extern int32_t g_iPlatfromID;

// "_chs" if the device's language is Chinese, else "_eng". Nothing reads it yet.
extern std::string g_szLanguage;

// Versions of the resources: those in use, and those of the last complete update, which the platform side has stored.
// The second number is 0 if nothing is stored.
extern int32_t g_iResVersion, g_iDBVersion;

// Returns whether the text looks like an IP address: its first 128 characters are digits and dots. Nobody calls it yet.
bool isIp(const char* text);

}  // namespace Config
}  // namespace Halvorn
