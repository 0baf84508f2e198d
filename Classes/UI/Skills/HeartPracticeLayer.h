#pragma once

#include <array>
#include <functional>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/UI/Skills/HeartMethodCell.h"
#include "engine/Button.h"
#include "engine/Progress.h"

namespace Halvorn {

// A place for a heart method, with the one that the hero practises there.
class HeartSlot : public HeartMethodCell {
 public:
  HeartSlot();
  void show(const GameNet::_SoulMethod* method);
  void onPick(std::function<void()> pick) { pick_ = std::move(pick); }
  void onRaise(std::function<void()> raise) { raise_ = std::move(raise); }

 private:
  std::function<void()> pick_ = [] {}, raise_ = [] {};
  Part<engine::Layer> held{this, "held"}, vacant{this, "vacant"};
  Part<engine::Label> m_pPropNextName{this, "m_pPropNextName"}, m_pLevelUpLabel{this, "m_pLevelUpLabel"};
  Part<engine::ProgressBar> m_pProgress{this, "m_pProgress"};
};

// The heart methods that the heroes practise, seven each, and the experience that is stored for them.
class HeartPracticeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeartPractice.layout"};

  HeartPracticeLayer();
  void Initialize(uint64_t hero);
  void updateLayer() override;
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch& touch) override;

 private:
  static constexpr size_t kSlots = 7;
  const Data::CHero* hero() const;
  void explain(uint8_t slot);
  engine::Ref<engine::Node> makeCell(int index, bool chosen) const;
  void Btn_Select_One(uint8_t slot);
  void Btn_Up_Heart_Level(uint8_t slot);

  engine::Ref<Strip> heroes_;
  Part<engine::Layer> strip{this, "strip"};
  Part<engine::Label> m_pStoreExp{this, "m_pStoreExp"}, m_pHeartNameX{this, "m_pHeartNameX"},
      m_pPropertyNameX{this, "m_pPropertyNameX"}, m_pLabelNextX{this, "m_pLabelNextX"},
      m_pPropNextNameX{this, "m_pPropNextNameX"};
  Part<engine::Node> m_NodeSkillInfo{this, "m_NodeSkillInfo"};  // as long as a finger rests on a method
  Parts<HeartSlot, kSlots> slots_{this, "slot", 1};
};

}  // namespace Halvorn
