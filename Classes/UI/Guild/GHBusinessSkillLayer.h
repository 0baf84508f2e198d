#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A row of CGHBusinessSkillLayer: a hero with his trade skill, and his next *lesson*. A lesson raises the quality of
// the skill, and costs silver, ingots or items.
class CGHBusinessSkillItem : public CGameLayer {
 public:
  CGHBusinessSkillItem();
  void Initialize(const Data::CHero& hero, TradeKind kind);

 private:
  void showLevel(const Data::CHero& hero);
  void showNextLesson(const Data::CHero& hero);
  void OnBtn_Comprehend_Click();  // buys the next lesson

  Part<engine::Node> m_pHeroIcon{this, "m_pHeroIcon"};
  Part<engine::Label> name{this, "name"};

  Part<engine::Label> m_pBusinessLv{this, "m_pBusinessLv"};    // quality of the skill
  Part<engine::Label> m_pBusinessExp{this, "m_pBusinessExp"};  // level of the skill
  Part<engine::Label> practice{this, "practice"};              // caption of the level

  // The next lesson: its two costs, and the button that buys it.
  Parts<engine::Label, 2> costs_{this, {"m_pBusinessCost", "m_pBusinessCostItem"}};
  Part<engine::Button> m_pBtn_Comprehend{this, "m_pBtn_Comprehend"};

  uint64_t heroUid_ = 0;
  TradeKind kind_ = TradeKind::Escort;
};

// Popup in which the player's heroes learn the two trade skills. Each skill has a tab.
class CGHBusinessSkillLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessSkillLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  TradeKind shownKind() const;

  // The tabs for escorts and for herb trips.
  Part<engine::Button> m_pBtn_Plunder{this, "m_pBtn_Plunder"};
  Part<engine::Button> m_pBtn_Herbs{this, "m_pBtn_Herbs"};
  Tabs tabs_;

  // The heroes who can learn the skill, or a picture if there are none.
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};
  engine::Ref<RowList> rows_;
  std::vector<uint64_t> heroUids_;
  Part<engine::Node> empty{this, "empty"};
};

}  // namespace Halvorn
