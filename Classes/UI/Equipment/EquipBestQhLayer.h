#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct SEquipBestQhBaseData;

// One extra attribute for a piece, out of three, in one of four grades.
class CEquipBestQhLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipBestQhLayer.layout"};

  CEquipBestQhLayer();
  void Initialize(uint64_t piece);
  void updateLayer() override;

 private:
  const SEquipBestQhBaseData* attribute(size_t index) const;  // none when there are fewer
  void OnBtn_BestQh_Click();
  void enhance();

  Part<engine::Node> m_pBestQhEquipNode{this, "m_pBestQhEquipNode"};
  Part<engine::Label> m_pEquipNL{this, "m_pEquipNL"};                  // level and name
  Part<engine::Label> m_pBestQhEquipName{this, "m_pBestQhEquipName"};  // of its kind
  Part<engine::Label> m_pBestQhCurDesc{this, "m_pBestQhCurDesc"};
  Part<engine::Label> m_pBestQhEssence{this, "m_pBestQhEssence"};
  Part<engine::Label> m_pBestQhSliver{this, "m_pBestQhSliver"};
  Part<engine::Label> m_lbSilverCost{this, "m_lbSilverCost"};
  Part<engine::Label> m_lbJPJH_Cost{this, "m_lbJPJH_Cost"};
  Parts<engine::Button, 3> attributes_{this, "m_pBestQhMenuItem_", 1};
  Parts<engine::Button, 4> grades_{this, "m_pBestQhItemNode_", 1};
  Parts<engine::Sprite, 4> ticks_{this, "tick", 1};
  Parts<engine::Label, 4> values_{this, "value", 1};
  Parts<engine::Label, 4> costs_{this, "cost", 1};
  uint64_t piece_ = 0;
  size_t selected_ = 0;  // attribute
  int grade_ = 0;        // 1 to 4 once it is chosen
};

}  // namespace Halvorn
