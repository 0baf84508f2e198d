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
  void onExit() override;
  void updateLayer() override;

 private:
  static constexpr size_t kPlaces = 6;
  void choose(int place);
  void OnBtn_BuzhenExchange_Click();

  int chosen_ = 0;
  std::array<uint64_t, kPlaces> shown_{};
  std::array<Part<engine::Layer>, kPlaces> m_HeroImage{{{this, "m_HeroImage0"},
                                                        {this, "m_HeroImage1"},
                                                        {this, "m_HeroImage2"},
                                                        {this, "m_HeroImage3"},
                                                        {this, "m_HeroImage4"},
                                                        {this, "m_HeroImage5"}}};
  std::array<Part<engine::Label>, kPlaces> names_{
      {{this, "name0"}, {this, "name1"}, {this, "name2"}, {this, "name3"}, {this, "name4"}, {this, "name5"}}};
  std::array<Part<engine::Node>, kPlaces> frames_{
      {{this, "frame0"}, {this, "frame1"}, {this, "frame2"}, {this, "frame3"}, {this, "frame4"}, {this, "frame5"}}};
};

}  // namespace Halvorn
