#include "host/DesktopPlatform.h"

#include <SDL.h>

#include <random>

#include "Classes/Core/Logger.h"
#include "app/EntryPoints.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/TextInput.h"
#include "host/QuitQuestion.h"

using Halvorn::Platform::Value;
using Arguments = std::vector<Value>;

namespace {

// The version of this program, as a text and as a number with a byte for each part.
constexpr const char* kVersion = "1.0.0";
constexpr int32_t kPackedVersion = 0x010000;

// Keys of the settings.
constexpr const char* kDeviceId = "device";
constexpr const char* kResourceVersion = "resourceVersion";

// Returned for methods without a result. The game ignores the value.
constexpr int32_t kNoResult = 0;

// Returns the random id of this device. Creates the id if there is none yet.
std::string deviceId() {
  std::string id = engine::settings::text(kDeviceId);
  if (!id.empty()) return id;

  // The id must be impossible to guess: the login server sends the accounts of a device to everyone who knows its id.
  // If the server has invented an account, the account's name is also its password.
  constexpr int kLength = 32;  // digits
  constexpr char kDigits[] = "0123456789abcdef";
  std::random_device source;
  for (int i = 0; i < kLength; ++i) {
    id += kDigits[source() % 16];
  }
  engine::settings::set(kDeviceId, id);
  engine::settings::save();
  return id;
}

// Saves the version of the resources for the next start.
Value saveResourceVersion(const Arguments& arguments) {
  engine::settings::set(kResourceVersion, std::get<int32_t>(arguments.at(0)));
  return kNoResult;
}

// --- Web pages and questions ---

Value openWebPage(const Arguments& arguments) {
  const auto& url = std::get<std::string>(arguments.at(0));
  if (SDL_OpenURL(url.c_str()) != 0) engine::log("%s: cannot be opened: %s", url.c_str(), SDL_GetError());
  return kNoResult;
}

Value askWhetherToQuit(const Arguments& arguments) {
  const auto& texts = std::get<std::vector<std::string>>(arguments.at(0));
  const std::string& title = texts.at(0);
  const std::string& question = texts.at(1);
  toggleQuitQuestion(title, question);
  return kNoResult;
}

// --- Typing ---

// Switches SDL's text input on, because input methods work only then. Also passes the place of the input field, because
// input methods show their suggestions beside it.
//
// Returns how many percent of the screen the on-screen keyboard covers: 0, because the desktop has none.
Value openKeyboard(const Arguments&) {
  constexpr int32_t kCoveredPercent = 0;
  const auto* input = dynamic_cast<engine::Node*>(engine::keyboard::receiver());
  if (!input) return kCoveredPercent;

  // Convert the box of the input field from points of the design space to window units, which SDL uses.
  const engine::View& view = engine::director().view();
  const float pixelsPerUnit = view.pixelsPerWindowUnit();
  const float unitsPerPoint = view.pixelsPerPoint() / pixelsPerUnit;
  const engine::Rect box = input->toWorld().apply(engine::Rect{{}, input->size()});
  const engine::Point cornerInPixels = view.toScreen({box.left(), box.top()});
  const SDL_Rect field{.x = static_cast<int>(cornerInPixels.x / pixelsPerUnit),
                       .y = static_cast<int>(cornerInPixels.y / pixelsPerUnit),
                       .w = static_cast<int>(box.size.width * unitsPerPoint),
                       .h = static_cast<int>(box.size.height * unitsPerPoint)};
  SDL_SetTextInputRect(&field);
  SDL_StartTextInput();
  return kCoveredPercent;
}

Value closeKeyboard(const Arguments&) {
  SDL_StopTextInput();
  return kNoResult;
}

// --- SDKs that only phones have ---

// Converts an argument to text for the log. The text of a list is only the number of its elements.
struct ArgumentText {
  std::string operator()(const std::string& text) const { return text; }
  std::string operator()(const std::vector<std::string>& texts) const { return std::to_string(texts.size()); }
  std::string operator()(auto number) const { return std::to_string(number); }
};

// Writes a call of an SDK to the game's log.
void logCall(const std::string& name, const Arguments& arguments) {
  std::string line = name;
  for (const Value& argument : arguments) {
    line += " " + std::visit(ArgumentText(), argument);
  }
  Halvorn::Logger::LogInfo("desktop: %s", line.c_str());
}

Value share(const Arguments& arguments) {
  logCall("share", arguments);
  return kNoResult;
}

// Takes the place of the publisher's payment SDK. Nobody has to pay here: this function at once sends the game's server
// the report with which the publisher would confirm the payment.
Value pay(const Arguments& arguments) {
  enum ArgumentIndex { OrderId = 4, CallbackUrl = 8 };  // arguments of the call in ThirdParty::payment
  const auto& orderId = std::get<std::string>(arguments.at(OrderId));
  const auto& callbackUrl = std::get<std::string>(arguments.at(CallbackUrl));
  engine::http::send({.url = callbackUrl, .post = "order=" + orderId});
  logCall("payment", arguments);
  return kNoResult;
}

}  // namespace

DesktopPlatform::DesktopPlatform(bool isVerbose)
    : functions_{
          {"getAppVersion", [](const Arguments&) { return kVersion; }},
          {"getVornAppVersion", [](const Arguments&) { return kPackedVersion; }},
          {"getVornResVersion", [](const Arguments&) { return kPackedVersion; }},
          {"saveVerToDB", saveResourceVersion},
          {"getIMEI", [](const Arguments&) { return deviceId(); }},
          {"wantsDetailedLog", [=](const Arguments&) { return int32_t{isVerbose}; }},

          {"openKeyboard", openKeyboard},
          {"closeKeyboard", closeKeyboard},

          {"sayHello", askWhetherToQuit},  // called by Platform::OpenAlterDialog
          {"OpenWebViewFullScreen", openWebPage},
          // Only opens the web page of a new version. The player downloads and installs the version himself, because
          // this program never runs a downloaded file.
          {"downloadPackage", openWebPage},

          {"shareToSns", share},
          {"payment", pay},
      } {
  using namespace Halvorn::EntryPoints;
  setJniClassName("desktop");  // names the Java class on a phone
  setVoPath(engine::files::writablePath() + "voice/");
  setSavedResourceVersion(engine::settings::integer(kResourceVersion));
}

bool DesktopPlatform::has(const Halvorn::Platform::Method& method) { return functions_.contains(method.name); }

Value DesktopPlatform::call(const Halvorn::Platform::Method& method, const Arguments& arguments) {
  return functions_.at(method.name)(arguments);
}
