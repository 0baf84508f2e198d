#include "Classes/UI/People/PlayerShengJiLayer.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Base/Tools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/UI/Battle/LevelUpLayer.h"
#include "Classes/UI/People/OpenFunctionLayer.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr const char* kFlashTimer = "flash";

bool isMilestone(int level) { return level % 10 == 0 && level <= 50; }

}  // namespace

void CPlayerShengJiLayer::onEnter() {
  CGameLayer::onEnter();

  // The mask of the beginner's guide would take the tap that closes the report. So the mask is removed, and can't open
  // again while this flag is set.
  g_bAddGrayLayerLater = true;
  g_RemoveGrayLayer();

  // Removes the flash of CLevelUpLayer, which announces the new level in the same place.
  cancelNewLevelFlash();
  Sound::playEffect("sound/s_levelup.mp3");
  CTools::fadeIn(*this, 0.5f);
  startAnimations();
}

void CPlayerShengJiLayer::onExit() {
  // The next report of a new level compares the player's values with these.
  Data::g_people.lastLevelReport = {
      .level = g_player.level, .places = g_player.openLineupSlots, .stamina = g_player.stamina};
  g_bAddGrayLayerLater = false;
  CGameLayer::onExit();
}

// --- The animations ---

// Starts the lights and the flash. The title appears with the flash, and the report after it.
void CPlayerShengJiLayer::startAnimations() {
  using namespace engine::act;
  m_pRotateLight->run(forever(rotateBy(5, -360)));
  m_pColorLight->run(forever(sequence(delay(0.7f), scaleTo(0.1f, 1.2f), scaleTo(0.5f, 1))));
  m_pYellowLight->run(forever(sequence(scaleTo(0.1f, 1.2f), scaleTo(0.1f, 1))));

  m_pBgBlack->setVisible(false);
  report_->setVisible(false);
  m_pShengJiTitle->setVisible(false);
  flash_->setVisible(false);
  flashFrame_ = 0;
  schedule(kFlashTimer, [this](float) { showNextFlashFrame(); }, {.interval = 0.1f, .delay = 0.3f});
}

void CPlayerShengJiLayer::showNextFlashFrame() {
  constexpr int kLastFrame = 10;
  ++flashFrame_;
  if (flashFrame_ > kLastFrame) {
    unschedule(kFlashTimer);
    flash_->setVisible(false);
    showReport();
    return;
  }

  flash_->setPicture(formatText("texture/pic/zd/pic_zd_ani_%02d.png", flashFrame_));
  flash_->setVisible(true);
  if (flashFrame_ == 1) startTitle();
}

void CPlayerShengJiLayer::startTitle() {
  using namespace engine::act;
  m_pShengJiTitle->setVisible(true);
  m_pShengJiTitle->setScale(3);
  m_pShengJiTitle->run(sequence(scaleTo(0.2f, 1), scaleTo(0.1f, 1.1f), scaleTo(0.1f, 1)));
}

void CPlayerShengJiLayer::showReport() {
  m_pBgBlack->setVisible(true);
  report_->setVisible(true);
  CTools::fadeIn(*report_, 0.2f);
}

// --- The values in the report ---

void CPlayerShengJiLayer::updateLayer() {
  const Data::PeopleState::LevelReport& lastReport = Data::g_people.lastLevelReport;
  showValues(levelRow_, lastReport.level, g_player.level);
  showValues(slotRow_, lastReport.places, g_player.openLineupSlots);

  // The player may have spent stamina since the last report. The report doesn't show this as a loss.
  const int stamina = g_player.stamina;
  showValues(staminaRow_, std::min(lastReport.stamina, stamina), stamina);

  const bool showsMilestone = isMilestone(g_player.level);
  m_pOpenLevel->setText(std::to_string(g_player.level));
  m_pOpenLevel->setVisible(showsMilestone);
  m_pState->setVisible(showsMilestone);
}

void CPlayerShengJiLayer::showValues(ValueRow& row, int formerValue, int newValue) {
  const bool hasChanged = newValue != formerValue;
  row.formerValue->setText(std::to_string(formerValue));
  row.arrow->setVisible(hasChanged);
  row.newValue->setText(hasChanged ? std::to_string(newValue) : "");
}

void CPlayerShengJiLayer::onTouchEnded(engine::Touch&) {
  const bool canPlayerReadReport = report_->isVisible();
  if (!canPlayerReadReport) return;
  removeFromParent();

  // Continues the beginner's guide, whose mask onEnter has removed.
  const SFreshmanGuide* guideStep = tables().freshmanGuideData.find(g_guide.GuideId);
  if (guideStep && guideStep->canResume) g_AddGrayLayer();
  announceNewFunction();
}

void reportNewLevel() {
  const bool isWatchingBattle = Game::shownPageId() == Page::Battle;
  const bool hasNewLevel = Data::g_people.lastLevelReport.level < g_player.level;
  if (isWatchingBattle && hasNewLevel && !g_pPlayerShengJiLayer) openPopup<CPlayerShengJiLayer>();
}

}  // namespace Halvorn
