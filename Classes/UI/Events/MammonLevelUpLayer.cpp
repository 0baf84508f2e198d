#include "Classes/UI/Events/MammonLevelUpLayer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/MammonRules.h"

namespace Halvorn {

namespace {

using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t silver = 22, tooFew = 124, fewSilver = 191, silverPrice = 635, itemPrice = 1323;
}

Data::CItem* itemFor(const _MammonsBase& god) {
  return god.levelUpItem > 0 ? g_player.GetItemById(static_cast<uint16_t>(god.levelUpItem)) : nullptr;
}

}  // namespace

MammonLevelUpLayer::MammonLevelUpLayer() { onClick("OnBtn_Mammon_LevelUp", &MammonLevelUpLayer::OnBtn_Mammon_LevelUp); }

void MammonLevelUpLayer::show(const Column& column, const _MammonsBase& god) {
  const _SRedPackData* redPack = redPackOf(&god);
  column.level->setText(std::to_string(god.level));
  column.silver->setText(formatText("%s%lld", GameString(texts::silver), silverOfTap(god.level)));
  column.redPack->setText(redPack ? redPack->text : "");
  column.times->setText(std::to_string(redPackAllowance(god)));
  for (size_t i = 0; i < column.properties.size(); ++i) {
    column.properties[i]->setText(std::to_string(god.properties[i]));
  }
}

void MammonLevelUpLayer::updateLayer() {
  const _MammonsBase* now = currentMammon();
  const _MammonsBase* next = mammonAt(g_events.sMamonInfo.level + 1);
  if (now) show(now_, *now);
  if (next) show(next_, *next);
  const bool canRise = now && next;
  m_pNodeNext->setVisible(canRise);
  m_pLevelUp->setVisible(canRise);
  m_pLevelUp->setEnabled(g_events.sMamonInfo.canLevelUp);
  if (!canRise) return;

  setText(lb_upCost1, texts::silverPrice, now->levelUpPrice, g_player.silver);
  setGreenOrRed(lb_upCost1, hasSilver(now->levelUpPrice));
  const auto* item = tables().itemBaseDataList.GetItemBaseByID(now->levelUpItem);
  lb_upCost2->setVisible(now->levelUpItem > 0 && item);
  if (!item) return;
  const uint32_t owned = g_player.CountOf(now->levelUpItem);
  setText(lb_upCost2, texts::itemPrice, item->name, now->levelUpItemCount, owned);
  setGreenOrRed(lb_upCost2, owned >= static_cast<uint32_t>(now->levelUpItemCount));
}

void MammonLevelUpLayer::OnBtn_Mammon_LevelUp() {
  const _MammonsBase* god = currentMammon();
  if (isWaitingForReply() || !god) return;
  playClickSound();
  if (!requireSilver(god->levelUpPrice, texts::fewSilver)) return;
  // Without any such item it is up to the server.
  const Data::CItem* pile = itemFor(*god);
  if (pile && pile->GetPileNum() < static_cast<uint32_t>(god->levelUpItemCount)) return showTip(texts::tooFew);
  GameNet::requestWealthGodLevelUp({.item = god->levelUpItem, .count = god->levelUpItemCount});
}

}  // namespace Halvorn
