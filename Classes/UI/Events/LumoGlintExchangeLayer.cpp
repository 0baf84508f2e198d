/*
 * Shows the player's glint and its worth in ingots, and sends the amount he types to the server.
 * The exchange changes no balance here, so the labels keep their numbers until updateLayer() runs
 * again.
 */
#include "Classes/UI/Events/LumoGlintExchangeLayer.h"

#include <cstdlib>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

enum GlintRequest : uint8_t { ExchangeGlint = 61 };

namespace texts {
constexpr uint32_t enterAmount = 1429, tooLittleGlint = 1430;
}

constexpr uint32_t kGlintPerIngot = 10;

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
  // The division drops the remainder: 57 glint show as 5 ingots.
  m_pExchangeGlintGold->setText(std::to_string(g_player.exchangeableGlint / kGlintPerIngot));
  m_pOwnGold->setText(std::to_string(g_player.ingots));
}

void CLumoGlintExchangeLayer::OnBtn_Exchange_Click() {
  if (isWaitingForReply()) return;
  playClickSound();

  // Leading digits count, so "50abc" gives 50. A number too large for the type becomes the highest
  // possible value, which the comparison with the player's glint then rejects.
  const long long glint = std::strtoll(amount->text().c_str(), nullptr, 10);  // 0 if the text isn't a number
  if (glint == 0) return showTip(texts::enterAmount);
  if (glint < 0 || glint > g_player.exchangeableGlint) return showTip(texts::tooLittleGlint);

  GameNet::Request(2, ExchangeGlint, 4).I32(static_cast<int32_t>(glint)).Send(GameNet::Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
