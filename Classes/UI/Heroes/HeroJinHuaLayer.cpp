#include "Classes/UI/Heroes/HeroJinHuaLayer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/HeroYuanShenLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
// Names of the hero's values.
constexpr uint32_t evolutions = 156, spiritLimit = 157, potential = 158;
// Texts beside the two ways of paying.
constexpr uint32_t itemsMissing = 74, itemsComplete = 76, payForMissing = 77, ingots = 62, tooFewIngotsForMissing = 78,
                   fullyEvolved = 79, neededVipLevel = 1316;
// Tips.
constexpr uint32_t tooFewIngots = 172, tooFewItems = 176, neededVipLevelToPay = 267;
}  // namespace texts

// VIP level from which the player can pay ingots for missing items.
constexpr int kVipLevelToPay = 5;

bool mayPayForMissing() { return g_player.vipLevel >= kVipLevelToPay; }

// Returns the hero's next evolution. Returns null if `hero` is null, or if he can't evolve any more.
const SHeroJinHuaInfo::Step* findNextEvolution(const Data::CHero* hero) {
  if (!hero || hero->evolutions >= hero->GetEvoUpLimit()) return nullptr;

  const auto* row = tables().heroEvolutionData.getHeroEvolutionInfo(hero->GetID());
  const bool hasStep = row && hero->evolutions < row->steps.size();
  return hasStep ? &row->steps[hero->evolutions] : nullptr;
}

EvolutionPrice priceOf(const SHeroJinHuaInfo::Step& evolution) {
  EvolutionPrice price;
  for (const auto& [itemId, needed, ingotsPerItem] : evolution.materials) {
    // The table has five entries for the materials of each evolution. An unused entry has no count or no existing item.
    const bool isUsed = needed > 0 && !lookOf({Thing::Item, itemId}).picture.empty();
    if (!isUsed) continue;

    const EvolutionPrice::Material material{.itemId = itemId,
                                            .needed = static_cast<uint32_t>(needed),
                                            .pile = g_player.GetItemById(static_cast<uint16_t>(itemId))};
    price.materials.push_back(material);

    if (material.owned() < material.needed) {
      const uint32_t missing = material.needed - material.owned();
      price.hasAllItems = false;
      price.ingotsForMissing += int64_t{ingotsPerItem} * missing;
    }
  }
  return price;
}

GameNet::HeroEvolutionData evolutionRequest(const Data::CHero& hero, const EvolutionPrice& price) {
  GameNet::HeroEvolutionData request{
      .consumed = {}, .heroUid = hero.uid, .step = static_cast<uint8_t>(hero.evolutions)};
  for (const EvolutionPrice::Material& material : price.materials) {
    if (!material.pile) continue;
    // The request contains the size of the whole pile. The server takes only the needed items from it.
    const uint32_t pileSize = std::min<uint32_t>(material.owned(), UINT16_MAX);
    request.consumed[material.pile->uid] = static_cast<uint16_t>(pileSize);
  }
  return request;
}

// Returns the text beside the option to pay ingots for missing items. The text contains the price of these items. If
// the player can't pay this price, or has all items, the text says so instead.
std::string formatIngotOption(const EvolutionPrice& price) {
  if (price.hasAllItems) return GameString(texts::itemsComplete);
  if (!mayPayForMissing()) return gameText(texts::neededVipLevel, kVipLevelToPay);
  if (!hasIngots(price.ingotsForMissing)) return GameString(texts::tooFewIngotsForMissing);
  return formatText("%s %d%s", GameString(texts::payForMissing), price.ingotsForMissing, GameString(texts::ingots));
}

std::string formatEvolutions(int evolutions, const Data::CHero& hero) {
  return formatText("%s %d/%d", GameString(texts::evolutions), evolutions, hero.GetEvoUpLimit());
}

std::string formatSpiritLimit(int spiritLevel) {
  return formatText("%s %s", GameString(texts::spiritLimit), spiritLevelName(spiritLevel));
}

}  // namespace

CHeroJinHuaLayer::CHeroJinHuaLayer() {
  onClick("OnBtn_Normal_Click", [this](engine::Node*) { choosePayment(Payment::OnlyItems); });
  onClick("OnBtn_YuanBao_Click", [this](engine::Node*) { choosePayment(Payment::ItemsAndIngots); });
  onClick("OnBtn_JinHua_Click", &CHeroJinHuaLayer::OnBtn_JinHua_Click);
}

void CHeroJinHuaLayer::onEnter() {
  CGameLayer::onEnter();
  payment_ = Payment::OnlyItems;
}

void CHeroJinHuaLayer::onEvolved() {
  constexpr int kEvolutionEffect = 904;
  UIExt::playEffect(*this, kEvolutionEffect, {240, 440});
}

// --- Drawing the tab ---

void CHeroJinHuaLayer::updateLayer() {
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  const SHeroJinHuaInfo::Step* evolution = findNextEvolution(hero);
  const bool hasHero = hero != nullptr;
  const bool hasNextEvolution = evolution != nullptr;

  nobody->setVisible(!hasHero);
  content->setVisible(hasHero);
  after->setVisible(hasNextEvolution);
  atLimit->setVisible(!hasNextEvolution);

  // The check boxes for the two ways of paying, and the texts beside them. The texts depend on the hero's evolution.
  mTTFNormal->setVisible(hasHero);
  mTTFYuanBao->setVisible(hasHero);
  showCheckBox(mPBtnNormal, payment_ == Payment::OnlyItems);
  showCheckBox(mPBtnYuanBao, payment_ == Payment::ItemsAndIngots);
  mBtnJinHua->setEnabled(hasNextEvolution);
  if (!hero) return;

  const EvolutionPrice price = evolution ? priceOf(*evolution) : EvolutionPrice{};
  showHeroNow(*hero);
  if (evolution) showHeroAfter(*hero, *evolution);
  showMaterials(price);
  showOptions(hasNextEvolution, price);
}

void CHeroJinHuaLayer::showHeroNow(const Data::CHero& hero) {
  mLeft->setText(formatEvolutions(hero.evolutions, hero));
  mYSNameL->setText(formatSpiritLimit(hero.GetSpiritLimit()));
  mQianLIL->setText(formatText("%s %d", GameString(texts::potential), hero.potential));
}

void CHeroJinHuaLayer::showHeroAfter(const Data::CHero& hero, const SHeroJinHuaInfo::Step& evolution) {
  // The spirit limit of an evolution counts only if it is higher than the one that the hero has without evolutions.
  const int limitWithoutEvolutions = hero.GetAptitude();
  const int spiritLimit = std::max<int>(evolution.spiritLimit, limitWithoutEvolutions);
  mRight->setText(formatEvolutions(hero.evolutions + 1, hero));
  mYSNameR->setText(formatSpiritLimit(spiritLimit));
  mQianLiR->setText(formatText("%s +%d", GameString(texts::potential), evolution.potential));
}

void CHeroJinHuaLayer::showMaterials(const EvolutionPrice& price) {
  constexpr float kNameWidth = 84;
  for (size_t i = 0; i < icons_.size(); ++i) {
    const bool isUsed = i < price.materials.size();
    counts_[i]->setVisible(isUsed);
    if (!isUsed) {
      showThing(icons_[i], Thing{});
      names_[i]->setText("");
      continue;
    }

    const EvolutionPrice::Material& material = price.materials[i];
    const Thing item{Thing::Item, material.itemId};
    showThing(icons_[i], item);
    names_[i]->setText(lookOf(item).name);
    shrinkToWidth(names_[i], kNameWidth);
    showOwnedAndNeeded(counts_[i], material.owned(), material.needed);
  }
}

// Shows beside each way of paying whether the player can pay in this way.
void CHeroJinHuaLayer::showOptions(bool hasNextEvolution, const EvolutionPrice& price) {
  const auto& onlyItems = mTTFNormal;
  const auto& itemsAndIngots = mTTFYuanBao;
  const bool canPayForMissing = mayPayForMissing() && hasIngots(price.ingotsForMissing);
  setGreenOrRed(onlyItems, price.hasAllItems);
  setGreenOrRed(itemsAndIngots, price.hasAllItems || canPayForMissing);

  if (hasNextEvolution) {
    setText(onlyItems, price.hasAllItems ? texts::itemsComplete : texts::itemsMissing);
    setText(itemsAndIngots, formatIngotOption(price));
  } else {
    setText(onlyItems, texts::fullyEvolved);
    setText(itemsAndIngots, texts::fullyEvolved);
  }
}

// --- Paying for the evolution ---

void CHeroJinHuaLayer::choosePayment(Payment payment) {
  playClickSound();
  payment_ = payment;
  updateLayer();
}

void CHeroJinHuaLayer::OnBtn_JinHua_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = CHeroPYBaseLayer::findHero();
  const SHeroJinHuaInfo::Step* evolution = findNextEvolution(hero);
  if (!evolution) return;

  const EvolutionPrice price = priceOf(*evolution);
  if (!price.hasAllItems) {
    if (payment_ == Payment::OnlyItems) return showTip(texts::tooFewItems);
    if (!mayPayForMissing()) return showTip(texts::neededVipLevelToPay, kVipLevelToPay);
    if (!requireIngots(price.ingotsForMissing, texts::tooFewIngots)) return;
  }

  constexpr const char *kAnalyticsName = "宠物普通进化", *kAnalyticsNameForIngots = "宠物钻石进化";
  report(price.hasAllItems ? kAnalyticsName : kAnalyticsNameForIngots);
  Data::CHero::Send_NGS_Hero_Evolution(evolutionRequest(*hero, price));
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
