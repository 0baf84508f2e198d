#pragma once

#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

// The player's skills, to pick the one that is fed, or its food.
class CSkillPicker : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillPicker.layout"};
  enum Purpose { Fed, Food };

  CSkillPicker();
  void onNodeLoaded() override;
  void Initialize(Purpose purpose);
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void pick(uint64_t skill);
  void OnBtn_OK_Click();

  Purpose purpose_ = Fed;
  std::vector<uint64_t> skills_, picked_;
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  Part<engine::Label> status{this, "status"};
  Part<engine::Node> empty{this, "empty"};
};

}  // namespace Halvorn
