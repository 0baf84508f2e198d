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

constexpr const char* kVersion = "1.0.0";
constexpr int32_t kPackedVersion = 0x010000;  // the same, with a byte for each number

// Keys of the settings.
constexpr const char* kDeviceId = "device";
constexpr const char* kResourceVersion = "resourceVersion";

constexpr int32_t kNoResult = 0;  // returned by methods without a result

// Returns the id of this device. It is drawn at random when the program runs for the first time.
std::string deviceId() {
  std::string id = engine::settings::text(kDeviceId);
  if (!id.empty()) return id;

  // Nobody may guess the id. The login server lists the accounts of a device to everyone who sends its id, and the name
  // of an account can also be its password.
  constexpr int kLength = 32;
  constexpr char kDigits[] = "0123456789abcdef";
  std::random_device source;
  for (int i = 0; i < kLength; ++i) {
    id += kDigits[source() % 16];
  }
  engine::settings::set(kDeviceId, id);
  engine::settings::save();
  return id;
}

Value saveResourceVersion(const Arguments& arguments) {
  engine::settings::set(kResourceVersion, std::get<int32_t>(arguments.at(0)));
  return kNoResult;
}

// --- Windows ---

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

// Switches text input on, because input methods work only then. Tells them where the input field is, because they show
// their suggestions beside it.
Value openKeyboard(const Arguments&) {
  constexpr int32_t kCoveredPercent = 0;  // of the screen, because there is no on-screen keyboard
  const auto* input = dynamic_cast<engine::Node*>(engine::keyboard::receiver());
  if (!input) return kCoveredPercent;

  // SDL wants the field in window units, from its top-left corner.
  const engine::View& view = engine::director().view();
  const float pixelsPerUnit = view.pixelsPerUnit();
  const float unitsPerPoint = view.pixelsPerPoint() / pixelsPerUnit;
  const engine::Rect box = input->toWorld().apply(engine::Rect{{}, input->size()});
  const engine::Point corner = view.toScreen({box.left(), box.top()});
  const SDL_Rect field{static_cast<int>(corner.x / pixelsPerUnit), static_cast<int>(corner.y / pixelsPerUnit),
                       static_cast<int>(box.size.width * unitsPerPoint),
                       static_cast<int>(box.size.height * unitsPerPoint)};
  SDL_SetTextInputRect(&field);
  SDL_StartTextInput();
  return kCoveredPercent;
}

Value closeKeyboard(const Arguments&) {
  SDL_StopTextInput();
  return kNoResult;
}

// --- SDKs that only phones have ---

// Converts an argument to text for the log. A list is shown as its length.
struct ArgumentText {
  std::string operator()(const std::string& text) const { return text; }
  std::string operator()(const std::vector<std::string>& texts) const { return std::to_string(texts.size()); }
  std::string operator()(auto number) const { return std::to_string(number); }
};

// Writes the call of an SDK to the game's log.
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

// Plays the publisher's payment. Nobody has to pay here: the order counts as paid at once, and the game's servers
// receive the same report as from the publisher.
Value pay(const Arguments& arguments) {
  enum PaymentArgument { OrderId = 4, CallbackUrl = 8 };  // see ThirdParty::payment
  const auto& orderId = std::get<std::string>(arguments.at(OrderId));
  const auto& callbackUrl = std::get<std::string>(arguments.at(CallbackUrl));
  engine::http::send({.url = callbackUrl, .post = "order=" + orderId});
  logCall("payment", arguments);
  return kNoResult;
}

}  // namespace

DesktopPlatform::DesktopPlatform(bool isLogDetailed)
    : functions_{
          {"getAppVersion", [](const Arguments&) { return kVersion; }},
          {"getVornAppVersion", [](const Arguments&) { return kPackedVersion; }},
          {"getVornResVersion", [](const Arguments&) { return kPackedVersion; }},
          {"saveVerToDB", saveResourceVersion},
          {"getIMEI", [](const Arguments&) { return deviceId(); }},
          {"wantsDetailedLog", [=](const Arguments&) { return int32_t{isLogDetailed}; }},

          {"openKeyboard", openKeyboard},
          {"closeKeyboard", closeKeyboard},

          {"sayHello", askWhetherToQuit},
          {"OpenWebViewFullScreen", openWebPage},
          // Only opens the web page of a new version. The player downloads and installs it himself, because this
          // program never runs a downloaded file.
          {"downloadPackage", openWebPage},

          {"shareToSns", share},
          {"payment", pay},
      } {
  using namespace Halvorn::EntryPoints;
  setJniClassName("desktop");
  setVoPath(engine::files::writablePath() + "voice/");
  getVerFromDB(engine::settings::integer(kResourceVersion));
}

bool DesktopPlatform::has(const Halvorn::Platform::Method& method) { return functions_.contains(method.name); }

Value DesktopPlatform::call(const Halvorn::Platform::Method& method, const Arguments& arguments) {
  return functions_.at(method.name)(arguments);
}
