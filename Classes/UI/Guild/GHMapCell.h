#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A place to choose in a strip: a chapter of the dungeon, or a map of the guild's trade.
class CGHMapCell : public CGameLayer {
 public:
  struct Map {
    std::string picture, name;
    bool chosen = false, locked = false;
    std::string below = {};
  };
  void Initialize(const Map& map);

 private:
  Part<engine::Node> m_pSelectEffect{this, "m_pSelectEffect"};
  Part<engine::Sprite> m_pMapPic{this, "m_pMapPic"};
  Part<engine::Node> m_pLockPic{this, "m_pLockPic"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> below{this, "below"};
};

engine::Ref<CGHMapCell> mapCell(const CGHMapCell::Map& map);

}  // namespace Halvorn
