#include "Classes/UI/Heroes/HeroYuanShenLayer.h"

#include <iterator>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Shop/OpenMall.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
// Names of spirit level 0 and of the first attribute. The names of the others have the next ids.
constexpr uint32_t firstSpiritLevel = 63, firstAttribute = 141;
// Tips.
constexpr uint32_t tooFewItems = 169, highestLevelReached = 173;
// Title and question of the confirmation box.
constexpr uint32_t title = 1666, openMall = 231;
}  // namespace texts

// Node names of the lights that show which spirit levels the hero has reached. The first light is for level 1.
constexpr const char* kLevelLights[] = {"mLianQi", "mZhuJi", "mJieDan",  "mYuanYin",  "mHuaShen",
                                        "mLianXu", "mHeTi",  "mDaCheng", "mTongTian", "mGuiYi"};

// Returns the table row of the hero's spirit level. It says which items feed the spirit, and how much experience the
// next level needs. Returns null if `hero` is null or has reached the last level.
const SHeroAptitudeInfo* findLevelRow(const Data::CHero* hero) {
  const auto& levels = tables().heroAptitude;
  const bool hasNextLevel = hero && hero->spiritLevel < levels.size();
  return hasNextLevel ? levels.getHeroAptitudeInfo(hero->spiritLevel) : nullptr;
}

// Returns whether feeding can raise the hero's spirit level. Returns false at the last level, and if the hero must
// evolve first. `levelRow` is the result of findLevelRow.
bool canSpiritRise(const Data::CHero& hero, const SHeroAptitudeInfo* levelRow) {
  return levelRow && hero.spiritLevel < hero.GetSpiritLimit();
}

// Returns the player's pile of items that feed the spirit at this level, or null.
const Data::CItem* findFood(const SHeroAptitudeInfo* levelRow) {
  return levelRow ? g_player.GetItemById(static_cast<uint16_t>(levelRow->item)) : nullptr;
}

// Asks the player whether he wants to buy more food in the mall.
void offerMall() {
  showConfirmationBox({.text = GameString(texts::openMall), .title = GameString(texts::title), .yes = openMallGoods});
}

}  // namespace

std::string spiritLevelName(int spiritLevel) {
  return GameString(texts::firstSpiritLevel + static_cast<uint32_t>(spiritLevel));
}

CHeroYuanShenLayer::CHeroYuanShenLayer() {
  onClick("OnBtn_OneTime_Click", [this](engine::Node*) { chooseTimes(1); });
  onClick("OnBtn_TenTime_Click", [this](engine::Node*) { chooseTimes(10); });
  onClick("OnBtn_YSPY_Click", &CHeroYuanShenLayer::OnBtn_YSPY_Click);
  scheduleUpdate();
}

void CHeroYuanShenLayer::onEnter() {
  CGameLayer::onEnter();
  times_ = 1;
  feedingsLeft_ = 0;
}

// --- Drawing the tab ---

void CHeroYuanShenLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  const SHeroAptitudeInfo* levelRow = findLevelRow(hero);
  showLevel(hero);
  showBonuses(hero);
  showExperience(hero);
  showFood(levelRow);

  const bool hasNextLevel = levelRow != nullptr;
  const bool isAtLastLevel = hero && !hasNextLevel;
  atTop->setVisible(isAtLastLevel);
  mBtnPY->setEnabled(hasNextLevel);  // button that feeds the spirit

  const bool isTenChosen = times_ == 10;
  showCheckBox(mBtnOneTime, !isTenChosen);
  showCheckBox(mBtnTenTimes, isTenChosen);
}

// Shows the spirit level as a text, and with a light for each level that the hero has reached.
void CHeroYuanShenLayer::showLevel(const Data::CHero* hero) {
  const int level = hero ? hero->spiritLevel : 0;
  const std::string presentAndHighest =
      hero ? formatText("%s/%s", spiritLevelName(level), spiritLevelName(hero->GetSpiritLimit())) : "";
  mTTFYSLevel->setText(presentAndHighest);

  for (int i = 0; i < static_cast<int>(std::size(kLevelLights)); ++i) {
    const int levelOfLight = i + 1;
    if (engine::Node* light = find(kLevelLights[i])) light->setVisible(level >= levelOfLight);
  }
}

// Shows how much the spirit adds to each of the hero's four attributes.
void CHeroYuanShenLayer::showBonuses(const Data::CHero* hero) {
  const Data::CHero::SpiritBonus noBonuses{};
  const auto bonuses = hero ? hero->ReGetAttributesByAptitudeType() : noBonuses;
  const engine::Ref<engine::Label> labels[] = {mTTFLifeVal, mTTFGJVal, mTTFWFVal, mTTFNFVal};
  for (size_t i = 0; i < bonuses.size(); ++i) {
    const char* attributeName = GameString(texts::firstAttribute + static_cast<uint32_t>(i));
    labels[i]->setText(formatText("%s +%d", attributeName, bonuses[i]));
  }
}

void CHeroYuanShenLayer::showExperience(const Data::CHero* hero) {
  if (!hero) {
    mTTFExpVal->setText("0/0");
    mExpBar->setPercent(0);
    return;
  }

  const SHeroAptitudeInfo* levelRow = findLevelRow(hero);
  if (!canSpiritRise(*hero, levelRow)) {
    mTTFExpVal->setText("MAX");
    mExpBar->setPercent(100);
    return;
  }

  const int experience = hero->spiritExperience;
  const int neededExperience = levelRow->experience;
  mTTFExpVal->setText(formatText("%d/%d", experience, neededExperience));
  mExpBar->setPercent(100.0f * static_cast<float>(experience) / static_cast<float>(neededExperience));
}

// Shows the items that the next feeding takes. At the last level, shows none.
void CHeroYuanShenLayer::showFood(const SHeroAptitudeInfo* levelRow) {
  const Thing neededItem = levelRow ? Thing{Thing::Item, levelRow->item} : Thing{};
  const int neededCount = levelRow ? levelRow->itemCount : 0;
  showThing(item, neededItem);
  mTTFItem->setText(levelRow ? lookOf(neededItem).name : "");

  const Data::CItem* food = findFood(levelRow);
  mLeftPellets->setVisible(levelRow != nullptr);
  if (levelRow) showOwnedAndNeeded(mLeftPellets, food ? food->GetPileNum() : 0, neededCount);

  // After a new spirit level, a feeding takes more items, which the player hasn't read yet. A quick further tap must
  // not pay this price.
  if (neededCount != shownPrice_) ignoreRepeatedTaps();
  shownPrice_ = neededCount;
}

// --- Feeding the spirit ---

void CHeroYuanShenLayer::chooseTimes(int times) {
  playClickSound();
  times_ = times;
  updateLayer();
}

// Begins a series of one or ten feedings. The next feedings are requested by `update`.
void CHeroYuanShenLayer::OnBtn_YSPY_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  feedingsLeft_ = times_;
  feedSpirit();
}

// Requests the next feeding of the series. If this isn't possible, ends the series.
void CHeroYuanShenLayer::feedSpirit() {
  const bool isSent = requestFeeding();
  if (!isSent) feedingsLeft_ = 0;
}

// Requests one feeding, and returns whether the request was sent. If the player can't feed the spirit, shows the reason
// as a tip.
bool CHeroYuanShenLayer::requestFeeding() {
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  if (!hero) return false;

  const SHeroAptitudeInfo* levelRow = findLevelRow(hero);
  if (!canSpiritRise(*hero, levelRow)) {
    showTip(texts::highestLevelReached);
    return false;
  }

  const Data::CItem* food = findFood(levelRow);
  const bool hasEnoughFood = food && food->GetPileNum() >= static_cast<uint32_t>(levelRow->itemCount);
  if (!hasEnoughFood) {
    showTip(texts::tooFewItems);
    if (isItemInMall(levelRow->item)) offerMall();
    return false;
  }

  constexpr const char* kAnalyticsName = "星辰培养";
  report(kAnalyticsName);
  levelBeforeFeeding_ = hero->spiritLevel;
  return GameNet::requestSpiritFeeding(hero->uid, food->uid, static_cast<uint16_t>(levelRow->itemCount));
}

void CHeroYuanShenLayer::onSpiritFed(uint8_t newLevel) {
  constexpr int kFedEffect = 905;
  if (newLevel > levelBeforeFeeding_) playNewLevelEffect(newLevel);
  const engine::Point middleOfBar = mExpBar->position() + engine::Point{mExpBar->size().width / 2, 0};
  UIExt::playEffect(*this, kFedEffect, middleOfBar);

  --feedingsLeft_;
  isNextDue_ = feedingsLeft_ > 0;
  // The text of this log entry is fixed, and has another name for onSpiritFed.
  Logger::LogInfo("CHeroYuanShenLayer::setRecvMsgFlag %d", feedingsLeft_);
}

// Plays an effect on the light of a spirit level that the hero has just reached.
void CHeroYuanShenLayer::playNewLevelEffect(uint8_t newLevel) {
  constexpr int kNewLevelEffect = 902;
  if (newLevel > std::size(kLevelLights)) return;
  const engine::Node* light = find(kLevelLights[newLevel - 1]);
  if (light) UIExt::playEffect(*this, kNewLevelEffect, light->position());
}

// Called in every frame. Continues a series of feedings as soon as the game accepts another request. Ends the series
// instead if the player has opened another tab in the meantime.
void CHeroYuanShenLayer::update(float) {
  if (!isNextDue_ || isWaitingForReply()) return;
  isNextDue_ = false;
  const bool isTabOpen = isShown();
  if (!isTabOpen) feedingsLeft_ = 0;
  if (feedingsLeft_ > 0) feedSpirit();
}

}  // namespace Halvorn
