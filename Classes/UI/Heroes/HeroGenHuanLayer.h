#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/HeroListing.h"
#include "engine/Button.h"

namespace Halvorn {

// Argument of the page CHeroGenHuanLayer. It contains the purpose for which the player picks heroes.
struct HeroPicking {
  enum Purpose {
    Training,        // the hero to train
    Receiver,        // the hero who gets experience in a power transfer
    ConsumedHeroes,  // up to eight heroes that a power transfer consumes
    Lineup           // the hero for a slot of the lineup
  };
  Purpose purpose = Training;

  // Uids of the heroes that are picked when the page opens. For the purpose Lineup, the page ignores them, and picks
  // the hero who is in the slot.
  std::vector<uint64_t> pickedUids = {};

  uint64_t receiverUid = 0;  // receiver of the power transfer, only for ConsumedHeroes
  int slot = 0;              // slot of the lineup, counted from 0, only for Lineup
};

// The picker of heroes. The player picks one hero or several from a list, and confirms this with the button OK. The
// button opens the page that needs the heroes. For the lineup, it also moves the picked hero to the slot.
class CHeroGenHuanLayer : public CGameLayer {
 public:
  CHeroGenHuanLayer();
  void Initialize(const HeroPicking& picking);
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  // The list.
  std::vector<uint64_t> listedUids() const;
  bool isSuitable(const Data::CHero& hero) const;
  std::string lineupLockReason(uint64_t heroUid) const;
  void showTransferInfo();
  void showFromTop();
  void scrollToFirstCandidate();
  engine::Ref<engine::Node> makeRow(int index);

  // Picking.
  void pick(uint64_t heroUid);
  bool requireRoomForAnother() const;
  void OnBtn_Ok_Click();
  std::vector<uint64_t> pickedUidsWeakestFirst() const;
  void moveToSlot(uint64_t heroUid, int slot);

  HeroPicking picking_;
  std::vector<uint64_t> heroUids_;  // indexed by row
  std::set<uint64_t> pickedUids_;
  HeroListing listing_{[this] { showFromTop(); }};
  engine::Ref<RowList> rows_;

  Part<engine::Layer> mHeroListLayer{this, "mHeroListLayer"};    // placeholder of the list
  Part<engine::Button> mpBtnSorted{this, "mpBtnSorted"};         // reverses the order
  Part<engine::Label> m_ChuanGongInfo{this, "m_ChuanGongInfo"};  // sums for a power transfer
  Part<engine::Node> empty{this, "empty"};                       // visible if the list is empty
};

// A row of the picker, with one hero.
class CHeroGenHuanItem : public CGameLayer {
 public:
  CHeroGenHuanItem();

  // Shows a hero. `lockReason` says why the player can't pick him, and is shown in place of the check box. It is empty
  // if he can be picked.
  void show(const Data::CHero& hero, bool isPicked, const std::string& lockReason);

  // Sets the function that is called after a tap on the check box.
  void onPick(std::function<void()> onPicked) { onPicked_ = std::move(onPicked); }

 private:
  std::function<void()> onPicked_;

  Part<CHeroCard> card{this, "card"};
  Part<engine::Label> lock{this, "lock"};               // reason why the hero can't be picked
  Part<engine::Button> mBtnSelect{this, "mBtnSelect"};  // check box
};

}  // namespace Halvorn
