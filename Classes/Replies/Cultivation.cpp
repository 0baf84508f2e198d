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

// Trials, heart methods and the reincarnation of the lead hero: a part of main id 2.
namespace Halvorn::GameNet {

using Data::g_player;
using Data::g_skills;

namespace {

// --- Trials: chapters of five bosses ---

// Returns the number of the next boss within a trial, 1 to 5, or 6 if all bosses are beaten. The server numbers the
// bosses of all trials together: the first trial has bosses 1 to 5, the second one 6 to 10.
uint32_t nextBossOf(const _SoulMagicTypeInfo& trial) {
  constexpr uint32_t kAllBeaten = 255, kBosses = 5;
  if (trial.stageId == kAllBeaten) return kBosses + 1;
  const uint32_t remainder = trial.stageId % kBosses;
  return remainder == 0 ? kBosses : remainder;  // the last boss has remainder 0
}

// Removes the waiting battle of a trial from the queue, if there is one. The first trials have battles of another type
// than the later ones, so the function tries both types.
void withdrawTrialBattle(int trialNumber) {
  const Data::TrialBattle battle{.chapter = trialNumber};
  Data::g_battle.queue.withdraw(battle);
  Data::g_battle.queue.withdraw(Data::HeartDemonBattle{battle});
}

// Handles the player's progress in all trials.
void Recv_NGL_SoulMagicInfo(Net::Reader& in) {
  const uint8_t count = in.U8();
  g_player.trialChapters = in.Records<_SoulMagicTypeInfo>(count);

  const size_t trialCount = std::min(g_player.trialChapters.size(), g_skills.chapterHasBattled.size());
  auto& attemptsLeftToday = g_skills.chapterHasBattled;  // in spite of its name
  auto& nextBosses = g_skills.chapterMaxIdBattled;
  for (size_t i = 0; i < trialCount; ++i) {
    const _SoulMagicTypeInfo& trial = g_player.trialChapters[i];
    attemptsLeftToday[i] = trial.attempts;
    nextBosses[i] = nextBossOf(trial);

    // A sweep can use up the last attempt of the day. Then a battle of this trial that waits in the queue can't take
    // place any more.
    const int trialNumber = static_cast<int>(i) + 1;
    if (trial.attempts == 0) withdrawTrialBattle(trialNumber);
  }
}

// --- Heart methods ---

// Handles the list of the player's heart methods, and the experience that he can give to any of them.
void Recv_NGL_SoulMethodList(Net::Reader& in) {
  g_skills.mPlayerSoulMethodExp = in.I32();
  const uint8_t count = in.U8();
  g_player.heartMethods = in.Records<_SoulMethod>(count);
}

// Handles the reply after the player has let a hero practise another method. The server has sent the new list of
// methods before this reply.
void Recv_NGL_ReplaceSoulMethod(Net::Reader&) {
  constexpr uint32_t kReplaced = 1448;
  showTip(kReplaced);
  showHeroChanges();
}

// Handles the reply after the player has given experience to a method. The server has sent the new list of methods
// before this reply. If the experience wasn't enough for the next level, this list has the method at its former level.
void Recv_NGL_UpgradeSoulMethod(Net::Reader&) {
  constexpr uint32_t kLevelRaised = 1449, kTooLittleExperience = 2218;
  const auto* formerMethod = findRequestContext<RaisedMethod>();
  const auto isFormerMethod = [formerMethod](const _SoulMethod& method) {
    return method.uid == formerMethod->uid && method.level == formerMethod->level;
  };
  const bool isLevelUnchanged = formerMethod && std::ranges::any_of(g_player.heartMethods, isFormerMethod);
  showTip(isLevelUnchanged ? kTooLittleExperience : kLevelRaised);
  showHeroChanges();
}

// Handles the reply after the player has converted a method to experience. The new list of methods can arrive before or
// after this reply, so the handler removes the method itself.
void Recv_NGL_EatSoulMethod(Net::Reader&) {
  constexpr uint32_t kConverted = 1447;
  if (const auto* converted = findRequestContext<ConvertedMethod>()) {
    const auto isConverted = [converted](const _SoulMethod& method) { return method.uid == converted->uid; };
    std::erase_if(g_player.heartMethods, isConverted);
  }

  // The next methods move up in the list on the screen. Without a pause, a quick tap could convert the wrong one.
  if (auto* list = findWaitingScreen<HeartMethodListLayer>()) list->pauseConversions();
  showTip(kConverted);
}

// --- The reincarnation and its spirit ---

// Handles the reply after the player has fed the lead hero's reincarnation spirit.
void Recv_NGL_YUAN_GOD_UPGRADE(Net::Reader&) {
  constexpr uint32_t kSpiritStrengthened = 1273;
  showTip(kSpiritStrengthened);
}

// Returns the number of stages in the difficulties that are easier than the current one. The reincarnation has three
// difficulties with twelve stages each, and the hero's reincarnation level decides which of them he plays.
int stagesOfEasierDifficulties(int8_t reincarnationLevel) {
  constexpr int kStagesOfDifficulty = 12, kDifficulties = 3;
  if (reincarnationLevel <= 0) return 0;
  const auto* row = tables().primordialSpiritData.getReincarnationDataByLevel(reincarnationLevel);
  if (!row) return 0;

  const int difficulty = row->difficulty;  // difficulties are counted from 0
  const bool isValid = difficulty < kDifficulties;
  return isValid ? kStagesOfDifficulty * difficulty : 0;
}

// Handles the state of the reincarnation. If the player's next stage has changed, also redraws the map of the stages.
void Recv_NGL_ReincarnationInfo(Net::Reader& in) {
  auto info = in.Read<_SReincarnationInfo>();

  // The server counts the cleared stages of all difficulties, but the client only those of the current one.
  const int stagesCleared = std::max(info.stagesCleared - stagesOfEasierDifficulties(info.level), 0);
  info.stagesCleared = static_cast<uint16_t>(stagesCleared);

  const _SReincarnationInfo former = std::exchange(g_skills.pReincarnationInfo, info);
  const bool hasNextStageChanged = former.level != info.level || former.stagesCleared != info.stagesCleared;
  auto* stagePage = findOpenScreen<ReincarnationChapterLayer>();
  if (stagePage && hasNextStageChanged) stagePage->rebuildMap();
}

// Handles the reward for the cleared stages. The player gets it when he begins with the first stage again, because of a
// reset or a rebirth.
void Recv_NGL_ResetChapterTimes(Net::Reader& in) {
  constexpr uint32_t kStagesResetText = 1536;
  showTip(kStagesResetText);
  const uint8_t count = in.U8();
  for (const Reward& reward : ReadRewards(in, count)) {
    addRewardWithTip(reward);
  }
  // Closes the popup that has asked the player before the reset.
  if (auto* popup = findWaitingScreen<ReincarnationTipsLayer>()) popup->removeFromParent();
}

// Handles the reply after the player has drawn a new property for one of the reincarnation's slots. The server has sent
// the state of the reincarnation, which contains this property, before this reply.
void Recv_NGL_ReinUpProPerty(Net::Reader& in) {
  constexpr uint32_t kDrawn = 1488;
  const uint8_t slot = in.U8();
  const auto& properties = g_skills.pReincarnationInfo.properties;
  if (slot >= std::size(properties)) return;
  const auto* row = tables().reincarnationGuanKaData.getRandomPropertyDataById(properties[slot]);
  if (row) showTip(kDrawn, row->name);
}

// Removes the price of the last rebirth from the bag, and shows a tip about it. The table row of the new
// reincarnation level contains the price, which is a number of items.
void payForRebirth() {
  const int8_t newLevel = g_skills.pReincarnationInfo.level;  // has arrived before the reply
  const auto* row = tables().primordialSpiritData.getReincarnationDataByLevel(newLevel);
  const Data::CItem* item = row ? g_player.GetItemById(static_cast<uint16_t>(row->item)) : nullptr;
  if (!item) return;

  const uint32_t price = std::min(item->GetPileNum(), static_cast<uint32_t>(row->itemCount));
  ShowTipLines({{formatText("%s -%d", item->GetItemName(), price)}});
  g_player.DestoryAssignItem(item->uid, Data::EType::Item, price);
}

// Handles the reply to a rebirth of the lead hero.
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
