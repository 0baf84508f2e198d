#include "Classes/UI/Battle/BattleEndLayer.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Celebration.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/UI/Arena/GuidedDuel.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Heroes/SpareHeroes.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

using Data::g_BattleData;
using Data::g_player;

namespace texts {
constexpr uint32_t soulPoints = 510, honour = 511;
}

// Events of the server's first days (see CPlayer::FindServerEvent).
constexpr int kDoubleExperience = 3;
constexpr int kDoubleSilver = 4;

bool isEventRunning(int eventId) {
  const Data::ServerEvent* event = g_player.FindServerEvent(eventId);
  return event && event->running;
}

// Returns whether the report of a new level opens above this popup. In this case, the popup leaves out its own
// animations, because the report has similar ones.
bool hasNewLevel() { return Data::g_people.lastLevelReport.level < g_player.level; }

bool isWon() { return g_BattleData.result != 0; }

// Returns the experience that the player needs for the next level.
int64_t experienceNeededAt(int level) {
  const auto* row = tables().playerBaseDataList.GetPlayerBaseByID(level);
  return row ? row->experience : 0;
}

float percentOf(int64_t part, int64_t whole) {
  if (whole <= 0) return 0;
  return std::clamp(100 * static_cast<float>(part) / static_cast<float>(whole), 0.0f, 100.0f);
}

}  // namespace

CBattleEndLayer::CBattleEndLayer() {
  onClick("OnBtn_Replay_Click", &CBattleEndLayer::OnBtn_Replay_Click);
  onClick("OnBtn_End_Click", &CBattleEndLayer::OnBtn_End_Click);

  // After a defeat, these buttons lead to better equipment and to better heroes.
  onClick("OnBtn_QH_Click", [this](engine::Node*) {
    constexpr uint64_t kNoHero = 0;
    constexpr uint8_t kAllKinds = 0;
    close();
    openPage<CEquipListLayer>(kNoHero, kAllKinds);
  });
  onClick("OnBtn_WuJiang_Click", [this](engine::Node*) {
    close();
    Game::OpenInterface(Page::Mall);
  });
}

void CBattleEndLayer::onNodeLoaded() {
  Sound::playEffect(isWon() ? "sound/s_win.mp3" : "sound/s_lost.mp3");
  m_pSuccessLayer->setVisible(isWon());
  m_pFailLayer->setVisible(!isWon());
  hideAnimatedNodes();
  m_pRotateLight->run(engine::act::forever(engine::act::rotateBy(5, -360)));

  constexpr float kSecondsBeforeAnimation = 1;
  scheduleOnce(isWon() ? &CBattleEndLayer::cfSuccessTip : &CBattleEndLayer::cfFailTip, kSecondsBeforeAnimation);

  isDuel_ = Data::g_battle.against() != Data::Against::Monsters;
  m_pTrial->setVisible(isDuel_);
  showGains();
  showDrops();
}

void CBattleEndLayer::onEnter() {
  CGameLayer::onEnter();
  if (hasNewLevel()) m_pRotateLight->stopAllActions();
  reportNewLevel();
  GudideFunc();
}

// If the beginner's guide has waited for this battle, it continues now.
void CBattleEndLayer::GudideFunc() { continueGuideAfterBattle(g_BattleData.info.missionId); }

// --- Animations ---

void CBattleEndLayer::hideAnimatedNodes() {
  for (const auto& star : stars_) {
    star->setOpacity(0);
  }
  m_pColorLight->setVisible(false);
  m_pFailTitle->setOpacity(0);
}

// Shows the stars that the player has earned, one after another.
void CBattleEndLayer::cfSuccessTip(float) {
  using namespace engine::act;
  m_pColorLight->setVisible(true);

  const size_t starCount = std::min<size_t>(g_BattleData.result, stars_.size());
  if (hasNewLevel()) {
    for (size_t i = 0; i < starCount; ++i) {
      stars_[i]->setOpacity(255);
    }
    return;
  }
  for (size_t i = 0; i < starCount; ++i) {
    const float secondsUntilShown = 0.1f + 0.3f * static_cast<float>(i);
    stars_[i]->run(sequence(delay(secondsUntilShown), fadeIn(0.1f), scaleTo(0.1f, 1.5f), scaleTo(0.1f, 1)));
  }
  playVictoryAnimation(*this);
}

void CBattleEndLayer::cfFailTip(float) {
  using namespace engine::act;
  m_pFailTitle->setScale(1.3f);
  m_pFailTitle->run(sequence(parallel(fadeIn(0.5f), scaleTo(0.5f, 1)), scaleTo(0.1f, 1.3f), scaleTo(0.1f, 1)));
  m_pSos->run(forever(sequence(rotateBy(0.7f, 10), delay(0.2f), rotateBy(0.7f, -10), delay(0.2f))));
}

// --- Gains ---

// Shows the experience and the rewards. A defeat by monsters brings none, and a duel brings no experience.
void CBattleEndLayer::showGains() {
  const bool isMissionWon = isWon() && !isDuel_;
  const SMissionBaseData* mission =
      isMissionWon ? tables().missionBaseDataList.GetMissionBaseByID(g_BattleData.info.missionId) : nullptr;

  const bool canPlayerGain = g_player.level < Data::kHighestLevel;
  showPlayerExperience(mission && canPlayerGain ? mission->experience : 0);
  giveExperienceToHeroes(mission ? mission->heroExperience : 0);
  if (mission) showMissionRewards(*mission);
  if (isDuel_) showDuelRewards();
  m_pTtfDoubleExp->setVisible(mission && isEventRunning(kDoubleExperience));
  m_pTtfDoubleMoney->setVisible(mission && isEventRunning(kDoubleSilver));
}

// Shows the gained experience, and lets the bar grow from its former value to the present one.
void CBattleEndLayer::showPlayerExperience(int gained) {
  using namespace engine::act;
  m_RoleEXP->setText(std::to_string(gained));

  const int64_t needed = experienceNeededAt(g_player.level);
  const float percentNow = percentOf(g_player.experience, needed);
  const int64_t experienceBefore = int64_t{g_player.experience} - gained;
  const bool hasReachedLevel = experienceBefore < 0;
  if (!hasReachedLevel) {
    m_pSpriteExp->setPercent(percentOf(experienceBefore, needed));
    m_pSpriteExp->run(sequence(delay(1), progressTo(2, percentNow)));
    return;
  }

  // The bar fills up for the former level, and begins again for the new one.
  const int64_t neededBefore = experienceNeededAt(g_player.level - 1);
  m_pSpriteExp->setPercent(percentOf(experienceBefore + neededBefore, neededBefore));
  m_pSpriteExp->run(sequence(delay(1), progressTo(1, 100), progressTo(0.01f, 0), progressTo(1, percentNow)));
}

// Gives each hero of the lineup his experience, and shows it on a node of his own. Hides the other nodes for heroes.
void CBattleEndLayer::giveExperienceToHeroes(int gained) {
  constexpr int kNodeCount = 6;
  int usedNodes = 0;
  for (size_t slot = 0; slot < Data::kLineupSlots && usedNodes < kNodeCount; ++slot) {
    Data::CHero* hero = g_player.GetHeroFromBattleList(slot);
    engine::Node* node = hero ? find(formatText("m_NodeHero%d", usedNodes)) : nullptr;
    if (!node) continue;
    giveExperienceTo(*hero, gained, *node);
    ++usedNodes;
  }
  for (int i = usedNodes; i < kNodeCount; ++i) {
    setShown(engine::Ref<engine::Node>(find(formatText("m_NodeHero%d", i))), false);
  }
}

void CBattleEndLayer::giveExperienceTo(Data::CHero& hero, int gained, engine::Node& node) {
  showHead(engine::Ref<engine::Node>(node.find("head")), HeroLook::of(hero));

  // Some heroes always have the player's level. The others get their experience only here.
  const int levelBefore = hero.GetLevel();
  const bool isDoubled = gained > 0 && isEventRunning(kDoubleExperience);
  if (!sharesPlayersLevel(hero)) {
    const int experience = isDoubled ? 2 * gained : gained;
    hero.LevelUp(static_cast<uint32_t>(experience));
  }

  const bool hasRisen = hero.GetLevel() > levelBefore;
  setChildText(node, "experience", formatText("+%d", gained));
  setChildText(node, "level", formatText("Lv.%d", levelBefore));
  setChildText(node, "after", hasRisen ? formatText("Lv.%d", hero.GetLevel()) : "");
  setShown(engine::Ref<engine::Node>(node.find("arrow")), hasRisen);
  setShown(engine::Ref<engine::Node>(node.find("double")), isDoubled);
}

// Shows the silver. After a stage of the dreamland, also shows the soul points.
void CBattleEndLayer::showMissionRewards(const SMissionBaseData& mission) {
  const bool isDreamland = g_BattleData.pveKind == Data::PVE_DREAMLAND;
  if (!isDreamland) {
    m_RoleSiliver->setText(formatText("%d", mission.silver));
    return;
  }
  m_RoleSiliver->setText(formatText("%d", g_player.stageSilver));
  m_pLabelReward->setText(GameString(texts::soulPoints));
  m_pRealm->setText(formatText("%d", Data::g_campaign.iIncJingHunValue));
}

// Shows the silver and the honour for the guide's duel. The server pays them when the client requests the opponents in
// the arena again, so the amounts are computed here.
void CBattleEndLayer::showDuelRewards() {
  const int silverForVictory = g_player.level * 60;
  const int silver = isWon() ? silverForVictory : silverForVictory * 6 / 10;
  const int honour = isWon() ? 10 : 4;
  m_RoleSiliver->setText(std::to_string(silver));
  m_pLabelReward->setText(GameString(texts::honour));
  m_pRealm->setText(std::to_string(honour));
}

void CBattleEndLayer::showDrops() {
  constexpr size_t kNodeCount = 4;
  const Data::PlayerNumbers::Drops drops = isDuel_ ? Data::PlayerNumbers::Drops{} : g_player.lastDrops;
  m_pNoDrops->setVisible(drops.empty());
  for (size_t i = 0; i < std::min(kNodeCount, drops.size()); ++i) {
    const engine::Ref<engine::Node> node(find(formatText("m_NodeDrop%d", i)));
    const GameNet::_t_SDropItemInfo& drop = drops[i];
    if (node) showThing(node, Thing::fromRecord(drop.kind, drop.id, drop.count, drop.uid));
  }
}

// --- Buttons ---

void CBattleEndLayer::OnBtn_Replay_Click() {
  if (isDuel_) {
    close();
    return playGuidedDuel();
  }

  for (Data::BattleUnit& monster : g_BattleData.monsters) {
    monster.life = monster.maxLife;
  }
  close();
  Game::OpenInterface(Page::Battle);
  if (g_pBattleLayer) g_pBattleLayer->replay();
}

// Closes the popup, and returns to the page on which the player has chosen the battle.
void CBattleEndLayer::OnBtn_End_Click() {
  if (isWaitingForReply()) return;
  close();
  if (isDuel_) return Game::OpenInterface(Page::Arena);

  g_player.lastDrops.clear();
  const int32_t pveKind = g_BattleData.pveKind;
  const bool returnsToAdventureHub = pveKind >= Data::PVE_VALLEY && pveKind <= Data::PVE_STORY_BOSS;
  if (pveKind == Data::PVE_STORY) Game::OpenInterface(Page::StoryMap);
  if (returnsToAdventureHub) Game::OpenInterface(Page::Adventures);
}

}  // namespace Halvorn
