#pragma once

#include <array>
#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn::Data {
class CHero;
}

namespace Halvorn {

// Modes of attribute training, which changes a partner's strength, agility, intelligence and stamina at random. The
// first mode costs silver, the others cost ingots. Each mode gives better results than the one before. The request for
// a training contains the number of its mode.
enum AttributeTrainingMode { SilverMode = 1, AdvancedMode = 2, MasterMode = 3, SupremeMode = 4 };

constexpr int kSilverTrainingsPerDay = 500;

// The popup for one mode of attribute training. The player trains the partner once, or ten times at once. Before that,
// he can check some *wishes*, which say which attributes must rise. The server only applies results that fulfil these
// wishes. A training with another result has no effect, but costs as much.
class CMercenaryOptSetting : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/MercenaryOptSetting.layout"};
  CMercenaryOptSetting();
  void Initialize(uint64_t heroUid, int mode);
  void updateLayer() override;

 private:
  void showPrices(const Data::CHero& hero);

  void OnBtn_Option_Click(engine::Node* checkBox);
  void toggleWish(size_t wish);
  int chosenAttributeCount() const;
  uint16_t wishMask() const;

  void train(int times);
  bool requirePayment(int64_t price, int times) const;

  uint64_t heroUid_ = 0;
  int mode_ = SilverMode;

  // Whether each wish is checked. Wishes 1 to 4 choose the attributes that should rise. Wish 0 says that all chosen
  // attributes must rise together. Without wish 0, it is enough if one of the chosen attributes rises.
  static constexpr size_t kWishes = 5;
  static constexpr size_t kAllMustRise = 0;
  std::array<bool, kWishes> wishes_{};
  Parts<engine::CheckBox, kWishes> checkBoxes_{this, "m_pItemNode_", 1};

  Part<engine::Label> m_lbMercenaryPYOTitle{this, "m_lbMercenaryPYOTitle"};  // name of the mode
  Part<engine::Label> losses{this, "losses"};                                // warns that attributes can fall
  Part<engine::Label> m_pText_Tip{this, "m_pText_Tip"};                      // owned pills, which replace ingots

  // The prices of one training and of ten, in silver or in ingots. The names of the labels only mention silver.
  Part<engine::Label> m_pSliverOneCostLabel{this, "m_pSliverOneCostLabel"};
  Part<engine::Label> m_pSliverTenCostLabel{this, "m_pSliverTenCostLabel"};
  Part<engine::Sprite> coinOne{this, "coinOne"};  // symbol of the currency
  Part<engine::Sprite> coinTen{this, "coinTen"};
};

}  // namespace Halvorn
