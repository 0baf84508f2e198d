#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/HeroListing.h"
#include "engine/Button.h"

namespace Halvorn {

// The page with the list of all heroes that the player owns. Each row has buttons for the hero's training and for a
// power transfer to him. During a sale, it has a check box instead, with which the player selects the hero for sale.
class CHeroListLayer : public CGameLayer {
 public:
  CHeroListLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void showFromTop();
  std::string saleButtonTitle() const;

  void toggleSelection(uint64_t heroUid);
  void OnBtn_Sale_Click();
  void beginSale();
  void sellAndEndSale(const std::vector<uint64_t>& soldUids);

  std::vector<uint64_t> heroUids_;  // indexed by row
  HeroListing listing_{[this] { showFromTop(); }};
  engine::Ref<RowList> rows_;

  bool isSelling_ = false;  // whether the player is selecting heroes for sale

  // Heroes whose check boxes the player has tapped since he opened the page. All other selected heroes are from an
  // earlier visit: CHero::saleFlag stores the selection, and keeps it when the player leaves the page.
  std::set<uint64_t> tappedUids_;

  Part<engine::Layer> mRoleListLayer{this, "mRoleListLayer"};  // placeholder of the list
  Part<engine::Node> empty{this, "empty"};                     // visible if the list is empty
  Part<engine::Button> mSortedButton{this, "mSortedButton"};   // reverses the order
  Part<engine::Button> m_pSale{this, "m_pSale"};               // begins and ends a sale
  Part<engine::Label> m_pTtfHeroNum{this, "m_pTtfHeroNum"};    // number of heroes
};

// A row of the list, with one hero.
class CHeroListItem : public CGameLayer {
 public:
  CHeroListItem();
  void show(const Data::CHero& hero, bool isSelling, bool isSelected);

  // Sets the function that is called after a tap on the check box.
  void onSelect(std::function<void()> onSelected) { onSelected_ = std::move(onSelected); }

 private:
  void OnBtn_PeiYang_Click();    // opens the training
  void OnBtn_ChuanGong_Click();  // opens the power transfer

  uint64_t heroUid_ = 0;
  std::function<void()> onSelected_;

  Part<CHeroCard> card{this, "card"};

  // The two buttons, visible outside of sales.
  Part<engine::Node> normal{this, "normal"};    // contains both buttons
  Part<engine::Button> mBtnPY{this, "mBtnPY"};  // training
  Part<engine::Button> mBtnCG{this, "mBtnCG"};  // power transfer

  // The check box and the hero's price, visible during a sale.
  Part<engine::Node> sale{this, "sale"};                // contains the nodes below
  Part<engine::Button> mBtnSelect{this, "mBtnSelect"};  // check box
  Part<engine::Node> price{this, "price"};
  Part<engine::Label> mTTFPrice{this, "mTTFPrice"};
};

}  // namespace Halvorn
