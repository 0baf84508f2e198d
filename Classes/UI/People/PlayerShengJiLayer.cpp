#include "Classes/UI/People/PlayerShengJiLayer.h"

#include <algorithm>

#include "Classes/Base/GuideMask.h"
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

constexpr int kFlashFrames = 10;

bool isMilestone(int level) { return level % 10 == 0 && level <= 50; }

}  // namespace

void CPlayerShengJiLayer::onEnter() {
  using namespace engine::act;
  CGameLayer::onEnter();
  g_bAddGrayLayerLater = true;
  if (g_pGrayBackground) g_AddGrayLayer();  // the guide would take the tap that closes the report
  forgetNewLevel();                         // the flash says the same, in the same place
  Sound::playEffect("sound/s_levelup.mp3");
  CTools::fadeIn(*this, 0.5f);

  m_pRotateLight->run(forever(rotateBy(5, -360)));
  m_pColorLight->run(forever(sequence(delay(0.7f), scaleTo(0.1f, 1.2f), scaleTo(0.5f, 1))));
  m_pYellowLight->run(forever(sequence(scaleTo(0.1f, 1.2f), scaleTo(0.1f, 1))));
  m_pBgBlack->setVisible(false);
  report_->setVisible(false);
  m_pShengJiTitle->setVisible(false);
  flash_->setVisible(false);
  frame_ = 0;
  schedule("flash", [this](float) { flash(); }, {.interval = 0.1f, .delay = 0.3f});
}

void CPlayerShengJiLayer::onExit() {
  // What has been told is what the next report begins with.
  Data::g_people.lastLevelReport = {g_player.level, g_player.openLineupSlots, g_player.stamina};
  g_bAddGrayLayerLater = false;
  CGameLayer::onExit();
}

void CPlayerShengJiLayer::updateLayer() {
  const Data::PeopleState::LevelReport& told = Data::g_people.lastLevelReport;
  show(level_, told.level, g_player.level);
  show(places_, told.places, g_player.openLineupSlots);
  show(stamina_, std::min(told.stamina, static_cast<int>(g_player.stamina)), g_player.stamina);  // some may be spent
  m_pOpenLevel->setText(std::to_string(g_player.level));
  m_pOpenLevel->setVisible(isMilestone(g_player.level));
  m_pState->setVisible(isMilestone(g_player.level));
}

void CPlayerShengJiLayer::show(Row& row, int before, int now) {
  const bool risen = now != before;
  row.before->setText(std::to_string(before));
  row.arrow->setVisible(risen);
  row.now->setText(risen ? std::to_string(now) : "");
}

void CPlayerShengJiLayer::flash() {
  using namespace engine::act;
  if (++frame_ > kFlashFrames) {
    unschedule("flash");
    flash_->setVisible(false);
    m_pBgBlack->setVisible(true);
    report_->setVisible(true);
    CTools::fadeIn(*report_, 0.2f);
    return;
  }
  flash_->setPicture(formatText("texture/pic/zd/pic_zd_ani_%02d.png", frame_));
  flash_->setVisible(true);
  if (frame_ > 1) return;
  m_pShengJiTitle->setVisible(true);
  m_pShengJiTitle->setScale(3);
  m_pShengJiTitle->run(sequence(scaleTo(0.2f, 1), scaleTo(0.1f, 1.1f), scaleTo(0.1f, 1)));
}

void CPlayerShengJiLayer::onTouchEnded(engine::Touch&) {
  if (!report_->isVisible()) return;  // nobody has read it yet
  removeFromParent();
  const SFreshmanGuide* step = tables().freshmanGuideData.find(g_guide.GuideId);
  if (step && step->canResume) g_AddGrayLayer();
  tellNewFunction();
}

void tellNewFunction() {
  if (g_pGrayBackground) return;  // when the guide is done
  uint16_t& told = g_GuildFlag[LastAnnouncedLevel];
  const FunctionOpen* next = nullptr;
  for (int level = told + 1; !next && level <= g_player.level; ++level) {
    next = tables().openFunctionData.getFreshFunctionInfo(level);
  }
  if (!next) return;
  told = static_cast<uint16_t>(next->level);
  g_WriteGuideNum();
  openPopup<COpenFunctionLayer>(*next);
}

void reportNewLevel() {
  const bool watched = Game::shownPageId() == Page::Battle;
  if (watched && !g_pPlayerShengJiLayer && Data::g_people.lastLevelReport.level < g_player.level) {
    openPopup<CPlayerShengJiLayer>();
  }
}

}  // namespace Halvorn
