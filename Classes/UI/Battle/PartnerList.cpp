#include "Classes/UI/Battle/PartnerList.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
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
constexpr uint32_t levelNeededForList = 651, pleaseWait = 1576;
constexpr uint32_t notOwned = 18, levelNeeded = 227;
}  // namespace texts

constexpr int kCellTag = 100;

// Returns null if the player doesn't own the partner.
const Data::CHero* findPartner(int partner) { return g_player.GetBag().getHero(partner + 1); }

bool isInLineup(const Data::CHero& hero) { return hero.position != -1; }

// Returns whether the player can send the partner into the lineup.
bool canJoinLineup(int partner) {
  const Data::CHero* hero = findPartner(partner);
  return hero && hero->isUnlocked() && !isInLineup(*hero);
}

}  // namespace

// --- The list ---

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

void CMercenaryTableViewBigLayer::toggle() {
  using namespace engine::act;
  constexpr int kRequiredLevel = 15;
  playClickSound();
  if (g_player.level < kRequiredLevel) return showTip(texts::levelNeededForList, kRequiredLevel);
  if (isMoving_) return;

  // If the beginner's guide asks the player to open the list, a tap must not close it.
  if (guideAwaits(GuideAction::OpenPartnerList)) {
    completeGuideActions();
    if (isOpen_) return;
  }

  isMoving_ = true;
  isOpen_ = !isOpen_;
  const auto endMovement = call([this] { isMoving_ = false; });

  // To open the panel, its width grows a little too far and back. To close it, its width shrinks to 0.
  if (isOpen_) {
    parent()->run(sequence(scaleTo(0.1f, 1.2f, 1), scaleTo(0.2f, 1, 1), endMovement));
  } else {
    parent()->run(sequence(scaleTo(0.1f, 0, 1), endMovement));
  }
}

// Completes the step of the beginner's guide that asks the player to open this list. The next step asks him to send the
// second partner into the lineup. If this partner can't join the lineup, for example because he is there already,
// completes the next step as well.
void CMercenaryTableViewBigLayer::completeGuideActions() {
  updateLayer();  // sorts the partners
  const bool canSecondJoin = partners_.size() > 1 && canJoinLineup(partners_[1]);
  completeGuideAction(GuideAction::OpenPartnerList);
  if (!canSecondJoin) completeGuideAction(GuideAction::FieldPartner);
}

// Sorts the partners by their groups. Within a group, they keep the order of their numbers.
void CMercenaryTableViewBigLayer::updatePartnerSort() {
  enum Group { InLineup, InReserve, Locked, NotOwned };
  const auto groupOf = [](int partner) {
    const Data::CHero* hero = findPartner(partner);
    if (!hero) return NotOwned;
    if (isInLineup(*hero)) return InLineup;
    return hero->isUnlocked() ? InReserve : Locked;
  };

  partners_.resize(static_cast<size_t>(tables().heroBaseDataList.partnerCount()));
  for (size_t i = 0; i < partners_.size(); ++i) {
    partners_[i] = static_cast<int>(i);
  }
  std::ranges::stable_sort(partners_, {}, groupOf);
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
  if (isMoving_) return showTip(texts::pleaseWait);
  auto* view = cell->childByTag<CMercenaryCellBigLayer>(kCellTag);
  if (!view) return;

  // While the beginner's guide asks the player to send a partner into the lineup, a tap anywhere on the partner does
  // this.
  const bool isForGuide = guideAwaits(GuideAction::FieldPartner) && canJoinLineup(view->partner());
  if (isForGuide) {
    view->OnBtn_Chuzhan_Click();
  } else {
    view->OnBtn_Info_Click();
  }
}

// --- A partner in the list ---

CMercenaryCellBigLayer::CMercenaryCellBigLayer() {
  onClick("OnBtn_Chuzhan_Click", &CMercenaryCellBigLayer::OnBtn_Chuzhan_Click);
}

void CMercenaryCellBigLayer::Initialize(int partner, const CMercenaryTableViewBigLayer& list) {
  partner_ = partner;
  list_ = &list;

  const Data::CHero* hero = findPartner(partner);
  const bool isUnlocked = hero && hero->isUnlocked();
  m_pHeroIcon->setVisible(isUnlocked);
  spriteFight->setVisible(isUnlocked);
  m_BtnSelect->setVisible(isUnlocked);
  m_OpenLv->setVisible(!isUnlocked);
  if (isUnlocked) {
    showUnlocked(*hero);
  } else {
    showLocked(hero);
  }
}

// Shows what the player needs to unlock the partner. `hero` is null if the player doesn't own him.
void CMercenaryCellBigLayer::showLocked(const Data::CHero* hero) {
  if (!hero) return setText(m_OpenLv, texts::notOwned);

  const int requiredVipLevel = hero->GetBase() ? hero->GetBase()->vipLevel : 0;
  if (requiredVipLevel > g_player.vipLevel) return m_OpenLv->setText(formatText("VIP%d", requiredVipLevel));
  setText(m_OpenLv, texts::levelNeeded, hero->GetOpenLevel());
}

void CMercenaryCellBigLayer::showUnlocked(const Data::CHero& hero) {
  m_pHeroIcon->setPicture(formatText("texture/wuj/d/pic_role_battle_%04d.png", hero.GetIconId()));
  if (isInLineup(hero)) {
    spriteFight->setPicture(formatText("texture/picture/icon_partner_fight_order_%d.png", hero.position));
  } else {
    spriteFight->setPicture("texture/picture/icon_partner_fight_rest.png");
  }
  m_BtnSelect->setEnabled(!isInLineup(hero));
}

// Sends the partner into the lineup. He gets the first free slot, or that of the weakest partner.
void CMercenaryCellBigLayer::OnBtn_Chuzhan_Click() {
  if (list_->isMoving()) return showTip(texts::pleaseWait);
  playClickSound();
  if (!canJoinLineup(partner_)) return;

  completeGuideAction(GuideAction::FieldPartner);
  GameNet::requestAnyLineupSlot(findPartner(partner_)->uid);

  // The reply sorts the list anew, so that another partner takes this place in the list. A second tap would then send
  // him into the lineup, too.
  ignoreRepeatedTaps();

  // The beginner's guide may still ask the player to open the list. This step is done, too, because the list is open.
  completeGuideAction(GuideAction::OpenPartnerList);
}

void CMercenaryCellBigLayer::OnBtn_Info_Click() { openPartner(partner_); }

}  // namespace Halvorn
