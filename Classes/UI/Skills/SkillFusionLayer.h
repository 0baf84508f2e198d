#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillBookPopup.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player fuses up to five skill books of one quality. This gives skill points, and sometimes a book
// of the next quality.
class CSkillFusionLayer : public SkillBookPopup {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillFusionLayer.layout"};

  CSkillFusionLayer();
  void updateLayer() override;

  // Empties the slots after a fusion.
  void clearSlots();

 private:
  static constexpr size_t kSlots = 5;
  using BookSlots = std::array<uint64_t, kSlots>;  // unique ids of piles

  void SelectFuseSkill(int quality);
  void clearSlot(size_t slot);
  void OnBtn_SureFuse_Click();
  std::string formatUsefulBooks() const;

  int quality_ = 1;
  BookSlots books_{};  // an empty slot has 0

  Parts<engine::Node, kSlots> m_pIcon{this, "m_pIcon"};
  Parts<engine::Label, kSlots> m_PName{this, "m_PName"};
  Part<engine::Label> m_pSuccess{this, "m_pSuccess"};  // chance of a better book
};

// Shows the results of a fusion: the skill points and the better book.
void showFusionTips(uint16_t points, const GameNet::Drops& books);

}  // namespace Halvorn
