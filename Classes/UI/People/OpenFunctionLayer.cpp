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

// Opens the page with the function.
void openFunction(const FunctionOpen& function) {
  if (function.pageId == Page::Training && hasTab(function)) {
    HALVORN_CHECK(function.tab <= CHeroPYBaseLayer::Breakthrough, "error ChildId in PY");
    const Data::CHero* leadHero = g_player.GetHeroFromDisplayList(0);
    if (leadHero) return openPage<CHeroPYBaseLayer>(leadHero->uid, function.tab);
  }

  // The new functions on this page belong to the lead hero. By itself, the page may show a partner.
  if (function.pageId == Page::Heroes) return openLeadHero();

  Game::OpenInterface(function.pageId);
  if (function.pageId == Page::Adventures && hasTab(function) && g_pHuodongLayer) {
    HALVORN_CHECK(function.tab < CQiyuLayer::WorldBoss, "error ChildId in HD");
    g_pHuodongLayer->SetHuoDongType(function.tab);
  }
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
  const engine::Ref<COpenFunctionLayer> keptAlive(this);
  Game::g_RootScene->ClosePopups();
  openFunction(*function_);
}

void announceNewFunction() {
  const bool isGuideActive = g_pGrayBackground != nullptr;
  if (isGuideActive) return;

  uint16_t& lastAnnouncedLevel = g_GuildFlag[LastAnnouncedLevel];
  const FunctionOpen* function = nullptr;
  for (int level = lastAnnouncedLevel + 1; !function && level <= g_player.level; ++level) {
    function = tables().openFunctionData.getFreshFunctionInfo(level);
  }
  if (!function) return;

  lastAnnouncedLevel = static_cast<uint16_t>(function->level);
  g_WriteGuideNum();
  openPopup<COpenFunctionLayer>(*function);
}

}  // namespace Halvorn
