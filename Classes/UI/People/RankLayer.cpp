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
#include "Classes/UI/Equipment/EquipSlots.h"
#include "Classes/UI/Guild/GHItemLayer.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

enum GuildRequest : uint8_t { GuildRanking = 8 };

namespace texts {
constexpr uint32_t ranking = 926, guildRanking = 950, arena = 1080, chooseKind = 1379;
}

// Handlers of the hub's buttons for the arena and the guild. The rankings have the same requirements as these buttons.
constexpr const char* kArenaButton = "OnMain_Jingji_Click";
constexpr const char* kGuildButton = "OnMain_Union_Click";

// Returns the name and the button of a kind of equipment. Kinds are counted from 1.
const EquipKind& equipKind(uint16_t kind) { return kEquipKinds[kind - 1u]; }

}  // namespace

// --- The row of a piece of equipment ---

void CEquipRankItemLayer::show(const GameNet::_t_SDBEquipRankInfo& piece, int rank) {
  constexpr float kOwnerWidth = 190;
  const Thing thing{.kind = Thing::Equip, .id = piece.id};
  const ThingLook look = lookOf(thing);
  showRank(medal, m_pRankLabel, rank);

  const GameNet::SSCEquip record{.id = piece.id, .divine = {piece.divine[0], piece.divine[1]}};
  if (const auto shownPiece = Data::CEquip::ConstructEquip(record)) {
    showPiece(m_pEquipNode, *shownPiece, [thing] { openThingInfo(thing); });
  }

  m_pEquipName->setText(look.name);
  m_pEquipName->setColor(nameColor(look));
  m_pEquipHero->setText(GameNet::textOf(piece.owner));
  shrinkToWidth(m_pEquipHero, kOwnerWidth);
  m_pEquipScore->setText(std::to_string(piece.score));
}

// --- The choice of a kind of equipment ---

CEquipRankBtnLayer::CEquipRankBtnLayer() {
  for (uint16_t kind = 1; kind <= kEquipKinds.size(); ++kind) {
    onClick(equipKind(kind).handler, [this, kind](engine::Node*) {
      if (isWaitingForReply()) return;
      close();
      onPicked_(kind);
    });
  }
}

// --- The rankings ---

CRankLayer::CRankLayer() {
  onClick("OnBtn_Lunjian_Click", [this](engine::Node*) { openTab(Arena); });
  onClick("OnBtn_Equip_Click", [this](engine::Node*) { openTab(Equipment); });
  onClick("OnBtn_Member_Click", [this](engine::Node*) { openTab(Guilds); });
}

void CRankLayer::onNodeLoaded() {
  Data::g_people.RankEquipArray.clear();
  showTab();
}

void CRankLayer::onEnter() {
  CGameLayer::onEnter();
  // The tab of the equipment opens a second popup. Before onEnter, that popup would get below this one.
  openTab(firstTab_);
}

// Shows the tab and requests its ranking. For the equipment, the player first chooses a kind.
void CRankLayer::openTab(Tab tab) {
  playClickSound();
  if (tab == Arena && !requireHubFeature(kArenaButton)) return;
  if (tab == Guilds && !requireHubFeature(kGuildButton)) return;

  const bool hasChanged = tab != tab_;
  tab_ = tab;
  if (hasChanged) showTab();

  if (tab == Equipment) {
    openKindPicker();
  } else if (hasChanged) {
    requestData();
  }
}

void CRankLayer::requestData() {
  switch (tab_) {
    case Arena:
      // The client keeps this ranking, and clears it when it may have changed.
      if (Data::g_arena.FrontRankPlayerArray.empty()) GameNet::requestArenaRanking();
      break;
    case Equipment:
      if (equipmentKind_ != 0) GameNet::requestEquipmentRanking(equipmentKind_);
      break;
    case Guilds:
      GameNet::Request(21, GuildRanking).Send(GameNet::Wait::SpinnerAtOnce);
      break;
  }
}

void CRankLayer::openKindPicker() {
  openPopup<CEquipRankBtnLayer>([keptAlive = engine::Ref(this)](uint16_t kind) { keptAlive->onKindPicked(kind); });
}

void CRankLayer::onKindPicked(uint16_t kind) {
  // The list must not show pieces of the former kind until the new ranking arrives.
  const bool hasChanged = kind != equipmentKind_;
  if (hasChanged) Data::g_people.RankEquipArray.clear();
  equipmentKind_ = kind;
  requestData();
  m_pRankDesc->setText(heading());
  updateLayer();
}

void CRankLayer::showTab() {
  // Each tab needs a new list: the tabs have rows of different heights, and a list measures its rows only once.
  if (rows_) rows_->removeFromParent();
  rows_ = RowList::createAt(m_pRankListLayer, [this](int index) { return makeRow(index); });
  m_pRankDesc->setText(heading());

  m_pBtnLunJianRank->setEnabled(tab_ != Arena);
  m_pBtnMemberRank->setEnabled(tab_ != Guilds);

  // The tab of the equipment stays enabled, so its look as the chosen tab is set here.
  constexpr engine::Color kChosenColor{110, 42, 20};
  constexpr engine::Color kUsualColor{240, 205, 140};
  const bool isEquipment = tab_ == Equipment;
  m_pBtnEquipRank->setBackground(isEquipment ? "texture/kit/tab_on.png" : "texture/kit/tab.png");
  m_pBtnEquipRank->setTitleColor(isEquipment ? kChosenColor : kUsualColor);
  updateLayer();
}

std::string CRankLayer::heading() const {
  const auto rankingOf = [](uint32_t nameText) {
    return formatText("%s%s", GameString(nameText), GameString(texts::ranking));
  };
  if (tab_ == Arena) return rankingOf(texts::arena);
  if (tab_ == Guilds) return GameString(texts::guildRanking);
  if (equipmentKind_ == 0) return GameString(texts::chooseKind);
  return rankingOf(equipKind(equipmentKind_).name);
}

void CRankLayer::updateLayer() {
  rows_->setCount(rowCount());
  empty->setVisible(rows_->count() == 0);
  choose->setVisible(tab_ == Equipment);
}

int CRankLayer::rowCount() const {
  constexpr size_t kMaxGuilds = 10;
  switch (tab_) {
    case Arena:
      return static_cast<int>(Data::g_arena.FrontRankPlayerArray.size());
    case Equipment:
      return static_cast<int>(Data::g_people.RankEquipArray.size());
    case Guilds:
      return static_cast<int>(std::min(Data::g_guild.SociatyRankArray.size(), kMaxGuilds));
  }
  return 0;
}

engine::Ref<engine::Node> CRankLayer::makeRow(int index) const {
  const auto rowIndex = static_cast<size_t>(index);
  const int rank = index + 1;
  if (tab_ == Arena) {
    const auto row = createFromLayout<CChallengeItemLayer>("layout/ywd/YwdItemLayer.layout");
    row->showInArenaRanking(Data::g_arena.FrontRankPlayerArray[rowIndex]);
    return row;
  }
  if (tab_ == Guilds) {
    const auto row = createFromLayout<CGHItemLayer>(CGHItemLayer::kRanked);
    row->Initialize(Data::g_guild.SociatyRankArray[rowIndex], rank);
    return row;
  }
  const auto row = createFromLayout<CEquipRankItemLayer>("layout/zb/EquipRankItemLayer.layout");
  row->show(Data::g_people.RankEquipArray[rowIndex], rank);
  return row;
}

}  // namespace Halvorn
