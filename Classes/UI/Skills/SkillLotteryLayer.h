#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Shop.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillBookPopup.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup in which the player pays ingots for one or ten random skill books. The *result layer* above the popup then
// shows the drawn books as cards. A draw can also bring heroes, whose names the result layer lists.
class CSkillLotteryLayer : public SkillBookPopup {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillLotteryLayer.layout"};

  CSkillLotteryLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

  // Shows the books that the last draw has brought. Does nothing if there are none.
  void openResultLayer();

 private:
  // There are two rows with five cards each, and between the rows one card, which has the last index.
  static constexpr size_t kCardsPerRow = 5;
  static constexpr size_t kCardsInBothRows = 2 * kCardsPerRow;
  static constexpr size_t kMiddleCard = kCardsInBothRows;
  static constexpr size_t kCards = kCardsInBothRows + 1;

  bool wasSingleDraw() const { return lastDraw_ == GameNet::Draw::ForIngots; }
  void drawBooks(GameNet::Draw kind);
  void closeResultLayer();

  void showCards(const GameNet::Drops& books);
  void showCard(size_t card, int bookId);
  void showDrawnHeroes();
  void runAmination();
  void dealRows();
  void growMiddleCard(float delay);

  GameNet::Draw lastDraw_ = GameNet::Draw::ForIngots;  // ForIngots or TenForIngots
  size_t booksInRows_ = 0;                             // number of books on the cards of the two rows

  // True while the cards move. The result layer then ignores taps.
  bool isDealing_ = false;
  std::array<engine::Point, kCards> cardPositions_{};  // positions after dealing

  // Prices of a single draw and of ten draws, and a note that ten draws are cheaper.
  Part<engine::Label> m_pTtfCostOne{this, "m_pTtfCostOne"};
  Part<engine::Label> m_pTtfCostTen{this, "m_pTtfCostTen"};
  Part<engine::Label> discount{this, "discount"};

  Part<engine::Layer> m_pResultLayer{this, "m_pResultLayer"};
  Part<engine::Sprite> m_pLight{this, "m_pLight"};       // turning rays
  Parts<engine::Node, kCards> m_pNode{this, "m_pNode"};  // cards
  Part<engine::Label> also{this, "also"};                // names of drawn heroes

  // The button that repeats the last draw, and its price.
  Part<engine::Button> m_pBtnContinue{this, "m_pBtnContinue"};
  Part<engine::Label> m_pTtfCostContinue{this, "m_pTtfCostContinue"};
};

}  // namespace Halvorn
