#include "Classes/UI/Skills/HeadCell.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"

namespace Halvorn {

void HeadCell::show(const std::string& text, bool isOpen, bool isChosen) {
  caption->setText(text);
  shrinkToWidth(caption, size().width);
  lock->setVisible(!isOpen);
  marker->setVisible(isChosen);
}

void HeadCell::showBoss(int icon, int quality, const std::string& text, bool isOpen, bool isChosen) {
  picture->setPicture(formatText(g_szTemplateMonsterIconFileHead, icon));
  frame->setPicture(g_QualityColorFile[quality]);
  show(text, isOpen, isChosen);
}

void HeadCell::showHero(const HeroLook& hero, const std::string& text, bool isOpen, bool isChosen) {
  showHead(head, hero);
  show(text, isOpen, isChosen);
}

}  // namespace Halvorn
