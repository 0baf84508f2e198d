#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "engine/Label.h"

namespace Halvorn {

namespace Data {
class CHero;
}

// Popup in which the player chooses the map of a new escort. After that, the escort starts.
class CChooseMapLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/ChooseMapLayer.layout"};

  CChooseMapLayer();
  void Initialize(uint64_t leaderUid);
  void onNodeLoaded() override;

 private:
  void showLeader(const Data::CHero& leader);
  void showChosenMap();
  void OnBtn_Confire_Click();  // starts the escort

  int mapIdAt(int index) const { return mapIds_[static_cast<size_t>(index)]; }

  // The hero who leads the escort: his head, his name and the quality of his skill.
  Part<engine::Node> m_Actor{this, "m_Actor"};
  Part<engine::Label> m_Info{this, "m_Info"};
  Part<engine::Label> m_Level{this, "m_Level"};

  // The maps, and the description of the chosen one.
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};
  engine::Ref<Strip> maps_;
  Part<engine::Label> m_pTip{this, "m_pTip"};

  std::vector<int32_t> mapIds_;  // in the order of the cells
  uint64_t leaderUid_ = 0;
};

}  // namespace Halvorn
