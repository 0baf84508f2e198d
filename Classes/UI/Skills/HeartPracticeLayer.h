#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <utility>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/UI/Skills/HeartMethodCell.h"
#include "engine/Button.h"
#include "engine/Progress.h"

namespace Halvorn {

// Slot of a hero, with the heart method that he practises there.
class HeartSlot : public HeartMethodCell {
 public:
  HeartSlot();

  // `method` is null for an empty slot.
  void show(const GameNet::_SoulMethod* method);

  // Sets the function that is called after a tap on the button that chooses a method for the slot.
  void onChoose(std::function<void()> choose) { choose_ = std::move(choose); }
  // Sets the function that is called after a tap on the button that raises the method's level.
  void onRaise(std::function<void()> raise) { raise_ = std::move(raise); }

 private:
  void showExperience(const GameNet::_SoulMethod& method);

  std::function<void()> choose_ = [] {};
  std::function<void()> raise_ = [] {};

  // One of these two layers is shown.
  Part<engine::Layer> vacant{this, "vacant"};  // for an empty slot
  Part<engine::Layer> held{this, "held"};      // for a slot with a method

  Part<engine::Label> m_pPropNextName{this, "m_pPropNextName"};  // bonus that the next level adds

  // The method's experience, and the experience that it needs for the next level, as a text and as a bar.
  Part<engine::Label> m_pLevelUpLabel{this, "m_pLevelUpLabel"};
  Part<engine::ProgressBar> m_pProgress{this, "m_pProgress"};
};

// Popup with the heart methods that the heroes practise. The player chooses the methods for the slots of a hero, and
// raises their levels with stored experience. HeartMethods.h explains these terms.
class HeartPracticeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeartPractice.layout"};

  HeartPracticeLayer();
  // At first, the popup shows the methods of the hero with this unique id.
  void Initialize(uint64_t heroUid);
  void updateLayer() override;

  // While a finger is on a heart method, a box shows details about it.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch& touch) override;

 private:
  static constexpr size_t kSlots = 7;

  // In these functions, `slot` is counted from 1.
  const Part<HeartSlot>& slotNode(uint8_t slot) const { return slots_[slot - 1u]; }
  const GameNet::_SoulMethod* findMethod(uint8_t slot) const;
  void showDetails(uint8_t slot);
  void Btn_Select_One(uint8_t slot);
  void Btn_Up_Heart_Level(uint8_t slot);

  const Data::CHero* findChosenHero() const;
  engine::Ref<engine::Node> makeCell(int index, bool isChosen) const;

  Part<engine::Layer> strip{this, "strip"};  // placeholder of heroes_
  engine::Ref<Strip> heroes_;

  Parts<HeartSlot, kSlots> slots_{this, "slot", 1};
  Part<engine::Label> m_pStoreExp{this, "m_pStoreExp"};  // stored experience

  // The box with details about a heart method.
  Part<engine::Node> m_NodeSkillInfo{this, "m_NodeSkillInfo"};     // contains the labels
  Part<engine::Label> m_pHeartNameX{this, "m_pHeartNameX"};        // name of the method
  Part<engine::Label> m_pPropertyNameX{this, "m_pPropertyNameX"};  // bonus of the method
  Part<engine::Label> m_pLabelNextX{this, "m_pLabelNextX"};        // heading of m_pPropNextNameX
  Part<engine::Label> m_pPropNextNameX{this, "m_pPropNextNameX"};  // bonus that each level adds
};

}  // namespace Halvorn
