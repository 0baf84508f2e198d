#pragma once

#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillPage.h"
#include "Classes/UI/Skills/SkillRow.h"

namespace Halvorn {

// A place for a skill of the lead hero: what he carries there, or when it opens.
class CSkillItemLayer : public SkillRow {
 public:
  CSkillItemLayer();
  void show(size_t slot, const Data::CSkill* skill, int openingLevel);
  void onUp(std::function<void()> up) { up_ = std::move(up); }
  void onChange(std::function<void()> change) { change_ = std::move(change); }

 private:
  std::function<void()> up_ = [] {}, change_ = [] {};
  Part<engine::Layer> m_pOpenLayer{this, "m_pOpenLayer"}, m_pCloseLayer{this, "m_pCloseLayer"};
  Part<engine::Button> m_pBtnUp{this, "m_pBtnUp"};
  Part<engine::Sprite> m_pBtnShouFang{this, "m_pBtnShouFang"};
  Part<engine::Label> number{this, "number"};
};

// The skills that the lead hero carries, in the order in which he uses them: those for ordinary battles, and those
// against players.
class CSkillListLayer : public SkillPage {
 public:
  CSkillListLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  GameNet::SkillSet shown() const;
  engine::Ref<engine::Node> makeRow(int index);
  void SwitchItem(size_t slot);  // with the one above it
  void OnBtn_SkillUpdate_Click();
  void OnBtn_ExchangeSkill_Click();

  Tabs tabs_;
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  Part<engine::Button> m_pBtnNomalSkill{this, "m_pBtnNomalSkill"}, m_pBtnPVPSkill{this, "m_pBtnPVPSkill"};
};

}  // namespace Halvorn
