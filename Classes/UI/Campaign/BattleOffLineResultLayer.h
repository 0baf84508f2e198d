#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/UI/Battle/BattleLog.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// Popup with the result of battles that the player hasn't watched: sweeps, quick battles, and the idle battles during
// his absence. Several of these popups can be open. The newest one is on top.
//
// The functions in SweepResult.h open it.
class CBattleOffLineResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{
      .layout = "layout/zd/BattleOffLineResult.layout", .z = 10000, .parent = PopupPlace::RootScene};

  // A value with its caption, such as the experience that the player has received.
  struct Amount {
    uint32_t captionTextId;

    // Returns the value as text. Each refresh of the popup calls this function again, because the text can change: it
    // mentions the bonuses of the player's first days, which can arrive when the popup is already open.
    std::function<std::string()> format;
  };

  // Content of the popup.
  struct Result {
    static constexpr uint32_t kSweepRewardsTextId = 1049;

    std::string title;
    std::string place;  // name of the chapter or stage, or empty
    std::vector<Amount> amounts;

    // The list below the amounts: rewards, and notes about the battles.
    uint32_t listCaptionTextId = kSweepRewardsTextId;
    std::vector<LogLine> lines;

    // Whether the popup has a button that opens the shop for VIPs.
    bool offersTreasureShop = false;
  };

  CBattleOffLineResultLayer();
  void Initialize(const Result& result) { result_ = result; }
  void updateLayer() override;

 private:
  void showAmounts();
  void showLines();
  void OnBtn_HighShop_Click();

  Result result_;

  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Label> m_lbMapName{this, "m_lbMapName"};  // the place
  Part<engine::Layer> m_pAmounts{this, "m_pAmounts"};
  Part<engine::Label> m_lbFindThing{this, "m_lbFindThing"};  // caption of the list
  Part<engine::ScrollView> m_pResultLayer{this, "m_pResultLayer"};

  Part<engine::Button> m_BtnHighShop{this, "m_BtnHighShop"};
  Part<engine::Button> m_BtnClose{this, "m_BtnClose"};
  Part<engine::Button> cornerCloseButton_{this, "btnClose"};
};

}  // namespace Halvorn
