#include "Classes/UI/Heroes/HeroYuanShenLayer.h"

#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Shop/GoodsShop.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t firstSpiritLevel = 63, firstAttribute = 141;
// Tips.
constexpr uint32_t tooFewItems = 169, highestLevelReached = 173;
// The confirmation box.
constexpr uint32_t title = 1666, openMall = 231;
}  // namespace texts

// Nodes of the layout that light up when the hero has reached a spirit level, from level 1.
constexpr const char* kLevelLights[] = {"mLianQi", "mZhuJi", "mJieDan",  "mYuanYin",  "mHuaShen",
                                        "mLianXu", "mHeTi",  "mDaCheng", "mTongTian", "mGuiYi"};

// Returns the row for the hero's spirit level, with what the next level needs. Returns null without a hero, or if he
// has the last level.
const SHeroAptitudeInfo* findLevelRow(const Data::CHero* hero) {
  const auto& levels = tables().heroAptitude;
  const bool hasNextLevel = hero && hero->spiritLevel < levels.size();
  return hasNextLevel ? levels.getHeroAptitudeInfo(hero->spiritLevel) : nullptr;
}

// Returns the player's items that feed the spirit at this level, or null.
const Data::CItem* findFood(const SHeroAptitudeInfo* levelRow) {
  return levelRow ? g_player.GetItemById(static_cast<uint16_t>(levelRow->item)) : nullptr;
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

// --- Drawing ---

void CHeroYuanShenLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  const SHeroAptitudeInfo* levelRow = findLevelRow(hero);
  showLevel(hero);
  showExperience(hero);
  showFood(levelRow);

  const bool isAtLastLevel = hero && !levelRow;
  atTop->setVisible(isAtLastLevel);

  const bool isTenChosen = times_ == 10;
  showCheckBox(mBtnOneTime, !isTenChosen);
  showCheckBox(mBtnTenTimes, isTenChosen);
  mBtnPY->setEnabled(levelRow != nullptr);
}

void CHeroYuanShenLayer::showLevel(const Data::CHero* hero) {
  const int level = hero ? hero->spiritLevel : 0;
  for (int i = 0; i < static_cast<int>(std::size(kLevelLights)); ++i) {
    const bool isReached = i < level;
    if (engine::Node* light = find(kLevelLights[i])) light->setVisible(isReached);
  }
  mTTFYSLevel->setText(hero ? formatText("%s/%s", spiritLevelName(level), spiritLevelName(hero->GetSpiritLimit()))
                            : "");

  const auto bonus = hero ? hero->ReGetAttributesByAptitudeType() : Data::CHero::SpiritBonus{};
  const engine::Ref<engine::Label> labels[] = {mTTFLifeVal, mTTFGJVal, mTTFWFVal, mTTFNFVal};
  for (size_t i = 0; i < bonus.size(); ++i) {
    const char* attribute = GameString(texts::firstAttribute + static_cast<uint32_t>(i));
    labels[i]->setText(formatText("%s +%d", attribute, bonus[i]));
  }
}

void CHeroYuanShenLayer::showExperience(const Data::CHero* hero) {
  if (!hero) {
    mTTFExpVal->setText("0/0");
    mExpBar->setPercent(0);
    return;
  }

  const SHeroAptitudeInfo* levelRow = findLevelRow(hero);
  const bool canRise = levelRow && hero->spiritLevel < hero->GetSpiritLimit();
  if (!canRise) {
    mTTFExpVal->setText("MAX");
    mExpBar->setPercent(100);
    return;
  }

  const auto experience = static_cast<float>(hero->spiritExperience);
  const auto neededExperience = static_cast<float>(levelRow->steps);
  mTTFExpVal->setText(formatText("%d/%d", hero->spiritExperience, levelRow->steps));
  mExpBar->setPercent(100.0f * experience / neededExperience);
}

void CHeroYuanShenLayer::showFood(const SHeroAptitudeInfo* levelRow) {
  const Thing neededItem = levelRow ? Thing{Thing::Item, levelRow->item} : Thing{};
  const int neededCount = levelRow ? levelRow->itemCount : 0;
  showThing(item, neededItem);
  mTTFItem->setText(levelRow ? lookOf(neededItem).name : "");

  const Data::CItem* food = findFood(levelRow);
  mLeftPellets->setVisible(levelRow != nullptr);
  if (levelRow) showOwnedAndNeeded(mLeftPellets, food ? food->GetPileNum() : 0, neededCount);

  // The player hasn't read a new price yet, so a quick further tap must not pay it.
  if (neededCount != shownPrice_) ignoreRepeatedTaps();
  shownPrice_ = neededCount;
}

// --- Feeding ---

void CHeroYuanShenLayer::chooseTimes(int times) {
  playClickSound();
  times_ = times;
  updateLayer();
}

void CHeroYuanShenLayer::OnBtn_YSPY_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  feedingsLeft_ = times_;
  feedSpirit();
}

// Requests one feeding. If this isn't possible, shows the reason as a tip and ends the series of feedings.
void CHeroYuanShenLayer::feedSpirit() {
  const int feedingsLeft = std::exchange(feedingsLeft_, 0);  // restored once the request is sent
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  if (!hero) return;

  const SHeroAptitudeInfo* levelRow = findLevelRow(hero);
  const bool canRise = levelRow && hero->spiritLevel < hero->GetSpiritLimit();
  if (!canRise) return showTip(texts::highestLevelReached);

  const Data::CItem* food = findFood(levelRow);
  const bool hasEnoughFood = food && food->GetPileNum() >= static_cast<uint32_t>(levelRow->itemCount);
  if (!hasEnoughFood) {
    showTip(texts::tooFewItems);
    if (!areInMall(levelRow->item)) return;
    return showConfirmationBox(
        {.text = GameString(texts::openMall), .title = GameString(texts::title), .yes = openGoodsOfDay});
  }

  report("星辰培养");
  levelBeforeFeeding_ = hero->spiritLevel;
  const auto itemCount = static_cast<uint16_t>(levelRow->itemCount);
  const bool isSent = GameNet::requestSpiritFeeding(hero->uid, food->uid, itemCount);
  if (isSent) feedingsLeft_ = feedingsLeft;
}

void CHeroYuanShenLayer::onSpiritFed(uint8_t newLevel) {
  constexpr int kNewLevelEffect = 902, kFedEffect = 905;
  const bool hasNewLevel = newLevel > levelBeforeFeeding_ && newLevel <= std::size(kLevelLights);
  const engine::Node* light = hasNewLevel ? find(kLevelLights[newLevel - 1]) : nullptr;
  if (light) UIExt::playEffect(*this, kNewLevelEffect, light->position());

  const engine::Point middleOfBar = mExpBar->position() + engine::Point{mExpBar->size().width / 2, 0};
  UIExt::playEffect(*this, kFedEffect, middleOfBar);

  --feedingsLeft_;
  isNextDue_ = feedingsLeft_ > 0;
  Logger::LogInfo("CHeroYuanShenLayer::setRecvMsgFlag %d", feedingsLeft_);
}

// Sends the next feeding of a series once the player no longer waits for the last reply. If he has opened another tab
// meanwhile, the series ends instead.
void CHeroYuanShenLayer::update(float) {
  if (!isNextDue_ || isWaitingForReply()) return;
  isNextDue_ = false;
  if (!isShown()) feedingsLeft_ = 0;
  if (feedingsLeft_ > 0) feedSpirit();
}

}  // namespace Halvorn
