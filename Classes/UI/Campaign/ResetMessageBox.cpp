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
constexpr uint32_t price = 279, moreWithVip = 280, noIngots = 172, recharge = 257;
constexpr uint32_t noneLeft = 281, untouched = 527, stagesLeft = 2248;
}  // namespace texts

constexpr int kHighestVip = 10;  // beyond it nobody gets more resets

std::string moreResets(const Data::EventDungeons& dungeons) {
  const int next = g_player.vipLevel + 1;
  const auto* vip = next <= kHighestVip ? tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(next)) : nullptr;
  const int allowed = vip ? dungeons.resetsAllowed(next) : 0;
  if (allowed == 0) return "";
  return gameText(texts::moreWithVip, std::max(vip->recharge - g_player.rechargeTotal, 0), next, allowed);
}

void reset(const Data::EventDungeons& dungeons, size_t dungeon, int price) {
  if (!requireIngots(price, texts::noIngots)) {
    return showConfirmationBox({.text = GameString(texts::recharge), .yes = rechargeInMall});
  }
  GameNet::Send_NET_GS_ACTIVY_RESET(dungeons, dungeon);
}

}  // namespace

CResetMessageBox::CResetMessageBox() { onClick("OnBtn_OK_Click", &CResetMessageBox::OnBtn_OK_Click); }

void CResetMessageBox::Initialize(const Data::EventDungeons& dungeons, size_t dungeon) {
  const int price = dungeons.resetPrice(dungeon), left = dungeons.resetsLeft(dungeon);
  m_pText->setText(left > 0 ? gameText(texts::price, price, kHighestVip, left) : moreResets(dungeons));
  const int free = dungeons.stages(dungeon) - dungeons.progress(dungeon);
  stagesLeft->setText(left > 0 && free > 0 ? gameText(texts::stagesLeft, free) : "");
  reset_ = unlessExpired(left > 0 ? [&dungeons, dungeon, price] { reset(dungeons, dungeon, price); }
                                  : std::function<void()>());
}

void CResetMessageBox::OnBtn_OK_Click() {
  if (isWaitingForReply()) return;
  const auto reset = reset_;
  close();
  reset();
}

void askToReset(const Data::EventDungeons& dungeons, size_t dungeon) {
  const SHuoDongBaseData* row = dungeons.row(dungeon);
  const bool checks = row && row->canReset;
  // A gate of the valley that cannot be reset asks all the same.
  if (!row || (!checks && dungeons.kind() == Data::PVE_RUSH_RIVER)) return;
  if (checks && dungeons.resetsLeft(dungeon) == 0) return showTip(texts::noneLeft);
  if (checks && dungeons.progress(dungeon) == 0) return showTip(texts::untouched);
  openPopup<CResetMessageBox>(dungeons, dungeon);
}

}  // namespace Halvorn
