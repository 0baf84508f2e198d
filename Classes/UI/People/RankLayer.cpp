#include "Classes/UI/People/RankLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/RankPlace.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/People.h"
#include "Classes/UI/Arena/ChallengeItemLayer.h"
#include "Classes/UI/Guild/GHItemLayer.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t rank = 926, guilds = 950, arena = 1080, equipment = 1379;
}

constexpr size_t kMostGuilds = 10;

}  // namespace

// --- A piece of equipment ---

void CEquipRankItemLayer::show(const GameNet::_t_SDBEquipRankInfo& piece, int place) {
  const Thing thing{.kind = Thing::Equip, .id = piece.id};
  const ThingLook look = lookOf(thing);
  showRank(medal, m_pRankLabel, place);
  const GameNet::SSCEquip record{.id = piece.id, .divine = {piece.divine[0], piece.divine[1]}};
  if (const auto owned = Data::CEquip::ConstructEquip(record)) {
    showPiece(m_pEquipNode, *owned, [thing] { openThingInfo(thing); });
  }
  m_pEquipName->setText(look.name);
  m_pEquipName->setColor(nameColor(look));
  m_pEquipHero->setText(GameNet::textOf(piece.owner));
  shrinkToWidth(m_pEquipHero, 190);
  m_pEquipScore->setText(std::to_string(+piece.score));
}

CEquipRankBtnLayer::CEquipRankBtnLayer() {
  for (uint16_t kind = 1; kind <= kEquipKinds.size(); ++kind) {
    onClick(kEquipKinds[kind - 1u].handler, [this, kind](engine::Node*) {
      if (isWaitingForReply()) return;
      close();
      chosen_(kind);
    });
  }
}

// --- The lists ---

CRankLayer::CRankLayer() {
  onClick("OnBtn_Lunjian_Click", [this](engine::Node*) { open(Arena); });
  onClick("OnBtn_Equip_Click", [this](engine::Node*) { open(Equipment); });
  onClick("OnBtn_Member_Click", [this](engine::Node*) { open(Guilds); });
}

void CRankLayer::onNodeLoaded() {
  Data::g_people.RankEquipArray.clear();
  showTab();
}

// Only now: the choice of a kind has to open after it, to lie above it.
void CRankLayer::onEnter() {
  CGameLayer::onEnter();
  open(first_);
}

void CRankLayer::open(Tab tab) {
  playClickSound();
  if (tab == Arena && !isOpenFromHub("OnMain_Jingji_Click")) return;
  if (tab == Guilds && !isOpenFromHub("OnMain_Union_Click")) return;

  const bool isOther = std::exchange(tab_, tab) != tab;
  if (isOther) showTab();
  if (tab == Equipment) pickKind();
  if (isOther && tab != Equipment) requestData();
}

void CRankLayer::requestData() {
  if (tab_ == Arena && Data::g_arena.FrontRankPlayerArray.empty()) GameNet::requestArenaRanking();
  if (tab_ == Equipment && kind_) GameNet::requestEquipmentRanking(kind_);
  if (tab_ == Guilds) GameNet::Request(21, 8).Send(GameNet::Wait::SpinnerAtOnce);
}

void CRankLayer::showTab() {
  if (rows_) rows_->removeFromParent();
  rows_ = RowList::createAt(m_pRankListLayer, [this](int index) { return makeRow(index); });
  showHeading();
  m_pBtnLunJianRank->setEnabled(tab_ != Arena);
  m_pBtnMemberRank->setEnabled(tab_ != Guilds);
  m_pBtnEquipRank->setBackground(tab_ == Equipment ? "texture/kit/tab_on.png" : "texture/kit/tab.png");
  m_pBtnEquipRank->setTitleColor(tab_ == Equipment ? engine::Color{110, 42, 20} : engine::Color{240, 205, 140});
  updateLayer();
}

void CRankLayer::showHeading() {
  const auto ranksOf = [](uint32_t what) { return formatText("%s%s", GameString(what), GameString(texts::rank)); };
  m_pRankDesc->setText(tab_ == Arena    ? ranksOf(texts::arena)
                       : tab_ == Guilds ? GameString(texts::guilds)
                       : kind_          ? ranksOf(kEquipKinds[kind_ - 1u].name)
                                        : GameString(texts::equipment));
}

// Also for a second look at another kind, by a tap on the tab that shows.
void CRankLayer::pickKind() {
  openPopup<CEquipRankBtnLayer>([held = engine::Ref(this)](uint16_t kind) {
    if (std::exchange(held->kind_, kind) != kind) Data::g_people.RankEquipArray.clear();
    held->requestData();
    held->showHeading();
    held->updateLayer();
  });
}

void CRankLayer::updateLayer() {
  rows_->setCount(count());
  empty->setVisible(rows_->count() == 0);
  choose->setVisible(tab_ == Equipment);
}

int CRankLayer::count() const {
  switch (tab_) {
    case Arena:
      return static_cast<int>(Data::g_arena.FrontRankPlayerArray.size());
    case Equipment:
      return static_cast<int>(Data::g_people.RankEquipArray.size());
    default:
      return static_cast<int>(std::min(Data::g_guild.SociatyRankArray.size(), kMostGuilds));
  }
}

engine::Ref<engine::Node> CRankLayer::makeRow(int index) const {
  const auto place = static_cast<size_t>(index);
  if (tab_ == Arena) {
    const auto row = createFromLayout<CChallengeItemLayer>("layout/ywd/YwdItemLayer.layout");
    row->showBest(Data::g_arena.FrontRankPlayerArray[place]);
    return row;
  }
  if (tab_ == Guilds) {
    const auto row = createFromLayout<CGHItemLayer>(CGHItemLayer::kRanked);
    row->Initialize(Data::g_guild.SociatyRankArray[place], index + 1);
    return row;
  }
  const auto row = createFromLayout<CEquipRankItemLayer>("layout/zb/EquipRankItemLayer.layout");
  row->show(Data::g_people.RankEquipArray[place], index + 1);
  return row;
}

}  // namespace Halvorn
