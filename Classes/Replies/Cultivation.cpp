#include <algorithm>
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

namespace Halvorn::GameNet {

using Data::g_player;
using Data::g_skills;

namespace {

void Recv_NGL_SoulMagicInfo(Net::Reader& in) {
  constexpr uint32_t kAllBeaten = 255, kStages = 5;
  g_player.trialChapters = in.Records<_SoulMagicTypeInfo>(in.U8());
  for (size_t i = 0; i < std::min(g_player.trialChapters.size(), g_skills.chapterHasBattled.size()); ++i) {
    const _SoulMagicTypeInfo& chapter = g_player.trialChapters[i];
    const uint32_t stage = chapter.stageId % kStages;
    g_skills.chapterHasBattled[i] = chapter.attempts;
    g_skills.chapterMaxIdBattled[i] = chapter.stageId == kAllBeaten ? kStages + 1 : stage ? stage : kStages;
    if (chapter.attempts > 0) continue;
    // A sweep may have taken the attempt of a battle that waits.
    const Data::TrialBattle spent{.chapter = static_cast<int>(i) + 1};
    Data::g_battle.queue.withdraw(spent);
    Data::g_battle.queue.withdraw(Data::HeartDemonBattle{spent});
  }
}

void Recv_NGL_SoulMethodList(Net::Reader& in) {
  g_skills.mPlayerSoulMethodExp = in.I32();
  g_player.heartMethods = in.Records<_SoulMethod>(in.U8());
}

void Recv_NGL_ReplaceSoulMethod(Net::Reader&) {
  constexpr uint32_t kReplaced = 1448;
  showTip(kReplaced);
  showHeroChanges();
}

// The new list has come before. What was stored may have been less than the level takes.
void Recv_NGL_UpgradeSoulMethod(Net::Reader&) {
  constexpr uint32_t kRisen = 1449, kTooLittle = 2218;
  const auto* raised = findRequestContext<RaisedMethod>();
  const bool isSame = raised && std::ranges::any_of(g_player.heartMethods, [raised](const _SoulMethod& method) {
                        return method.uid == raised->uid && method.level == raised->level;
                      });
  showTip(isSame ? kTooLittle : kRisen);
  showHeroChanges();
}

// The new list may come before or after this.
void Recv_NGL_EatSoulMethod(Net::Reader&) {
  constexpr uint32_t kConverted = 1447;
  if (const auto* converted = findRequestContext<ConvertedMethod>()) {
    std::erase_if(g_player.heartMethods, [&](const _SoulMethod& method) { return method.uid == converted->uid; });
  }
  if (auto* list = findWaitingScreen<HeartMethodListLayer>()) list->converted();
  showTip(kConverted);
}

void Recv_NGL_YUAN_GOD_UPGRADE(Net::Reader&) {
  constexpr uint32_t kSpiritRisen = 1273;
  showTip(kSpiritRisen);
}

// The server counts the stages of all difficulties, the client those of the current one.
void Recv_NGL_ReincarnationInfo(Net::Reader& in) {
  constexpr int kStages = 12, kDifficulties = 3;
  _SReincarnationInfo info = in.Read<_SReincarnationInfo>();
  const auto& levels = tables().primordialSpiritData;
  const auto* row = info.level > 0 ? levels.getReincarnationDataByLevel(info.level) : nullptr;
  const int passed = row && row->chapter < kDifficulties ? kStages * row->chapter : 0;
  info.stagesCleared = static_cast<uint16_t>(std::max(info.stagesCleared - passed, 0));
  const _SReincarnationInfo before = std::exchange(g_skills.pReincarnationInfo, info);
  const bool isElsewhere = before.level != info.level || before.stagesCleared != info.stagesCleared;
  auto* way = findOpenScreen<ReincarnationChapterLayer>();
  if (way && isElsewhere) way->buildWay();
}

void Recv_NGL_ResetChapterTimes(Net::Reader& in) {
  constexpr uint32_t kReset = 1536;
  showTip(kReset);
  for (const Reward& reward : ReadRewards(in, in.U8())) {
    addRewardWithTip(reward);
  }
  if (auto* question = findWaitingScreen<ReincarnationTipsLayer>()) question->removeFromParent();
}

void Recv_NGL_ReinUpProPerty(Net::Reader& in) {
  constexpr uint32_t kDrawn = 1488;
  const uint8_t slot = in.U8();
  const auto& held = g_skills.pReincarnationInfo.properties;
  const auto* row =
      slot < std::size(held) ? tables().reincarnationGuanKaData.getRandomPropertyDataById(held[slot]) : nullptr;
  if (row) showTip(kDrawn, row->name);
}

void Recv_NGL_ReliveRecarnation(Net::Reader&) {
  constexpr uint32_t kReborn = 1490;
  showTip(kReborn);
  // The level has risen already: its row tells what it has cost.
  const auto* row = tables().primordialSpiritData.getReincarnationDataByLevel(g_skills.pReincarnationInfo.level);
  if (const Data::CItem* item = row ? g_player.GetItemById(static_cast<uint16_t>(row->item)) : nullptr) {
    const uint32_t used = std::min(item->GetPileNum(), static_cast<uint32_t>(row->itemCount));
    ShowTipLines({{formatText("%s -%d", item->GetItemName(), used)}});
    g_player.DestoryAssignItem(item->uid, Data::EType::Item, used);
  }
  if (auto* question = findWaitingScreen<ReincarnationTipsLayer>()) question->removeFromParent();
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
