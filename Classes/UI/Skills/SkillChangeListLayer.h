#pragma once

#include <functional>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillRow.h"
#include "engine/Button.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct _SHeroSkillBaseData;

// A row with a skill and a check box, for the lists of CSkillChangeListLayer and CSkillPicker.
class CSkillChangeItemLayer : public SkillRow {
 public:
  enum State {
    Locked,  // the player's level is too low
    Unchecked,
    Checked,
    Disabled  // unchecked, and the player can't check it
  };

  CSkillChangeItemLayer();
  // `uid` is the unique id of the player's own skill, or 0 if he doesn't have the skill. A locked row shows
  // `requiredLevel`, the player level that unlocks it.
  void show(const SKillBaseData& skill, uint64_t uid, int requiredLevel, State state);
  // Sets the function that is called after a tap on the check box.
  void onSelect(std::function<void()> select) { select_ = std::move(select); }

 private:
  std::function<void()> select_ = [] {};
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};
  Part<engine::Sprite> m_pLock{this, "m_pLock"};
};

// Popup in which the player chooses the skills that the lead hero uses. It lists all skills that he can learn. The lead
// hero has one set of skills for battles against monsters, and another one for duels.
class CSkillChangeListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillChangeListLayer.layout"};

  CSkillChangeListLayer();
  void onNodeLoaded() override;
  void Initialize(GameNet::SkillSet set);
  void updateLayer() override;

 private:
  // A skill that the lead hero can learn, and whether its check box is checked.
  struct Choice {
    const _SHeroSkillBaseData* learnable;
    bool isChosen;
  };
  int chosenCount() const;
  int openSlotCount() const;
  CSkillChangeItemLayer::State stateOf(const Choice& choice) const;

  engine::Ref<engine::Node> makeRow(int index);
  void toggle(Choice& choice);
  void OnBtn_OK_Click();

  GameNet::SkillSlots arrangeChosenSkills(const Data::CHero& leadHero) const;
  void saveSkills(const Data::CHero& leadHero, const GameNet::SkillSlots& skills) const;

  GameNet::SkillSet set_ = GameNet::SkillSet::Normal;
  std::vector<Choice> choices_;  // in the order of the rows

  Part<engine::Label> m_pSkillStatus{this, "m_pSkillStatus"};  // player level and number of open slots
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
