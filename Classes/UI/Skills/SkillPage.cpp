#include "Classes/UI/Skills/SkillPage.h"

#include <algorithm>

#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Swipe.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t levelNeeded = 224;
}

// Returns the player level that unlocks the button's page.
int requiredLevel(const engine::Button& button) { return button.tag(); }

bool isUnlocked(const engine::Button& button) { return Data::g_player.level >= requiredLevel(button); }

}  // namespace

SkillPage::SkillPage(Page::Id ownPage) : ownPage_(ownPage) {
  for (const PageButton& pageButton : pageButtons()) {
    onClick(pageButton.handlerName, [pageButton](engine::Node*) { openPage(pageButton); });
  }
}

// Returns the buttons from left to right.
std::array<SkillPage::PageButton, 4> SkillPage::pageButtons() const {
  return {{{Page::Skills, "OnBtn_SkillList_Click", mBtnSkill},
           {Page::SkillExploration, "OnBtn_SkillTanSuo_Click", mBtnTanSuo},
           {Page::SkillUpgrade, "OnBtn_SkillShengJi_Click", mBtnUpdata},
           {Page::SkillExchange, "OnBtn_SkillDuiHuan_Click", mBtnDuiHuan}}};
}

void SkillPage::onEnter() {
  CGameLayer::onEnter();
  for (const PageButton& pageButton : pageButtons()) {
    const bool isOwnButton = pageButton.page == ownPage_;
    pageButton.button->setEnabled(!isOwnButton);
  }
  enableTouch();
}

void SkillPage::onExit() {
  disableTouch();
  CGameLayer::onExit();
}

// Opens the page of a button. If the page isn't unlocked yet, shows the required level instead.
void SkillPage::openPage(const PageButton& pageButton) {
  playClickSound();
  const engine::Button& button = *pageButton.button;
  if (!isUnlocked(button)) return showTip(texts::levelNeeded, requiredLevel(button));
  Game::OpenInterface(pageButton.page);
}

// --- Swipes to other pages ---

// Returns true if the touch may become a swipe to another page. The page then also receives the end of this touch.
bool SkillPage::onTouchBegan(engine::Touch& touch) { return canSwipeFrom(touch.location); }

// After a swipe, opens the next or the previous page. Skips pages that aren't unlocked yet.
void SkillPage::onTouchEnded(engine::Touch& touch) {
  const int step = swipeStep(touch);  // 1 for the next page, -1 for the previous one
  const bool isSwipe = step != 0;
  if (!isSwipe) return;

  const auto buttons = pageButtons();
  const auto ownIndex = std::ranges::find(buttons, ownPage_, &PageButton::page) - buttons.begin();
  for (auto index = ownIndex + step; index >= 0 && index < std::ssize(buttons); index += step) {
    const PageButton& pageButton = buttons[static_cast<size_t>(index)];
    if (isUnlocked(*pageButton.button)) return openPage(pageButton);
  }
}

// --- Room for skills ---

bool requireRoomForSkill() {
  constexpr size_t kMaxSkills = 600;
  const bool hasRoom = Data::g_player.GetObjects(Data::EType::Skill).size() < kMaxSkills;
  if (!hasRoom) openPopup<CLimitTipsLayer>(CLimitTipsLayer::Skills);
  return hasRoom;
}

}  // namespace Halvorn
