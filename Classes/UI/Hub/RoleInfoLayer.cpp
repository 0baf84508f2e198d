#include "Classes/UI/Hub/RoleInfoLayer.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

constexpr int kHighestVip = 20;
constexpr uint32_t kBattleValueText = 1566;

}  // namespace

CRoleInfoLayer* g_pRoleInfoLayer = nullptr;

CRoleInfoLayer::CRoleInfoLayer() : open_(g_pRoleInfoLayer, this) {}

void CRoleInfoLayer::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
}

void CRoleInfoLayer::updateLayer() {
  const Data::CPlayer& player = Data::g_player;
  const auto* row = CGameDataManager::Instance->playerBaseDataList.GetPlayerBaseByID(player.level);
  if (!HALVORN_CHECK(row, "Level Error")) return;

  if (const Data::CHero* lead = player.GetHeroFromDisplayList(0); lead && mRoleImage) {
    mRoleImage->setPicture(formatText(g_szTemplateHeroFile::portrait, lead->GetIconId()));
  }
  setText(m_RoleName, player.name);
  setText(m_LevelValueNew, formatText("%d", player.level));
  setText(m_lb_ZhanLi, formatText("%s %d", GameString(kBattleValueText), Data::g_player.UpdateBattleValue()));
  setText(m_ExpText, formatText("%u/%d", player.experience, row->experience));
  if (m_NowExpPic) {
    const float part = static_cast<float>(player.experience) / static_cast<float>(std::max(row->experience, 1));
    m_NowExpPic->setScaleX(std::min(part, 1.0f));
  }
  setText(m_SilverValue, formatText("%u", player.silver));
  setText(m_YuanBaoValue, formatText("%u", player.ingots));
  setText(m_VipLevel, formatText("%d", player.vipLevel));
  if (m_pSpriteVip) {
    m_pSpriteVip->setPicture(
        formatText("texture/picture/pic_name_%d.png", std::min<int>(player.vipLevel, kHighestVip)));
  }
}

void CRoleInfoLayer::ChangeShowMode(int mode) {
  if (mode == 0 || mode == 1) setVisible(mode == 0);
}

void CRoleInfoLayer::DailyTaskBlink(bool claimable) { setMarker(m_pBtnAssist, claimable); }

}  // namespace Halvorn
