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

// Purpose for which the player picks heroes, with the values that it needs.
struct HeroPicking {
  enum Purpose {
    Training,        // to train a hero
    Receiver,        // to give a hero the experience of others, in a power transfer
    ConsumedHeroes,  // to consume up to eight heroes in a power transfer
    Lineup           // to put a hero into a slot of the lineup
  };
  Purpose purpose = Training;

  // Uids of the heroes that are picked when the page opens. For the lineup, this is always the hero in the slot.
  std::vector<uint64_t> before = {};

  uint64_t receiverUid = 0;  // only for ConsumedHeroes
  int place = 0;             // only for Lineup, from 0
};

// The picker of heroes. The player picks one hero or several from a list. The button OK opens the page for which he has
// picked them.
class CHeroGenHuanLayer : public CGameLayer {
 public:
  CHeroGenHuanLayer();
  void Initialize(const HeroPicking& picking);
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  // The list.
  bool isListed(const Data::CHero& hero) const;
  std::string lineupLock(uint64_t heroUid) const;
  void showFromTop();
  void scrollToFirstCandidate();
  engine::Ref<engine::Node> makeRow(int index);

  // Picking.
  void pick(uint64_t heroUid);
  bool requireRoomForAnother() const;
  void OnBtn_Ok_Click();
  std::vector<uint64_t> pickedWeakestFirst() const;
  void moveToSlot(uint64_t heroUid, int slot);

  HeroPicking picking_;
  std::vector<uint64_t> heroUids_;  // in the list
  std::set<uint64_t> pickedUids_;
  HeroListing listing_{[this] { showFromTop(); }};
  engine::Ref<RowList> rows_;

  Part<engine::Layer> mHeroListLayer{this, "mHeroListLayer"};    // placeholder of the list
  Part<engine::Button> mpBtnSorted{this, "mpBtnSorted"};         // reverses the order
  Part<engine::Label> m_ChuanGongInfo{this, "m_ChuanGongInfo"};  // picked heroes and their experience, for a transfer
  Part<engine::Node> empty{this, "empty"};                       // visible if the list is empty
};

// A row of the picker.
class CHeroGenHuanItem : public CGameLayer {
 public:
  CHeroGenHuanItem();

  // Shows a hero. If `lockReason` isn't empty, the row has this text in place of the check box.
  void show(const Data::CHero& hero, bool isPicked, const std::string& lockReason);

  // Sets the function that is called after a tap on the check box.
  void onPick(std::function<void()> onPicked) { onPicked_ = std::move(onPicked); }

 private:
  std::function<void()> onPicked_;

  Part<CHeroCard> card{this, "card"};
  Part<engine::Label> lock{this, "lock"};
  Part<engine::Button> mBtnSelect{this, "mBtnSelect"};  // check box
};

}  // namespace Halvorn
