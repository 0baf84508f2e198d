#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Button.h"

namespace Halvorn {

// A free place in somebody else's escort.
struct EscortPlace {
  uint32_t team = 0;  // 0: the hero will lead an escort of his own
  int map = 0;
  size_t place = 0;
};

// Which of the player's heroes goes with an escort: those who have learnt it and are at home.
class CChooseCharacterLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/ChooseCharacterLayer.layout"};

  CChooseCharacterLayer();
  void Initialize(const EscortPlace& place);
  void updateLayer() override;

 private:
  void choose(size_t index);

  Parts<engine::Node, 4> heroes_{this, "m_ActorBg"}, heads_{this, "m_Actor"};
  Parts<engine::Label, 4> names_{this, "m_Info"}, levels_{this, "m_Level"};
  EscortPlace place_;
  std::vector<uint64_t> offered_;
};

// Lets the hero choose a road, or the player another hero when he has not learnt it.
void leadEscort(const Data::CHero& hero);

}  // namespace Halvorn
