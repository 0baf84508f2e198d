#include "Classes/UI/Guild/GHChapterTipsLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHChapterBattleLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t fewFunds = 897, price = 898, isWounded = 2209;
}

// Somebody has struck him, and he has neither recovered nor fallen.
bool isBossWounded(uint32_t chapter) {
  const auto* boss = Data::g_united.getUnitedChapter(chapter);
  return boss && boss->bossLife > 0 && boss->countdown > 0;
}

void reset(uint32_t chapter) { GameNet::Request(21, 18, 4).U32(chapter).Send(GameNet::Wait::SpinnerAtOnce); }

}  // namespace

CGHChapterTipLayer::CGHChapterTipLayer() {
  onClick("OnBtn_Reset_Click", &CGHChapterTipLayer::OnBtn_Reset_Click);
  onClick("OnBtn_Battle_Click", [this](engine::Node*) {
    close();
    challengeBoss();
  });
}

void CGHChapterTipLayer::onNodeLoaded() {
  const auto* row = tables().unitedChapterBasedata.GetSUnitedChapterBasedataByID(
      static_cast<int32_t>(Data::g_guild.UnitedChapterIndex));
  price_ = row ? static_cast<uint32_t>(row->resetPrice) : 0;
  setText(mTipsInfo, texts::price, price_);
}

void CGHChapterTipLayer::OnBtn_Reset_Click() {
  close();
  if (Data::g_united.fund < price_) return showTip(texts::fewFunds);
  const uint32_t chapter = Data::g_guild.UnitedChapterIndex;
  if (!isBossWounded(chapter)) return reset(chapter);
  showConfirmationBox({.text = gameText(texts::isWounded, +Data::g_united.getUnitedChapter(chapter)->bossLife),
                       .isStillNeeded = [chapter] { return isBossWounded(chapter); },
                       .yes = [chapter] { reset(chapter); }});
}

}  // namespace Halvorn
