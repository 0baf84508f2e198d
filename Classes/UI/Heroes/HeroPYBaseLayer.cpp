#include "Classes/UI/Heroes/HeroPYBaseLayer.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/HeroGenGuLayer.h"
#include "Classes/UI/Heroes/HeroJinHuaLayer.h"
#include "Classes/UI/Heroes/HeroPreTuPoLayer.h"
#include "Classes/UI/Heroes/HeroYuanShenLayer.h"

namespace Halvorn {
namespace {

using Data::g_heroes;

namespace texts {
constexpr uint32_t level = 137, strength = 145, nobody = 146, needsLevel = 224, title = 1002;
}

constexpr int kHelpTopics[] = {2, 1, 0, 4};  // by tab; 0 for none

}  // namespace

// --- The hero ---

CHeroYSBtnLayer::CHeroYSBtnLayer() {
  onClick("OnBtn_Hero_Click", [](engine::Node*) {
    click();
    g_heroes.picking = {.purpose = Data::HeroesState::Picking::Training};
    Game::OpenInterface(Page::HeroPicker);
  });
}

void CHeroYSBtnLayer::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
}

void CHeroYSBtnLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  showHead(mHeroIcon, hero ? HeroHead::of(*hero) : HeroHead{});
  mTTFName->setText(hero ? hero->GetItemName() : GameString(texts::nobody));
  fitWidth(mTTFName, 200);
  showQuality(mHeroQuality, stars, hero ? hero->GetQuality() : 0);
  mTTFLevel->setText(hero ? formatText("%s %d", GameString(texts::level), hero->GetLevel()) : "");
  mTTFZL->setText(hero ? formatText("%s %d", GameString(texts::strength), hero->GetHeroZhanLi()) : "");
}

// --- The page ---

Data::CHero* CHeroPYBaseLayer::hero() { return Data::g_player.GetHero(g_heroes.chosen.uid); }

CHeroPYBaseLayer::CHeroPYBaseLayer() {
  onClick("OnBtn_Return_Click", [](engine::Node*) {
    click();
    Game::OpenInterface(Page::HeroList);
  });
  onClick("OnBtn_Help_Click", [this](engine::Node*) {
    click();
    Screens::openDoor(Screens::Door::Help, static_cast<uint64_t>(kHelpTopics[tabs_.chosen()]));
  });
}

void CHeroPYBaseLayer::onNodeLoaded() {
  tabs_.add(
      mBtnGenGu, [] { return readScreen<CHeroGenGuLayer>("layout/wj/HeroGenguLayer.layout"); }, pages);
  tabs_.add(
      mBtnYuanShen, [] { return readScreen<CHeroYuanShenLayer>("layout/wj/HeroYuanshenLayer.layout"); }, pages);
  tabs_.add(
      mBtnJinHua, [] { return readScreen<CHeroJinHuaLayer>("layout/wj/HeroJinhuaLayer.layout"); }, pages);
  tabs_.add(
      mBtnTuPo, [] { return readScreen<CHeroPreTuPoLayer>("layout/wj/HeroPreTupoLayer.layout"); }, pages);
  tabs_.onAsk([this](int tab) { return isOpen(tab); });
  tabs_.onChoose([this](int tab) {
    g_heroes.chosen.tab = tab;
    // It enters anew, with its first option chosen.
    if (const engine::Ref<engine::Node> page(tabs_.content(tab)); page) pages->addChild(page);
    showHelp();
  });
}

void CHeroPYBaseLayer::onEnter() {
  tabs_.choose(g_heroes.chosen.tab);
  CGameLayer::onEnter();
  Game::g_RootScene->ShowPageBars(texts::title, 2);
  showHelp();
}

void CHeroPYBaseLayer::onExit() {
  Game::g_RootScene->HideBars();
  CGameLayer::onExit();
}

// The layout has the level of each tab as the tag of its button.
bool CHeroPYBaseLayer::isOpen(int tab) const {
  const engine::Ref<engine::Button> buttons[] = {mBtnGenGu, mBtnYuanShen, mBtnJinHua, mBtnTuPo};
  const int level = buttons[tab]->tag();
  if (Data::g_player.level >= level) return true;
  tip(texts::needsLevel, level);
  return false;
}

void CHeroPYBaseLayer::showHelp() { help->setVisible(kHelpTopics[tabs_.chosen()] != 0); }

}  // namespace Halvorn
