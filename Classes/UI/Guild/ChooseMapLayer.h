#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "engine/Label.h"

namespace Halvorn {

// The road of an escort, for the hero who leads it.
class CChooseMapLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/ChooseMapLayer.layout"};

  CChooseMapLayer();
  void Initialize(uint64_t hero);
  void onNodeLoaded() override;

 private:
  void showMap();
  void OnBtn_Confire_Click();

  Part<engine::Node> m_Actor{this, "m_Actor"};
  Part<engine::Label> m_Info{this, "m_Info"};
  Part<engine::Label> m_Level{this, "m_Level"};
  Part<engine::Label> m_pTip{this, "m_pTip"};
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};
  engine::Ref<Strip> strip_;
  std::vector<int32_t> maps_;
  uint64_t hero_ = 0;
};

// Whether the guild's camp is large enough for escorts to go there.
bool isMapOpen(int map);

}  // namespace Halvorn
