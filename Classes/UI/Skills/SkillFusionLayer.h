#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillBooks.h"
#include "engine/Label.h"

namespace Halvorn {

// Up to five skill books of one quality become a better one, perhaps.
class CSkillFusionLayer : public SkillBooks {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillFusionLayer.layout"};

  CSkillFusionLayer();
  void updateLayer() override;
  void clearSlots();  // the slots are free for others

 private:
  static constexpr size_t kSlots = 5;
  void SelectFuseSkill(int quality);
  void takeOut(size_t slot);
  std::string missedBooks() const;
  void OnBtn_SureFuse_Click();

  int quality_ = 1;
  std::array<uint64_t, kSlots> books_{};  // unique ids of piles; 0 for an empty slot
  Parts<engine::Node, kSlots> m_pIcon{this, "m_pIcon"};
  Parts<engine::Label, kSlots> m_PName{this, "m_PName"};
  Part<engine::Label> m_pSuccess{this, "m_pSuccess"};
};

// What has come of the books.
void showFusionTips(uint16_t points, const GameNet::Drops& books);

}  // namespace Halvorn
