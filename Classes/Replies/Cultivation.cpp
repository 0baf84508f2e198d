#include <algorithm>
#include <iterator>
#include <utility>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Heroes.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Skills/HeartMethodListLayer.h"
#include "Classes/UI/Skills/ReincarnationChapterLayer.h"
#include "Classes/UI/Skills/ReincarnationLayer.h"

// Trials, heart methods and the reincarnation of the lead hero. They belong to main id 2.
namespace Halvorn::GameNet {

using Data::g_player;
using Data::g_skills;

namespace {

// --- Trials: chapters of five bosses ---

// Returns the number of the next boss within a trial, 1 to 5, or 6 if all bosses are beaten. The server numbers the
// bosses of all trials in a row.
uint32_t nextBossOf(const _SoulMagicTypeInfo& trial) {
  constexpr uint32_t kAllBeaten = 255, kBosses = 5;
  if (trial.stageId == kAllBeaten) return kBosses + 1;
  const uint32_t boss = trial.stageId % kBosses;
  return boss == 0 ? kBosses : boss;
}

// Removes the waiting battle of a trial from the queue.
void withdrawBattle(int chapter) {
  const Data::TrialBattle battle{.chapter = chapter};
  Data::g_battle.queue.withdraw(battle);
  Data::g_battle.queue.withdraw(Data::HeartDemonBattle{battle});
}

// Handles the player's progress in all trials.
void Recv_NGL_SoulMagicInfo(Net::Reader& in) {
  const uint8_t count = in.U8();
  g_player.trialChapters = in.Records<_SoulMagicTypeInfo>(count);

  const size_t trials = std::min(g_player.trialChapters.size(), g_skills.chapterHasBattled.size());
  for (size_t i = 0; i < trials; ++i) {
    const _SoulMagicTypeInfo& trial = g_player.trialChapters[i];
    g_skills.chapterHasBattled[i] = trial.attempts;
    g_skills.chapterMaxIdBattled[i] = nextBossOf(trial);

    // A sweep can have used up the attempt of a battle that still waits.
    if (trial.attempts == 0) withdrawBattle(static_cast<int>(i) + 1);
  }
}

// --- Heart methods ---

// Handles the list of the player's heart methods, and the experience that he can give to any of them.
void Recv_NGL_SoulMethodList(Net::Reader& in) {
  g_skills.mPlayerSoulMethodExp = in.I32();
  const uint8_t count = in.U8();
  g_player.heartMethods = in.Records<_SoulMethod>(count);
}

// Confirms that a hero practises another method. The new list has arrived before.
void Recv_NGL_ReplaceSoulMethod(Net::Reader&) {
  constexpr uint32_t kReplaced = 1448;
  showTip(kReplaced);
  showHeroChanges();
}

// Confirms that a method has received experience. The new list has arrived before. If the player had too little
// experience for the next level, the level in the list is still the old one.
void Recv_NGL_UpgradeSoulMethod(Net::Reader&) {
  constexpr uint32_t kLevelRaised = 1449, kTooLittleExperience = 2218;
  const auto* before = findRequestContext<RaisedMethod>();
  const auto hasOldLevel = [before](const _SoulMethod& method) {
    return method.uid == before->uid && method.level == before->level;
  };
  const bool isLevelUnchanged = before && std::ranges::any_of(g_player.heartMethods, hasOldLevel);
  showTip(isLevelUnchanged ? kTooLittleExperience : kLevelRaised);
  showHeroChanges();
}

// Confirms that a method was converted to experience. The new list can arrive before or after this message, so the
// handler also removes the method.
void Recv_NGL_EatSoulMethod(Net::Reader&) {
  constexpr uint32_t kConverted = 1447;
  if (const auto* converted = findRequestContext<ConvertedMethod>()) {
    std::erase_if(g_player.heartMethods,
                  [converted](const _SoulMethod& method) { return method.uid == converted->uid; });
  }
  if (auto* list = findWaitingScreen<HeartMethodListLayer>()) list->converted();
  showTip(kConverted);
}

// --- The primordial spirit and reincarnation ---

// Confirms that the player has fed the lead hero's spirit.
void Recv_NGL_YUAN_GOD_UPGRADE(Net::Reader&) {
  constexpr uint32_t kSpiritStrengthened = 1273;
  showTip(kSpiritStrengthened);
}

// Returns how many stages belong to the difficulties below that of a reincarnation level.
int stagesBefore(int8_t reincarnationLevel) {
  constexpr int kStagesOfDifficulty = 12, kDifficulties = 3;
  if (reincarnationLevel <= 0) return 0;
  const auto* row = tables().primordialSpiritData.getReincarnationDataByLevel(reincarnationLevel);
  return row && row->chapter < kDifficulties ? kStagesOfDifficulty * row->chapter : 0;
}

// Handles the state of the reincarnation.
void Recv_NGL_ReincarnationInfo(Net::Reader& in) {
  auto info = in.Read<_SReincarnationInfo>();

  // The server counts the cleared stages of all difficulties, but the client only those of the current one.
  const int stagesCleared = std::max(info.stagesCleared - stagesBefore(info.level), 0);
  info.stagesCleared = static_cast<uint16_t>(stagesCleared);

  const _SReincarnationInfo before = std::exchange(g_skills.pReincarnationInfo, info);
  const bool isNextStageNew = before.level != info.level || before.stagesCleared != info.stagesCleared;
  auto* stagePage = findOpenScreen<ReincarnationChapterLayer>();
  if (stagePage && isNextStageNew) stagePage->buildWay();
}

// Handles the items that the player gets for the cleared stages when these begin anew. They do so after a reset and
// after a rebirth.
void Recv_NGL_ResetChapterTimes(Net::Reader& in) {
  constexpr uint32_t kReset = 1536;
  showTip(kReset);
  const uint8_t count = in.U8();
  for (const Reward& reward : ReadRewards(in, count)) {
    addRewardWithTip(reward);
  }
  if (auto* popup = findWaitingScreen<ReincarnationTipsLayer>()) popup->removeFromParent();
}

// Confirms that the player has drawn a new property for one of the slots. The state of the reincarnation has arrived
// before and contains this property.
void Recv_NGL_ReinUpProPerty(Net::Reader& in) {
  constexpr uint32_t kDrawn = 1488;
  const uint8_t slot = in.U8();
  const auto& properties = g_skills.pReincarnationInfo.properties;
  if (slot >= std::size(properties)) return;
  const auto* row = tables().reincarnationGuanKaData.getRandomPropertyDataById(properties[slot]);
  if (row) showTip(kDrawn, row->name);
}

// Removes the items that the last rebirth has cost. The message about the new level has arrived before.
void payForRebirth() {
  const int8_t newLevel = g_skills.pReincarnationInfo.level;
  const auto* row = tables().primordialSpiritData.getReincarnationDataByLevel(newLevel);
  const Data::CItem* item = row ? g_player.GetItemById(static_cast<uint16_t>(row->item)) : nullptr;
  if (!item) return;

  const uint32_t price = std::min(item->GetPileNum(), static_cast<uint32_t>(row->itemCount));
  ShowTipLines({{formatText("%s -%d", item->GetItemName(), price)}});
  g_player.DestoryAssignItem(item->uid, Data::EType::Item, price);
}

// Confirms the rebirth of the lead hero.
void Recv_NGL_ReliveRecarnation(Net::Reader&) {
  constexpr uint32_t kReborn = 1490;
  showTip(kReborn);
  payForRebirth();
  if (auto* popup = findWaitingScreen<ReincarnationTipsLayer>()) popup->removeFromParent();
}

}  // namespace

void registerCultivation(MessageTable& table) {
  table.Register(67, Recv_NGL_SoulMagicInfo);
  table.Register(68, Recv_NGL_SoulMethodList);
  table.Register(69, Recv_NGL_ReplaceSoulMethod);
  table.Register(70, Recv_NGL_UpgradeSoulMethod);
  table.Register(71, Recv_NGL_EatSoulMethod);
  table.Register(89, Recv_NGL_YUAN_GOD_UPGRADE);
  table.Register(90, Recv_NGL_ReincarnationInfo);
  table.Register(91, Recv_NGL_ResetChapterTimes);
  table.Register(92, Recv_NGL_ReinUpProPerty);
  table.Register(93, Recv_NGL_ReliveRecarnation);
}

}  // namespace Halvorn::GameNet
