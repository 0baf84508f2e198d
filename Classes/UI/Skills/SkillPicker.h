#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

namespace Data {
class CSkill;
}

// Popup in which the player chooses either the *fed skill* or its *food*. The fed skill gains the experience of the
// food, and the food disappears. SkillFeed.h has the rules.
class CSkillPicker : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillPicker.layout"};
  enum Purpose { FedSkill, Food };

  CSkillPicker();
  void onNodeLoaded() override;
  void Initialize(Purpose purpose);
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  std::string formatNote(const Data::CSkill& skill) const;
  void toggle(uint64_t skillUid);
  void OnBtn_OK_Click();

  Purpose purpose_ = FedSkill;
  std::vector<uint64_t> listedSkills_;  // unique ids, in the order of the rows
  std::vector<uint64_t> pickedSkills_;  // unique ids

  Part<engine::Label> status{this, "status"};  // instruction; for food, also its experience
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  engine::Ref<RowList> rows_;
  Part<engine::Node> empty{this, "empty"};  // shown if there are no skills
};

}  // namespace Halvorn
