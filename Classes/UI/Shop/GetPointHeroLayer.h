#pragma once

#include <array>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Label.h"

namespace Halvorn {

// Who has come with the last draw: one hero large, or up to ten small ones. A tap tells more of them.
class CGetPointHeroLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/GetPointHeroLayer.layout"};

  CGetPointHeroLayer();
  void Initialize(bool canGoOn);  // with another draw like this one
  void updateLayer() override;

 private:
  void showOne(const Data::CHero& hero);
  void showStars(int count);
  void showMany();
  void tellOf(size_t index);
  void OnBtn_Continue_Click();

  std::vector<uint64_t> heroes_;  // they may leave before this does
  Part<engine::Layer> one{this, "one"}, many{this, "many"};
  Part<engine::Node> m_pNode0{this, "m_pNode0"};
  Part<engine::Node> m_pSpriteGuang{this, "m_pSpriteGuang"}, stars{this, "stars"};
  Part<engine::Node> m_pYuanbaoIcon{this, "m_pYuanbaoIcon"};
  Part<engine::Label> name{this, "name"}, m_pYuanbaoNum{this, "m_pYuanbaoNum"};
  Part<engine::Label> also{this, "also"};  // the books that have come with them
  Part<engine::Node> m_pBtnOk{this, "m_pBtnOk"};
  Part<engine::Node> again{this, "again"};  // the button for another draw, and what that costs
  Parts<engine::Node, 10> slots_{this, "m_pNode", 1};
};

}  // namespace Halvorn
