#include "Classes/UI/Campaign/StoryMainLayer.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "Classes/UI/Campaign/ChapterBoss.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Campaign/SaoDangLayer.h"
#include "engine/Button.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t chapterLocked = 813, noVictoryInChapter = 1855, seasonDuelNotOver = 1477;
}

// Tags of the nodes in layout/story/Chapter.layout, which shows a place on the map.
enum PlaceNode : int {
  TapArea = 1000,
  BossHead = 1001,
  NewestMark = 1002,
  LockedGround = 1004,
  OpenGround = 1005,
  Lock = 1006,
  Shade = 1007,
  ChapterName = 1008,
  ChapterLevel = 1009
};

void setNodeVisible(engine::Node& place, PlaceNode tag, bool isVisible) {
  if (engine::Node* node = place.childByTag(tag)) node->setVisible(isVisible);
}

const SChapterBaseData* findChapter(int chapter) { return tables().chapterBaseDataList.GetChapterBaseByID(chapter); }

int chapterCount() { return tables().chapterBaseDataList.size(); }
int newestOpenChapter() { return std::max<int>(g_player.GetStoryProcess(), 0); }
int chapterOfIdleBattles() { return Data::g_campaign.LastSelectChapter; }

// Returns whether the player has ever won a battle in the chapter.
bool hasVictory(int chapter) {
  // Only a victory opens the next chapter.
  const bool isNextChapterOpen = chapter < newestOpenChapter();
  const Data::CStory* statistics = g_player.GetAStory(static_cast<uint16_t>(chapter));
  return isNextChapterOpen || (statistics && statistics->info.winRate > 0);
}

}  // namespace

CStoryMainLayer* g_pStoryMainLayer = nullptr;

CStoryMainLayer::CStoryMainLayer() : globalPointer_(g_pStoryMainLayer, this) {
  onClick("OnBtn_Guaji_Click", &CStoryMainLayer::OnBtn_Guaji_Click);
  onClick("OnBtn_Boss_Click", &CStoryMainLayer::OnBtn_Boss_Click);
  onClick("OnBtn_BuyBossTime_Click", &CStoryMainLayer::OnBtn_BuyBossTime_Click);
  onClick("OnBtn_Sweep_Click", &CStoryMainLayer::OnBtn_Sweep_Click);
  onClick("OnBtn_Stamina_Click", [](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    Screens::openSharedPopup(Screens::SharedPopup::StaminaBox);
  });
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    closePanel();
  });
}

void CStoryMainLayer::onEnter() {
  CGameLayer::onEnter();
  closePanel();
  scrollToIdleBattles();

  // While a sweep is running, the map always shows the sweep's popup. If no sweep is running but the popup is still
  // open, the player has left the map without starting a sweep. Then the popup closes.
  const uint16_t sweptMission = g_player.missionSweep.missionId;
  if (sweptMission != 0) {
    openMissionSweep(sweptMission);
  } else if (g_pSaoDangLayer) {
    g_pSaoDangLayer->removeFromParent();
  }

  scrollForGuide();
  completeGuideAction(GuideAction::OpenMap);
}

// --- The map ---

// Returns null if the map has no place for the chapter. Only the last chapters can lack a place.
engine::Node* CStoryMainLayer::findPlace(int chapter) const {
  return m_pWorldLayer->find(formatText("m_pMission%d", chapter - 1));
}

void CStoryMainLayer::onNodeLoaded() {
  for (int chapter = 1; chapter <= chapterCount(); ++chapter) {
    engine::Node* place = findPlace(chapter);
    const SChapterBaseData* row = findChapter(chapter);
    if (place && row) fillPlace(*place, *row);
  }
}

void CStoryMainLayer::fillPlace(engine::Node& place, const SChapterBaseData& chapter) {
  if (auto* button = place.childByTag<engine::Button>(TapArea)) {
    button->onClick([this, id = chapter.id](engine::Node*) { OnBtn_Mission_Click(id); });
  }
  if (auto* head = place.childByTag<engine::Sprite>(BossHead)) showMainMonsterHead(*head, chapter.bossMission);
  if (auto* name = place.childByTag<engine::Label>(ChapterName)) name->setText(chapter.name);
  if (auto* level = place.childByTag<engine::Label>(ChapterLevel)) level->setText(formatText("Lv.%d", chapter.level));
}

void CStoryMainLayer::updateLayer() {
  for (int chapter = 1; chapter <= chapterCount(); ++chapter) {
    engine::Node* place = findPlace(chapter);
    if (!place) break;  // later chapters have no place, either
    updatePlace(*place, chapter);
  }
  m_LbTimes->setText(formatText("%d", g_player.bossAttempts));
  stamina->setText(std::to_string(g_player.stamina));

  // The beginner's guide points at a chapter. If the map moved, the finger would point at another place.
  const bool isGuideAtChapter = guideAwaits(GuideAction::ChooseChapter);
  setScrollEnable(!isGuideAtChapter);
}

// Shows whether the chapter is open, and marks the newest chapter and the one with the idle battles.
void CStoryMainLayer::updatePlace(engine::Node& place, int chapter) const {
  const bool isOpen = chapter <= newestOpenChapter();
  const bool isNewest = chapter == newestOpenChapter();
  const bool hasIdleBattles = chapter == chapterOfIdleBattles();
  setNodeVisible(place, NewestMark, isNewest && !hasIdleBattles);
  setNodeVisible(place, OpenGround, isOpen);
  setNodeVisible(place, LockedGround, !isOpen);
  setNodeVisible(place, Lock, !isOpen);
  setNodeVisible(place, Shade, !isOpen);
  if (hasIdleBattles) m_pSelectRect->setPosition(place.position());
}

// Scrolls the chapter of the idle battles into the middle of the window.
void CStoryMainLayer::scrollToIdleBattles() {
  const engine::Node* place = findPlace(chapterOfIdleBattles());
  if (place) m_pScroll->setOffset({0, m_pScroll->size().height / 2 - place->y()});
}

// If the beginner's guide is about to point at the second chapter, scrolls this chapter to the pointing finger. Doesn't
// scroll if the panel has last shown another chapter than the first.
void CStoryMainLayer::scrollForGuide() {
  constexpr float kFingerHeight = 130;  // y coordinate within the scroll view
  constexpr int kFirstChapter = 1, kSecondChapter = 2;
  const bool isSecondChapterNext = g_guide.GuideId == GuideStep::ToSecondTown;
  if (!isSecondChapterNext || panelChapter_ != kFirstChapter) return;

  const engine::Node* place = findPlace(kSecondChapter);
  if (place) m_pScroll->setOffset({0, std::trunc(kFingerHeight - place->y())});
}

void CStoryMainLayer::OnBtn_Mission_Click(int chapter) {
  const bool isPanelOpen = m_pStoryLayer->isVisible();
  if (isWaitingForReply() || isPanelOpen || m_pScroll->isDragging()) return;
  openPanel(chapter);
}

void CStoryMainLayer::OpenLastChapterInf() {
  const bool isPanelOpen = m_pStoryLayer->isVisible();
  if (isWaitingForReply() || isPanelOpen) return;

  int chapter = newestOpenChapter();
  while (chapter > 0 && !findPlace(chapter)) {
    --chapter;
  }
  if (chapter > 0) openPanel(chapter);
}

// --- The panel of a chapter ---

void CStoryMainLayer::openPanel(int chapter) {
  if (chapter > newestOpenChapter()) return showTip(texts::chapterLocked);
  playClickSound();
  panelChapter_ = chapter;
  if (const SChapterBaseData* row = findChapter(chapter)) showChapter(*row);
  m_pStoryLayer->setVisible(true);
  m_pStoryLayer->setX(0);  // closePanel moves it out of the window
  completeGuideAction(GuideAction::ChooseChapter);
}

void CStoryMainLayer::closePanel() {
  constexpr float kRightOfWindow = 480;
  m_pStoryLayer->setVisible(false);
  m_pStoryLayer->setX(kRightOfWindow);
}

// Returns whether the buttons of the panel can react.
bool CStoryMainLayer::isPanelReady() const { return !isWaitingForReply() && m_pStoryLayer->isVisible(); }

void CStoryMainLayer::showChapter(const SChapterBaseData& chapter) {
  m_pMissionName->setText(formatText("%s (%d/%d)", chapter.name, panelChapter_, chapterCount()));

  // The first picture shows the main monster of a random mission.
  std::vector<int32_t> missionIds(chapter.missions.begin(), chapter.missions.end());
  std::erase_if(missionIds, [](int32_t missionId) { return missionId <= 0; });
  if (!missionIds.empty()) {
    const size_t index = engine::randomIndex(missionIds.size());
    showMainMonsterHead(*m_pIcon1, missionIds[index]);
  }
  showMainMonsterHead(*m_pIcon2, chapter.bossMission);
}

// Moves the idle battles to the panel's chapter.
void CStoryMainLayer::OnBtn_Guaji_Click() {
  if (!isPanelReady()) return;
  playClickSound();
  NextBattle::chooseIdleChapter(panelChapter_);
  openBattlePage();
}

// Opens the battle page. First updates the map, because the idle battles may have moved to another chapter.
void CStoryMainLayer::openBattlePage() {
  updateLayer();
  Game::OpenInterface(Page::Battle);
}

// Opens the popup in which the player sweeps the first mission of the chapter.
void CStoryMainLayer::OnBtn_Sweep_Click() {
  const SChapterBaseData* row = findChapter(panelChapter_);
  if (!isPanelReady() || !row) return;
  playClickSound();
  if (!hasVictory(panelChapter_)) return showTip(texts::noVictoryInChapter);
  openMissionSweep(static_cast<uint16_t>(row->missions.front()));
}

// Opens the popup for the sweep of a mission, unless it is open already. The popup belongs to the map, so that the
// player can open other pages while the sweep runs.
void CStoryMainLayer::openMissionSweep(uint16_t missionId) {
  constexpr int kAbovePanel = 20;
  if (g_pSaoDangLayer) return;
  const auto popup = createFromLayout<CSaoDangLayer>("layout/SaoDangLayer.layout");
  popup->Initialize(missionId);
  addChild(popup, kAbovePanel);
}

// --- The boss of the chapter ---

void CStoryMainLayer::BossBattle() {
  NextBattle::chooseBoss(panelChapter_);
  openBattlePage();
}

// Sweeps the boss if the next chapter is open and the player may already sweep bosses. Otherwise starts a battle
// against him. If the player has no attempts left, asks him whether to use a ticket for the battle.
void CStoryMainLayer::OnBtn_Boss_Click() {
  constexpr int kSweepLevelWithoutVip = 30;
  if (!isPanelReady()) return;
  playClickSound();
  if (Data::g_battle.queue.isDue<Data::SeasonDuel>()) return showTip(texts::seasonDuelNotOver);

  const bool isNextChapterOpen = panelChapter_ < newestOpenChapter();
  const bool canSweep = g_player.vipLevel > 0 || g_player.level >= kSweepLevelWithoutVip;
  if (isNextChapterOpen && canSweep) return sweepBoss(panelChapter_);

  if (g_player.bossAttempts <= 0) return offerBossTicket();
  BossBattle();
  completeGuideAction(GuideAction::ChallengeBoss);
}

void CStoryMainLayer::OnBtn_BuyBossTime_Click() {
  if (!isPanelReady()) return;
  playClickSound();
  offerBossAttempt();
}

}  // namespace Halvorn
