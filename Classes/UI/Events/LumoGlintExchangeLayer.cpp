#include "Classes/UI/Events/LumoGlintExchangeLayer.h"

#include <cstdlib>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t noAmount = 1429, tooMuch = 1430;
}

constexpr uint32_t kForAnIngot = 10;

}  // namespace

CLumoGlintExchangeLayer::CLumoGlintExchangeLayer() {
  onClick("OnBtn_Exchange_Click", &CLumoGlintExchangeLayer::OnBtn_Exchange_Click);
  onClick("OnBtn_Recharge_Click", [this](engine::Node*) {
    close();
    openRecharge();
  });
}

void CLumoGlintExchangeLayer::updateLayer() {
  m_pExchangeGlint->setText(std::to_string(g_player.exchangeableGlint));
  m_pExchangeGlintGold->setText(std::to_string(g_player.exchangeableGlint / kForAnIngot));
  m_pOwnGold->setText(std::to_string(g_player.ingots));
}

void CLumoGlintExchangeLayer::OnBtn_Exchange_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const long long typed = std::strtoll(amount->text().c_str(), nullptr, 10);
  if (typed == 0) return showTip(texts::noAmount);
  if (typed < 0 || typed > g_player.exchangeableGlint) return showTip(texts::tooMuch);
  GameNet::Request(2, 61, 4).I32(static_cast<int32_t>(typed)).Send(GameNet::Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
