#pragma once

#include <array>
#include <cstdint>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pages.h"
#include "engine/Button.h"

namespace Halvorn {

// Base class of the four pages about skills: the skill list, exploration, feeding and exchange. Each page has four
// buttons that open these pages (SkillPages.layout). The tag of each button is the player level that unlocks its page.
// A horizontal swipe opens the next or the previous page.
class SkillPage : public CGameLayer {
 public:
  void onEnter() override;
  void onExit() override;
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 protected:
  explicit SkillPage(Page::Id ownPage);

  // Returns whether a swipe that begins at this point can open another page.
  virtual bool canSwipeFrom(engine::Point) const { return true; }

 private:
  // A button that opens one of the pages.
  struct PageButton {
    Page::Id page;
    const char* handlerName;  // attribute `click` in the layout
    const Part<engine::Button>& button;
  };
  std::array<PageButton, 4> pageButtons() const;
  static void openPage(const PageButton& pageButton);

  const Page::Id ownPage_;

  // The buttons of the skill list, exploration, feeding and exchange.
  Part<engine::Button> mBtnSkill{this, "mBtnSkill"};
  Part<engine::Button> mBtnTanSuo{this, "mBtnTanSuo"};
  Part<engine::Button> mBtnUpdata{this, "mBtnUpdata"};
  Part<engine::Button> mBtnDuiHuan{this, "mBtnDuiHuan"};
};

// --- Used by the pages on which the player gets skills ---

// Item id of the skill pieces. The player finds them in explorations, and exchanges them for skills.
constexpr uint16_t kSkillPieceItem = 2;

// Returns whether the player has room for another skill. If not, opens a popup that says so.
bool requireRoomForSkill();

}  // namespace Halvorn
