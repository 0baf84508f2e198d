#include "Classes/UI/Skills/HeadCell.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"

namespace Halvorn {

void HeadCell::showBoss(int icon, int quality, const std::string& captionText, bool isOpen, bool isChosen) {
  picture->setPicture(formatText(g_szTemplateMonsterIconFileHead, icon));
  frame->setPicture(g_QualityColorFile[quality]);
  showState(captionText, isOpen, isChosen);
}

void HeadCell::showHero(const HeroLook& hero, const std::string& captionText, bool isOpen, bool isChosen) {
  showHead(head, hero);
  showState(captionText, isOpen, isChosen);
}

void HeadCell::showMissingHero(const std::string& captionText) {
  constexpr bool kIsOpen = false;
  constexpr bool kIsChosen = false;
  showState(captionText, kIsOpen, kIsChosen);
}

void HeadCell::showState(const std::string& captionText, bool isOpen, bool isChosen) {
  caption->setText(captionText);
  shrinkToWidth(caption, size().width);
  lock->setVisible(!isOpen);
  marker->setVisible(isChosen);
}

}  // namespace Halvorn
