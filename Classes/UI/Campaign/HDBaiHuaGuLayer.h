#pragma once

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Campaign/EventPage.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The hundred-flower valley: seven gates, each of which opens when the one before it was passed. A gate shows its
// stages.
class CHDBaiHuaGuLayer : public EventPage {
 public:
  CHDBaiHuaGuLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeStage(int stage);
  void open(size_t gate);
  void OnBtn_TiaoZhan_Click(int stage);

  Part<engine::Node> m_pGates{this, "m_pGates"};
  Part<engine::Node> m_pDetail{this, "m_pDetail"};
  Part<engine::Sprite> m_pGatePicture{this, "m_pGatePicture"};
  Part<engine::Label> m_pGateName{this, "m_pGateName"};
  Part<engine::Label> m_pProgress{this, "m_pProgress"};
  Part<engine::Layer> m_pStages{this, "m_pStages"};
  engine::Ref<RowList> stages_;
  size_t gate_ = 0;
};

}  // namespace Halvorn
