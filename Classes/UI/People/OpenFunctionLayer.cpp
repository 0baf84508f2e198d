#include "Classes/UI/People/OpenFunctionLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

bool hasTab(const FunctionOpen& function) {
  constexpr int kNoTab = 888;
  return function.tab != kNoTab;
}

// Opens the page with the function. If the function is on a tab of this page, opens the tab, too. Wrong tabs in the
// configuration are only logged.
void openFunction(const FunctionOpen& function) {
  // The page of the heroes may still show a partner from an earlier visit, but new functions belong to the lead hero.
  if (function.pageId == Page::Heroes) return openLeadHero();

  if (function.pageId == Page::Training && hasTab(function)) {
    HALVORN_CHECK(function.tab <= CHeroPYBaseLayer::Breakthrough, "error ChildId in PY");
    const Data::CHero* leadHero = g_player.FindLeadHero();
    if (leadHero) return openPage<CHeroPYBaseLayer>(leadHero->uid, function.tab);
  }

  Game::OpenInterface(function.pageId);
  CQiyuLayer* adventureHub = g_pHuodongLayer;
  if (function.pageId == Page::Adventures && hasTab(function) && adventureHub) {
    HALVORN_CHECK(function.tab < CQiyuLayer::WorldBoss, "error ChildId in HD");
    adventureHub->SetHuoDongType(function.tab);  // chooses the tab
  }
}

// Returns the first function that the player has unlocked after this level, or null if there is none.
const FunctionOpen* findFunctionUnlockedAfter(int level) {
  for (int unlockLevel = level + 1; unlockLevel <= g_player.level; ++unlockLevel) {
    const FunctionOpen* function = tables().openFunctionData.getFreshFunctionInfo(unlockLevel);
    if (function) return function;
  }
  return nullptr;
}

}  // namespace

COpenFunctionLayer::COpenFunctionLayer() {
  onClick("OnBtn_Go_Click", &COpenFunctionLayer::On_Btn_Go);
  onClick("OnBtn_Close_Click", &COpenFunctionLayer::On_Btn_Close);
}

void COpenFunctionLayer::Initialize(const FunctionOpen& function) {
  function_ = &function;
  mTitle->setText(function.title);
  mDescription->setText(function.description);
}

void COpenFunctionLayer::On_Btn_Close() {
  close();
  announceNewFunction();
}

void COpenFunctionLayer::On_Btn_Go() {
  playClickSound();
  const engine::Ref<COpenFunctionLayer> keptAlive(this);  // ClosePopups would destroy this popup
  Game::g_RootScene->ClosePopups();
  openFunction(*function_);
}

void announceNewFunction() {
  const bool isGuideActive = g_pGrayBackground != nullptr;
  if (isGuideActive) return;

  uint16_t& lastAnnouncedLevel = guideFlags[LastAnnouncedLevel];
  const FunctionOpen* function = findFunctionUnlockedAfter(lastAnnouncedLevel);
  if (!function) return;

  lastAnnouncedLevel = static_cast<uint16_t>(function->level);
  g_WriteGuideNum();  // saves the level
  openPopup<COpenFunctionLayer>(*function);
}

}  // namespace Halvorn
