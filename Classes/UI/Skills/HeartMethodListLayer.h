#pragma once

#include <functional>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/UI/Skills/HeartMethodCell.h"
#include "engine/Button.h"

namespace Halvorn {

// Where a hero practises a method.
struct HeartPlace {
  uint64_t hero = 0;
  uint8_t slot = 0;
};

// A heart method in the list, and what can be done with it.
class HeartMethodItemLayer : public HeartMethodCell {
 public:
  HeartMethodItemLayer();
  void showButton(uint32_t title, int worth);  // 0 for a method that is not to be converted
  void showOwner(const std::string& hero);     // who practises it now
  void onUse(std::function<void()> use) { use_ = std::move(use); }

 private:
  std::function<void()> use_ = [] {};
  Part<engine::Label> m_pSmeltValue{this, "m_pSmeltValue"}, m_pOwner{this, "m_pOwner"}, m_lbStatus{this, "m_lbStatus"};
  Part<engine::Button> m_Equip{this, "m_Equip"};
};

// The heart methods that nobody practises: one of them for a place, the best first, below the one that is there.
// Or, without a place, those that can become experience, the worst first.
class HeartMethodListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeartMethodListLayer.layout"};

  void Initialize(const HeartPlace& place = {});
  void updateLayer() override;
  void converted();

 private:
  engine::Ref<engine::Node> makeRow(uint64_t uid);
  void practise(uint64_t method);
  void convert(uint64_t method);

  HeartPlace place_;
  std::vector<uint64_t> methods_;
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_EquipedLayer{this, "m_EquipedLayer"}, m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  Part<engine::Node> empty{this, "empty"};
};

}  // namespace Halvorn
