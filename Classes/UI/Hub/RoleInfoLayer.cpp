/*
 * Fills the player's card from the global player data and the game tables. The constructor
 * connects the buttons once, and each onEnter() refreshes the contents through updateLayer(). The
 * card keeps no copy of the player's values, so a change appears only after the next
 * updateLayer(). ChangeShowMode() changes only the visibility.
 */
#include "Classes/UI/Hub/RoleInfoLayer.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t combatPower = 1566;
}

// Returns the picture for a VIP level.
std::string vipPicture(int vipLevel) {
  constexpr int kHighestPicture = 20;
  // Levels above 20 share the picture of level 20.
  return formatText("texture/picture/pic_name_%d.png", std::min(vipLevel, kHighestPicture));
}

}  // namespace

CRoleInfoLayer::CRoleInfoLayer() {
  // The table of the hub's buttons also contains the buttons of this card.
  for (const HubButton& button : hubButtons()) {
    // The handler keeps a reference to the table's entry, so the entry must outlive this card.
    onClick(button.handler, [&button](engine::Node*) { openFromHub(button); });
  }
}

void CRoleInfoLayer::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
}

void CRoleInfoLayer::updateLayer() {
  constexpr float kNameWidth = 122;  // up to the VIP level
  updateHubButtons(*this);

  Data::CPlayer& player = Data::g_player;
  const auto* levelRow = tables().playerBaseDataList.GetPlayerBaseByID(player.level);
  // Without a row for the level, everything below keeps its previous content, even the name and
  // the currencies.
  if (!HALVORN_CHECK(levelRow, "Level Error")) return;

  if (const Data::CHero* leadHero = player.FindLeadHero()) {
    const int picture = HeroLook::of(*leadHero).pictureNumber();
    mRoleImage->setPicture(formatText(g_szTemplateHeroFile::portrait, picture));
  }
  m_RoleName->setText(player.name);
  shrinkToWidth(m_RoleName, kNameWidth);
  m_lb_ZhanLi->setText(formatText("%s %d", GameString(texts::combatPower), player.UpdateBattleValue()));

  const int neededExperience = levelRow->experience;
  // The divisor is at least 1, because the row may contain 0.
  const float progress = static_cast<float>(player.experience) / static_cast<float>(std::max(neededExperience, 1));
  m_LevelValueNew->setText(formatText("%d", player.level));
  m_ExpText->setText(formatText("%u/%d", player.experience, neededExperience));
  // With 150 of 100 points, the bar is just full, while the text shows 150/100.
  m_NowExpPic->setScaleX(std::min(progress, 1.0f));

  m_SilverValue->setText(formatText("%u", player.silver));
  m_YuanBaoValue->setText(formatText("%u", player.ingots));

  const int vipLevel = player.vipLevel;
  m_VipLevel->setText(formatText("VIP%d", vipLevel));
  m_pSpriteVip->setPicture(vipPicture(vipLevel));
}

void CRoleInfoLayer::ChangeShowMode(int mode) {
  enum Mode { Show = 0, Hide = 1 };
  const bool isKnownMode = mode == Show || mode == Hide;
  // An unknown mode leaves the visibility as it is.
  if (isKnownMode) setVisible(mode == Show);
}

}  // namespace Halvorn
