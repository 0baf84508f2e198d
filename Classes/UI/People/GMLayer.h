#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Where a game master types what the server shall do.
class CGMLayer : public CGameLayer {
 public:
  CGMLayer();

 private:
  Part<engine::EditBox> m_pInput{this, "m_pInput"};
};

}  // namespace Halvorn
