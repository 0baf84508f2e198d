#include "Classes/UI/Skills/SkillPage.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Swipe.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

constexpr uint32_t kNeedsLevel = 224;

bool isOpen(const engine::Button& button) { return Data::g_player.level >= button.tag(); }

}  // namespace

SkillPage::SkillPage(Page::Id page) : page_(page) {
  static constexpr const char* kHandlers[] = {"OnBtn_SkillList_Click", "OnBtn_SkillTanSuo_Click",
                                              "OnBtn_SkillShengJi_Click", "OnBtn_SkillDuiHuan_Click"};
  for (size_t i = 0; i < std::size(kHandlers); ++i) {
    onClick(kHandlers[i], [this, i](engine::Node*) { open(row()[i]); });
  }
}

std::array<SkillPage::Neighbour, 4> SkillPage::row() const {
  return {{{Page::Skills, mBtnSkill},
           {Page::SkillExploration, mBtnTanSuo},
           {Page::SkillUpgrade, mBtnUpdata},
           {Page::SkillExchange, mBtnDuiHuan}}};
}

void SkillPage::onEnter() {
  CGameLayer::onEnter();
  for (const Neighbour& neighbour : row()) {
    neighbour.button->setEnabled(neighbour.page != page_);
  }
  enableTouch();
}

void SkillPage::onExit() {
  disableTouch();
  CGameLayer::onExit();
}

void SkillPage::open(const Neighbour& neighbour) {
  playClickSound();
  if (!isOpen(*neighbour.button)) return showTip(kNeedsLevel, neighbour.button->tag());
  Game::OpenInterface(neighbour.page);
}

bool SkillPage::onTouchBegan(engine::Touch& touch) { return isForSwipes(touch.location); }

void SkillPage::onTouchEnded(engine::Touch& touch) {
  const int step = swipeStep(touch);
  if (step == 0) return;
  const auto pages = row();
  auto place = std::ranges::find(pages, page_, &Neighbour::page) - pages.begin() + step;
  while (place >= 0 && place < std::ssize(pages) && !isOpen(*pages[static_cast<size_t>(place)].button)) {
    place += step;
  }
  if (place >= 0 && place < std::ssize(pages)) open(pages[static_cast<size_t>(place)]);
}

}  // namespace Halvorn
