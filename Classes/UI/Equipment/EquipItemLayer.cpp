#include "Classes/UI/Equipment/EquipItemLayer.h"

#include <string>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ForgeTables.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "Classes/UI/Hub/Markers.h"
#include "engine/Actions.h"

namespace Halvorn {

CEquipItemLayer::CEquipItemLayer() {
  const auto callHandler = [this](engine::Node*) {
    if (buttonHandler_) buttonHandler_();
  };
  onClick("OnBtn_PeiYang_Click", callHandler);
  onClick("OnBtn_Select_Click", callHandler);
}

// Makes the smelting points fade out and in again, forever.
void CEquipItemLayer::onNodeLoaded() {
  namespace act = engine::act;
  m_pSmeltValue->run(act::forever(act::sequence(act::fadeOut(1), act::fadeIn(1))));
}

void CEquipItemLayer::showForHero(const Data::CEquip& piece, uint64_t heroUid) {
  const Thing thing = Thing::of(piece);
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteEquipNode, thing);
  m_Name->setText(look.name);
  m_Name->setColor(nameColor(look));
  m_ZhanLi->setText(scoreText(piece));
  showProperties(propertyIcons_, properties_, piece);
  showDivineAttributes(piece);

  const Data::CHero* hero = Data::g_player.GetHero(heroUid);
  const Data::CHero* wearer = piece.GetOwner();
  const bool isWornByHero = wearer && wearer->uid == heroUid;
  showWearerOrRequiredLevel(piece, hero);
  m_pOwner->setVisible(!isWornByHero);
  m_CurStatus->setVisible(isWornByHero);

  // The best piece for the hero gets a marker. It isn't always in the first row, because the list begins with the
  // divine pieces.
  const bool isRecommended = hero && Data::findRecommendedPiece(*hero, piece.GetEquipType()) == &piece;
  const bool canPutOn = heroUid != 0 && !wearer;
  m_PeiYang->setVisible(canPutOn);
  setMarker(m_PeiYang, Marker::RedPoint, isRecommended);

  // Only showForPicking shows the check box and the smelting points.
  m_pBtnSelect->setVisible(false);
  m_pSmeltValue->setVisible(false);
}

void CEquipItemLayer::showForPicking(const Data::CEquip& piece, bool isPicked, bool canPickMore, int smeltingPoints) {
  constexpr uint64_t kNoHero = 0;
  showForHero(piece, kNoHero);
  const char* checkBoxPicture = g_XuanZeFile[isPicked];
  m_pBtnSelect->setVisible(isPicked || canPickMore);
  m_pBtnSelect->setBackground(checkBoxPicture);
  m_pSmeltValue->setVisible(smeltingPoints > 0);
  m_pSmeltValue->setText(smeltingPointsText(smeltingPoints));
}

// Shows the divine attributes with their stages, such as "锋芒 Lv.2  不坏 Lv.2".
void CEquipItemLayer::showDivineAttributes(const Data::CEquip& piece) {
  std::string attributes;
  for (const uint16_t stageId : piece.divine) {
    const _SArtifactBasedata* stage = findDivineStage(stageId);
    if (!stage) continue;
    if (!attributes.empty()) attributes += "  ";
    attributes += formatText("%s Lv.%d", stage->name, stage->level);
  }
  m_pGodName->setText(attributes);
}

// Shows the wearer of a worn piece. For an unworn piece, shows the required level if the hero's level is too low. The
// text is between the piece's name and its score, and shrinks if it doesn't fit there.
void CEquipItemLayer::showWearerOrRequiredLevel(const Data::CEquip& piece, const Data::CHero* hero) {
  constexpr uint32_t kRequiredLevel = 227;
  const Data::CHero* wearer = piece.GetOwner();
  const int requiredLevel = piece.GetRequiredHeroLevel();
  if (wearer) {
    m_pOwner->setText(formatText("(%s)", wearerText(*wearer)));
  } else if (hero && requiredLevel > hero->GetLevel()) {
    m_pOwner->setText(gameText(kRequiredLevel, requiredLevel));
    m_pOwner->setColor(onPaper::lacking);
  } else {
    m_pOwner->setText("");
  }

  constexpr float kGap = 8;
  const float left = m_Name->x() + m_Name->size().width + kGap;
  const float right = m_ZhanLi->x() - m_ZhanLi->size().width - kGap;  // the score is right-aligned
  m_pOwner->setX(left);
  shrinkToWidth(m_pOwner, right - left);
}

}  // namespace Halvorn
