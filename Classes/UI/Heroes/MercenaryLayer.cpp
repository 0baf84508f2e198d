#include "Classes/UI/Heroes/MercenaryLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/Partners.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t inLineup = 652, joinLineup = 653;
}

bool isInReserve(const Data::CHero& hero) {
  constexpr int kReserve = -1;
  return hero.position == kReserve;
}

}  // namespace

CMercenaryLayer::CMercenaryLayer() { onClick("OnBtn_Chuzhan_Click", &CMercenaryLayer::OnBtn_Chuzhan_Click); }

void CMercenaryLayer::onNodeLoaded() {
  partners_ = createPartnerStrip(m_pContainerLayer, *panel);
  partners_->onChoose([this](int index) { OnBtn_Mercenary_Click(index); });
  partners_->choose(panel->partnerIndex());
}

void CMercenaryLayer::onEnter() {
  CGameLayer::onEnter();
  panel->clearFlag();
}

void CMercenaryLayer::updateLayer() {
  partners_->refresh();

  const Data::CHero* hero = findPartner(panel->partnerIndex());
  const bool canJoinLineup = hero && isInReserve(*hero);
  m_pBtnChuzhan->setEnabled(canJoinLineup);

  // If the partner is in the lineup, the disabled button shows the number of his slot.
  const bool isInLineup = hero && !isInReserve(*hero);
  m_pBtnChuzhan->setTitle(isInLineup ? gameText(texts::inLineup, hero->position) : GameString(texts::joinLineup));
}

void CMercenaryLayer::OnBtn_Mercenary_Click(int partnerIndex) {
  panel->show(partnerIndex);
  updateLayer();
}

// Requests a slot of the lineup for the partner whom the page shows.
void CMercenaryLayer::OnBtn_Chuzhan_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = findPartner(panel->partnerIndex());
  if (hero && isInReserve(*hero)) GameNet::requestAnyLineupSlot(hero->uid);
}

}  // namespace Halvorn
