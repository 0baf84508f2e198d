#include "Classes/UI/Campaign/StoryMainLayer.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Battle.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Campaign/SaoDangLayer.h"
#include "engine/Button.h"
#include "engine/Device.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::BossPayment;

namespace texts {
constexpr uint32_t locked = 813, notWonYet = 1855;
constexpr uint32_t duelRuns = 1477, bossRuns = 789;
constexpr uint32_t noAttempts = 372, noSweeps = 260, spentToday = 60, enough = 791, noneLeft = 695, noIngots = 303;
constexpr uint32_t useTicket = 823, sweepWithTicket = 790, buy = 694;
}  // namespace texts

constexpr int kMostAttempts = 30;
constexpr const char* kQuestion = "texture/picture/lb_tips.png";  // the title of what is asked

// What layout/story/Chapter.layout has, by tag.
enum Mark { Button = 1000, Boss, Newest, Decoration, LockedGround, OpenGround, Lock, Shade, Name, Level };

void showMark(engine::Node& place, Mark mark, bool shown) {
  if (engine::Node* node = place.childByTag(mark)) node->setVisible(shown);
}

const SChapterBaseData* rowOf(int chapter) { return tables().chapterBaseDataList.GetChapterBaseByID(chapter); }

int openChapters() { return std::max<int>(g_player.GetStoryProcess(), 0); }

uint32_t tickets() { return g_player.CountOf(GameNet::kBossTicket); }

// The next attempt against a boss that the player can buy today.
struct BossOffer {
  int left, price;
};
BossOffer bossOffer() {
  const int bought = static_cast<int8_t>(g_player.bossAttemptsBought);
  return {.left = tables().bossBuyVipData.GetBossBuyTImesByVipLevel(g_player.vipLevel) - bought,
          .price = tables().bossBuyData.GetCostByID(static_cast<uint32_t>(bought + 1))};
}

void askToBuy(const char* title, std::function<void()> buy) {
  const BossOffer offer = bossOffer();
  showConfirmationBox({.text = gameText(texts::buy, offer.price, +g_player.vipLevel, offer.left),
                       .titlePicture = title,
                       .yes = std::move(buy)});
}

void buyAttempts() {
  const BossOffer offer = bossOffer();
  if (offer.left <= 0) return showTip(texts::noneLeft);
  if (!requireIngots(offer.price, texts::noIngots)) return;
  GameNet::Request(2, 35, 1).U8(g_player.bossAttemptsBought).Send(GameNet::Wait::SpinnerAfterSecond);
  report("购买boss挑战次数");
  analytics::reportPurchase("购买boss挑战次数", 1, offer.price);
}

void reportTicket() { report("使用道具", {{"goodsName", "BOSS挑战券"}, {"number", "1"}}); }

void useTicket() {
  const Data::CItem* ticket = g_player.GetItemById(GameNet::kBossTicket);
  if (ticket && GameNet::requestItemUse(ticket->uid, 1)) reportTicket();
}

void sweepWithTicket(int chapter) {
  if (GameNet::requestBossSweep(static_cast<uint16_t>(chapter), BossPayment::Ticket)) reportTicket();
}

void sweepAsVip(int chapter) {
  GameNet::requestBossSweep(static_cast<uint16_t>(chapter), BossPayment::Purchase);
  report("VIP购买boss挑战次数");
  analytics::reportPurchase("BOSS战扫荡", 1, bossOffer().price);
}

void reportSweep(int chapter) { report("BOSS战扫荡", {{"chapterId", std::to_string(chapter)}}); }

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
    showPanel(false);
  });
}

// --- The map ---

int CStoryMainLayer::chapterCount() const { return tables().chapterBaseDataList.size(); }

engine::Node* CStoryMainLayer::place(int chapter) const {
  return m_pWorldLayer->find(formatText("m_pMission%d", chapter - 1));
}

void CStoryMainLayer::onNodeLoaded() {
  for (int chapter = 1; chapter <= chapterCount(); ++chapter) {
    engine::Node* node = place(chapter);
    const SChapterBaseData* row = rowOf(chapter);
    if (!node || !row) continue;
    if (auto* button = node->childByTag<engine::Button>(Button)) {
      button->onClick([this, chapter](engine::Node*) { OnBtn_Mission_Click(chapter); });
    }
    if (auto* boss = node->childByTag<engine::Sprite>(Boss)) showEnemy(*boss, row->bossMission);
    if (auto* name = node->childByTag<engine::Label>(Name)) name->setText(row->name);
    if (auto* level = node->childByTag<engine::Label>(Level)) level->setText(formatText("Lv.%d", row->level));
  }
}

void CStoryMainLayer::onEnter() {
  CGameLayer::onEnter();
  showPanel(false);
  if (const engine::Node* node = place(Data::g_campaign.LastSelectChapter)) {
    m_pScroll->setOffset({0, m_pScroll->size().height / 2 - node->y()});
  }

  // A running sweep lies on the map; a choice that was left open is forgotten.
  if (g_player.missionSweep.missionId) {
    showStageSweep(g_player.missionSweep.missionId);
  } else if (g_pSaoDangLayer) {
    g_pSaoDangLayer->removeFromParent();
  }

  if (const engine::Node* second = place(2); second && g_guide.GuideId == GuideStep::ToSecondTown && selected_ == 1) {
    m_pScroll->setOffset({0, std::trunc(130 - second->y())});
  }
  completeGuideAction(GuideAction::OpenMap);
}

void CStoryMainLayer::showStageSweep(uint16_t missionId) {
  constexpr int kAbovePanel = 20;
  if (g_pSaoDangLayer) return;
  const auto popup = createFromLayout<CSaoDangLayer>("layout/SaoDangLayer.layout");
  popup->Initialize(missionId);
  addChild(popup, kAbovePanel);
}

void CStoryMainLayer::updateLayer() {
  const int open = openChapters(), current = Data::g_campaign.LastSelectChapter;
  for (int chapter = 1; chapter <= chapterCount(); ++chapter) {
    engine::Node* node = place(chapter);
    if (!node) break;
    const bool isOpen = chapter <= open;
    showMark(*node, Newest, chapter == open && chapter != current);
    showMark(*node, OpenGround, isOpen);
    for (const Mark mark : {LockedGround, Lock, Shade}) {
      showMark(*node, mark, !isOpen);
    }
    if (chapter == current) m_pSelectRect->setPosition(node->position());
  }
  m_LbTimes->setText(formatText("%d", g_player.bossAttempts));
  stamina->setText(std::to_string(g_player.stamina));
  setScrollEnable(!guideAwaits(GuideAction::ChooseChapter));  // the guide points at a chapter
}

// --- The panel of a chapter ---

void CStoryMainLayer::showPanel(bool shown) {
  m_pStoryLayer->setVisible(shown);
  m_pStoryLayer->setX(shown ? 0 : 480);
}

void CStoryMainLayer::OnBtn_Mission_Click(int chapter) {
  if (isWaitingForReply() || m_pStoryLayer->isVisible() || m_pScroll->isDragging()) return;
  choose(chapter);
}

void CStoryMainLayer::OpenLastChapterInf() {
  int newest = openChapters();
  while (newest > 0 && !place(newest)) {
    --newest;
  }
  if (newest > 0 && !isWaitingForReply() && !m_pStoryLayer->isVisible()) choose(newest);
}

void CStoryMainLayer::choose(int chapter) {
  if (chapter > openChapters()) return showTip(texts::locked);
  playClickSound();
  selected_ = chapter;
  if (const SChapterBaseData* row = rowOf(chapter)) {
    m_pMissionName->setText(formatText("%s (%d/%d)", row->name, chapter, chapterCount()));
    std::vector<int32_t> missions(row->missions.begin(), row->missions.end());
    std::erase_if(missions, [](int32_t mission) { return mission <= 0; });
    if (!missions.empty()) showEnemy(*m_pIcon1, missions[engine::randomIndex(missions.size())]);
    showEnemy(*m_pIcon2, row->bossMission);
  }
  showPanel(true);
  completeGuideAction(GuideAction::ChooseChapter);
}

void CStoryMainLayer::fight(bool boss) {
  NextBattle::chooseChapter(selected_, boss);
  updateLayer();
  Game::OpenInterface(Page::Battle);
}

void CStoryMainLayer::OnBtn_Guaji_Click() {
  if (isWaitingForReply() || !m_pStoryLayer->isVisible()) return;
  playClickSound();
  fight(false);
}

// Costs stamina, and nobody has to watch.
void CStoryMainLayer::OnBtn_Sweep_Click() {
  const SChapterBaseData* row = rowOf(selected_);
  if (isWaitingForReply() || !row || !m_pStoryLayer->isVisible()) return;
  playClickSound();
  const Data::CStory* story = g_player.GetAStory(static_cast<uint16_t>(selected_));
  const bool isWon =
      selected_ < openChapters() || (story && story->info.winRate > 0);  // the next one opens by a victory
  if (!isWon) return showTip(texts::notWonYet);
  showStageSweep(static_cast<uint16_t>(row->missions.front()));
}

// --- Its boss ---

void CStoryMainLayer::BossBattle() { fight(true); }

void CStoryMainLayer::OnBtn_Boss_Click() {
  constexpr int kSweepsFromLevel = 30;
  if (isWaitingForReply() || !m_pStoryLayer->isVisible()) return;
  playClickSound();
  if (Data::g_battle.queue.isDue<Data::SeasonDuel>()) return showTip(texts::duelRuns);
  const bool maySweep = g_player.vipLevel > 0 || g_player.level >= kSweepsFromLevel;
  selected_ < openChapters() && maySweep ? sweepBoss() : challengeBoss();
}

void CStoryMainLayer::challengeBoss() {
  if (g_player.bossAttempts > 0) {
    BossBattle();
    return completeGuideAction(GuideAction::ChallengeBoss);
  }
  if (tickets() == 0) return showTip(texts::noAttempts);
  showConfirmationBox({.text = GameString(texts::useTicket), .titlePicture = kQuestion, .yes = useTicket});
}

void CStoryMainLayer::sweepBoss() {
  if (!requireRoomForDrops()) return;
  if (Data::g_battle.queue.isFighting<Data::BossBattle>()) return showTip(texts::bossRuns);
  if (g_player.bossAttempts > 0) {
    GameNet::requestBossSweep(static_cast<uint16_t>(selected_), BossPayment::Attempt);
  } else if (tickets() > 0) {
    showConfirmationBox({.text = gameText(texts::sweepWithTicket, tickets()),
                         .titlePicture = kQuestion,
                         .yes = [chapter = selected_] { sweepWithTicket(chapter); }});
  } else if (g_player.bossAttemptsBought == 0) {
    return showTip(texts::noSweeps);
  } else if (const BossOffer offer = bossOffer(); offer.left <= 0) {
    return showTip(texts::spentToday);
  } else if (!requireIngots(offer.price, texts::noIngots)) {
    return;
  } else {
    askToBuy(kQuestion, [chapter = selected_] { sweepAsVip(chapter); });
  }
  reportSweep(selected_);
}

// --- More attempts ---

void CStoryMainLayer::OnBtn_BuyBossTime_Click() {
  if (isWaitingForReply() || !m_pStoryLayer->isVisible()) return;
  playClickSound();
  if (g_player.bossAttempts >= kMostAttempts) return showTip(texts::enough);
  askToBuy("texture/picture/lb_buyPKTimes.png", buyAttempts);
}

}  // namespace Halvorn
