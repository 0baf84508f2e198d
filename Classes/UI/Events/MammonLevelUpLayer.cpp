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

// Returns the player's pile of the items that the next level costs. Returns null if he has none of them, or if the next
// level costs only silver.
const Data::CItem* findPileToPay(const _MammonsBase& currentLevel) {
  const int32_t itemId = currentLevel.levelUpItem;
  return itemId > 0 ? g_player.GetItemById(static_cast<uint16_t>(itemId)) : nullptr;
}

}  // namespace

MammonLevelUpLayer::MammonLevelUpLayer() { onClick("OnBtn_Mammon_LevelUp", &MammonLevelUpLayer::OnBtn_Mammon_LevelUp); }

void MammonLevelUpLayer::updateLayer() {
  const _MammonsBase* currentLevel = findCurrentWealthGodLevel();
  const _MammonsBase* nextLevel = findWealthGodLevel(g_events.sMamonInfo.level + 1);
  if (currentLevel) showLevel(currentColumn_, *currentLevel);
  if (nextLevel) showLevel(nextColumn_, *nextLevel);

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

// Shows the price of the next level, which is in the table row of the current level.
void MammonLevelUpLayer::showPrice(const _MammonsBase& currentLevel) {
  const int32_t silverPrice = currentLevel.levelUpPrice;
  setText(lb_upCost1, texts::silverPrice, silverPrice, g_player.silver);
  setGreenOrRed(lb_upCost1, hasSilver(silverPrice));

  const int32_t itemId = currentLevel.levelUpItem;
  const auto* item = tables().itemBaseDataList.GetItemBaseByID(itemId);
  const bool costsItems = itemId > 0 && item;
  lb_upCost2->setVisible(costsItems);
  if (!costsItems) return;
  const uint32_t ownedCount = g_player.CountOf(itemId);
  setText(lb_upCost2, texts::itemPrice, item->name, currentLevel.levelUpItemCount, ownedCount);
  setGreenOrRed(lb_upCost2, ownedCount >= static_cast<uint32_t>(currentLevel.levelUpItemCount));
}

void MammonLevelUpLayer::OnBtn_Mammon_LevelUp() {
  const _MammonsBase* currentLevel = findCurrentWealthGodLevel();
  if (isWaitingForReply() || !currentLevel) return;
  playClickSound();
  if (!requireSilver(currentLevel->levelUpPrice, texts::tooLittleSilver)) return;

  // The client only checks a pile that exists. If the player has none of the items, the server refuses the request.
  const int32_t neededItems = currentLevel->levelUpItemCount;
  const Data::CItem* pile = findPileToPay(*currentLevel);
  if (pile && pile->GetPileNum() < static_cast<uint32_t>(neededItems)) return showTip(texts::tooFewItems);
  GameNet::requestWealthGodLevelUp({.item = currentLevel->levelUpItem, .count = neededItems});
}

}  // namespace Halvorn
