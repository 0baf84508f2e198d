/*
 * Fills the popup from the shared record Data::g_people.DetailPlayerInfo as soon as the layout has
 * loaded. The record must therefore hold the wanted player before the popup is created. The four
 * steps read it independently of each other, and a later change to it doesn't alter what they have
 * put on the screen.
 */
#include "Classes/UI/People/HeroChallengeLayer.h"

#include <array>
#include <cmath>
#include <cstring>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/UI/Equipment/EquipInfoLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t mount = 1632;
}

// Returns the value without its fraction.
std::string formatProperty(float value) { return formatText("%.0f", std::trunc(value)); }

}  // namespace

void CHeroChallengeLayer::onNodeLoaded() {
  showHero();
  showProperties();
  showEquipment();
  showMount();
}

void CHeroChallengeLayer::showHero() {
  constexpr float kNameWidth = 156;  // free width of the ribbon
  const GameNet::_SDetailPlayerInfo& player = Data::g_people.DetailPlayerInfo;
  m_PRoleName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_PRoleName, kNameWidth);
  m_PRoleLevel->setText(formatText("Lv.%d", player.level));
  m_PZhanli->setText(std::to_string(player.combatPower));

  constexpr int kAnyLevel = 0;  // figures don't show the level
  const HeroLook look = HeroLook::of(player.heroId, kAnyLevel, player.reincarnation);
  // For a hero without an icon, the place of the figure stays empty, while the name, level and
  // combat power still appear.
  const bool isHeroKnown = look.icon != 0;
  if (isHeroKnown) showFigure(mRoleLayer, look);
}

void CHeroChallengeLayer::showProperties() {
  // The floats are copied first, because they aren't aligned in the packed record.
  const GameNet::_SDetailPlayerInfo& player = Data::g_people.DetailPlayerInfo;
  std::array<float, Data::kHeroProperties> properties;
  // The size is that of the record's field, so the array must have room for at least as many
  // bytes.
  std::memcpy(properties.data(), player.properties, sizeof player.properties);
  // The fraction is cut off first because "%.0f" alone would round: 99.7 appears as 99, not as
  // 100.
  m_PLabelTiLi->setText(formatProperty(properties[Data::PROPERTY_LIFE]));
  m_PLabelYuanQi->setText(formatProperty(properties[Data::PROPERTY_ENERGY]));
  props->show(properties);
}

void CHeroChallengeLayer::showEquipment() {
  for (size_t i = 0; i < slots_.size(); ++i) {
    // This is a copy, and the click handler keeps its own. A tap thus opens the piece shown here,
    // even if the shared record has changed since.
    const GameNet::SSCEquip record = Data::g_people.DetailPlayerInfo.equips[i];
    const auto piece = Data::CEquip::ConstructEquip(record);
    if (piece) showPiece(slots_[i], *piece, [record] { openPopup<CEquipInfoLayer>(record); });
  }
}

void CHeroChallengeLayer::showMount() {
  // Level 0 means no mount: the icon is grey, the glow is hidden, and a text replaces the level.
  const int level = Data::g_people.DetailPlayerInfo.mountLevel;
  const bool hasMount = level > 0;
  m_pHorseIcon->setGrey(!hasMount);
  glow->run(engine::act::forever(ActionFactory::Instance->divineGlow));
  glow->setVisible(hasMount);
  m_PLvHorse->setText(hasMount ? formatText("Lv %d", level) : GameString(texts::mount));
}

}  // namespace Halvorn
