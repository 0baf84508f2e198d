#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

struct SItemBaseData;

// Popup with the information about an item. If the player owns the item, there are buttons to use it. For a gem, these
// buttons open the popups in which the player merges and advances gems.
class CToolInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/dj/ToolnfoLayer.layout", .fadeInSeconds = 0.3f};

  CToolInfoLayer();
  void Initialize(const Thing& item);
  void updateLayer() override;

 private:
  // Packages and gems have two buttons that use them: one for a few at once, and one for many. Other items have only
  // the first button.
  enum class Amount {
    Few,   // up to 10 packages, or one merge of gems
    Many,  // up to 100 packages, or ten merges
  };

  const Data::CItem* findPile() const;
  void showButtons(const SItemBaseData& item);
  void showDescription(const SItemBaseData& item);

  void OnBtn_Use_Click();
  void OnBtn_UseMore_Click();
  void OnBtn_Jinjie_Click();
  void use(Amount amount);
  void openMergePopup(uint64_t gemPileUid, Amount amount);

  // The item.
  Part<engine::Node> mGoodsImg{this, "mGoodsImg"};  // icon
  Part<engine::Label> mTTFGoodsName{this, "mTTFGoodsName"};
  Part<engine::Label> m_pNum{this, "m_pNum"};               // number that the player owns
  Part<engine::Label> m_pRaceName{this, "m_pRaceName"};     // character class for a skill book
  Part<engine::ScrollView> mGoodsInfo{this, "mGoodsInfo"};  // description

  // The buttons.
  Part<engine::Button> m_pBtnUse{this, "m_pBtnUse"};
  Part<engine::Button> m_pBtnUseMore{this, "m_pBtnUseMore"};
  Part<engine::Button> m_pBtnJinjie{this, "m_pBtnJinjie"};    // advances a gem
  Part<engine::Button> m_pBtnClosed2{this, "m_pBtnClosed2"};  // closes; replaces the use button

  Thing item_;
};

}  // namespace Halvorn
