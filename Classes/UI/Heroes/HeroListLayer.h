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

// The list of all heroes that the player owns. Its rows have buttons that open the hero's training and his power
// transfer. During a sale, they have check boxes instead, with which the player selects spare heroes.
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

  bool isSelling_ = false;

  // CHero::saleFlag says which heroes are selected for sale, and stays when the player leaves the page. This set
  // contains the heroes whose check boxes he has tapped since he opened the page.
  std::set<uint64_t> tappedUids_;

  Part<engine::Layer> mRoleListLayer{this, "mRoleListLayer"};  // placeholder of the list
  Part<engine::Node> empty{this, "empty"};                     // visible if the list is empty
  Part<engine::Button> mSortedButton{this, "mSortedButton"};   // reverses the order
  Part<engine::Button> m_pSale{this, "m_pSale"};               // begins and ends a sale
  Part<engine::Label> m_pTtfHeroNum{this, "m_pTtfHeroNum"};    // number of heroes
};

// A row of the list.
class CHeroListItem : public CGameLayer {
 public:
  CHeroListItem();
  void show(const Data::CHero& hero, bool isSelling, bool isSelected);

  // Sets the function that is called after a tap on the check box.
  void onSelect(std::function<void()> onSelected) { onSelected_ = std::move(onSelected); }

 private:
  void OnBtn_PeiYang_Click();
  void OnBtn_ChuanGong_Click();

  uint64_t heroUid_ = 0;
  std::function<void()> onSelected_;

  Part<CHeroCard> card{this, "card"};

  // Visible outside of sales.
  Part<engine::Node> normal{this, "normal"};    // contains the two buttons
  Part<engine::Button> mBtnPY{this, "mBtnPY"};  // training
  Part<engine::Button> mBtnCG{this, "mBtnCG"};  // power transfer

  // Visible during a sale.
  Part<engine::Node> sale{this, "sale"};                // contains the nodes below
  Part<engine::Button> mBtnSelect{this, "mBtnSelect"};  // check box
  Part<engine::Node> price{this, "price"};
  Part<engine::Label> mTTFPrice{this, "mTTFPrice"};
};

}  // namespace Halvorn
