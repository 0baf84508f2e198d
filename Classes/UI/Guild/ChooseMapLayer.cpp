#include "Classes/UI/Guild/ChooseMapLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHMapCell.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t locked = 899, chooseMap = 1399, takes = 1415;
}

constexpr float kCellWidth = 125;

const CBusinessMapData& maps() { return tables().businessMapData; }

}  // namespace

bool isMapOpen(int map) {
  const auto* camp = tables().sociatyConvoyData.GetSociatyConvoyData(Data::g_united.campLevel);
  return camp && std::ranges::count(camp->maps, map) > 0;
}

CChooseMapLayer::CChooseMapLayer() { onClick("OnBtn_Confire_Click", &CChooseMapLayer::OnBtn_Confire_Click); }

void CChooseMapLayer::onNodeLoaded() {
  maps_ = maps().GetBusinessMaps(numberOf(TradeKind::Escort));
  strip_ = Strip::createAt(m_pContainerLayer, kCellWidth, [this](int index, bool chosen) {
    const int map = maps_[static_cast<size_t>(index)];
    return mapCell({.picture = mapPicture(map),
                    .name = maps().GetBusinessMapInfoById(map)->name,
                    .chosen = chosen,
                    .locked = !isMapOpen(map)});
  });
  strip_->setChoiceCheck([this](int index) {
    const bool isOpen = isMapOpen(maps_[static_cast<size_t>(index)]);
    if (!isOpen) showTip(texts::locked);
    return isOpen;
  });
  strip_->onChoose([this](int) { showMap(); });
  addScrollArrows(*strip_);
}

void CChooseMapLayer::Initialize(uint64_t uid) {
  hero_ = uid;
  if (const Data::CHero* hero = Data::g_player.GetHero(uid)) {
    showHead(m_Actor, HeroLook::of(*hero));
    m_Info->setText(hero->GetItemName());
    m_Level->setText(escortQuality(*hero));
    setGreenOrRed(m_Level, qualityOf(*hero, TradeKind::Escort) > 0);
  }
  strip_->setCount(static_cast<int>(maps_.size()));
  const bool isFirstOpen = !maps_.empty() && isMapOpen(maps_.front());
  isFirstOpen ? strip_->choose(0) : showTip(texts::locked);
  showMap();
}

void CChooseMapLayer::showMap() {
  const int chosen = strip_->chosenIndex();
  const auto* map = chosen < 0 ? nullptr : maps().GetBusinessMapInfoById(maps_[static_cast<size_t>(chosen)]);
  m_pTip->setText(map ? formatText("%s\n%s%s", map->notice, GameString(texts::takes), timeToGo(map->duration)) : "");
}

void CChooseMapLayer::OnBtn_Confire_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CHero* hero = Data::g_player.GetHero(hero_);
  if (!hero || strip_->chosenIndex() < 0) return showTip(texts::chooseMap);
  const int map = maps_[static_cast<size_t>(strip_->chosenIndex())];
  if (!mayWork(*hero, TradeKind::Escort, map)) return;
  GameNet::Request(25, 2, 9).U64(hero_).U8(static_cast<uint8_t>(map)).Send(GameNet::Wait::SpinnerAfterSecond);
  removeFromParent();
}

}  // namespace Halvorn
