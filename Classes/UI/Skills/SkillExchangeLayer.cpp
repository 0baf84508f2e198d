/*
 * Sells skill books for skill points. When a tab is chosen, updateLayer copies the offers for the
 * player's class and that quality into offers_ and sets the row count, and makeRow builds a row
 * from the offer at its index. A row passes a tap back to buyBook, which reads the offer again by
 * this index, checks the points and sends the request.
 */
#include "Classes/UI/Skills/SkillExchangeLayer.h"

#include <algorithm>
#include <iterator>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/LeadSkills.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Offer = _SSkillExchangeBaseData::Offer;

namespace texts {
constexpr uint32_t price = 1207, ownPoints = 1208, tooFewPoints = 1212;
}

const SItemBaseData* findBook(int bookId) { return tables().itemBaseDataList.GetItemBaseByID(bookId); }

// Compares as signed 64-bit numbers, so that the price isn't converted to an unsigned type. Having
// exactly the price is enough.
bool hasSkillPoints(int price) { return static_cast<int64_t>(g_player.skillPoints) >= price; }

}  // namespace

// --- Row with a skill book ---

CSkillExchangeItemLayer::CSkillExchangeItemLayer() {
  // Reads buy_ at the time of the tap, so onBuy can set it after construction. Until then, a tap
  // does nothing.
  onClick("On_Equip_Click", [this](engine::Node*) { buy_(); });
}

void CSkillExchangeItemLayer::show(int bookId, int price) {
  const Thing thing{.kind = Thing::Item, .id = bookId};
  const ThingLook look = lookOf(thing);
  showThing(m_pIcon, thing);
  m_Name->setText(look.name);
  m_Name->setColor(nameColor(look));

  const SItemBaseData* book = findBook(bookId);
  m_pDesc->setText(book ? formatTaughtSkill(*book) + "\n" + book->description : "");

  setText(m_pCost, texts::price, price);
  setGreenOrRed(m_pCost, hasSkillPoints(price));
}

// --- Popup with the skill books ---

CSkillExchangeLayer::CSkillExchangeLayer() : SkillBookPopup(ExchangeTab) {}

void CSkillExchangeLayer::onNodeLoaded() {
  SkillBookPopup::onNodeLoaded();
  const auto& placeholder = m_pTouchBtn;
  // The list must exist before a tab is chosen, because the tabs' callback runs updateLayer, which
  // uses rows_.
  rows_ = RowList::createAt(placeholder, [this](int index) { return makeRow(index); });

  for (const auto& button : m_BtnSelect) {
    qualityTabs_.add(button);
  }
  qualityTabs_.onChoose([this](int) { updateLayer(); });

  // The popup opens with the books of the second quality. Players don't need those of the lowest quality, which teach
  // the skills that every lead hero has from the start.
  constexpr int kTabOfSecondQuality = 1;
  qualityTabs_.choose(kTabOfSecondQuality);
}

void CSkillExchangeLayer::updateLayer() {
  setText(m_pTotal, texts::ownPoints, g_player.skillPoints);

  offers_.clear();
  const int characterClass = g_player.race;
  // Tab indexes start at 0 but qualities at 1, so the tab with index 1 shows quality 2.
  const int quality = qualityTabs_.chosenIndex() + 1;
  const auto* row = tables().skillExchangeBaseData.GetData(characterClass, quality);
  if (row) {
    const auto hasBook = [](const Offer& offer) { return offer.item > 0; };
    std::ranges::copy_if(row->offers, std::back_inserter(offers_), hasBook);
  }
  // Comes after offers_ is filled, because makeRow reads it by index. Without a table row, the
  // count is 0 and the list is empty.
  rows_->setCount(static_cast<int>(offers_.size()));
}

engine::Ref<engine::Node> CSkillExchangeLayer::makeRow(int index) {
  const auto row = createFromLayout<CSkillExchangeItemLayer>("layout/skill/SkillExchangeItemLayer.layout");
  const auto offerIndex = static_cast<size_t>(index);
  row->show(offers_[offerIndex].item, offers_[offerIndex].price);
  // Captures the index and not a reference to the offer, because updateLayer refills offers_.
  row->onBuy([this, offerIndex] { buyBook(offerIndex); });
  return row;
}

void CSkillExchangeLayer::buyBook(size_t index) {
  const Offer& offer = offers_[index];
  const SItemBaseData* book = findBook(offer.item);
  if (isWaitingForReply() || !book) return;
  playClickSound();
  if (!hasSkillPoints(offer.price)) return showTip(texts::tooFewPoints);

  const auto characterClass = g_player.race;
  GameNet::requestBookPurchase(characterClass, static_cast<uint8_t>(book->quality), static_cast<uint16_t>(index));
  ignoreRepeatedTaps();  // a second tap would buy the same book again
}

}  // namespace Halvorn
