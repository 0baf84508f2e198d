#include "Classes/UI/Guild/GHChapterTipsLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHChapterBattleLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_united;

namespace texts {
constexpr uint32_t guildFundTooSmall = 897, healingPrice = 898, sureToHealWoundedBoss = 2209;
}

// Returns whether the boss has lost a part of his life, but not all of it.
bool isBossWounded(uint32_t chapterId) {
  const auto* boss = g_united.getUnitedChapter(chapterId);
  if (!boss) return false;
  const bool isAlive = boss->bossLife > 0;
  // The countdown to the boss's recovery starts when somebody attacks him for the first time.
  const bool wasAttacked = boss->countdown > 0;
  return isAlive && wasAttacked;
}

void healBoss(uint32_t chapterId) {
  GameNet::Request(21, GuildDungeonRequest::HealBoss, 4).U32(chapterId).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace

CGHChapterTipLayer::CGHChapterTipLayer() {
  onClick("OnBtn_Reset_Click", &CGHChapterTipLayer::OnBtn_Reset_Click);
  onClick("OnBtn_Battle_Click", &CGHChapterTipLayer::OnBtn_Battle_Click);
}

void CGHChapterTipLayer::onNodeLoaded() {
  const auto* chapter = findShownChapter();
  healingPrice_ = chapter ? static_cast<uint32_t>(chapter->resetPrice) : 0;
  setText(mTipsInfo, texts::healingPrice, healingPrice_);
}

void CGHChapterTipLayer::OnBtn_Battle_Click() {
  close();
  fightBoss();
}

void CGHChapterTipLayer::OnBtn_Reset_Click() {
  close();
  if (g_united.fund < healingPrice_) return showTip(texts::guildFundTooSmall);
  const uint32_t chapterId = shownChapterId();
  if (!isBossWounded(chapterId)) return healBoss(chapterId);

  // Healing a wounded boss undoes the damage that the members have done, so the player must confirm it. The
  // confirmation box closes if somebody beats the boss in the meantime.
  const uint32_t bossLife = g_united.getUnitedChapter(chapterId)->bossLife;
  showConfirmationBox({.text = gameText(texts::sureToHealWoundedBoss, bossLife),
                       .isStillNeeded = [chapterId] { return isBossWounded(chapterId); },
                       .yes = [chapterId] { healBoss(chapterId); }});
}

}  // namespace Halvorn
