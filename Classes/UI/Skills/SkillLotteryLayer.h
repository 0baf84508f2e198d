#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Skills/SkillBooks.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Skill books by chance, one or ten at a time, and the cards that show them.
class CSkillLotteryLayer : public SkillBooks {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillLotteryLayer.layout"};

  CSkillLotteryLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void openResultLayer();

 private:
  static constexpr size_t kCards = 11, kMiddle = 10;  // the last one is large
  void drawLots(GameNet::Draw kind);
  void showCard(size_t place, int book);
  void runAmination();
  void hideResult();

  GameNet::Draw drawn_ = GameNet::Draw::ForIngots;
  bool dealing_ = false;
  std::array<engine::Point, kCards> places_{};
  size_t around_ = 0;  // cards beside the one in the middle
  Part<engine::Layer> m_pResultLayer{this, "m_pResultLayer"};
  Part<engine::Sprite> m_pLight{this, "m_pLight"};
  Part<engine::Label> m_pTtfCostOne{this, "m_pTtfCostOne"}, m_pTtfCostTen{this, "m_pTtfCostTen"},
      m_pTtfCostContinue{this, "m_pTtfCostContinue"};
  Part<engine::Label> discount{this, "discount"}, also{this, "also"};  // the heroes that have come with the books
  Part<engine::Button> m_pBtnContinue{this, "m_pBtnContinue"};
  Parts<engine::Node, kCards> m_pNode{this, "m_pNode"};
};

}  // namespace Halvorn
