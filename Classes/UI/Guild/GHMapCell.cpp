#include "Classes/UI/Guild/GHMapCell.h"

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

void CGHMapCell::Initialize(const Map& map) {
  m_pMapPic->setPicture(map.picture);
  m_pMapPic->setGrey(map.locked);
  name->setText(map.name);
  below->setText(map.below);
  setShown(m_pSelectEffect, map.chosen);
  setShown(m_pLockPic, map.locked);
}

engine::Ref<CGHMapCell> mapCell(const CGHMapCell::Map& map) {
  const auto cell = createFromLayout<CGHMapCell>("layout/gh/GHChapterCellLayer.layout");
  cell->Initialize(map);
  return cell;
}

}  // namespace Halvorn
