#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Requests/Equipment.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Returns whether several gems with this item id can be merged into a better one. This isn't possible if they already
// have the highest level.
bool canMerge(int32_t gemId);

// Popup in which the player merges gems: several equal gems become one gem of the next level. One of them can be in a
// gem slot of a piece of equipment. The better gem then takes its place.
class CBaoshiHechengLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/bs/BaoshiHechengLayer.layout"};

  CBaoshiHechengLayer();

  // For the gems of a pile. `merges` is the number of better gems that the player gets at once: 1 or 10.
  void Initialize(uint64_t pileUid, int merges);
  // For the gem in a gem slot, which is merged with gems from the bag.
  void Initialize(uint16_t gemId, int merges, GameNet::GemSlot gemSlot);

  void updateLayer() override;

  // Plays the effect of a successful merge.
  void merged();

 private:
  const Data::CItem* findPile() const;
  bool usesGemInSlot() const { return gemSlot_.pieceUid != 0; }
  bool isGemStillInSlot() const;
  uint32_t ownedGems(const Data::CItem& pile) const;
  uint32_t neededGems(const SItemBaseData& gem) const;

  void showBetterGem();
  void OnBtn_Hecheng_Click();

  // The gems that are merged: icon, name, and the numbers of owned and needed gems.
  Part<engine::Node> m_Node1{this, "m_Node1"};
  Part<engine::Label> source{this, "source"};
  Part<engine::Label> held{this, "held"};

  // The better gem: icon, name, and the number that the player already has.
  Part<engine::Node> m_Node2{this, "m_Node2"};
  Part<engine::Label> result{this, "result"};
  Part<engine::Label> owned{this, "owned"};

  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};        // price in silver
  Part<engine::Label> m_pProhibitTip{this, "m_pProhibitTip"};  // note about the merge
  Part<engine::Button> m_BtnHecheng{this, "m_BtnHecheng"};

  uint16_t gemId_ = 0;
  uint64_t pileUid_ = 0;  // 0 for any pile of these gems
  int merges_ = 1;
  GameNet::GemSlot gemSlot_;  // slot of one of the gems, or the default if all are in the bag
};

}  // namespace Halvorn
