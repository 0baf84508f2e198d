#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// Popup with the help text about one topic. Many screens have a help button, which opens it: in their layouts, this
// button has the handler OnBtn_Help_Click, and its tag is the number of the topic.
class CHelpLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/HelpLayer.layout"};

  void Initialize(uint64_t topic);

 private:
  Part<engine::Label> m_pHelpTitle{this, "m_pHelpTitle"};
  Part<engine::ScrollView> m_pHelpContent{this, "m_pHelpContent"};
};

// Page with the help text about the whole game.
class CGameHelpLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;

 private:
  Part<engine::ScrollView> m_pContainer{this, "m_pContainer"};
};

}  // namespace Halvorn
