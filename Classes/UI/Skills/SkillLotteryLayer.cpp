#include "Classes/UI/Skills/SkillLotteryLayer.h"

#include <utility>
#include <vector>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

namespace act = engine::act;
using Data::g_player;
using GameNet::Draw;

namespace texts {
constexpr uint32_t tooFewIngots = 434, drawAgain = 1203, drawTenAgain = 1204, price = 1205;
}

// Durations of the animation that deals the cards.
constexpr float kSecondsPerCard = 0.25f;
constexpr float kSecondsOfGrowth = 0.5f;  // growth of the middle card

// Shows the price of a draw, in green or red.
void showPrice(const engine::Ref<engine::Label>& label, Draw kind) {
  const int price = drawPrice(kind);
  label->setText(std::to_string(price));
  setGreenOrRed(label, hasIngots(price));
}

// Returns whether a book is valuable enough for the card in the middle. It must have at least the third quality, and be
// for the lead hero's character class.
bool isValuable(const SItemBaseData& book) {
  constexpr int kLowestValuableQuality = 3;
  const Data::CHero* leadHero = g_player.FindLeadHero();
  const bool isForLeadHero = leadHero && book.race == leadHero->GetRace();
  return isForLeadHero && book.quality >= kLowestValuableQuality;
}

}  // namespace

CSkillLotteryLayer::CSkillLotteryLayer() : SkillBookPopup(DrawTab) {
  onClick("OnBtn_One_Click", [this](engine::Node*) { drawBooks(Draw::ForIngots); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { drawBooks(Draw::TenForIngots); });
  onClick("OnBtn_Continue_Click", [this](engine::Node*) {
    if (!isDealing_) drawBooks(lastDraw_);
  });
  onClick("OnBtn_CloseResult_Click", [this](engine::Node*) {
    if (!isDealing_) closeResultLayer();
  });
}

void CSkillLotteryLayer::onNodeLoaded() {
  SkillBookPopup::onNodeLoaded();
  for (size_t card = 0; card < kCards; ++card) {
    cardPositions_[card] = m_pNode[card]->position();
  }
  m_pResultLayer->setVisible(false);
}

void CSkillLotteryLayer::updateLayer() {
  showPrice(m_pTtfCostOne, Draw::ForIngots);
  showPrice(m_pTtfCostTen, Draw::TenForIngots);
  discount->setText(discountText());

  m_pBtnContinue->setTitle(GameString(wasSingleDraw() ? texts::drawAgain : texts::drawTenAgain));
  m_pTtfCostContinue->setText(formatText("%s:%d", GameString(texts::price), drawPrice(lastDraw_)));
}

void CSkillLotteryLayer::drawBooks(Draw kind) {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!requireIngots(drawPrice(kind), texts::tooFewIngots)) return;

  lastDraw_ = kind;
  const char* event = kind == Draw::ForIngots ? "技能单抽" : "技能十抽";
  report(event, {{"rank", std::to_string(g_player.rank)}});
  GameNet::requestDraw(kind, GameNet::Wait::SpinnerAtOnce);
  ignoreRepeatedTaps();  // a second tap would pay for another draw
}

// --- Result of a draw ---

void CSkillLotteryLayer::openResultLayer() {
  constexpr float kSecondsPerTurn = 5;
  const GameNet::Drops books = std::exchange(g_player.lastItemDrops, {});
  if (books.empty()) return;

  showCards(books);
  showDrawnHeroes();
  m_pResultLayer->setVisible(true);
  m_pLight->stopAllActions();
  m_pLight->run(act::forever(act::rotateBy(kSecondsPerTurn, -360)));
  runAmination();
  updateLayer();  // updates the prices, and the button for another draw
}

void CSkillLotteryLayer::closeResultLayer() {
  m_pResultLayer->setVisible(false);
  m_pLight->stopAllActions();
}

// Shows each book on a card. A single book is in the middle. Of ten books, the first valuable one is in the middle, and
// the others are in the two rows.
void CSkillLotteryLayer::showCards(const GameNet::Drops& books) {
  for (const auto& card : m_pNode) {
    card->removeAllChildren();
  }

  bool isMiddleFree = true;
  booksInRows_ = 0;
  for (const GameNet::_t_SDropItemInfo& drop : books) {
    const SItemBaseData* book = tables().itemBaseDataList.GetItemBaseByID(drop.id);
    if (!book) continue;

    // Each copy of a book gets a card of its own.
    for (uint32_t copy = 0; copy < drop.count; ++copy) {
      const bool belongsInMiddle = wasSingleDraw() || (isMiddleFree && isValuable(*book));
      if (belongsInMiddle) {
        showCard(kMiddleCard, drop.id);
        isMiddleFree = false;
      } else if (booksInRows_ < kCardsInBothRows) {
        showCard(booksInRows_, drop.id);
        ++booksInRows_;
      }
    }
  }
}

// Shows the icon of a book on a card, and its name below the icon.
void CSkillLotteryLayer::showCard(size_t card, int bookId) {
  constexpr float kNameSize = 14, kNameY = -52, kOutlineWidth = 2;
  constexpr engine::Color kOutlineColor{30, 16, 8};
  const Thing book{.kind = Thing::Item, .id = bookId};
  showThing(m_pNode[card], book);

  const auto name = engine::Label::create(lookOf(book).name, "Song", kNameSize);
  name->setAnchor(0.5f, 0.5f);
  name->setPosition(0, kNameY);
  name->setOutline(kOutlineColor, kOutlineWidth);
  m_pNode[card]->addChild(name);
}

// Lists the names of the heroes that the draw has brought.
void CSkillLotteryLayer::showDrawnHeroes() {
  std::vector<Thing> heroes;
  for (const Data::CHero* hero : Data::g_drops.DropHero) {
    heroes.push_back({.kind = Thing::Hero, .id = hero->GetID()});
  }
  also->setText(alsoDrawnText(heroes));
}

// Plays the animation that deals the cards: first those of the two rows, then the card in the middle. A single book has
// only the card in the middle, so that one comes at once.
void CSkillLotteryLayer::runAmination() {
  constexpr float kSecondsAfterGrowth = 0.5f;  // before taps work again
  const float secondsOfDealing = wasSingleDraw() ? 0 : kSecondsPerCard * kCardsInBothRows;
  dealRows();
  growMiddleCard(secondsOfDealing);

  isDealing_ = true;
  const float secondsInTotal = secondsOfDealing + kSecondsOfGrowth + kSecondsAfterGrowth;
  scheduleOnce("dealt", secondsInTotal, [this](float) { isDealing_ = false; });
}

// Lets the cards of the two rows fly from the middle to their positions, one after another.
void CSkillLotteryLayer::dealRows() {
  // If one of the ten books has the card in the middle, the second row has only four cards. To centre this row, its
  // cards are shifted by half the distance between two cards.
  const bool lacksCard = booksInRows_ == kCardsInBothRows - 1;
  const engine::Point halfDistance = (cardPositions_[1] - cardPositions_[0]) * 0.5f;

  for (size_t card = 0; card < kCardsInBothRows; ++card) {
    const bool isInSecondRow = card >= kCardsPerRow;
    engine::Point target = cardPositions_[card];
    if (isInSecondRow && lacksCard) target = target + halfDistance;

    const float delay = kSecondsPerCard * static_cast<float>(card);
    m_pNode[card]->stopAllActions();
    m_pNode[card]->setPosition(cardPositions_[kMiddleCard]);
    m_pNode[card]->run(act::sequence(act::delay(delay), act::moveTo(kSecondsPerCard, target)));
  }
}

// Lets the card in the middle grow to its full size, after a delay in seconds.
void CSkillLotteryLayer::growMiddleCard(float delay) {
  constexpr float kInitialScale = 0.1f;
  const auto& card = m_pNode[kMiddleCard];
  card->stopAllActions();
  card->setScale(kInitialScale);
  card->run(act::sequence(act::delay(delay), act::scaleTo(kSecondsOfGrowth, 1)));
}

}  // namespace Halvorn
