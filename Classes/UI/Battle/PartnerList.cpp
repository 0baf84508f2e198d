#include "Classes/UI/Battle/PartnerList.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t notOwned = 18, openLevel = 227, partnersOpen = 651, notYet = 1576;
}

constexpr int kCellTag = 100;
constexpr int kLevel = 15;  // of the player, from which the panel opens

const Data::CHero* heroOf(int partner) { return g_player.GetBag().getHero(partner + 1); }
int neededVipLevel(const Data::CHero& hero) { return hero.GetBase() ? hero.GetBase()->vipLevel : 0; }
bool canBeSent(int partner) {
  const Data::CHero* hero = heroOf(partner);
  return hero && hero->isUnlocked() && hero->position == -1;
}

}  // namespace

CMercenaryTableViewBigLayer::CMercenaryTableViewBigLayer(engine::Size window) {
  SetTableViewinfo({.window = window, .cell = {85, 180}, .spacing = 5, .direction = engine::Direction::Horizontal});
  updatePartnerSort();
  InitTableViewLayer();
  addScrollArrows(*this);
}

void CMercenaryTableViewBigLayer::updateLayer() {
  updatePartnerSort();
  table().reloadKeepingPlace();
}

void CMercenaryTableViewBigLayer::fold() {
  playClickSound();
  if (g_player.level < kLevel) return showTip(texts::partnersOpen, kLevel);
  if (isFolding_) return;
  if (guideAwaits(GuideAction::OpenPartnerList)) {
    // The guide points at the second one, who may have joined the lineup already.
    updateLayer();
    const bool waits = partners_.size() > 1 && canBeSent(partners_[1]);
    completeGuideAction(GuideAction::OpenPartnerList);
    if (!waits) completeGuideAction(GuideAction::FieldPartner);
    if (isOpen_) return;  // it has led here before
  }
  using namespace engine::act;
  isFolding_ = true;
  isOpen_ = !isOpen_;
  const auto done = call([this] { isFolding_ = false; });
  parent()->run(isOpen_ ? sequence(scaleTo(0.1f, 1.2f, 1), scaleTo(0.2f, 1, 1), done)
                        : sequence(scaleTo(0.1f, 0, 1), done));
}

void CMercenaryTableViewBigLayer::updatePartnerSort() {
  const auto rank = [](int partner) {
    const Data::CHero* hero = heroOf(partner);
    return !hero ? 3 : hero->position != -1 ? 0 : hero->isUnlocked() ? 1 : 2;
  };
  partners_.resize(static_cast<size_t>(tables().heroBaseDataList.partnerCount()));
  for (size_t i = 0; i < partners_.size(); ++i) {
    partners_[i] = static_cast<int>(i);
  }
  std::ranges::stable_sort(partners_, {}, rank);
}

int CMercenaryTableViewBigLayer::numberOfCellsInTableView(engine::TableView*) {
  return static_cast<int>(partners_.size());
}

void CMercenaryTableViewBigLayer::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  const auto view = engine::cast<CMercenaryCellBigLayer>(engine::readLayout("layout/zd/MercenaryCellLayerBig.layout"));
  if (!view) return;
  view->Initialize(partners_[static_cast<size_t>(index)], *this);
  cell.addChild(view, 2, kCellTag);
}

void CMercenaryTableViewBigLayer::tableCellTouched(engine::TableView*, engine::TableCell* cell) {
  if (isFolding_) return showTip(texts::notYet);
  auto* view = cell->childByTag<CMercenaryCellBigLayer>(kCellTag);
  if (!view) return;
  // A newcomer who is to choose one means that by a tap on his picture, too.
  const bool isMeant = guideAwaits(GuideAction::FieldPartner) && canBeSent(view->partner());
  isMeant ? view->OnBtn_Chuzhan_Click() : view->OnBtn_Info_Click();
}

CMercenaryCellBigLayer::CMercenaryCellBigLayer() {
  onClick("OnBtn_Chuzhan_Click", &CMercenaryCellBigLayer::OnBtn_Chuzhan_Click);
}

void CMercenaryCellBigLayer::Initialize(int partner, const CMercenaryTableViewBigLayer& list) {
  partner_ = partner;
  list_ = &list;
  const Data::CHero* hero = heroOf(partner);
  const bool unlocked = hero && hero->isUnlocked();
  m_pHeroIcon->setVisible(unlocked);
  spriteFight->setVisible(unlocked);
  m_BtnSelect->setVisible(unlocked);
  m_OpenLv->setVisible(!unlocked);
  if (!hero) return setText(m_OpenLv, texts::notOwned);
  if (neededVipLevel(*hero) > g_player.vipLevel) return m_OpenLv->setText(formatText("VIP%d", neededVipLevel(*hero)));
  if (!unlocked) return setText(m_OpenLv, texts::openLevel, hero->GetOpenLevel());

  const bool rests = hero->position == -1;
  m_pHeroIcon->setPicture(formatText("texture/wuj/d/pic_role_battle_%04d.png", hero->GetIconId()));
  spriteFight->setPicture(rests ? "texture/picture/icon_partner_fight_rest.png"
                                : formatText("texture/picture/icon_partner_fight_order_%d.png", hero->position));
  m_BtnSelect->setEnabled(rests);
}

void CMercenaryCellBigLayer::OnBtn_Chuzhan_Click() {
  if (list_->isFolding()) return showTip(texts::notYet);
  playClickSound();
  if (!canBeSent(partner_)) return;
  completeGuideAction(GuideAction::FieldPartner);
  GameNet::requestAnyLineupSlot(heroOf(partner_)->uid);
  ignoreRepeatedTaps();  // the next one will take his place in the list
  completeGuideAction(GuideAction::OpenPartnerList);
}

void CMercenaryCellBigLayer::OnBtn_Info_Click() { openPartner(partner_); }

}  // namespace Halvorn
