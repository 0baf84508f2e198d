#include "host/DesktopPlatform.h"

#include <SDL.h>

#include <functional>
#include <map>
#include <random>

#include "Classes/Core/Logger.h"
#include "app/EntryPoints.h"
#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/TextInput.h"
#include "host/QuitQuestion.h"

using Halvorn::Platform::Value;

namespace {

constexpr const char* kVersion = "1.0.0";
constexpr int32_t kPackedVersion = 0x010000;
constexpr const char* kResourceVersion = "resourceVersion";  // in the settings

bool wantsDetailedLog = false;

// A random name for this device, made once and kept with the player's data.
std::string deviceId() {
  std::string id = engine::settings::text("device");
  if (id.empty()) {
    // Servers give accounts to whoever names their device: nobody may guess it.
    constexpr char digits[] = "0123456789abcdef";
    std::random_device source;
    for (int i = 0; i < 32; ++i) {
      id += digits[source() % 16];
    }
    engine::settings::set("device", id);
    engine::settings::save();
  }
  return id;
}

Value openWebPage(const std::vector<Value>& values) {
  const auto& url = std::get<std::string>(values.at(0));
  if (SDL_OpenURL(url.c_str()) != 0) engine::log("%s: cannot be opened: %s", url.c_str(), SDL_GetError());
  return 0;
}

// Input methods show what they offer at the field, and are asked only while one is open.
Value openKeyboard(const std::vector<Value>&) {
  const auto* input = dynamic_cast<engine::Node*>(engine::keyboard::receiver());
  if (!input) return 0;
  const engine::View& view = engine::director().view();
  const float unit = view.pixelsPerWindowUnit(), point = view.pixelsPerPoint() / unit;
  const engine::Rect box = input->toWorld().apply(engine::Rect{{}, input->size()});
  const engine::Point corner = view.toScreen({box.left(), box.top()});
  const SDL_Rect place{static_cast<int>(corner.x / unit), static_cast<int>(corner.y / unit),
                       static_cast<int>(box.size.width * point), static_cast<int>(box.size.height * point)};
  SDL_SetTextInputRect(&place);
  SDL_StartTextInput();
  return 0;  // it covers nothing
}

Value closeKeyboard(const std::vector<Value>&) {
  SDL_StopTextInput();
  return 0;
}

struct Words {
  std::string operator()(const std::string& text) const { return text; }
  std::string operator()(const std::vector<std::string>& texts) const { return std::to_string(texts.size()); }
  std::string operator()(auto number) const { return std::to_string(number); }
};

// Where the phone has an SDK, the desktop keeps a record in the game's log.
Value record(const std::string& what, const std::vector<Value>& values) {
  std::string line = what;
  for (const Value& value : values) {
    line += " " + std::visit(Words(), value);
  }
  Halvorn::Logger::LogInfo("desktop: %s", line.c_str());
  return 0;
}

using Values = std::vector<Value>;

// Nobody has to pay here: the publisher tells the game's servers at once that the order is paid.
Value pay(const Values& values) {
  const auto &order = std::get<std::string>(values.at(4)), &callback = std::get<std::string>(values.at(8));
  engine::http::send({.url = callback, .post = "order=" + order});
  return record("payment", values);
}

const std::map<std::string, std::function<Value(const Values&)>>& answers() {
  static const std::map<std::string, std::function<Value(const Values&)>> table = {
      {"getAppVersion", [](const Values&) { return kVersion; }},
      {"getVornAppVersion", [](const Values&) { return kPackedVersion; }},
      {"getVornResVersion", [](const Values&) { return kPackedVersion; }},
      {"wantsDetailedLog", [](const Values&) { return int32_t{wantsDetailedLog}; }},
      {"getIMEI", [](const Values&) { return deviceId(); }},
      {"saveVerToDB",
       [](const Values& values) {
         engine::settings::set(kResourceVersion, std::get<int32_t>(values.at(0)));
         return 0;
       }},
      {"sayHello",
       [](const Values& values) {
         const auto& texts = std::get<std::vector<std::string>>(values.at(0));
         askToQuit(texts.at(0), texts.at(1));
         return 0;
       }},
      {"openKeyboard", openKeyboard},
      {"closeKeyboard", closeKeyboard},
      {"OpenWebViewFullScreen", openWebPage},
      // A new package is fetched by the player, from its web page; nothing that was downloaded is ever run from here.
      {"downloadPackage", openWebPage},
      {"shareToSns", [](const Values& values) { return record("share", values); }},
      {"payment", pay},
  };
  return table;
}

}  // namespace

DesktopPlatform::DesktopPlatform(bool wantsDetails) {
  wantsDetailedLog = wantsDetails;
  using namespace Halvorn::EntryPoints;
  setJniClassName("desktop");
  setVoPath(engine::files::writablePath() + "voice/");
  setSavedResourceVersion(engine::settings::integer(kResourceVersion));
}

bool DesktopPlatform::has(const Halvorn::Platform::Method& method) { return answers().contains(method.name); }

Value DesktopPlatform::call(const Halvorn::Platform::Method& method, const std::vector<Value>& values) {
  return answers().at(method.name)(values);
}
