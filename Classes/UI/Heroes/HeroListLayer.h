#pragma once

#include <set>

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "engine/Button.h"

namespace Halvorn {

// All heroes of the player. From here they are trained, give their strength to others, and are sold.
class CHeroListLayer : public CGameLayer {
 public:
  CHeroListLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void showFromTop();
  void tick(uint64_t hero);
  void OnBtn_Sale_Click();
  void sell(const std::vector<uint64_t>& heroes);

  std::vector<uint64_t> heroes_;
  bool selling_ = false;
  std::set<uint64_t> ticked_;  // on this visit
  HeroListing listing_{[this] { showFromTop(); }};
  engine::Ref<RowList> rows_;

  Part<engine::Layer> mRoleListLayer{this, "mRoleListLayer"};
  Part<engine::Node> empty{this, "empty"};
  Part<engine::Button> mSortedButton{this, "mSortedButton"}, m_pSale{this, "m_pSale"};
  Part<engine::Label> m_pTtfHeroNum{this, "m_pTtfHeroNum"};
};

// One of them.
class CHeroListItem : public CGameLayer {
 public:
  CHeroListItem();
  void show(const Data::CHero& hero, bool selling, bool ticked);
  void onTick(std::function<void()> tapped) { tick_ = std::move(tapped); }

 private:
  void OnBtn_PeiYang_Click();
  void OnBtn_ChuanGong_Click();

  uint64_t hero_ = 0;
  std::function<void()> tick_;
  Part<CHeroCard> card{this, "card"};
  Part<engine::Node> normal{this, "normal"}, sale{this, "sale"}, price{this, "price"};
  Part<engine::Button> mBtnSelect{this, "mBtnSelect"}, mBtnCG{this, "mBtnCG"}, mBtnPY{this, "mBtnPY"};
  Part<engine::Label> mTTFPrice{this, "mTTFPrice"};
};

}  // namespace Halvorn
