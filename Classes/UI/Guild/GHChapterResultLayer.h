#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// What a fight against the guild's boss has done, and what it brought.
class CGHChapterResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterResultLayer.layout"};

  struct Result {
    uint32_t chapter, damage, silver, contribution;
  };
  void Initialize(const Result& result);

 private:
  void showDrops();

  Part<engine::Label> m_lbProgress{this, "m_lbProgress"};
  Part<engine::Label> m_plbDamage{this, "m_plbDamage"};
  Part<engine::Label> m_plbSliver{this, "m_plbSliver"};
  Part<engine::Label> m_plbPContri{this, "m_plbPContri"};
  Parts<engine::Node, 4> items_{this, "m_pItem"};
};

}  // namespace Halvorn
