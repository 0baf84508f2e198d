#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Page on which a game master types a command for the server. No button opens it.
class CGMLayer : public CGameLayer {
 public:
  CGMLayer();

 private:
  Part<engine::EditBox> m_pInput{this, "m_pInput"};
};

}  // namespace Halvorn
