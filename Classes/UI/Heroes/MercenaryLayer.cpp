#include "Classes/UI/Heroes/MercenaryLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Requests/Heroes.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t fielded = 652, field = 653;
}

}  // namespace

CMercenaryLayer::CMercenaryLayer() { onClick("OnBtn_Chuzhan_Click", &CMercenaryLayer::OnBtn_Chuzhan_Click); }

void CMercenaryLayer::onNodeLoaded() {
  partners_ = partnerStrip(m_pContainerLayer, *panel);
  partners_->onChoose([this](int index) { OnBtn_Mercenary_Click(index); });
  partners_->choose(panel->shown());
}

void CMercenaryLayer::onEnter() {
  CGameLayer::onEnter();
  panel->clearFlag();
}

void CMercenaryLayer::updateLayer() {
  partners_->refresh();
  const Data::CHero* hero = partner(panel->shown());
  const bool rests = hero && hero->position == -1;
  m_pBtnChuzhan->setTitle(hero && !rests ? gameText(texts::fielded, hero->position) : GameString(texts::field));
  m_pBtnChuzhan->setEnabled(rests);
}

void CMercenaryLayer::OnBtn_Mercenary_Click(int partner) {
  panel->show(partner);
  updateLayer();
}

void CMercenaryLayer::OnBtn_Chuzhan_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = partner(panel->shown());
  if (hero && hero->position == -1) GameNet::requestAnyLineupSlot(hero->uid);
}

}  // namespace Halvorn
