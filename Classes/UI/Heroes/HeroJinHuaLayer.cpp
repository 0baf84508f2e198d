#include "Classes/UI/Heroes/HeroJinHuaLayer.h"

#include <algorithm>
#include <vector>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t ingots = 62, firstRealm = 63, incomplete = 74, complete = 76, makeUp = 77, tooFewIngots = 78,
                   atLimit = 79, evolution = 156, spiritLimit = 157, potential = 158, ingotsShort = 172,
                   itemsShort = 176, vipLevel = 267, opensAtVip = 1316;
}

constexpr int kVipLevel = 5;  // to make up for what is missing

// What the hero's next step takes, as far as the player has it.
struct Materials {
  struct Item {
    int32_t id;
    uint32_t needed;
    const Data::CItem* owned;
    uint32_t count() const { return owned ? owned->GetPileNum() : 0; }
  };
  std::vector<Item> items;
  int64_t price = 0;  // of what is missing
  bool areComplete = true;
};
Materials materials(const SHeroJinHuaInfo::Step& step) {
  Materials all;
  for (const auto& [id, needed, price] : step.materials) {
    if (needed <= 0 || lookOf({Thing::Item, id}).picture.empty()) continue;
    const Materials::Item item{id, static_cast<uint32_t>(needed), g_player.GetItemById(static_cast<uint16_t>(id))};
    all.items.push_back(item);
    if (item.count() >= item.needed) continue;
    all.areComplete = false;
    all.price += int64_t{price} * (item.needed - item.count());
  }
  return all;
}

// None at the end of the way.
const SHeroJinHuaInfo::Step* nextStep(const Data::CHero* hero) {
  if (!hero || hero->evolutions >= hero->GetEvoUpLimit()) return nullptr;
  const auto* row = tables().heroEvolutionData.getHeroEvolutionInfo(hero->GetID());
  return row && hero->evolutions < row->steps.size() ? &row->steps[hero->evolutions] : nullptr;
}

}  // namespace

CHeroJinHuaLayer::CHeroJinHuaLayer() {
  onClick("OnBtn_Normal_Click", [this](engine::Node*) { choose(false); });
  onClick("OnBtn_YuanBao_Click", [this](engine::Node*) { choose(true); });
  onClick("OnBtn_JinHua_Click", &CHeroJinHuaLayer::OnBtn_JinHua_Click);
}

void CHeroJinHuaLayer::onEnter() {
  CGameLayer::onEnter();
  ingots_ = false;
}

void CHeroJinHuaLayer::evolved() { UIExt::playEffect(*this, 904, {240, 440}); }

void CHeroJinHuaLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  const SHeroJinHuaInfo::Step* step = nextStep(hero);
  const Materials needed = step ? materials(*step) : Materials{};
  content->setVisible(hero != nullptr);
  nobody->setVisible(!hero);
  after->setVisible(step != nullptr);
  atLimit->setVisible(!step);
  mBtnJinHua->setEnabled(step != nullptr);
  mPBtnNormal->setBackground(g_XuanZeFile[!ingots_]);
  mPBtnYuanBao->setBackground(g_XuanZeFile[ingots_]);
  mTTFNormal->setVisible(hero != nullptr);
  mTTFYuanBao->setVisible(hero != nullptr);
  if (!hero) return;

  const auto steps = [hero](int reached) {
    return formatText("%s %d/%d", GameString(texts::evolution), reached, hero->GetEvoUpLimit());
  };
  const auto realm = [](int grade) {
    return formatText("%s %s", GameString(texts::spiritLimit),
                      GameString(texts::firstRealm + static_cast<uint32_t>(grade)));
  };
  mLeft->setText(steps(hero->evolutions));
  mYSNameL->setText(realm(hero->GetSpiritLimit()));
  mQianLIL->setText(formatText("%s %d", GameString(texts::potential), hero->potential));
  if (step) {
    mRight->setText(steps(hero->evolutions + 1));
    mYSNameR->setText(realm(std::max<int>(step->spiritLimit, hero->GetAptitude())));
    mQianLiR->setText(formatText("%s +%d", GameString(texts::potential), step->potential));
  }

  for (size_t i = 0; i < items_.size(); ++i) {
    const bool isUsed = i < needed.items.size();
    showThing(items_[i], isUsed ? Thing{Thing::Item, needed.items[i].id} : Thing{});
    names_[i]->setText(isUsed ? lookOf({Thing::Item, needed.items[i].id}).name : "");
    shrinkToWidth(names_[i], 84);
    counts_[i]->setVisible(isUsed);
    if (isUsed) showOwnedAndNeeded(counts_[i], needed.items[i].count(), needed.items[i].needed);
  }

  const bool mayPay = g_player.vipLevel >= kVipLevel, canPay = mayPay && hasIngots(needed.price);
  setText(mTTFNormal, !step ? texts::atLimit : needed.areComplete ? texts::complete : texts::incomplete);
  setText(mTTFYuanBao, !step ? texts::atLimit : needed.areComplete ? texts::complete : texts::tooFewIngots);
  if (!needed.areComplete && !mayPay) setText(mTTFYuanBao, texts::opensAtVip, kVipLevel);
  if (!needed.areComplete && canPay) {
    mTTFYuanBao->setText(formatText("%s %d%s", GameString(texts::makeUp), needed.price, GameString(texts::ingots)));
  }
  setGreenOrRed(mTTFNormal, needed.areComplete);
  setGreenOrRed(mTTFYuanBao, needed.areComplete || canPay);
}

void CHeroJinHuaLayer::choose(bool ingots) {
  playClickSound();
  ingots_ = ingots;
  updateLayer();
}

void CHeroJinHuaLayer::OnBtn_JinHua_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = CHeroPYBaseLayer::hero();
  const SHeroJinHuaInfo::Step* step = nextStep(hero);
  if (!step) return;
  const Materials needed = materials(*step);
  if (!needed.areComplete) {
    if (!ingots_) return showTip(texts::itemsShort);
    if (g_player.vipLevel < kVipLevel) return showTip(texts::vipLevel, kVipLevel);
    if (!requireIngots(needed.price, texts::ingotsShort)) return;
  }
  report(needed.areComplete ? "宠物普通进化" : "宠物钻石进化");
  GameNet::HeroEvolutionData evolution{
      .consumed = {}, .heroUid = hero->uid, .step = static_cast<uint8_t>(hero->evolutions)};
  for (const auto& item : needed.items) {
    if (item.owned) {
      evolution.consumed[item.owned->uid] = static_cast<uint16_t>(std::min<uint32_t>(item.count(), UINT16_MAX));
    }
  }
  Data::CHero::Send_NGS_Hero_Evolution(evolution);
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
