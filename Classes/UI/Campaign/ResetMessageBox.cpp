#include "Classes/UI/Campaign/ResetMessageBox.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/UI/Shop/GoodsShop.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t question = 279, stagesLeft = 2248;
constexpr uint32_t noResetsLeft = 280, tipNoResetsLeft = 281, nothingToReset = 527;
constexpr uint32_t tooFewIngots = 172, rechargeQuestion = 257;
}  // namespace texts

// Highest VIP level that gives further resets.
constexpr int kHighestVipLevel = 10;

// Returns the text for a player without resets. If the next VIP level gives no resets, the text is empty. The string
// table can use three values in this text: the recharges that the player still needs for the next VIP level, this
// level, and its resets per day.
std::string formatNoResetsLeft(const Data::EventDungeons& dungeons) {
  const int nextVipLevel = g_player.vipLevel + 1;
  if (nextVipLevel > kHighestVipLevel) return "";
  const auto* nextVipRow = tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(nextVipLevel));
  const int resetsPerDay = nextVipRow ? dungeons.resetsAllowed(nextVipLevel) : 0;
  if (resetsPerDay == 0) return "";

  const int missingRecharge = std::max(nextVipRow->recharge - g_player.rechargeTotal, 0);
  return gameText(texts::noResetsLeft, missingRecharge, nextVipLevel, resetsPerDay);
}

void payForReset(const Data::EventDungeons& dungeons, size_t dungeon, int price) {
  if (!requireIngots(price, texts::tooFewIngots)) {
    return showConfirmationBox({.text = GameString(texts::rechargeQuestion), .yes = rechargeInMall});
  }
  GameNet::Send_NET_GS_ACTIVY_RESET(dungeons, dungeon);
}

}  // namespace

CResetMessageBox::CResetMessageBox() { onClick("OnBtn_OK_Click", &CResetMessageBox::OnBtn_OK_Click); }

void CResetMessageBox::Initialize(const Data::EventDungeons& dungeons, size_t dungeon) {
  const int resetsLeft = dungeons.resetsLeft(dungeon);
  if (resetsLeft <= 0) {
    m_pText->setText(formatNoResetsLeft(dungeons));
    stagesLeft->setText("");
    return;
  }

  // The string table can use all three values in the question. At present, it uses only the price.
  const int price = dungeons.resetPrice(dungeon);
  m_pText->setText(gameText(texts::question, price, kHighestVipLevel, resetsLeft));

  // The player loses the stages that he hasn't won yet, so it is better to win them first.
  const int stageCount = dungeons.stages(dungeon) - dungeons.progress(dungeon);
  stagesLeft->setText(stageCount > 0 ? gameText(texts::stagesLeft, stageCount) : "");
  onAccepted_ = unlessExpired([&dungeons, dungeon, price] { payForReset(dungeons, dungeon, price); });
}

void CResetMessageBox::OnBtn_OK_Click() {
  if (isWaitingForReply()) return;
  const auto onAccepted = onAccepted_;  // closing can destroy the popup
  close();
  onAccepted();
}

void offerReset(const Data::EventDungeons& dungeons, size_t dungeon) {
  const SHuoDongBaseData* row = dungeons.row(dungeon);
  if (!row) return;

  const bool canReset = row->canReset != 0;
  if (canReset) {
    if (dungeons.resetsLeft(dungeon) == 0) return showTip(texts::tipNoResetsLeft);
    if (dungeons.progress(dungeon) == 0) return showTip(texts::nothingToReset);
  } else {
    // If a dungeon can't be reset, only the valley opens the popup. The server then refuses the reset.
    const bool isRushRiver = dungeons.kind() == Data::PVE_RUSH_RIVER;
    if (isRushRiver) return;
  }
  openPopup<CResetMessageBox>(dungeons, dungeon);
}

}  // namespace Halvorn
