#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Shop.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillBookPopup.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup in which the player draws skill books at random, one or ten at once, for ingots. A layer above the popup then
// shows the drawn books as cards.
class CSkillLotteryLayer : public SkillBookPopup {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillLotteryLayer.layout"};

  CSkillLotteryLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

  // Shows the books that the last draw has brought. Does nothing if there are none.
  void openResultLayer();

 private:
  // There are two rows with five cards each, and one card between the rows.
  static constexpr size_t kCardsPerRow = 5;
  static constexpr size_t kRowCards = 2 * kCardsPerRow;
  static constexpr size_t kMiddleCard = kRowCards;  // index
  static constexpr size_t kCards = kRowCards + 1;

  void drawBooks(GameNet::Draw kind);
  void closeResultLayer();

  void showCards(const GameNet::Drops& books);
  void showCard(size_t card, int bookId);
  void showDrawnHeroes();
  void runAmination();

  GameNet::Draw lastDraw_ = GameNet::Draw::ForIngots;
  bool isDealing_ = false;   // true while the cards move; the result layer then ignores taps
  size_t usedRowCards_ = 0;  // number of books in the two rows
  std::array<engine::Point, kCards> cardPositions_{};

  // Prices of a single draw and of ten draws, and a note that ten draws are cheaper.
  Part<engine::Label> m_pTtfCostOne{this, "m_pTtfCostOne"};
  Part<engine::Label> m_pTtfCostTen{this, "m_pTtfCostTen"};
  Part<engine::Label> discount{this, "discount"};

  Part<engine::Layer> m_pResultLayer{this, "m_pResultLayer"};
  Part<engine::Sprite> m_pLight{this, "m_pLight"};
  Parts<engine::Node, kCards> m_pNode{this, "m_pNode"};  // cards
  Part<engine::Label> also{this, "also"};                // heroes from the same draw
  Part<engine::Button> m_pBtnContinue{this, "m_pBtnContinue"};
  Part<engine::Label> m_pTtfCostContinue{this, "m_pTtfCostContinue"};
};

}  // namespace Halvorn
