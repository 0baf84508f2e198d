#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

// Calls the *platform side*: the program that starts the game and connects it with the device. On a phone, this is a
// Java app. On the desktop, it is the program in the folder host/. The platform side calls the game through
// app/EntryPoints.h.
//
// Main thread only.
namespace Halvorn::Platform {

// --- Calls by method name ---

// Calls a method of the platform side by its name:
//   const auto type = call<int32_t>("getSdcardType");
//   call("shareToSns", text);
//
// The types of the arguments and of the result must be the same as in the method's declaration. If there is no such
// method, logs a line and returns 0 or "".
template <class Result = void, class... Values>
Result call(const std::string& name, const Values&... values);

// An argument or the result of a method.
using Value = std::variant<int32_t, int64_t, float, std::string, std::vector<std::string>>;

// A static method of a Java class. The signature contains the types of its arguments and of its result in Java's
// notation: "(Ljava/lang/String;)V" receives a text and returns nothing.
struct Method {
  // "" stands for the default class, which EntryPoints::setJniClassName sets.
  std::string className;
  std::string name;
  std::string signature;
};

// Interface to the platform side.
class Bridge {
 public:
  virtual ~Bridge() = default;
  virtual bool has(const Method& method) = 0;
  // Calls a method, which must exist. The returned value is meaningless if the method returns void.
  virtual Value call(const Method& method, const std::vector<Value>& values) = 0;
};

// Sets the platform side. Null means that there is none.
void setBridge(std::shared_ptr<Bridge> bridge);

// --- Information about the device and the app ---

std::string getIMEI();
std::string getMacAddress();

// Returns 1 if the game has a folder on external storage, such as a memory card.
int32_t GetSdcardType();
// Returns the path of the game's folder on external storage.
std::string GetGamePathInSdcard();

std::string getAppVersion();  // version such as "1.20.3"
// These functions return the versions of the app and of the resources in its package as numbers. 0x010203 means
// "1.2.3".
int32_t GetAndroidAppVersion();
int32_t GetAndroidResVersion();

// --- Actions ---

// Asks whether the player wants to quit the game. If he does, the platform side ends it.
void OpenAlterDialog(const std::string& title, const std::string& question);

// Opens a web page. Ignores URLs that don't begin with "http://" or "https://".
void OpenWebViewFullScreen(const std::string& url);

// Downloads a new version of the app to a folder. Ignores URLs that don't begin with "http://" or "https://".
void downloadPackage(const std::string& url, const std::string& folder, const std::string& version);

// Lets the player share the text in a social network.
void shareToSns(const std::string& text);

// --- The game's folders ---

// Path of the game's folder on external storage, or of its private folder if there is none. Ends with '/'.
extern std::string g_RootSdcardPath;
// Path of the folder for downloaded resources, which is in g_RootSdcardPath. Ends with '/'.
extern std::string g_RootFullPath;

// Sets both paths, and creates g_RootSdcardPath if it doesn't exist.
void initializeRootPath();

// Logs the versions of the app and its folders.
void logVersionsAndFolders();

// --- The web page with announcements ---

// Position and size of the page with announcements (see UpdateAdvbyWeb), and of the button that closes it. Nobody reads
// these values yet.
inline float g_AnnouncePointx = 0, g_AnnouncePointy = 0, g_AnnounceWidth = 0, g_AnnounceHeigth = 0;
inline float g_AnnButtonPointx = 0, g_AnnButtonWidth = 0, g_AnnButtonHeight = 0;

// Sets the position and size of the page and its button for a screen with this height in pixels. Does nothing if the
// height isn't one of the expected ones.
void setAnnouncementBox(int screenHeight);

// --- Implementation of call() ---

// These functions return the type of their argument in the notation of Java's method signatures.
inline std::string javaTypeOf(int32_t) { return "I"; }
inline std::string javaTypeOf(int64_t) { return "J"; }
inline std::string javaTypeOf(float) { return "F"; }
inline std::string javaTypeOf(const std::string&) { return "Ljava/lang/String;"; }
inline std::string javaTypeOf(const std::vector<std::string>&) { return "[Ljava/lang/String;"; }

// Calls a method. Returns the number 0 if it doesn't exist.
Value callBridge(Method method, const std::vector<Value>& values);

template <class Result, class... Values>
Result call(const std::string& name, const Values&... values) {
  const std::string argumentTypes = "(" + (std::string() + ... + javaTypeOf(values)) + ")";
  if constexpr (std::is_void_v<Result>) {
    const Method method{.className = "", .name = name, .signature = argumentTypes + "V"};
    callBridge(method, {Value(values)...});
  } else {
    const Method method{.className = "", .name = name, .signature = argumentTypes + javaTypeOf(Result())};
    const Value value = callBridge(method, {Value(values)...});
    const auto* result = std::get_if<Result>(&value);
    return result ? *result : Result();
  }
}

// --- Nobody calls these yet ---

inline std::string GetPartnerPlatform() { return call<std::string>("GetPartnerPlatform"); }
inline std::string GetGameResDir(const std::string& name) { return call<std::string>("createGameResDir", name); }
inline void UpdateVersionbyWeb(const std::string& url) { call("UpdateVersionbyWeb", url); }
// Shows a web page with announcements.
inline void UpdateAdvbyWeb(const std::string& url, int32_t x, int32_t y, int32_t width, int32_t height) {
  call("openWebView", url, x, y, width, height);
}
inline void download(const std::string& url) { call("download", url); }
inline bool IsSkipAllyLogo() { return false; }

// These two functions call the publisher's SDK. The meaning of the payment's values is unknown.
void doSdkLogin();
void doSdkPay(int32_t first, int64_t second, const std::string& third, const std::string& fourth,
              const std::string& fifth);

// Makes the subfolder "assets" of the resource folder the new resource folder.
void resetReferenceRootPath();

}  // namespace Halvorn::Platform
