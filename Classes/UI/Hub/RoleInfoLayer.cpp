#include "Classes/UI/Hub/RoleInfoLayer.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

constexpr int kHighestVip = 20;

}  // namespace

CRoleInfoLayer::CRoleInfoLayer() {
  for (const HubButton& button : hubButtons()) {
    onClick(button.handler, [&button](engine::Node*) { openFromHub(button); });
  }
}

void CRoleInfoLayer::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
}

void CRoleInfoLayer::updateLayer() {
  constexpr uint32_t kBattleValue = 1566;
  updateHubButtons(*this);
  Data::CPlayer& player = Data::g_player;
  const auto* row = tables().playerBaseDataList.GetPlayerBaseByID(player.level);
  if (!HALVORN_CHECK(row, "Level Error")) return;

  if (const Data::CHero* lead = player.GetHeroFromDisplayList(0)) {
    mRoleImage->setPicture(formatText(g_szTemplateHeroFile::portrait, HeroLook::of(*lead).pictureNumber()));
  }
  constexpr float kNameRoom = 122;  // up to the VIP level
  m_RoleName->setText(player.name);
  shrinkToWidth(m_RoleName, kNameRoom);
  m_LevelValueNew->setText(formatText("%d", player.level));
  m_lb_ZhanLi->setText(formatText("%s %d", GameString(kBattleValue), player.UpdateBattleValue()));
  m_ExpText->setText(formatText("%u/%d", player.experience, row->experience));
  const float part = static_cast<float>(player.experience) / static_cast<float>(std::max(row->experience, 1));
  m_NowExpPic->setScaleX(std::min(part, 1.0f));
  m_SilverValue->setText(formatText("%u", player.silver));
  m_YuanBaoValue->setText(formatText("%u", player.ingots));
  m_VipLevel->setText(formatText("VIP%d", +player.vipLevel));
  m_pSpriteVip->setPicture(formatText("texture/picture/pic_name_%d.png", std::min<int>(player.vipLevel, kHighestVip)));
}

void CRoleInfoLayer::ChangeShowMode(int mode) {
  if (mode == 0 || mode == 1) setVisible(mode == 0);
}

}  // namespace Halvorn
