#pragma once

#include <string>

#include "Classes/Extern/Strip.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillPage.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct SSkillTanSuoInfo;

// A cell of CSkillTanSuoLayer: a cave. The lead hero stands in the next cave to be explored.
class CSkillCave : public CGameLayer {
 public:
  // `index` is the cave's row in the table, from 0.
  void show(int index, const char* caveName, bool isNext);

 private:
  void showLeadHero();

  Part<engine::Sprite> picture{this, "picture"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Node> frame{this, "frame"};
  Part<engine::Node> m_spriteMove{this, "m_spriteMove"};  // the lead hero
};

// Page on which the player explores caves to find skills, and pays with silver or ingots. There are six caves. After
// each exploration, the server chooses the next cave.
class CSkillTanSuoLayer : public SkillPage {
 public:
  CSkillTanSuoLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;

  // Shows the rewards of an exploration, and the next cave.
  void showExplorationResult(const GameNet::Drops& rewards);

 protected:
  bool canSwipeFrom(engine::Point point) const override;

 private:
  void showNextCave();
  void showPossibleRewards(const SSkillTanSuoInfo& cave);
  void showSilverPrice();
  void showIngotPrice();
  void OpenNewEvent();

  void onFrame(float);
  void showCooldown();
  void announceReward();

  void exploreForSilver(engine::Node* button);
  void exploreForIngots();
  void showRewards(const GameNet::Drops& rewards);
  void OnBtn_SuiPianInfo_Click();

  // Prices of the next exploration.
  int silverPrice_ = 0;
  int ingotPrice_ = 0;

  // Name of the last reward, or "" once a tip has announced it.
  std::string unannouncedReward_;

  Part<engine::Layer> m_ImageLayer{this, "m_ImageLayer"};  // placeholder of the caves
  engine::Ref<Strip> caves_;

  // Icons and names of four things that the player can find in the next cave.
  Parts<engine::Node, 4> m_SkillNode{this, "m_SkillNode", 1};
  Parts<engine::Label, 4> names_{this, "name", 1};

  Part<engine::Label> m_TanSuoTime{this, "m_TanSuoTime"};            // cooldown after explorations
  Part<engine::Label> m_SkillSuiPianNum{this, "m_SkillSuiPianNum"};  // number of skill pieces

  // Explorations for silver: how many are left today, their price, and the button.
  Part<engine::Label> m_SilverTime{this, "m_SilverTime"};
  Part<engine::Label> m_SpendSilver{this, "m_SpendSilver"};
  Part<engine::Button> m_SilverBtn{this, "m_SilverBtn"};

  // Explorations for ingots: how many are left today, their price, and the button.
  Part<engine::Label> m_GlodTime{this, "m_GlodTime"};
  Part<engine::Label> m_SpendGold{this, "m_SpendGold"};
  Part<engine::Button> mGoldBtn{this, "mGoldBtn"};

  // Text about the chances of the next exploration.
  Part<engine::Label> mTitleDes{this, "mTitleDes"};
  // Three badges that are shown if the next exploration will bring more than usual. The layout has buttons for them,
  // but these do nothing.
  Part<engine::Button> m_OpenSilver{this, "m_OpenSilver"};
  Part<engine::Button> m_OpenGold{this, "m_OpenGold"};
  Part<engine::Button> m_OpenMood{this, "m_OpenMood"};
};

}  // namespace Halvorn
