#include "Classes/UI/Heroes/HeroYuanShenLayer.h"

#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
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
constexpr uint32_t firstRealm = 63, firstBonus = 141, itemsShort = 169, atLimit = 173, toTheMall = 231, title = 1666;
}

// What lights up when the spirit has passed that level.
constexpr const char* kRealms[] = {"mLianQi", "mZhuJi", "mJieDan",  "mYuanYin",  "mHuaShen",
                                   "mLianXu", "mHeTi",  "mDaCheng", "mTongTian", "mGuiYi"};

const SHeroAptitudeInfo* levelRow(const Data::CHero* hero) {
  const auto& levels = tables().heroAptitude;
  return hero && hero->spiritLevel < levels.size() ? levels.getHeroAptitudeInfo(hero->spiritLevel) : nullptr;
}

const Data::CItem* food(const SHeroAptitudeInfo* row) {
  return row ? g_player.GetItemById(static_cast<uint16_t>(row->item)) : nullptr;
}

}  // namespace

CHeroYuanShenLayer::CHeroYuanShenLayer() {
  onClick("OnBtn_OneTime_Click", [this](engine::Node*) { choose(false); });
  onClick("OnBtn_TenTime_Click", [this](engine::Node*) { choose(true); });
  onClick("OnBtn_YSPY_Click", &CHeroYuanShenLayer::OnBtn_YSPY_Click);
  scheduleUpdate();
}

void CHeroYuanShenLayer::onEnter() {
  CGameLayer::onEnter();
  ten_ = false;
  remaining_ = 0;
}

void CHeroYuanShenLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  const int level = hero ? hero->spiritLevel : 0;
  const int limit = hero ? hero->GetSpiritLimit() : 0;
  const auto realm = [](int of) { return GameString(texts::firstRealm + static_cast<uint32_t>(of)); };
  mTTFYSLevel->setText(hero ? formatText("%s/%s", realm(level), realm(limit)) : "");
  for (int i = 0; i < static_cast<int>(std::size(kRealms)); ++i) {
    if (engine::Node* passed = find(kRealms[i])) passed->setVisible(i < level);
  }

  const auto bonus = hero ? hero->ReGetAttributesByAptitudeType() : Data::CHero::SpiritBonus{};
  const engine::Ref<engine::Label> bonuses[] = {mTTFLifeVal, mTTFGJVal, mTTFWFVal, mTTFNFVal};
  for (size_t i = 0; i < bonus.size(); ++i) {
    bonuses[i]->setText(formatText("%s +%d", GameString(texts::firstBonus + static_cast<uint32_t>(i)), bonus[i]));
  }

  const SHeroAptitudeInfo* row = levelRow(hero);
  const Thing needed = row ? Thing{Thing::Item, row->item} : Thing{};
  const Data::CItem* owned = food(row);
  showThing(item, needed);
  mTTFItem->setText(row ? lookOf(needed).name : "");
  const int price = row ? row->itemCount : 0;
  if (std::exchange(price_, price) != price) ignoreRepeatedTaps();  // who taps on has not read it
  mLeftPellets->setVisible(row != nullptr);
  atTop->setVisible(hero && !row);
  if (row) showOwnedAndNeeded(mLeftPellets, owned ? owned->GetPileNum() : 0, row->itemCount);

  const bool isGrowing = row && level < limit;
  mTTFExpVal->setText(!hero ? "0/0" : isGrowing ? formatText("%d/%d", hero->spiritExperience, row->steps) : "MAX");
  mExpBar->setPercent(!hero       ? 0
                      : isGrowing ? 100.0f * static_cast<float>(hero->spiritExperience) / static_cast<float>(row->steps)
                                  : 100);
  mBtnOneTime->setBackground(g_XuanZeFile[!ten_]);
  mBtnTenTimes->setBackground(g_XuanZeFile[ten_]);
  mBtnPY->setEnabled(row != nullptr);
}

void CHeroYuanShenLayer::choose(bool ten) {
  playClickSound();
  ten_ = ten;
  updateLayer();
}

void CHeroYuanShenLayer::OnBtn_YSPY_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  remaining_ = ten_ ? 10 : 1;
  cultivate();
}

// One of the run, which ends when this one is not possible.
void CHeroYuanShenLayer::cultivate() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  const SHeroAptitudeInfo* row = levelRow(hero);
  const Data::CItem* items = food(row);
  const int run = std::exchange(remaining_, 0);
  if (!hero) return;
  if (!row || hero->spiritLevel >= hero->GetSpiritLimit()) return showTip(texts::atLimit);
  if (!items || items->GetPileNum() < static_cast<uint32_t>(row->itemCount)) {
    showTip(texts::itemsShort);
    if (!areInMall(row->item)) return;
    return showConfirmationBox(
        {.text = GameString(texts::toTheMall), .title = GameString(texts::title), .yes = openGoodsOfDay});
  }
  report("星辰培养");
  level_ = hero->spiritLevel;
  if (GameNet::requestSpiritFeeding(hero->uid, items->uid, static_cast<uint16_t>(row->itemCount))) remaining_ = run;
}

void CHeroYuanShenLayer::onSpiritFed(uint8_t level) {
  const engine::Node* passed = level > level_ && level <= std::size(kRealms) ? find(kRealms[level - 1]) : nullptr;
  if (passed) UIExt::playEffect(*this, 902, passed->position());
  UIExt::playEffect(*this, 905, mExpBar->position() + engine::Point{mExpBar->size().width / 2, 0});
  waitsForNext_ = --remaining_ > 0;
  Logger::LogInfo("CHeroYuanShenLayer::setRecvMsgFlag %d", remaining_);
}

// The next one leaves when the game no longer waits for the last. Another tab ends the run.
void CHeroYuanShenLayer::update(float) {
  if (!waitsForNext_ || isWaitingForReply()) return;
  if (!isShown()) remaining_ = 0;
  waitsForNext_ = false;
  if (remaining_ > 0) cultivate();
}

}  // namespace Halvorn
