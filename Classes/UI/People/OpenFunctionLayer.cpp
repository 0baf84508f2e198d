#include "Classes/UI/People/OpenFunctionLayer.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"

namespace Halvorn {

COpenFunctionLayer::COpenFunctionLayer() {
  onClick("OnBtn_Go_Click", &COpenFunctionLayer::On_Btn_Go);
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    close();
    tellNewFunction();  // several levels may have come at once
  });
}

void COpenFunctionLayer::Initialize(const FunctionOpen& function) {
  function_ = &function;
  mTitle->setText(function.title);
  mDescription->setText(function.description);
}

void COpenFunctionLayer::On_Btn_Go() {
  constexpr int kNoTab = 888;
  playClickSound();
  const FunctionOpen function = *function_;
  const engine::Ref<COpenFunctionLayer> held(this);
  Game::g_RootScene->ClosePopups();
  if (function.pageId == Page::Training && function.tab != kNoTab) {
    constexpr int kLastTab = 3;
    HALVORN_CHECK(function.tab <= kLastTab, "error ChildId in PY");
    const Data::CHero* lead = Data::g_player.GetHeroFromDisplayList(0);
    if (lead) return openPage<CHeroPYBaseLayer>(lead->uid, function.tab);
  }
  if (function.pageId == Page::Heroes) return openLeadHero();  // it is he who learns something new there
  Game::OpenInterface(function.pageId);
  if (function.pageId == Page::Adventures && function.tab != kNoTab && g_pHuodongLayer) {
    HALVORN_CHECK(function.tab < CQiyuLayer::WorldBoss, "error ChildId in HD");
    g_pHuodongLayer->SetHuoDongType(function.tab);
  }
}

}  // namespace Halvorn
