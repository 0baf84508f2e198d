#include "Classes/UI/Battle/LevelUpLayer.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Base/Sound.h"
#include "Classes/Base/TipsLayer.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Campaign/SweepResult.h"
#include "Classes/UI/People/OpenFunctionLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {
constexpr const char* kTimer = "new level";
}

void CLevelUpLayer::onEnter() {
  CGameLayer::onEnter();
  enableTouch();
  using namespace engine::act;
  Sound::playEffect("sound/s_use_prop.mp3");
  m_pLight->run(forever(rotateBy(5, -360)));
  m_lbLevelUp->setScale(0.1f);
  m_lbLevelUp->run(sequence(scaleTo(0.25f, 1.5f), delay(0.5f), scaleTo(0.25f, 1)));
}

bool CLevelUpLayer::onTouchBegan(engine::Touch&) {
  removeFromParent();
  return false;
}

void flashNewLevel() {
  constexpr int kAbovePopups = 10001;
  // It is often told right behind, in the same place: the flash lets it go first.
  Game::g_RootScene->schedule(kTimer,
                              [](float) {
                                if (g_pTipsMulLayer && g_pTipsMulLayer->isShowingLines()) return;
                                if (findOpenScreen<CBattleOffLineResultLayer>() || findOpenScreen<COpenFunctionLayer>())
                                  return;
                                // It would tell how the battle ends, whose report tells of the level, too.
                                const bool watched = Game::shownPageId() == Page::Battle;
                                if (watched && g_pBattleLayer && g_pBattleLayer->isPlaying()) return;
                                Game::g_RootScene->unschedule(kTimer);
                                if (findOpenScreen<CPlayerShengJiLayer>() || findOpenScreen<CLevelUpLayer>()) {
                                  return;  // the report tells of it
                                }
                                const auto flash = engine::readLayout("layout/LevelUpLayer.layout");
                                if (!flash) return;
                                flash->scheduleOnce("gone", 4, [raw = flash.get()](float) { raw->removeFromParent(); });
                                Game::g_RootScene->addChild(flash, kAbovePopups);
                              },
                              {.interval = 0.25f});
}

void forgetNewLevel() {
  Game::g_RootScene->unschedule(kTimer);
  if (g_pLevelUpLayer) g_pLevelUpLayer->removeFromParent();
}

}  // namespace Halvorn
