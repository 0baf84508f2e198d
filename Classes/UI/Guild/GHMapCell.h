#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Cell of a list: a chapter of the guild's dungeon, or a map of the guild's trade.
class CGHMapCell : public CGameLayer {
 public:
  struct Content {
    std::string picture;
    std::string name;
    bool isChosen = false;
    bool isLocked = false;
    std::string textBelow = {};
  };
  void Initialize(const Content& content);

 private:
  Part<engine::Sprite> m_pMapPic{this, "m_pMapPic"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Node> m_pSelectEffect{this, "m_pSelectEffect"};
  Part<engine::Node> m_pLockPic{this, "m_pLockPic"};
  Part<engine::Label> below{this, "below"};
};

engine::Ref<CGHMapCell> createMapCell(const CGHMapCell::Content& content);

}  // namespace Halvorn
