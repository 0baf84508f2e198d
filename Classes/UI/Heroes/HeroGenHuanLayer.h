#pragma once

#include <set>
#include <string>
#include <vector>

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "engine/Button.h"

namespace Halvorn {

// What heroes are picked for.
struct HeroPicking {
  enum For { Training, Receiver, Material, Lineup } purpose = Training;
  std::vector<uint64_t> before = {};  // who is picked already
  uint64_t receiver = 0;              // of the material's strength
  int place = 0;                      // of the lineup
};

// Lets the player pick one hero, or up to eight who give their strength away, and opens the page that they are for.
class CHeroGenHuanLayer : public CGameLayer {
 public:
  CHeroGenHuanLayer();
  void Initialize(const HeroPicking& picking);
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void showFromTop();
  void showWhoMayCome();
  void pick(uint64_t uid);
  void OnBtn_Ok_Click();
  bool isListed(const Data::CHero& hero) const;
  std::string lockOf(uint64_t uid) const;

  HeroPicking picking_;
  std::vector<uint64_t> heroes_;
  std::set<uint64_t> picked_;
  HeroListing listing_{[this] { showFromTop(); }};
  engine::Ref<RowList> rows_;

  Part<engine::Layer> mHeroListLayer{this, "mHeroListLayer"};
  Part<engine::Button> mpBtnSorted{this, "mpBtnSorted"};
  Part<engine::Label> m_ChuanGongInfo{this, "m_ChuanGongInfo"};
  Part<engine::Node> empty{this, "empty"};
};

class CHeroGenHuanItem : public CGameLayer {
 public:
  CHeroGenHuanItem();
  void show(const Data::CHero& hero, bool picked, const std::string& reason);  // a reason locks him
  void onPick(std::function<void()> tapped) { pick_ = std::move(tapped); }

 private:
  std::function<void()> pick_;
  Part<CHeroCard> card{this, "card"};
  Part<engine::Label> lock{this, "lock"};
  Part<engine::Button> mBtnSelect{this, "mBtnSelect"};
};

}  // namespace Halvorn
