#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// All that exploring has found since the login, newest first, in pages.
class CSkillJiangLiLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillJiangliLayer.layout"};

  CSkillJiangLiLayer();
  void updateLayer() override;

 private:
  static constexpr int kRows = 12;
  static int pages();
  void turn(int by);

  int page_ = 0;
  Part<engine::Node> list{this, "list"}, empty{this, "empty"};
  Part<engine::Button> m_BtnLast{this, "m_BtnLast"}, m_BtnNext{this, "m_BtnNext"};
  Part<engine::Label> m_pageLabel{this, "m_pageLabel"};
};

// A find.
class CSkillFind : public CGameLayer {
 public:
  void show(const GameNet::_t_SDropItemInfo& find);

 private:
  Part<engine::Node> icon{this, "icon"};
  Part<engine::Label> name{this, "name"}, number{this, "number"};
};

}  // namespace Halvorn
