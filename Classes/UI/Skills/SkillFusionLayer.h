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

  void showBook(size_t slot);
  void showChance();
  void SelectFuseSkill(int quality);
  void clearSlot(size_t slot);
  void OnBtn_SureFuse_Click();
  std::string formatWarning() const;

  int quality_ = 1;  // quality of the chosen books

  // The chosen books: the unique id of each book's pile in the bag, or 0 for an empty slot. Several slots can have
  // books of the same pile.
  using BookSlots = std::array<uint64_t, kSlots>;
  BookSlots books_{};

  Parts<engine::Node, kSlots> m_pIcon{this, "m_pIcon"};
  Parts<engine::Label, kSlots> m_PName{this, "m_PName"};
  Part<engine::Label> m_pSuccess{this, "m_pSuccess"};  // chance of a better book
};

// Shows tips with the results of a fusion: the skill points, and the better book if there is one.
void showFusionTips(uint16_t points, const GameNet::Drops& betterBooks);

}  // namespace Halvorn
