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
// first mode costs silver, the others cost ingots. Each mode gives better results than the one before. The request
// contains these numbers.
enum AttributeTrainingMode { SilverMode = 1, AdvancedMode = 2, MasterMode = 3, SupremeMode = 4 };

constexpr int kSilverTrainingsPerDay = 500;

// The popup for one mode of attribute training. The player trains the partner once or ten times. Before that, he can
// check some wishes. The server then applies only those results that fulfil them.
class CMercenaryOptSetting : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/MercenaryOptSetting.layout"};
  CMercenaryOptSetting();
  void Initialize(uint64_t heroUid, int mode);
  void updateLayer() override;

 private:
  void showPrices(const Data::CHero& hero);

  void OnBtn_Option_Click(engine::Node* checkBox);
  int chosenAttributes() const;
  uint16_t wishMask() const;

  void train(int times);
  bool requirePayment(int64_t price, int times) const;

  uint64_t heroUid_ = 0;
  int mode_ = SilverMode;

  // The wishes. The first one demands that all chosen attributes rise. Without it, one of them is enough. The others
  // choose the attributes.
  static constexpr size_t kWishes = 5;
  static constexpr size_t kAllMustRise = 0;
  std::array<bool, kWishes> wishes_{};
  Parts<engine::CheckBox, kWishes> checkBoxes_{this, "m_pItemNode_", 1};

  Part<engine::Label> m_lbMercenaryPYOTitle{this, "m_lbMercenaryPYOTitle"};
  Part<engine::Label> losses{this, "losses"};            // warns of results that lower attributes
  Part<engine::Label> m_pText_Tip{this, "m_pText_Tip"};  // number of pills, which pay a part of the ingots

  // The prices of one training and of ten. Their names say silver, but most modes cost ingots.
  Part<engine::Label> m_pSliverOneCostLabel{this, "m_pSliverOneCostLabel"};
  Part<engine::Label> m_pSliverTenCostLabel{this, "m_pSliverTenCostLabel"};
  Part<engine::Sprite> coinOne{this, "coinOne"};
  Part<engine::Sprite> coinTen{this, "coinTen"};
};

}  // namespace Halvorn
