#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// How far two things have been loaded.
class CStartInterfaceLayer : public CGameLayer {
 public:
  CStartInterfaceLayer();
  void onEnter() override;

  void SetFreeProgress(int percent) { show(m_p9SpriteFreePro, m_pLabelFreePro, percent); }
  void SetLoadProgress(int percent) { show(m_p9SpriteLoadPro, m_pLabelLoadPro, percent); }

 private:
  static void show(const engine::Ref<engine::Node>& bar, const engine::Ref<engine::Label>& label, int percent);

  Part<engine::Node> m_p9SpriteFreePro{this, "m_p9SpriteFreePro"}, m_p9SpriteLoadPro{this, "m_p9SpriteLoadPro"};
  Part<engine::Label> m_pLabelFreePro{this, "m_pLabelFreePro"}, m_pLabelLoadPro{this, "m_pLabelLoadPro"};
};

}  // namespace Halvorn
