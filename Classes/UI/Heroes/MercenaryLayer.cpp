#include "Classes/UI/Heroes/MercenaryLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/Partners.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t inLineup = 652, joinLineup = 653;
}

bool isInReserve(const Data::CHero& hero) { return hero.position == -1; }

}  // namespace

CMercenaryLayer::CMercenaryLayer() { onClick("OnBtn_Chuzhan_Click", &CMercenaryLayer::OnBtn_Chuzhan_Click); }

void CMercenaryLayer::onNodeLoaded() {
  partners_ = partnerStrip(m_pContainerLayer, *panel);
  partners_->onChoose([this](int index) { OnBtn_Mercenary_Click(index); });
  partners_->choose(panel->partnerIndex());
}

void CMercenaryLayer::onEnter() {
  CGameLayer::onEnter();
  panel->clearFlag();
}

void CMercenaryLayer::updateLayer() {
  partners_->refresh();

  // The button of a partner who is in the lineup already only shows his slot.
  const Data::CHero* hero = partner(panel->partnerIndex());
  const bool canJoin = hero && isInReserve(*hero);
  const bool showsSlot = hero && !canJoin;
  m_pBtnChuzhan->setTitle(showsSlot ? gameText(texts::inLineup, hero->position) : GameString(texts::joinLineup));
  m_pBtnChuzhan->setEnabled(canJoin);
}

void CMercenaryLayer::OnBtn_Mercenary_Click(int partnerIndex) {
  panel->show(partnerIndex);
  updateLayer();
}

void CMercenaryLayer::OnBtn_Chuzhan_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = partner(panel->partnerIndex());
  if (hero && isInReserve(*hero)) GameNet::requestAnyLineupSlot(hero->uid);
}

}  // namespace Halvorn
