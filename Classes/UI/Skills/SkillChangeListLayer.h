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

// A skill that the lead hero can take along.
class CSkillChangeItemLayer : public SkillRow {
 public:
  enum State { Locked, Free, Chosen, Blocked };

  CSkillChangeItemLayer();
  void show(const SKillBaseData& skill, uint64_t own, int level, State state);
  void onSelect(std::function<void()> select) { select_ = std::move(select); }

 private:
  std::function<void()> select_ = [] {};
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};
  Part<engine::Sprite> m_pLock{this, "m_pLock"};
};

// Which skills the lead hero carries in one of his two sets, among all that he can learn.
class CSkillChangeListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillChangeListLayer.layout"};

  CSkillChangeListLayer();
  void onNodeLoaded() override;
  void Initialize(GameNet::SkillSet set);
  void updateLayer() override;

 private:
  struct Choice {
    const _SHeroSkillBaseData* row;
    bool isChosen;
  };
  int chosen() const;
  int openSlots() const;
  GameNet::SkillSlots wanted(const Data::CHero& lead) const;
  engine::Ref<engine::Node> makeRow(int index);
  void select(size_t choice);
  void OnBtn_OK_Click();

  GameNet::SkillSet set_ = GameNet::SkillSet::Normal;
  std::vector<Choice> choices_;
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  Part<engine::Label> m_pSkillStatus{this, "m_pSkillStatus"};
};

}  // namespace Halvorn
