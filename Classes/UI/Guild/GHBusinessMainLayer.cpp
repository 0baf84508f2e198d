/*
 * Binds the popup's three buttons to free functions once, in the constructor, while updateLayer
 * refills the nodes from the current camp data, so the class stores no game state itself.
 */
#include "Classes/UI/Guild/GHBusinessMainLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/United.h"
#include "Classes/UI/Guild/CampUpgrade.h"
#include "Classes/UI/Guild/TradeScreens.h"

namespace Halvorn {

CGHBusinessMainLayer::CGHBusinessMainLayer() {
  onClick("OnBtn_Build_Click", [](engine::Node*) { onCampUpgradeTapped(); });
  onClick("OnBtn_Escort_Click", [](engine::Node*) {
    playClickSound();
    openMostUrgentEscort();
  });
  onClick("OnBtn_Rob_Click", [](engine::Node*) {
    playClickSound();
    openRobbery();
  });
}

void CGHBusinessMainLayer::updateLayer() {
  // The unary plus promotes a narrow integer to int, which `%d` expects; level 3 gives
  // "escort_txt_3.png".
  m_pSpEscortLv->setPicture(formatText("texture/picture/escort_txt_%d.png", +Data::g_united.campLevel));
  showCampUpgrade({.caption = m_pTtf_Text, .price = m_pTtfContribute, .button = m_pBtnBuild, .note = note});
}

}  // namespace Halvorn
