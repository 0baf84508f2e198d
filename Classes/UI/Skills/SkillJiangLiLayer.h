#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A cell of CSkillJiangLiLayer: a reward of an exploration, and its count.
class CSkillFind : public CGameLayer {
 public:
  void show(const GameNet::_t_SDropItemInfo& reward);

 private:
  Part<engine::Node> icon{this, "icon"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> number{this, "number"};
};

// Popup with the rewards of all explorations since the login, the newest first. The player turns its pages with two
// buttons.
class CSkillJiangLiLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillJiangliLayer.layout"};

  CSkillJiangLiLayer();
  void updateLayer() override;

 private:
  static int pageCount();
  void showPage();
  void turnPage(int step);

  int pageIndex_ = 0;

  Part<engine::Node> list{this, "list"};    // upper left corner of the cells
  Part<engine::Node> empty{this, "empty"};  // shown if there are no rewards

  Part<engine::Button> m_BtnLast{this, "m_BtnLast"};  // previous page
  Part<engine::Label> m_pageLabel{this, "m_pageLabel"};
  Part<engine::Button> m_BtnNext{this, "m_BtnNext"};
};

}  // namespace Halvorn
