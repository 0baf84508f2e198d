#include "Classes/UI/Events/MammonLevelUpLayer.h"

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
constexpr uint32_t silver = 22, tooFewItems = 124, tooLittleSilver = 191, silverPrice = 635, itemPrice = 1323;
}

// Returns the player's pile of the items that the next level costs. Returns null if he has none, or if the level costs
// no items.
const Data::CItem* findPileToPay(const _MammonsBase& level) {
  return level.levelUpItem > 0 ? g_player.GetItemById(static_cast<uint16_t>(level.levelUpItem)) : nullptr;
}

}  // namespace

MammonLevelUpLayer::MammonLevelUpLayer() { onClick("OnBtn_Mammon_LevelUp", &MammonLevelUpLayer::OnBtn_Mammon_LevelUp); }

void MammonLevelUpLayer::updateLayer() {
  const _MammonsBase* currentLevel = findCurrentWealthGodLevel();
  const _MammonsBase* nextLevel = findWealthGodLevel(g_events.sMamonInfo.level + 1);
  if (currentLevel) showLevel(currentLevel_, *currentLevel);
  if (nextLevel) showLevel(nextLevel_, *nextLevel);

  const bool hasNextLevel = currentLevel && nextLevel;
  m_pNodeNext->setVisible(hasNextLevel);
  m_pLevelUp->setVisible(hasNextLevel);
  m_pLevelUp->setEnabled(g_events.sMamonInfo.canLevelUp);
  if (hasNextLevel) showPrice(*currentLevel);
}

void MammonLevelUpLayer::showLevel(const Column& column, const _MammonsBase& level) {
  const _SRedPackData* redPacket = findRedPacketType(&level);
  column.level->setText(std::to_string(level.level));
  column.silver->setText(formatText("%s%lld", GameString(texts::silver), silverPerTap(level.level)));
  column.redPacket->setText(redPacket ? redPacket->text : "");
  column.redPacketsPerDay->setText(std::to_string(allowedRedPackets(level)));
  for (size_t i = 0; i < column.properties.size(); ++i) {
    column.properties[i]->setText(std::to_string(level.properties[i]));
  }
}

void MammonLevelUpLayer::showPrice(const _MammonsBase& level) {
  setText(lb_upCost1, texts::silverPrice, level.levelUpPrice, g_player.silver);
  setGreenOrRed(lb_upCost1, hasSilver(level.levelUpPrice));

  const auto* item = tables().itemBaseDataList.GetItemBaseByID(level.levelUpItem);
  const bool costsItems = level.levelUpItem > 0 && item;
  lb_upCost2->setVisible(costsItems);
  if (!costsItems) return;
  const uint32_t ownedCount = g_player.CountOf(level.levelUpItem);
  setText(lb_upCost2, texts::itemPrice, item->name, level.levelUpItemCount, ownedCount);
  setGreenOrRed(lb_upCost2, ownedCount >= static_cast<uint32_t>(level.levelUpItemCount));
}

void MammonLevelUpLayer::OnBtn_Mammon_LevelUp() {
  const _MammonsBase* level = findCurrentWealthGodLevel();
  if (isWaitingForReply() || !level) return;
  playClickSound();
  if (!requireSilver(level->levelUpPrice, texts::tooLittleSilver)) return;

  // If the player has none of the items, the request is sent anyway, and the server refuses it.
  const Data::CItem* pile = findPileToPay(*level);
  if (pile && pile->GetPileNum() < static_cast<uint32_t>(level->levelUpItemCount)) return showTip(texts::tooFewItems);
  GameNet::requestWealthGodLevelUp({.item = level->levelUpItem, .count = level->levelUpItemCount});
}

}  // namespace Halvorn
