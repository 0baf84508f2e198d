#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

// The platform side of the app: what hosts the game and knows the device. On a phone it is a Java class, on the desktop
// the host program; both stand behind one interface. What the platform side says by itself comes in through
// app/EntryPoints.h. Main thread.
namespace Halvorn::Platform {

// What goes to the platform side, and what comes back.
using Value = std::variant<int32_t, int64_t, float, std::string, std::vector<std::string>>;

// A static method, with its types as Java writes them: "(Ljava/lang/String;)V".
struct Method {
  std::string className, name, signature;
};

class Bridge {
 public:
  virtual ~Bridge() = default;
  virtual bool has(const Method& method) = 0;
  // Only for methods that are there. What a void method answers counts for nothing.
  virtual Value call(const Method& method, const std::vector<Value>& values) = 0;
};
void setBridge(std::shared_ptr<Bridge> bridge);  // null: there is no platform side

// Calls a method of the class that the platform side named as its own:
//   call<int32_t>("getSdcardType")
//   call("shareToSns", text)
// The signature follows from the types. A missing method gives a log line, and 0 or "".
template <class Result = void, class... Values>
Result call(const std::string& name, const Values&... values);

// --- What the game asks ---

int32_t GetSdcardType();  // 1: there is a game folder on external storage
std::string GetGamePathInSdcard();
int32_t GetAndroidAppVersion();  // 0x00MMmmpp
int32_t GetAndroidResVersion();  // the same, of the resources in the app's package
std::string getAppVersion();     // "a.b.c"
std::string getIMEI();
std::string getMacAddress();

void OpenAlterDialog(const std::string& title, const std::string& question);  // whether to quit
void OpenWebViewFullScreen(const std::string& url);
void downloadPackage(const std::string& url, const std::string& folder, const std::string& version);
void shareToSns(const std::string& text);

// Where UpdateAdvbyWeb shows announcements, and the button that closes them, by the height of the frame.
inline float g_AnnouncePointx = 0, g_AnnouncePointy = 0, g_AnnounceWidth = 0, g_AnnounceHeigth = 0;
inline float g_AnnButtonPointx = 0, g_AnnButtonWidth = 0, g_AnnButtonHeight = 0;
void placeAnnouncements(int frameHeight);

// --- Where the game's files lie ---

extern std::string g_RootSdcardPath;  // the game folder on external storage, or else the app's private folder
extern std::string g_RootFullPath;    // the resource folder
void initializeRootPath();
void logSurroundings();  // the app's versions and folders

// --- How call() works ---

inline std::string typeOf(int32_t) { return "I"; }
inline std::string typeOf(int64_t) { return "J"; }
inline std::string typeOf(float) { return "F"; }
inline std::string typeOf(const std::string&) { return "Ljava/lang/String;"; }
inline std::string typeOf(const std::vector<std::string>&) { return "[Ljava/lang/String;"; }

Value callBridge(Method method, const std::vector<Value>& values);  // without a class: of the platform side's own

template <class Result, class... Values>
Result call(const std::string& name, const Values&... values) {
  const std::string arguments = "(" + (std::string() + ... + typeOf(values)) + ")";
  if constexpr (std::is_void_v<Result>) {
    callBridge({"", name, arguments + "V"}, {Value(values)...});
  } else {
    const Value answer = callBridge({"", name, arguments + typeOf(Result())}, {Value(values)...});
    const auto* held = std::get_if<Result>(&answer);
    return held ? *held : Result();
  }
}

// --- Nobody calls these yet ---

inline std::string GetPartnerPlatform() { return call<std::string>("GetPartnerPlatform"); }
inline std::string GetGameResDir(const std::string& name) { return call<std::string>("createGameResDir", name); }
inline void UpdateVersionbyWeb(const std::string& url) { call("UpdateVersionbyWeb", url); }
inline void UpdateAdvbyWeb(const std::string& url, int32_t x, int32_t y, int32_t width, int32_t height) {
  call("openWebView", url, x, y, width, height);
}
inline void download(const std::string& url) { call("download", url); }
inline bool IsSkipAllyLogo() { return false; }
void doSdkLogin();
void doSdkPay(int32_t first, int64_t second, const std::string& third, const std::string& fourth,
              const std::string& fifth);
void resetReferenceRootPath();  // resources come from the folder "assets" of the resource folder

}  // namespace Halvorn::Platform
