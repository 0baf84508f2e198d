#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup with the result of a battle against a boss of the guild's dungeon: the damage and the rewards.
class CGHChapterResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterResultLayer.layout"};

  struct Result {
    uint32_t chapterId;
    uint32_t damage;
    uint32_t silver;
    uint32_t contribution;
  };
  void Initialize(const Result& result);

 private:
  void showDrops();

  // The damage: in percent of the boss's full life, and as a number.
  Part<engine::Label> m_lbProgress{this, "m_lbProgress"};
  Part<engine::Label> m_plbDamage{this, "m_plbDamage"};

  // The rewards: silver, contribution to the guild, and items or equipment.
  Part<engine::Label> m_plbSliver{this, "m_plbSliver"};
  Part<engine::Label> m_plbPContri{this, "m_plbPContri"};
  Parts<engine::Node, 4> items_{this, "m_pItem"};
};

}  // namespace Halvorn
