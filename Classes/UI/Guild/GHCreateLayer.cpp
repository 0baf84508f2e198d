#include "Classes/UI/Guild/GHCreateLayer.h"

#include <cstdlib>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t shortName = 448, longName = 852, wrongNumber = 862;
}

void found(const std::string& name) {
  constexpr size_t kShortest = 4, kTooLong = 22;  // bytes
  Logger::LogInfo("strlen(name) = %d", static_cast<int>(name.size()));
  if (name.empty()) return;
  if (name.size() < kShortest) return showTip(texts::shortName);
  if (name.size() >= kTooLong) return showTip(texts::longName);
  Request(21, 5, 24).Text(name, 24).Send(Wait::SpinnerAfterSecond);
}

void search(const std::string& text) {
  constexpr long kHighest = 99'999'999;
  const long number = std::strtol(text.c_str(), nullptr, 10);
  if (number < 1 || number > kHighest) return showTip(texts::wrongNumber);
  Request(21, 9, 4).U32(static_cast<uint32_t>(number)).Send(Wait::SpinnerAfterSecond);
}

}  // namespace

CGHCreateLayer::CGHCreateLayer() {
  onClick("OnBtn_Cancle_Click", &CGHCreateLayer::close);
  onClick("OnBtn_Confirm_Click", &CGHCreateLayer::OnBtn_Confirm_Click);
}

// The answer to what was typed may have been lost.
void CGHCreateLayer::updateLayer() {
  if (Data::g_united.id > 0) removeFromParent();
}

void CGHCreateLayer::OnBtn_Confirm_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  purpose_ == Found ? found(input->text()) : search(input->text());
}

}  // namespace Halvorn
