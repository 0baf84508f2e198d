#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// What a feature is about. The help buttons of the screens open it: OnBtn_Help_Click in their layouts, with the topic
// as the button's tag.
class CHelpLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/HelpLayer.layout"};

  void Initialize(uint64_t topic);

 private:
  Part<engine::Label> m_pHelpTitle{this, "m_pHelpTitle"};
  Part<engine::ScrollView> m_pHelpContent{this, "m_pHelpContent"};
};

// The game guide: all that there is to know, as one long text.
class CGameHelpLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;

 private:
  Part<engine::ScrollView> m_pContainer{this, "m_pContainer"};
};

}  // namespace Halvorn
