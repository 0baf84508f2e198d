#include "sdk/Platform.h"

#include <tuple>
#include <utility>

#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "vmlib/Util.h"

namespace Halvorn::Platform {
namespace {

std::shared_ptr<Bridge> current;

// Servers name what the device is to open: it could be one of its own files, or another app.
bool isWebPage(const std::string& url) {
  const bool isOne = url.starts_with("http://") || url.starts_with("https://");
  if (!isOne) Logger::LogError("%s: not a web page", url.c_str());
  return isOne;
}

void logVersion(const char* what, int32_t packed) {
  Logger::LogTrace("%s Version (%d.%d.%d)", what, packed >> 16 & 0xff, packed >> 8 & 0xff, packed & 0xff);
}

}  // namespace

std::string g_RootSdcardPath, g_RootFullPath;

void setBridge(std::shared_ptr<Bridge> bridge) { current = std::move(bridge); }

Value callBridge(Method method, const std::vector<Value>& values) {
  if (method.className.empty()) method.className = Config::JNI_CLASSNAME;
  const bool exists = current && current->has(method);
  engine::note("jni:%s %s %s", method.className.c_str(), method.name.c_str(), exists ? "open" : "not exist");
  return exists ? current->call(method, values) : 0;
}

int32_t GetSdcardType() { return call<int32_t>("getSdcardType"); }
std::string GetGamePathInSdcard() { return call<std::string>("GetGamePathInSdcard"); }
int32_t GetAndroidAppVersion() { return call<int32_t>("getVornAppVersion"); }
int32_t GetAndroidResVersion() { return call<int32_t>("getVornResVersion"); }
std::string getAppVersion() { return call<std::string>("getAppVersion"); }
std::string getIMEI() { return call<std::string>("getIMEI"); }
std::string getMacAddress() { return call<std::string>("getMacAddress"); }

void OpenAlterDialog(const std::string& title, const std::string& question) {
  call("sayHello", std::vector{title, question});
}
void OpenWebViewFullScreen(const std::string& url) {
  if (isWebPage(url)) call("OpenWebViewFullScreen", url);
}
void downloadPackage(const std::string& url, const std::string& folder, const std::string& version) {
  if (isWebPage(url)) call("downloadPackage", url, folder, version);
}
void shareToSns(const std::string& text) { call("shareToSns", text); }

void initializeRootPath() {
  const std::string card = GetSdcardType() == 1 ? GetGamePathInSdcard() : "";
  g_RootSdcardPath = card.empty() ? engine::files::writablePath() : VM::Util::folderName(card);
  g_RootFullPath = g_RootSdcardPath + "Res/";
  VM::Util::mkMultiDir(g_RootSdcardPath);
}

void logSurroundings() {
  logVersion("Application", GetAndroidAppVersion());
  logVersion("Resource", GetAndroidResVersion());
  Logger::LogTrace("RootWritePath {%s}", engine::files::writablePath().c_str());
  Logger::LogTrace("RootSdcardPath[%c] {%s}", GetSdcardType() == 1 ? 's' : 'f', g_RootSdcardPath.c_str());
  Logger::LogTrace("RootFullPath {%s}", g_RootFullPath.c_str());
}

namespace {
constexpr const char* kPublisherSdk = "com/dunmarsh/vorn/ThirdPartSdk";
}
void doSdkLogin() { callBridge({kPublisherSdk, "doSdkLogin", "()V"}, {}); }
void doSdkPay(int32_t first, int64_t second, const std::string& third, const std::string& fourth,
              const std::string& fifth) {
  const std::string text = typeOf(third);
  callBridge({kPublisherSdk, "doSdkPay", "(IJ" + text + text + text + ")V"}, {first, second, third, fourth, fifth});
}

void resetReferenceRootPath() {
  g_RootFullPath += "assets/";
  VM::Util::setResPath(g_RootFullPath);
  Logger::LogTrace("setReferenceDirectory {%s}", g_RootFullPath.c_str());
}

void placeAnnouncements(int frameHeight) {
  const auto place = [](float x, float y, float width, float height, float buttonX, float buttonWidth,
                        float buttonHeight) {
    std::tie(g_AnnouncePointx, g_AnnouncePointy, g_AnnounceWidth, g_AnnounceHeigth) = std::tie(x, y, width, height);
    std::tie(g_AnnButtonPointx, g_AnnButtonWidth, g_AnnButtonHeight) = std::tie(buttonX, buttonWidth, buttonHeight);
  };
  if (frameHeight == 1136) place(0, 20, 320, 500, 120, 80, 30);
  if (frameHeight == 1024 || frameHeight == 2048) place(0, 74, 560, 840, 220, 120, 60);
  if (frameHeight == 960) place(0, 10, 320, 440, 120, 80, 30);
}

}  // namespace Halvorn::Platform
