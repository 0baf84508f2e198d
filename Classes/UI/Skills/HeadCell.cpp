/*
 * Fills a list cell with a boss or a hero, and adds the caption, the mark and the lock on request.
 */
#include "Classes/UI/Skills/HeadCell.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"

namespace Halvorn {

void HeadCell::onNodeLoaded() {
  // Both start hidden, because the other methods only ever show them.
  marker->setVisible(false);
  lock->setVisible(false);
}

void HeadCell::showBoss(int icon, int quality) {
  picture->setPicture(formatText(g_szTemplateMonsterIconFileHead, icon));
  frame->setPicture(g_QualityColorFile[quality]);
}

void HeadCell::showHero(const HeroLook& hero) { showHead(head, hero); }

void HeadCell::setCaption(const std::string& text) {
  caption->setText(text);
  // Must follow setText, since the fit depends on the new text.
  shrinkToWidth(caption, size().width);
}

void HeadCell::showLock(const std::string& requirement) {
  need->setText(requirement);
  lock->setVisible(true);
}

}  // namespace Halvorn
