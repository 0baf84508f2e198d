#include "Classes/UI/Campaign/ResetMessageBox.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/UI/Shop/OpenMall.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t question = 279, stagesLeft = 2248;
constexpr uint32_t resetsAtNextVipLevel = 280, noResetsLeft = 281, nothingToReset = 527;
constexpr uint32_t tooFewIngots = 172, rechargeQuestion = 257;
}  // namespace texts

// VIP level with the most resets per day. Higher levels don't have more.
constexpr int kVipLevelWithMostResets = 10;

// Returns the text for a player who has no resets left today. It says how much he has to recharge for the next VIP
// level, and how many resets per day this level has. Returns an empty text if the next VIP level doesn't help.
std::string formatNoResetsLeft(const Data::EventDungeons& dungeons) {
  const int nextVipLevel = g_player.vipLevel + 1;
  if (nextVipLevel > kVipLevelWithMostResets) return "";
  const auto* nextVipRow = tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(nextVipLevel));
  const int resetsPerDay = nextVipRow ? dungeons.resetsAllowed(nextVipLevel) : 0;
  if (resetsPerDay == 0) return "";

  const int missingRecharge = std::max(nextVipRow->recharge - g_player.rechargeTotal, 0);
  return gameText(texts::resetsAtNextVipLevel, missingRecharge, nextVipLevel, resetsPerDay);
}

void payForReset(const Data::EventDungeons& dungeons, size_t dungeon, int price) {
  if (!requireIngots(price, texts::tooFewIngots)) {
    return showConfirmationBox({.text = GameString(texts::rechargeQuestion), .yes = openRechargeInMall});
  }
  GameNet::Send_NET_GS_ACTIVY_RESET(dungeons, dungeon);
}

}  // namespace

CResetMessageBox::CResetMessageBox() { onClick("OnBtn_OK_Click", &CResetMessageBox::OnBtn_OK_Click); }

void CResetMessageBox::Initialize(const Data::EventDungeons& dungeons, size_t dungeon) {
  const int resetsLeft = dungeons.resetsLeft(dungeon);
  if (resetsLeft == 0) {
    m_pText->setText(formatNoResetsLeft(dungeons));
    stagesLeft->setText("");
    return;
  }

  // The question also says which VIP level has the most resets.
  const int price = dungeons.resetPrice(dungeon);
  m_pText->setText(gameText(texts::question, price, kVipLevelWithMostResets, resetsLeft));

  // Advises the player to win the remaining stages first. With the reset, he would lose their rewards of this run.
  const int remainingStages = dungeons.stages(dungeon) - dungeons.progress(dungeon);
  stagesLeft->setText(remainingStages > 0 ? gameText(texts::stagesLeft, remainingStages) : "");
  onAccepted_ = unlessExpired([&dungeons, dungeon, price] { payForReset(dungeons, dungeon, price); });
}

void CResetMessageBox::OnBtn_OK_Click() {
  if (isWaitingForReply()) return;
  const auto onAccepted = onAccepted_;  // a copy, because close() can destroy the popup
  close();
  onAccepted();
}

void offerReset(const Data::EventDungeons& dungeons, size_t dungeon) {
  const SHuoDongBaseData* row = dungeons.row(dungeon);
  if (!row) return;

  const bool canReset = row->canReset != 0;
  if (!canReset) {
    // In the valley, the popup opens all the same, and the server refuses the reset.
    const bool isRushRiver = dungeons.kind() == Data::PVE_RUSH_RIVER;
    if (!isRushRiver) openPopup<CResetMessageBox>(dungeons, dungeon);
    return;
  }

  if (dungeons.resetsLeft(dungeon) == 0) return showTip(texts::noResetsLeft);
  if (dungeons.progress(dungeon) == 0) return showTip(texts::nothingToReset);
  openPopup<CResetMessageBox>(dungeons, dungeon);
}

}  // namespace Halvorn
