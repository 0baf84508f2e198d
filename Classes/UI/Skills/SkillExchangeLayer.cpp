#include "Classes/UI/Skills/SkillExchangeLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/LeadSkills.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t gained = 777, price = 1207, points = 1208, tooFewPoints = 1212;
}

constexpr int kFirstTab = 1;

const SItemBaseData* bookOf(int item) { return tables().itemBaseDataList.GetItemBaseByID(item); }

}  // namespace

// --- A row ---

CSkillExchangeItemLayer::CSkillExchangeItemLayer() {
  onClick("On_Equip_Click", [this](engine::Node*) { buy_(); });
}

void CSkillExchangeItemLayer::show(int item, int price) {
  const Thing thing{.kind = Thing::Item, .id = item};
  const ThingLook look = lookOf(thing);
  showThing(m_pIcon, thing);
  m_Name->setText(look.name);
  m_Name->setColor(nameColor(look));
  const SItemBaseData* row = bookOf(item);
  m_pDesc->setText(row ? formatTaughtSkill(*row) + "\n" + row->description : "");
  setText(m_pCost, texts::price, price);
  setGreenOrRed(m_pCost, static_cast<int64_t>(g_player.skillPoints) >= price);
}

// --- The popup ---

CSkillExchangeLayer::CSkillExchangeLayer() : SkillBooks(Exchange) {}

void CSkillExchangeLayer::onNodeLoaded() {
  SkillBooks::onNodeLoaded();
  rows_ = RowList::createAt(m_pTouchBtn, [this](int index) { return makeRow(index); });
  for (const auto& button : m_BtnSelect) {
    tabs_.add(button);
  }
  tabs_.onChoose([this](int) { updateLayer(); });
  tabs_.choose(kFirstTab);
}

void CSkillExchangeLayer::updateLayer() {
  setText(m_pTotal, texts::points, g_player.skillPoints);
  offers_.clear();
  const auto* page = tables().skillExchangeBaseData.GetData(g_player.race, tabs_.chosenIndex() + 1);
  for (size_t i = 0; page && i < page->offers.size(); ++i) {
    if (page->offers[i].item > 0) offers_.push_back(page->offers[i]);
  }
  rows_->setCount(static_cast<int>(offers_.size()));
}

engine::Ref<engine::Node> CSkillExchangeLayer::makeRow(int index) {
  const auto row = createFromLayout<CSkillExchangeItemLayer>("layout/skill/SkillExchangeItemLayer.layout");
  const auto place = static_cast<size_t>(index);
  row->show(offers_[place].item, offers_[place].price);
  row->onBuy([this, place] { buy(place); });
  return row;
}

void CSkillExchangeLayer::buy(size_t place) {
  const SItemBaseData* book = bookOf(offers_[place].item);
  if (isWaitingForReply() || !book) return;
  playClickSound();
  if (static_cast<int64_t>(g_player.skillPoints) < offers_[place].price) return showTip(texts::tooFewPoints);
  GameNet::requestBookPurchase(g_player.race, static_cast<uint8_t>(book->quality), static_cast<uint16_t>(place));
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
