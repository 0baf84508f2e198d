#pragma once

#include <cstdint>
#include <string>

namespace Halvorn {

// Paths of the settings, the string table and the log. Use the constants below instead of the indexes.
inline constexpr const char* g_ConfigFile[] = {"localization/config.xml", "localization/chs/fonts/strings.xml",
                                               "game.log"};
inline constexpr const char* kSettingsFile = g_ConfigFile[0];
inline constexpr const char* kStringTableFile = g_ConfigFile[1];
inline constexpr const char* kLogFile = g_ConfigFile[2];

// Settings of this installation. Most of them come from config.xml. The others come from the *platform side*: the Java
// part of the app on phones, the host program on the desktop.
namespace Config {

// --- Reading config.xml

// Reads config.xml, and splits g_Version into its numbers. Settings that the file doesn't contain keep their values.
void initializeLocalization();

// --- Settings from config.xml that a downloaded update can change

// Whether all features are shown. If not, some buttons of the hub are hidden, for example those of the arena, the guild
// and the chat, and so are the gift codes and the notice.
extern bool isVerifty;
inline bool showsAllFeatures() { return isVerifty; }

extern bool isVerExtreme;   // the shop sells the supreme card
extern bool UsDollarOrCNY;  // true for prices in dollars, false for yuan
extern bool crossSuitOpen;  // duels between servers are open

// --- Settings from config.xml that an update can't change: addresses, keys and ids

// Address and port of the login server.
extern std::string g_szIpAddress, g_szServerPort;

// Web address that reports the newest version of the app and its resources.
extern std::string g_szUpdateCfgUrl;
// Web address of the notice that a game server shows to its players. "%d" stands for the server's number.
extern std::string g_szNotifyUrl;
// Web address that creates an order for a recharge.
extern std::string URL_TRANSACTIONCODE;
// Web address that verifies a payment. Nothing uses it yet.
extern std::string URL_VERIFYRECEIPT;
// Web address to which the publisher, whose SDK handles the payments, reports each payment.
extern std::string URL_PAY;
// Web page on which players can write feedback.
extern std::string g_szFeedbackUrl;

// Key for the handshake with the servers. Keys are settings, because the code must not contain any.
extern std::string handshakeKey;
// Keys for protected resource files: one for scrambled files, one for encrypted files.
extern std::string resourceScramblerKey, resourceCipherKey;

// Ids under which the app is registered with the SDKs for voice and statistics.
extern std::string voiceApplicationId;  // 6 digits
extern std::string analyticsApplicationId, analyticsChannel;

// --- Settings from the platform side

// Version of the app, such as "1.20.3", and its three numbers.
extern std::string g_Version;
extern int32_t g_iMainVersion, g_iMajorVersion, g_iMinorVersion;

// Java class with the functions of the platform side, which sets this name when it starts.
extern std::string JNI_CLASSNAME;

// Folder for voice recordings.
extern std::string VoPath;

// Identifiers of the device. Each can be empty.
extern std::string IMEI, MAC;

// --- Other settings

// Distribution channel of the app. In config.xml, each channel can have its own addresses. "unknown" is the game's own
// edition.
extern std::string g_szPlatformAlly;

// Number of the platform in messages to the servers. Always 0.
extern int32_t g_iPlatfromID;

// "_chs" if the device's language is Chinese, else "_eng". Nothing reads it yet.
extern std::string g_szLanguage;

// Version of the resources that the game uses. It is read from the resources themselves when the game starts.
extern int32_t g_iResVersion;
// Version that the platform side has stored after the last complete update, or 0 if it has stored none. If this version
// or g_iResVersion is older than that of the update server, the game downloads the newer resources.
extern int32_t g_iDBVersion;

// Returns whether the text looks like an IP address: its first 128 characters are digits and dots. Nobody calls it yet.
bool isIp(const char* text);

}  // namespace Config
}  // namespace Halvorn
