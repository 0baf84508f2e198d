#include "Classes/UI/Skills/ReincarnationLayer.h"

#include <algorithm>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "Classes/UI/Skills/Reincarnation.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t rebirthCount = 1475, neverReborn = 1762, noFurtherRebirth = 593, battleIsPending = 1562;
constexpr uint32_t itemMissing = 1491, spiritHasHighestLevel = 1494;
constexpr uint32_t rebirth = 1472, reset = 1474;  // titles of the questions
constexpr uint32_t requirementsNotMet = 1493, rewardWithRebirth = 2047, stagesWon = 1616;
}  // namespace texts

const SItemBaseData* findItemRow(int itemId) { return tables().itemBaseDataList.GetItemBaseByID(itemId); }

bool hasRequiredItems(const _ReincarnationData& rebirth) {
  return g_player.CountOf(rebirth.item) >= static_cast<uint32_t>(rebirth.itemCount);
}

bool hasRequiredSpiritLevel(const _ReincarnationData& rebirth) {
  return Reincarnation::progress().spiritLevel >= rebirth.spiritLevel;
}

// Items that the player gets at a reset or a rebirth, for the stages that he has won.
struct StagesReward {
  const SItemBaseData* item = nullptr;  // null for no reward
  int count = 0;
};

// Returns the reward for the stages that the player has won. The reward depends on the last one of these stages.
StagesReward rewardForWonStages() {
  const int lastWonStage = std::min(Reincarnation::wonStages(), Reincarnation::kStages);
  const auto* stage = Reincarnation::findStage(lastWonStage);
  if (!stage) return {};
  const auto* reward = tables().resetReincarnationGKData.getResetReincarnationGKConfigById(stage->resetReward);
  if (!reward) return {};
  return {.item = findItemRow(reward->item), .count = reward->itemCount};
}

}  // namespace

// --- Popup with the spirit and the rebirths ---

ReincarnationLayer::ReincarnationLayer() {
  onClick("OnBtn_ZhuanSheng_Click", &ReincarnationLayer::OnBtn_ZhuanSheng_Click);
  onClick("OnBtn_UseExp_Click", &ReincarnationLayer::OnBtn_UseExp_Click);
}

void ReincarnationLayer::updateLayer() {
  showSpirit();
  showRebirths();
  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (leadHero) showFigure(m_hero_head, *leadHero);
}

void ReincarnationLayer::showSpirit() {
  const int level = Reincarnation::progress().spiritLevel;
  m_pLevel->setText(std::to_string(level));
  const auto* row = tables().primordialSpiritData.getPrimordialSpiritMainDataByLevel(level);
  if (!row) return;

  const int experience = static_cast<int>(Reincarnation::progress().spiritExperience);
  const int divisor = std::max(row->experience, 1);  // prevents a division by 0
  lb_EXP->setText(formatText("%d/%d", experience, row->experience));
  bar->setPercent(100.0f * static_cast<float>(experience) / static_cast<float>(divisor));

  const auto& [agility, stamina, strength, intelligence] = row->values;
  lb_num_sf->setText(std::to_string(agility));
  lb_num_qx->setText(std::to_string(stamina));
  lb_num_wg->setText(std::to_string(strength));
  lb_num_ng->setText(std::to_string(intelligence));
}

void ReincarnationLayer::showRebirths() {
  const std::string rebirthCount = gameText(texts::rebirthCount, Reincarnation::rebirthCount());
  setText(lb_reincarnation_name, rebirthCount);
  setText(lb_nowReincarnation, rebirthCount);

  const auto* lastRebirth = Reincarnation::findLastRebirth();
  lb_now_propertyAdd->setText(lastRebirth ? lastRebirth->bonusText : GameString(texts::neverReborn));

  const auto* nextRebirth = Reincarnation::findNextRebirth();
  node_next_property->setVisible(nextRebirth != nullptr);
  perfect->setVisible(nextRebirth == nullptr);
  if (nextRebirth) {
    lb_next_propertyAdd->setText(nextRebirth->bonusText);
    showOwnedAndNeeded(needed, Reincarnation::progress().spiritLevel, nextRebirth->spiritLevel);
  }
}

// Opens the question whether the lead hero should be reborn.
void ReincarnationLayer::OnBtn_ZhuanSheng_Click() {
  playClickSound();
  if (!Reincarnation::findNextRebirth()) return showTip(texts::noFurtherRebirth);
  if (Reincarnation::isBattlePending()) return showTip(texts::battleIsPending);
  openPopup<ReincarnationTipsLayer>(ReincarnationTipsLayer::Rebirth);
}

// Opens the information about the spirit's pills. There, the player can feed the pills to the spirit.
void ReincarnationLayer::OnBtn_UseExp_Click() {
  constexpr uint16_t kSpiritPill = 10710;  // item id
  playClickSound();
  const Data::CItem* pills = g_player.GetItemById(kSpiritPill);
  if (!pills) {
    const SItemBaseData* row = findItemRow(kSpiritPill);
    return showTip(texts::itemMissing, row ? row->name : "");
  }
  if (!Reincarnation::canSpiritRise()) return showTip(texts::spiritHasHighestLevel);
  openThingInfo(Thing::of(*pills));
}

// --- Popup that asks before a rebirth or a reset ---

ReincarnationTipsLayer::ReincarnationTipsLayer() {
  onClick("OnBtn_Menu_Sure", &ReincarnationTipsLayer::OnBtn_Menu_Sure);
}

void ReincarnationTipsLayer::Initialize(TipsNode question) {
  question_ = question;
  node_zhuansheng->setVisible(question == Rebirth);
  node_chongzhi->setVisible(question == Reset);
  if (question == Rebirth) {
    showTitle(texts::rebirth);
    showRebirthQuestion();
  } else {
    showTitle(texts::reset);
    showResetQuestion();
  }
}

// Shows the title, which is also the text of the button.
void ReincarnationTipsLayer::showTitle(uint32_t titleTextId) {
  setText(title, titleTextId);
  m_pMenu_Sure->setTitle(GameString(titleTextId));
}

// Shows the items and the level of the spirit that the rebirth requires, and the reward for the won stages.
void ReincarnationTipsLayer::showRebirthQuestion() {
  const auto* rebirth = Reincarnation::findNextRebirth();
  const SItemBaseData* requiredItem = rebirth ? findItemRow(rebirth->item) : nullptr;
  if (!requiredItem) return;

  lb_prop1->setText(formatText("%sX%d", requiredItem->name, rebirth->itemCount));
  setGreenOrRed(lb_prop1, hasRequiredItems(*rebirth));
  lb_zhuansheng_level->setText(std::to_string(rebirth->spiritLevel));
  setGreenOrRed(lb_zhuansheng_level, hasRequiredSpiritLevel(*rebirth));

  // A rebirth also resets the stages. So it brings the same reward as a reset, and only if the player has won enough
  // stages for a reset.
  const int wonStages = Reincarnation::wonStages();
  if (wonStages < Reincarnation::kMinStagesForReset) return;
  const StagesReward reward = rewardForWonStages();
  if (reward.item) setText(paid, texts::rewardWithRebirth, wonStages, reward.item->name, reward.count);
}

void ReincarnationTipsLayer::showResetQuestion() {
  const StagesReward reward = rewardForWonStages();
  if (!reward.item) return;
  lb_reward_name1->setText(formatText("%s:", reward.item->name));
  lb_number1->setText(std::to_string(reward.count));
  setText(lb_hadBattleChapter, texts::stagesWon, Reincarnation::wonStages());
}

void ReincarnationTipsLayer::OnBtn_Menu_Sure() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (question_ == Rebirth) {
    requestRebirth();
  } else {
    GameNet::requestReincarnationReset();
  }
}

// Requests the rebirth if the player meets its requirements. If not, shows a tip.
void ReincarnationTipsLayer::requestRebirth() {
  const auto* rebirth = Reincarnation::findNextRebirth();
  if (!rebirth) return;
  const bool areRequirementsMet = hasRequiredItems(*rebirth) && hasRequiredSpiritLevel(*rebirth);
  if (!areRequirementsMet) return showTip(texts::requirementsNotMet);
  GameNet::requestReincarnation();
}

}  // namespace Halvorn
