#include "Classes/UI/Heroes/HeroPYBaseLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/HeroGenGuLayer.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/HeroJinHuaLayer.h"
#include "Classes/UI/Heroes/HeroPreTuPoLayer.h"
#include "Classes/UI/Heroes/HeroYuanShenLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t level = 137, strength = 145, nobody = 146, needsLevel = 224;
}

constexpr int kHelpTopics[] = {2, 1, 0, 4};  // by tab; 0 for none

}  // namespace

// --- The hero ---

CHeroYSBtnLayer::CHeroYSBtnLayer() {
  onClick("OnBtn_Hero_Click", [](engine::Node*) {
    playClickSound();
    const Data::CHero* hero = CHeroPYBaseLayer::hero();
    openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Training, .before = {hero ? hero->uid : 0}});
  });
}

void CHeroYSBtnLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  showHead(mHeroIcon, hero ? HeroLook::of(*hero) : HeroLook{});
  mTTFName->setText(hero ? hero->GetItemName() : GameString(texts::nobody));
  shrinkToWidth(mTTFName, 200);
  showQuality(mHeroQuality, stars, hero ? hero->GetQuality() : 0);
  mTTFLevel->setText(hero ? formatText("%s %d", GameString(texts::level), hero->GetLevel()) : "");
  mTTFZL->setText(hero ? formatText("%s %d", GameString(texts::strength), hero->GetHeroZhanLi()) : "");
}

// --- The page ---

CHeroPYBaseLayer* g_pHeroPYBaseLayer = nullptr;

Data::CHero* CHeroPYBaseLayer::hero() {
  return g_pHeroPYBaseLayer ? Data::g_player.GetHero(g_pHeroPYBaseLayer->hero_) : nullptr;
}

CHeroPYBaseLayer::CHeroPYBaseLayer() : globalPointer_(g_pHeroPYBaseLayer, this) {
  onClick("OnBtn_Help_Click", [this](engine::Node*) {
    playClickSound();
    Screens::openSharedPopup(Screens::SharedPopup::Help, static_cast<uint64_t>(kHelpTopics[tabs_.chosenIndex()]));
  });
}

void CHeroPYBaseLayer::onNodeLoaded() {
  tabs_.add(mBtnGenGu, [] { return createFromLayout<CHeroGenGuLayer>("layout/wj/HeroGenguLayer.layout"); }, pages);
  tabs_.add(
      mBtnYuanShen, [] { return createFromLayout<CHeroYuanShenLayer>("layout/wj/HeroYuanshenLayer.layout"); }, pages);
  tabs_.add(mBtnJinHua, [] { return createFromLayout<CHeroJinHuaLayer>("layout/wj/HeroJinhuaLayer.layout"); }, pages);
  tabs_.add(mBtnTuPo, [] { return createFromLayout<CHeroPreTuPoLayer>("layout/wj/HeroPreTupoLayer.layout"); }, pages);
  tabs_.setChoiceCheck([this](int tab) { return isOpen(tab); });
  tabs_.onChoose([this](int tab) {
    // It enters anew, with its first option chosen.
    if (const engine::Ref<engine::Node> page(tabs_.content(tab)); page) pages->addChild(page);
    callScreens(engine::Ref<engine::Node>(this), &CGameLayer::updateLayer);
  });
}

void CHeroPYBaseLayer::Initialize(uint64_t hero, int tab) {
  hero_ = hero;
  tabs_.choose(tab);
}

void CHeroPYBaseLayer::brokeThrough(uint64_t hero, uint64_t next) {
  if (hero_ == hero) hero_ = next;
}

void CHeroPYBaseLayer::onEnter() {
  if (tabs_.chosenIndex() < 0) tabs_.choose(Aptitude);
  CGameLayer::onEnter();
}

void CHeroPYBaseLayer::updateLayer() {
  if (hero_ && !hero()) return goBack();
  help->setVisible(kHelpTopics[tabs_.chosenIndex()] != 0);
}

// The layout has the level of each tab as the tag of its button.
bool CHeroPYBaseLayer::isOpen(int tab) const {
  const engine::Ref<engine::Button> buttons[] = {mBtnGenGu, mBtnYuanShen, mBtnJinHua, mBtnTuPo};
  const int level = buttons[tab]->tag();
  if (Data::g_player.level >= level) return true;
  showTip(texts::needsLevel, level);
  return false;
}

}  // namespace Halvorn
