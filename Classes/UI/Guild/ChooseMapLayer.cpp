/*
 * Lets the player pick a map for an escort whose leader is already known, and asks the server to
 * start it. onNodeLoaded reads the map ids and builds the strip of cells, and Initialize then
 * fills the strip, so it must run second. Strip indices are positions in mapIds_, and mapIdAt
 * turns them into the ids that the table, the lock check and the request need. The strip holds the
 * choice, which the description and the confirm button read from it.
 */
#include "Classes/UI/Guild/ChooseMapLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHMapCell.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t notOpenYet = 899, chooseMap = 1399, duration = 1415;
}

const CBusinessMapData& mapTable() { return tables().businessMapData; }

}  // namespace

CChooseMapLayer::CChooseMapLayer() { onClick("OnBtn_Confire_Click", &CChooseMapLayer::OnBtn_Confire_Click); }

void CChooseMapLayer::onNodeLoaded() {
  constexpr float kCellWidth = 125;
  mapIds_ = mapTable().GetBusinessMaps(numberOf(TradeKind::Escort));
  maps_ = Strip::createAt(m_pContainerLayer, kCellWidth, [this](int index, bool isChosen) {
    const int mapId = mapIdAt(index);
    return createMapCell({.picture = mapPicture(mapId),
                          .name = mapTable().GetBusinessMapInfoById(mapId)->name,
                          .isChosen = isChosen,
                          .isLocked = !isMapOpenForEscorts(mapId)});
  });
  // Refuses a locked map with a tip, by the same test that marks its cell as locked.
  maps_->setChoiceCheck([this](int index) {
    const bool isOpen = isMapOpenForEscorts(mapIdAt(index));
    if (!isOpen) showTip(texts::notOpenYet);
    return isOpen;
  });
  maps_->onChoose([this](int) { showChosenMap(); });
  addScrollArrows(*maps_);
}

void CChooseMapLayer::Initialize(uint64_t leaderUid) {
  leaderUid_ = leaderUid;
  if (const Data::CHero* leader = Data::g_player.GetHero(leaderUid)) showLeader(*leader);

  maps_->setCount(static_cast<int>(mapIds_.size()));
  // The test for an empty list must come first, because front() needs an element.
  const bool isFirstMapOpen = !mapIds_.empty() && isMapOpenForEscorts(mapIds_.front());
  if (isFirstMapOpen) {
    maps_->choose(0);
  } else {
    showTip(texts::notOpenYet);
  }
  // Also needed when no map is chosen, to empty the description.
  showChosenMap();
}

void CChooseMapLayer::showLeader(const Data::CHero& leader) {
  showHead(m_Actor, HeroLook::of(leader));
  m_Info->setText(leader.GetItemName());
  m_Level->setText(escortSkillName(leader));
  setGreenOrRed(m_Level, hasLearnedTradeSkill(leader, TradeKind::Escort));
}

// Shows the description of the chosen map, and the duration of an escort there. Without a chosen map, shows nothing.
void CChooseMapLayer::showChosenMap() {
  const int index = maps_->chosenIndex();
  const bool isMapChosen = index >= 0;
  const auto* map = isMapChosen ? mapTable().GetBusinessMapInfoById(mapIdAt(index)) : nullptr;
  if (!map) return m_pTip->setText("");
  const std::string duration = GameString(texts::duration) + formatTripTime(map->duration);
  m_pTip->setText(formatText("%s\n%s", map->notice, duration));
}

void CChooseMapLayer::OnBtn_Confire_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  // Looks the leader up again by uid, as he may be gone since Initialize. The tip below then
  // appears too.
  const Data::CHero* leader = Data::g_player.GetHero(leaderUid_);
  const int index = maps_->chosenIndex();
  const bool isMapChosen = index >= 0;
  if (!leader || !isMapChosen) return showTip(texts::chooseMap);
  const int mapId = mapIdAt(index);
  if (!requireSkillForMap(*leader, TradeKind::Escort, mapId)) return;

  // The body has 9 bytes: 8 for the uid and 1 for the map id, which must therefore not exceed 255.
  GameNet::Request(25, EscortRequest::Start, 9)
      .U64(leaderUid_)
      .U8(static_cast<uint8_t>(mapId))
      .Send(GameNet::Wait::SpinnerAfterSecond);
  removeFromParent();
}

}  // namespace Halvorn
