#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The places of the party, and who stands on them.
class CHeroJinjieLayer : public CGameLayer {
 public:
  CHeroJinjieLayer();
  void onEnter() override;
  void updateLayer() override;

  // The frame follows a finger over the open places, and the one where it is lifted is chosen.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchMoved(engine::Touch& touch) override { onMoveSelectFrame(placeAt(touch)); }
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch&) override { onMoveSelectFrame(-1); }

 private:
  static constexpr size_t kPlaces = 6;
  int placeAt(const engine::Touch& touch) const;  // -1 for none that is open
  void onMoveSelectFrame(int place);
  void choose(int place);
  void OnBtn_BuzhenExchange_Click();

  int chosen_ = 0, touched_ = -1;
  std::array<int, kPlaces> shown_{};  // the picture of who stands there
  Parts<engine::Layer, kPlaces> m_HeroImage{this, "m_HeroImage"};
  Parts<engine::Label, kPlaces> names_{this, "name"};
  Parts<engine::Node, kPlaces> frames_{this, "frame"};
  Parts<engine::Button, kPlaces> m_pBtnShenDian{this, "m_pBtnShenDian"};
};

}  // namespace Halvorn
