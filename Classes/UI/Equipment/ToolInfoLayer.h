#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

struct SItemBaseData;

// Popup with the information about an item. For the player's own items, it has buttons that use them. Gems aren't used
// directly: the buttons open the popups that merge and advance them.
class CToolInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/dj/ToolnfoLayer.layout", .fadeInSeconds = 0.3f};

  CToolInfoLayer();
  void Initialize(const Thing& item);
  void updateLayer() override;

 private:
  // Number of items that one tap uses. Few stands for up to 10 packages or a single merge of gems, and Many for up to
  // 100 packages or ten merges. It makes no difference for other items.
  enum class Amount { Few, Many };

  const Data::CItem* findPile() const;
  void showButtons(const SItemBaseData& item);

  void OnBtn_Use_Click();
  void OnBtn_UseMore_Click();
  void OnBtn_Jinjie_Click();
  void use(Amount amount);
  void openMergePopup(uint64_t gemPileUid, Amount amount);

  // The item.
  Part<engine::Node> mGoodsImg{this, "mGoodsImg"};  // icon
  Part<engine::Label> mTTFGoodsName{this, "mTTFGoodsName"};
  Part<engine::Label> m_pNum{this, "m_pNum"};            // number of items that the player owns
  Part<engine::Label> m_pRaceName{this, "m_pRaceName"};  // character class that can learn from a skill book
  Part<engine::ScrollView> mGoodsInfo{this, "mGoodsInfo"};

  Part<engine::Button> m_pBtnUse{this, "m_pBtnUse"};
  Part<engine::Button> m_pBtnUseMore{this, "m_pBtnUseMore"};
  Part<engine::Button> m_pBtnJinjie{this, "m_pBtnJinjie"};    // advances a gem
  Part<engine::Button> m_pBtnClosed2{this, "m_pBtnClosed2"};  // closes the popup if the item can't be used

  Thing item_;
};

}  // namespace Halvorn
