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

constexpr uint32_t kMount = 1632;

std::string whole(float value) { return formatText("%.0f", std::trunc(value)); }

}  // namespace

void CHeroChallengeLayer::onNodeLoaded() {
  const GameNet::_SDetailPlayerInfo& player = Data::g_people.DetailPlayerInfo;
  std::array<float, Data::kHeroProperties> properties;
  std::memcpy(properties.data(), player.properties, sizeof player.properties);  // packed, so not aligned
  m_PRoleName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_PRoleName, 156);  // between the diamonds of the ribbon
  m_PRoleLevel->setText(formatText("Lv.%d", +player.level));
  m_PZhanli->setText(std::to_string(+player.combatPower));
  m_PLabelTiLi->setText(whole(properties[Data::PROPERTY_LIFE]));
  m_PLabelYuanQi->setText(whole(properties[Data::PROPERTY_ENERGY]));
  props->show(properties);
  if (const HeroLook head = HeroLook::of(player.heroId, 0, player.reincarnation); head.icon) {
    showFigure(mRoleLayer, head);
  }
  showPieces();
  m_pHorseIcon->setGrey(player.mountLevel == 0);
  glow->run(engine::act::forever(ActionFactory::Instance->divineGlow));
  glow->setVisible(player.mountLevel > 0);
  m_PLvHorse->setText(player.mountLevel > 0 ? formatText("Lv %d", +player.mountLevel) : GameString(kMount));
}

void CHeroChallengeLayer::showPieces() {
  for (size_t i = 0; i < slots_.size(); ++i) {
    const GameNet::SSCEquip record = Data::g_people.DetailPlayerInfo.equips[i];
    const auto piece = Data::CEquip::ConstructEquip(record);
    if (!piece) continue;
    showPiece(slots_[i], *piece, [record] { openPopup<CEquipInfoLayer>(record); });
  }
}

}  // namespace Halvorn
