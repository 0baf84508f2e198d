/*
 * Calls the platform side by method name and sets the game's folders. The functions for the device
 * and the actions go through the template call(), which builds the signature and ends in
 * callBridge, where the bridge is asked whether the method exists. setBridge must therefore come
 * first, or the calls only yield 0 or "". initializeRootPath depends on such calls too, and the
 * functions that use g_RootSdcardPath and g_RootFullPath need it to have run.
 */
#include "sdk/Platform.h"

#include <utility>

#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "vmlib/Util.h"

namespace Halvorn::Platform {
namespace {

// The doSdk functions name this class themselves, because call() always uses the default class.
constexpr const char* kPublisherSdkClass = "com/dunmarsh/vorn/ThirdPartSdk";

// Null until setBridge is called. callBridge then treats each method as missing.
std::shared_ptr<Bridge> currentBridge;

// Returns whether the URL leads to a web page. If it doesn't, logs an error.
//
// The game opens URLs that it receives from servers. Without this check, a URL could open a file on the device or start
// another app.
bool requireWebPage(const std::string& url) {
  const bool isWebPage = url.starts_with("http://") || url.starts_with("https://");
  if (!isWebPage) Logger::LogError("%s: not a web page", url.c_str());
  return isWebPage;
}

// Without a bridge the type is 0, so the game uses its private folder.
bool hasExternalFolder() { return GetSdcardType() == 1; }

// Logs a version that has the format of GetAndroidAppVersion.
void logVersion(const char* what, int32_t version) {
  // Each part has eight bits: 0x01140A gives 1, 20 and 10. Bits above the lowest 24 are ignored.
  const int major = (version >> 16) & 0xff;
  const int minor = (version >> 8) & 0xff;
  const int patch = version & 0xff;
  Logger::LogTrace("%s Version (%d.%d.%d)", what, major, minor, patch);
}

}  // namespace

// --- Calls by method name ---

void setBridge(std::shared_ptr<Bridge> bridge) { currentBridge = std::move(bridge); }

// Fills in the default class first, since both the check and the log line need the complete
// method. The 0 for a missing method is an int32_t, so call<std::string> doesn't find its type in
// it and returns "".
Value callBridge(Method method, const std::vector<Value>& values) {
  if (method.className.empty()) method.className = Config::JNI_CLASSNAME;
  const bool exists = currentBridge && currentBridge->has(method);
  engine::note("jni:%s %s %s", method.className.c_str(), method.name.c_str(), exists ? "open" : "not exist");
  return exists ? currentBridge->call(method, values) : 0;
}

// --- Information about the device and the app ---

int32_t GetSdcardType() { return call<int32_t>("getSdcardType"); }
std::string GetGamePathInSdcard() { return call<std::string>("GetGamePathInSdcard"); }
std::string getIMEI() { return call<std::string>("getIMEI"); }
std::string getMacAddress() { return call<std::string>("getMacAddress"); }

std::string getAppVersion() { return call<std::string>("getAppVersion"); }
// The method's name on the platform side differs from the function's name here, as it does in the
// next function.
int32_t GetAndroidAppVersion() { return call<int32_t>("getVornAppVersion"); }
int32_t GetAndroidResVersion() { return call<int32_t>("getVornResVersion"); }

// --- Actions ---

void OpenAlterDialog(const std::string& title, const std::string& question) {
  // In spite of its name, this method asks the question.
  call("sayHello", std::vector{title, question});
}

void OpenWebViewFullScreen(const std::string& url) {
  if (!requireWebPage(url)) return;
  call("OpenWebViewFullScreen", url);
}

void downloadPackage(const std::string& url, const std::string& folder, const std::string& version) {
  if (!requireWebPage(url)) return;
  call("downloadPackage", url, folder, version);
}

void shareToSns(const std::string& text) { call("shareToSns", text); }

// --- The game's folders ---

std::string g_RootSdcardPath, g_RootFullPath;

// Uses the private folder if there is no external one or if its path is empty. "/card/game"
// becomes "/card/game/", and the resources go to "/card/game/Res/". Only the root folder is
// created here, not "Res/".
void initializeRootPath() {
  const std::string externalFolder = hasExternalFolder() ? GetGamePathInSdcard() : "";
  if (externalFolder.empty()) {
    // Used as it is, so the path must already end with '/', or "Res/" would be joined to the
    // folder's name.
    g_RootSdcardPath = engine::files::writablePath();
  } else {
    g_RootSdcardPath = VM::Util::withFinalSlash(externalFolder);
  }
  g_RootFullPath = g_RootSdcardPath + "Res/";
  VM::Util::mkMultiDir(g_RootSdcardPath);
}

// Call this after initializeRootPath, since both paths are empty before.
void logVersionsAndFolders() {
  logVersion("Application", GetAndroidAppVersion());
  logVersion("Resource", GetAndroidResVersion());
  Logger::LogTrace("RootWritePath {%s}", engine::files::writablePath().c_str());
  const char storage = hasExternalFolder() ? 's' : 'f';  // memory card or private folder
  Logger::LogTrace("RootSdcardPath[%c] {%s}", storage, g_RootSdcardPath.c_str());
  Logger::LogTrace("RootFullPath {%s}", g_RootFullPath.c_str());
}

// --- The web page with announcements ---

void setAnnouncementBox(int screenHeight) {
  struct Box {
    float x, y, width, height;
    float buttonX, buttonWidth, buttonHeight;
  };
  // The button is centred below the same width as the page: 120 + 80 / 2 = 160 is half of 320, and
  // 220 + 120 / 2 = 280 is half of 560.
  Box box{};
  switch (screenHeight) {
    case 960:
      box = {.x = 0, .y = 10, .width = 320, .height = 440, .buttonX = 120, .buttonWidth = 80, .buttonHeight = 30};
      break;
    case 1136:
      box = {.x = 0, .y = 20, .width = 320, .height = 500, .buttonX = 120, .buttonWidth = 80, .buttonHeight = 30};
      break;
    case 1024:
    // Both heights share one box, so its values don't grow with the number of pixels.
    case 2048:
      box = {.x = 0, .y = 74, .width = 560, .height = 840, .buttonX = 220, .buttonWidth = 120, .buttonHeight = 60};
      break;
    default:
      // Leaves before anything is stored, so the values of an earlier call remain.
      return;
  }
  g_AnnouncePointx = box.x;
  g_AnnouncePointy = box.y;
  g_AnnounceWidth = box.width;
  g_AnnounceHeigth = box.height;
  g_AnnButtonPointx = box.buttonX;
  g_AnnButtonWidth = box.buttonWidth;
  g_AnnButtonHeight = box.buttonHeight;
}

// --- Nobody calls these yet ---

void doSdkLogin() { callBridge({kPublisherSdkClass, "doSdkLogin", "()V"}, {}); }

void doSdkPay(int32_t first, int64_t second, const std::string& third, const std::string& fourth,
              const std::string& fifth) {
  const std::string textType = javaTypeOf(third);
  const std::string signature = "(IJ" + textType + textType + textType + ")V";
  callBridge({kPublisherSdkClass, "doSdkPay", signature}, {first, second, third, fourth, fifth});
}

// Each call appends "assets/" again, so a second one would lead to "Res/assets/assets/".
void resetReferenceRootPath() {
  g_RootFullPath += "assets/";
  VM::Util::setResPath(g_RootFullPath);
  Logger::LogTrace("setReferenceDirectory {%s}", g_RootFullPath.c_str());
}

}  // namespace Halvorn::Platform
