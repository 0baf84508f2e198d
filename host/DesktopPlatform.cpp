#include "host/DesktopPlatform.h"

#include <SDL.h>

#include <functional>
#include <map>

#include "engine/Device.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "host/QuitQuestion.h"

using Halvorn::Platform::Value;

namespace {

constexpr const char* kVersion = "1.0.0";
constexpr int32_t kPackedVersion = 0x010000;

// A random name for this device, made once and kept with the player's data.
std::string deviceId() {
  std::string id = engine::settings::text("device");
  if (id.empty()) {
    constexpr char digits[] = "0123456789abcdef";
    for (int i = 0; i < 32; ++i)
      id += digits[engine::randomInt(0, 15)];
    engine::settings::set("device", id);
    engine::settings::save();
  }
  return id;
}

void openWebPage(const std::string& url) {
  if (!url.starts_with("http://") && !url.starts_with("https://")) {
    engine::log("%s: not a web page", url.c_str());
  } else if (SDL_OpenURL(url.c_str()) != 0) {
    engine::log("%s: cannot be opened: %s", url.c_str(), SDL_GetError());
  }
}

using Values = std::vector<Value>;
const std::map<std::string, std::function<Value(const Values&)>>& answers() {
  static const std::map<std::string, std::function<Value(const Values&)>> table = {
      {"getAppVersion", [](const Values&) { return kVersion; }},
      {"getVornAppVersion", [](const Values&) { return kPackedVersion; }},
      {"getVornResVersion", [](const Values&) { return kPackedVersion; }},
      {"getIMEI", [](const Values&) { return deviceId(); }},
      {"saveVerToDB",
       [](const Values& values) {
         engine::settings::set("resourceVersion", std::get<int32_t>(values.at(0)));
         return 0;
       }},
      {"sayHello",
       [](const Values& values) {
         const auto& texts = std::get<std::vector<std::string>>(values.at(0));
         askToQuit(texts.at(0), texts.at(1));
         return 0;
       }},
      {"OpenWebViewFullScreen",
       [](const Values& values) {
         openWebPage(std::get<std::string>(values.at(0)));
         return 0;
       }},
      // A new package is fetched by the player, from its web page; nothing that was downloaded is ever run from here.
      {"downloadPackage",
       [](const Values& values) {
         openWebPage(std::get<std::string>(values.at(0)));
         return 0;
       }},
  };
  return table;
}

}  // namespace

Value DesktopPlatform::call(const std::string&, const std::string& method, const std::string&,
                            const std::vector<Value>& values) {
  const auto found = answers().find(method);
  if (found != answers().end()) return found->second(values);
  engine::log("platform: no %s here", method.c_str());
  return 0;
}
