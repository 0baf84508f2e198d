#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// Page with two progress bars. Nothing shows what they stand for, because nothing sets them yet.
class CStartInterfaceLayer : public CGameLayer {
 public:
  void onEnter() override;

  void SetFreeProgress(int percent) { showProgress(m_p9SpriteFreePro, m_pLabelFreePro, percent); }
  void SetLoadProgress(int percent) { showProgress(m_p9SpriteLoadPro, m_pLabelLoadPro, percent); }

 private:
  static void showProgress(const engine::Ref<engine::Node>& bar, const engine::Ref<engine::Label>& label, int percent);

  Part<engine::Node> m_p9SpriteFreePro{this, "m_p9SpriteFreePro"};
  Part<engine::Label> m_pLabelFreePro{this, "m_pLabelFreePro"};
  Part<engine::Node> m_p9SpriteLoadPro{this, "m_p9SpriteLoadPro"};
  Part<engine::Label> m_pLabelLoadPro{this, "m_pLabelLoadPro"};
};

}  // namespace Halvorn
