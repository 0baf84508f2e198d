#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pages.h"
#include "engine/Button.h"

namespace Halvorn {

// One of the pages behind the skills tab. Each has the row of buttons that lead to the others (SkillPages.layout), and
// a finger that is drawn across leads to the next one. The tag of a button is the level that its page asks of the
// player.
class SkillPage : public CGameLayer {
 public:
  void onEnter() override;
  void onExit() override;
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 protected:
  explicit SkillPage(Page::Id page);
  // Where a finger may begin to draw the next page in.
  virtual bool isForSwipes(engine::Point) const { return true; }

 private:
  struct Neighbour {
    Page::Id page;
    const Part<engine::Button>& button;
  };
  std::array<Neighbour, 4> row() const;
  void open(const Neighbour& neighbour);

  const Page::Id page_;
  Part<engine::Button> mBtnSkill{this, "mBtnSkill"}, mBtnTanSuo{this, "mBtnTanSuo"}, mBtnUpdata{this, "mBtnUpdata"},
      mBtnDuiHuan{this, "mBtnDuiHuan"};
};

}  // namespace Halvorn
