#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Requests/Equipment.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Returns whether the player can merge gems of this kind. Gems of the highest level can't be merged.
bool canMerge(int32_t gemId);

// Popup in which the player merges gems: several equal gems become one gem of the next level. One of the equal gems can
// be in a gem slot of a piece of equipment. The better gem then takes its place in the slot.
class CBaoshiHechengLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/bs/BaoshiHechengLayer.layout"};

  CBaoshiHechengLayer();

  // Offers to merge the gems of a pile in the bag. `merges` is the number of merges that one tap does: 1 or 10. Each
  // merge gives one better gem.
  void Initialize(uint64_t pileUid, int merges);
  // Offers to merge the gem in a gem slot with equal gems from the bag.
  void Initialize(uint16_t gemId, int merges, GameNet::GemSlot gemSlot);

  void updateLayer() override;

  // Shows the animation of a successful merge.
  void playMergeEffect();

 private:
  const Data::CItem* findPile() const;
  bool usesGemInSlot() const { return gemSlot_.pieceUid != 0; }
  bool isGemStillInSlot() const;
  uint32_t availableGems(const Data::CItem& pile) const;
  uint32_t neededGems(const SItemBaseData& gem) const;

  void showGemsToMerge(const SItemBaseData& gem, const Data::CItem& pile);
  void showBetterGem();
  void showPrice();
  void OnBtn_Hecheng_Click();

  // The gems to merge.
  Part<engine::Node> m_Node1{this, "m_Node1"};  // icon
  Part<engine::Label> source{this, "source"};   // name
  Part<engine::Label> held{this, "held"};       // available and needed gems

  // The better gem that the merge gives.
  Part<engine::Node> m_Node2{this, "m_Node2"};  // icon
  Part<engine::Label> result{this, "result"};   // name
  Part<engine::Label> owned{this, "owned"};     // number in the bag

  // The price, and the button for the merge.
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};        // price in silver
  Part<engine::Label> m_pProhibitTip{this, "m_pProhibitTip"};  // note above the button
  Part<engine::Button> m_BtnHecheng{this, "m_BtnHecheng"};

  uint16_t gemId_ = 0;
  int merges_ = 1;

  // Only one of these members is set: the player merges either the gems of a pile, or the gem in a slot.
  uint64_t pileUid_ = 0;
  GameNet::GemSlot gemSlot_;
};

}  // namespace Halvorn
