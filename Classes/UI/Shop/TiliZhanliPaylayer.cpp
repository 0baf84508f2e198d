#include "Classes/UI/Shop/TiliZhanliPaylayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Question = CTiliZhanliPaylayer::Question;

namespace texts {
constexpr uint32_t offer = 161, usedUp = 250, atVip = 252, recharge = 253, makesVip = 254, toRecharge = 255,
                   fewIngots = 257, buy = 258, usedUpForAll = 263, costs = 264, ingots = 265, left = 378, times = 379,
                   forVips = 381, rechargeFirst = 382;
}

int rechargeFor(int vipLevel) {
  const auto* row = tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(vipLevel));
  return row ? row->recharge : 0;
}

int firstVipWithStamina() {
  const auto& levels = tables().zhanliTiliPurchase;
  int vip = 1;
  for (; vip < MAX_VIP_CLASS; ++vip) {
    const auto* row = levels.GetZhanliTiliPurchaseByIndex(static_cast<int8_t>(vip));
    if (row && row->purchasesPerDay > 0) break;
  }
  return vip;
}

void ask(const Question& question) { openPopup<CTiliZhanliPaylayer>(question); }

void decide() {
  const int vip = g_player.vipLevel, made = g_player.staminaPurchases;
  const auto* times = tables().zhanliTiliPurchase.GetZhanliTiliPurchaseByIndex(static_cast<int8_t>(vip));
  const auto* price = tables().playerPowerVIPPurchasePrice.GetVipPurchaseYuanbaoByIndex(made + 1);
  const int allowed = times ? times->purchasesPerDay : 0;
  if (vip == 0) {
    const int first = firstVipWithStamina();
    return ask({.text = GameString(texts::forVips),
                .more = formatText("%s%d%s%d", GameString(texts::rechargeFirst), rechargeFor(first),
                                   GameString(texts::makesVip), first),
                .yes = texts::toRecharge,
                .answer = openRecharge});
  }
  if (made >= allowed && vip < MAX_VIP_CLASS) {
    const int missing = std::max(rechargeFor(vip + 1) - g_player.rechargeTotal, 0);
    return ask({.text = GameString(texts::usedUp),
                .more = formatText("%s%d,%s%d%s%d", GameString(texts::atVip), vip, GameString(texts::recharge), missing,
                                   GameString(texts::makesVip), vip + 1),
                .yes = texts::toRecharge,
                .answer = openRecharge});
  }
  if (made >= allowed || !price) return showTip(texts::usedUpForAll);
  if (!hasIngots(price->staminaPrice)) {
    return ask({.text = GameString(texts::fewIngots), .more = {}, .yes = texts::toRecharge, .answer = openRecharge});
  }
  ask({.text = formatText("%s%d%s", GameString(texts::costs), price->staminaPrice, GameString(texts::ingots)),
       .more = formatText("%s%d%s", GameString(texts::left), allowed - made, GameString(texts::times)),
       .yes = texts::buy,
       .answer = [] {
         constexpr uint8_t kStamina = 1;
         GameNet::SEND_NGL_BuyTiliOrZhanli(kStamina);
       }});
}

}  // namespace

void offerStamina() { ask({.text = GameString(texts::offer), .more = {}, .yes = texts::buy, .answer = decide}); }

CTiliZhanliPaylayer::CTiliZhanliPaylayer() { onClick("OnLeftBtn", &CTiliZhanliPaylayer::OnLeftBtn); }

void CTiliZhanliPaylayer::Initialize(const Question& question) {
  text->setText(question.text);
  more->setText(question.more);
  left->setTitle(GameString(question.yes));
  answer_ = unlessExpired(question.answer);
}

void CTiliZhanliPaylayer::OnLeftBtn() {
  if (isWaitingForReply()) return;
  const auto answer = answer_;
  close();
  answer();
}

}  // namespace Halvorn
