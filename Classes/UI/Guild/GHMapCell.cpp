/*
 * Fills a list cell from a Content value. createMapCell loads the layout before it calls
 * Initialize, which writes to the layout's parts; a locked cell gets both a grey picture and a
 * lock.
 */
#include "Classes/UI/Guild/GHMapCell.h"

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

void CGHMapCell::Initialize(const Content& content) {
  m_pMapPic->setPicture(content.picture);
  m_pMapPic->setGrey(content.isLocked);
  name->setText(content.name);
  below->setText(content.textBelow);
  setShown(m_pSelectEffect, content.isChosen);
  setShown(m_pLockPic, content.isLocked);
}

engine::Ref<CGHMapCell> createMapCell(const CGHMapCell::Content& content) {
  const auto cell = createFromLayout<CGHMapCell>("layout/gh/GHChapterCellLayer.layout");
  cell->Initialize(content);
  return cell;
}

}  // namespace Halvorn
