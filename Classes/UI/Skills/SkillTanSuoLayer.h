#pragma once

#include <array>

#include "Classes/Extern/Strip.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillPage.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

class CSkillCave : public CGameLayer {
 public:
  void show(int index, const char* caveName, bool isHere);

 private:
  Part<engine::Sprite> picture{this, "picture"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Node> frame{this, "frame"}, m_spriteMove{this, "m_spriteMove"};
};

// Six caves in which skills are found, for silver or ingots. The server decides what there is, and where the way leads.
class CSkillTanSuoLayer : public SkillPage {
 public:
  CSkillTanSuoLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void showExplorationResult(const GameNet::Drops& found);

 protected:
  bool isForSwipes(engine::Point at) const override;  // the caves are moved by fingers too

 private:
  void showCave();
  void showCooldown(float = 0);
  void OpenNewEvent();
  void showFinds(const GameNet::Drops& found);
  std::string found_;  // what no tip has told of yet
  void explore(bool gold);
  void OnBtn_SuiPianInfo_Click();

  engine::Ref<Strip> caves_;
  int silverPrice_ = 0, goldPrice_ = 0;

  Part<engine::Layer> m_ImageLayer{this, "m_ImageLayer"};
  Parts<engine::Node, 4> m_SkillNode{this, "m_SkillNode", 1};
  Parts<engine::Label, 4> names_{this, "name", 1};
  Part<engine::Label> m_TanSuoTime{this, "m_TanSuoTime"}, m_SkillSuiPianNum{this, "m_SkillSuiPianNum"},
      m_SilverTime{this, "m_SilverTime"}, m_GlodTime{this, "m_GlodTime"}, m_SpendSilver{this, "m_SpendSilver"},
      m_SpendGold{this, "m_SpendGold"};
  Part<engine::Button> m_SilverBtn{this, "m_SilverBtn"}, mGoldBtn{this, "mGoldBtn"};
  Part<engine::Label> mTitleDes{this, "mTitleDes"};
  Part<engine::Button> m_OpenSilver{this, "m_OpenSilver"}, m_OpenGold{this, "m_OpenGold"},
      m_OpenMood{this, "m_OpenMood"};
};

}  // namespace Halvorn
