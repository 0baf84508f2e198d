#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup that shows the heroes whom the player has just recruited with a draw (see Recruiting.h). A single hero appears
// as a large figure, and up to ten heroes appear as icons. The player can open the information about each hero. After a
// single draw for ingots, he can repeat the draw.
class CGetPointHeroLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/GetPointHeroLayer.layout"};

  CGetPointHeroLayer();

  // If `canRepeatDraw` is true and there is only one hero, the popup offers another draw for ingots.
  void Initialize(bool canRepeatDraw);
  void updateLayer() override;

 private:
  void showSingleHero(const Data::CHero& hero);
  void showStars(int count);
  void showHeroes(const std::vector<const Data::CHero*>& heroes);
  void showDrawnBooks();
  void showRepeatButton(bool isOffered);
  void openInformation(size_t index);
  void OnBtn_Continue_Click();

  // The shown heroes. These are uids and not pointers, because the player can lose a hero while the popup is open.
  std::vector<uint64_t> heroUids_;

  Part<engine::Node> m_pSpriteGuang{this, "m_pSpriteGuang"};  // rays behind the heroes

  // A single hero: his name, the stars of his quality, and the node of his figure.
  Part<engine::Layer> singleHero{this, "one"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Node> stars{this, "stars"};
  Part<engine::Node> m_pNode0{this, "m_pNode0"};

  // Several heroes.
  Part<engine::Layer> severalHeroes{this, "many"};
  Parts<engine::Node, 10> icons_{this, "m_pNode", 1};

  Part<engine::Label> bookNames{this, "also"};    // names of the drawn skill books
  Part<engine::Node> m_pBtnOk{this, "m_pBtnOk"};  // closes the popup

  // The button that repeats the draw, and the price, which is hidden if the draw is free.
  Part<engine::Node> repeatButton{this, "again"};
  Part<engine::Node> m_pYuanbaoIcon{this, "m_pYuanbaoIcon"};
  Part<engine::Label> m_pYuanbaoNum{this, "m_pYuanbaoNum"};
};

}  // namespace Halvorn
