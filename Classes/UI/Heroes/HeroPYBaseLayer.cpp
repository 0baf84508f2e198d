#include "Classes/UI/Heroes/HeroPYBaseLayer.h"

#include "Classes/Base/Pictures.h"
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
constexpr uint32_t level = 137, combatPower = 145, chooseHero = 146, neededLevel = 224;
}

// Topics of the file help.txt.
enum HelpTopic : uint64_t { NoHelp = 0, SpiritHelp = 1, AptitudeHelp = 2, BreakthroughHelp = 4 };

// Returns the topic that explains a tab, or NoHelp if there is none.
HelpTopic helpTopicOf(int tab) {
  switch (tab) {
    case CHeroPYBaseLayer::Aptitude:
      return AptitudeHelp;
    case CHeroPYBaseLayer::Spirit:
      return SpiritHelp;
    case CHeroPYBaseLayer::Breakthrough:
      return BreakthroughHelp;
    default:
      return NoHelp;
  }
}

// Returns a function that creates the content of a tab.
template <class Content>
Tabs::MakeContent contentFrom(const char* layout) {
  return [layout] { return createFromLayout<Content>(layout); };
}

}  // namespace

void showCheckBox(const engine::Ref<engine::Button>& button, bool isChecked) {
  constexpr int kUncheckedPicture = 0, kCheckedPicture = 1;
  button->setBackground(g_XuanZeFile[isChecked ? kCheckedPicture : kUncheckedPicture]);
}

// --- The hero at the top of the training page ---

CHeroYSBtnLayer::CHeroYSBtnLayer() { onClick("OnBtn_Hero_Click", &CHeroYSBtnLayer::OnBtn_Hero_Click); }

void CHeroYSBtnLayer::OnBtn_Hero_Click() {
  playClickSound();
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  constexpr uint64_t kNobody = 0;
  const uint64_t pickedUid = hero ? hero->uid : kNobody;
  openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Training, .pickedUids = {pickedUid}});
}

void CHeroYSBtnLayer::updateLayer() {
  constexpr float kNameWidth = 200;
  if (const Data::CHero* hero = CHeroPYBaseLayer::findHero()) {
    showHero(*hero);
  } else {
    showNoHero();
  }
  shrinkToWidth(mTTFName, kNameWidth);
}

void CHeroYSBtnLayer::showHero(const Data::CHero& hero) {
  showHead(mHeroIcon, HeroLook::of(hero));
  mTTFName->setText(hero.GetItemName());
  showQuality(mHeroQuality, stars, hero.GetQuality());
  mTTFLevel->setText(formatText("%s %d", GameString(texts::level), hero.GetLevel()));
  mTTFZL->setText(formatText("%s %d", GameString(texts::combatPower), hero.GetHeroZhanLi()));
}

void CHeroYSBtnLayer::showNoHero() {
  showHead(mHeroIcon, HeroLook{});
  mTTFName->setText(GameString(texts::chooseHero));
  showQuality(mHeroQuality, stars, kNoQuality);
  mTTFLevel->setText("");
  mTTFZL->setText("");
}

// --- The training page ---

CHeroPYBaseLayer* g_pHeroPYBaseLayer = nullptr;

Data::CHero* CHeroPYBaseLayer::findHero() {
  if (!g_pHeroPYBaseLayer) return nullptr;
  return Data::g_player.GetHero(g_pHeroPYBaseLayer->heroUid_);
}

CHeroPYBaseLayer::CHeroPYBaseLayer() : globalPointer_(g_pHeroPYBaseLayer, this) {
  onClick("OnBtn_Help_Click", [this](engine::Node*) {
    playClickSound();
    Screens::openSharedPopup(Screens::SharedPopup::Help, helpTopicOf(tabs_.chosenIndex()));
  });
}

void CHeroPYBaseLayer::onNodeLoaded() {
  // The tabs are in the order of the enum Tab.
  tabs_.add(mBtnGenGu, contentFrom<CHeroGenGuLayer>("layout/wj/HeroGenguLayer.layout"), pages);
  tabs_.add(mBtnYuanShen, contentFrom<CHeroYuanShenLayer>("layout/wj/HeroYuanshenLayer.layout"), pages);
  tabs_.add(mBtnJinHua, contentFrom<CHeroJinHuaLayer>("layout/wj/HeroJinhuaLayer.layout"), pages);
  tabs_.add(mBtnTuPo, contentFrom<CHeroPreTuPoLayer>("layout/wj/HeroPreTupoLayer.layout"), pages);

  tabs_.setChoiceCheck([this](int tab) { return requireTabLevel(tab); });
  tabs_.onChoose([this](int tab) { onTabChosen(tab); });
}

void CHeroPYBaseLayer::Initialize(uint64_t heroUid, int tab) {
  heroUid_ = heroUid;
  tabs_.choose(tab);
}

void CHeroPYBaseLayer::onEnter() {
  const bool isTabChosen = tabs_.chosenIndex() >= 0;
  if (!isTabChosen) tabs_.choose(Aptitude);
  CGameLayer::onEnter();
}

void CHeroPYBaseLayer::updateLayer() {
  const bool isHeroLost = heroUid_ != 0 && !Data::g_player.GetHero(heroUid_);
  if (isHeroLost) return goBack();

  const bool hasHelp = helpTopicOf(tabs_.chosenIndex()) != NoHelp;
  help->setVisible(hasHelp);
}

void CHeroPYBaseLayer::onBreakthrough(uint64_t formerUid, uint64_t newUid) {
  if (heroUid_ == formerUid) heroUid_ = newUid;
}

// Returns whether the player's level is high enough for a tab. If not, shows the needed level as a tip.
bool CHeroPYBaseLayer::requireTabLevel(int tab) const {
  // In the layout, the tag of each button is the level that its tab needs.
  const engine::Ref<engine::Button> buttons[] = {mBtnGenGu, mBtnYuanShen, mBtnJinHua, mBtnTuPo};
  const int neededLevel = buttons[tab]->tag();
  if (Data::g_player.level >= neededLevel) return true;

  showTip(texts::neededLevel, neededLevel);
  return false;
}

// Resets a tab to its default options, whatever the player chose there on an earlier visit.
void CHeroPYBaseLayer::onTabChosen(int tab) {
  // The options are reset by the onEnter of the tab's content. The content is a child of `pages` already, but adding it
  // once more calls its onEnter again.
  const engine::Ref<engine::Node> content(tabs_.content(tab));
  pages->addChild(content);

  // Draws the page and everything on it again, because the options and the help button have changed.
  callScreens(engine::Ref<engine::Node>(this), &CGameLayer::updateLayer);
}

}  // namespace Halvorn
