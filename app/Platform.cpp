/*
 * Forwards the game's requests to the installed bridge, giving each one a method name, a
 * Java-style signature and a list of values. The named requests below go through call, which drops
 * the answer, so a failure stays unnoticed. callInt and callText reduce the answer to one type.
 */
#include "app/Platform.h"

#include <utility>

#include "Classes/Core/Config.h"

namespace Halvorn::Platform {
namespace {

std::shared_ptr<Bridge> current;

template <class T>
T valueOr(const Value& value, T fallback) {
  // The type must match exactly: an int64_t 5 read as int32_t gives the fallback, not 5.
  const T* held = std::get_if<T>(&value);
  return held ? *held : std::move(fallback);
}

Value ask(const std::string& method, const std::string& signature, const std::vector<Value>& values) {
  // Reads the class name at each call, so a changed name applies from the next call.
  return current ? current->call(Config::JNI_CLASSNAME, method, signature, values) : 0;
}

}  // namespace

std::string g_RootWritePath, g_RootSdcardPath, g_RootFullPath;

void setBridge(std::shared_ptr<Bridge> bridge) { current = std::move(bridge); }

int32_t callInt(const std::string& method, const std::string& signature, const std::vector<Value>& values) {
  return valueOr<int32_t>(ask(method, signature, values), 0);
}
std::string callText(const std::string& method, const std::string& signature, const std::vector<Value>& values) {
  return valueOr<std::string>(ask(method, signature, values), {});
}
void call(const std::string& method, const std::string& signature, const std::vector<Value>& values) {
  ask(method, signature, values);
}

void OpenAlterDialog(const std::string& title, const std::string& question) {
  // The signature takes one String array, so both texts form a single value; {title, question}
  // would pass two.
  call("sayHello", "([Ljava/lang/String;)V", {std::vector<std::string>{title, question}});
}
void OpenWebViewFullScreen(const std::string& url) { call("OpenWebViewFullScreen", "(Ljava/lang/String;)V", {url}); }
void downloadPackage(const std::string& url, const std::string& folder, const std::string& version) {
  call("downloadPackage", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V", {url, folder, version});
}
void shareToSns(const std::string& text) { call("shareToSns", "(Ljava/lang/String;)V", {text}); }

}  // namespace Halvorn::Platform
