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

// Returns whether the report of a new level opens above this popup. In this case, the popup shows no animations of its
// own, because the report has similar ones.
bool hasNewLevel() { return Data::g_people.lastLevelReport.level < g_player.level; }

bool isWon() { return g_BattleData.result != 0; }

// Returns the experience that a player of this level needs for the next one.
int64_t experienceNeededAt(int level) {
  const auto* row = tables().playerBaseDataList.GetPlayerBaseByID(level);
  return row ? row->experience : 0;
}

float percentOf(int64_t part, int64_t whole) {
  if (whole <= 0) return 0;
  return std::clamp(100 * static_cast<float>(part) / static_cast<float>(whole), 0.0f, 100.0f);
}

// --- Experience of the heroes ---

bool isExperienceDoubled(int gained) { return gained > 0 && isEventRunning(kDoubleExperience); }

// Gives a hero his experience. Heroes who always have the player's level can't gain any.
void giveExperience(Data::CHero& hero, int gained) {
  if (sharesPlayersLevel(hero)) return;
  const int experience = isExperienceDoubled(gained) ? 2 * gained : gained;
  hero.LevelUp(static_cast<uint32_t>(experience));
}

// Shows a hero's experience and level. The experience is shown without the doubling, because the sign "*2" stands
// beside it.
void showHeroExperience(const engine::Node& heroNode, int gained, int levelBefore, int levelNow) {
  const bool hasRisen = levelNow > levelBefore;
  setChildText(heroNode, "experience", formatText("+%d", gained));
  setChildText(heroNode, "level", formatText("Lv.%d", levelBefore));
  setChildText(heroNode, "after", hasRisen ? formatText("Lv.%d", levelNow) : "");
  setShown(engine::Ref<engine::Node>(heroNode.find("arrow")), hasRisen);
  setShown(engine::Ref<engine::Node>(heroNode.find("double")), isExperienceDoubled(gained));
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

  // The guided duel is the only duel after which this popup opens.
  isGuidedDuel_ = Data::g_battle.against() != Data::Against::Monsters;
  m_pTrial->setVisible(isGuidedDuel_);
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

// Shows the stars that the player has earned. They appear one after another, or all at once if the report of a new
// level covers this popup.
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

// Shows the experience and the rewards. A defeat by monsters brings neither, and the guided duel brings only rewards.
void CBattleEndLayer::showGains() {
  const bool isMissionWon = isWon() && !isGuidedDuel_;  // a mission is a battle against monsters
  const SMissionBaseData* mission =
      isMissionWon ? tables().missionBaseDataList.GetMissionBaseByID(g_BattleData.info.missionId) : nullptr;

  const bool canPlayerGain = g_player.level < Data::kHighestLevel;
  showPlayerExperience(mission && canPlayerGain ? mission->experience : 0);
  giveExperienceToHeroes(mission ? mission->heroExperience : 0);
  if (mission) showMissionRewards(*mission);
  if (isGuidedDuel_) showDuelRewards();
  m_pTtfDoubleExp->setVisible(mission && isEventRunning(kDoubleExperience));
  m_pTtfDoubleMoney->setVisible(mission && isEventRunning(kDoubleSilver));
}

// Shows the gained experience, and lets the bar grow from its former value to the present one.
void CBattleEndLayer::showPlayerExperience(int gained) {
  using namespace engine::act;
  m_RoleEXP->setText(std::to_string(gained));

  // The experience counts from 0 on each level. So if the player has gained more than he has now, the battle has raised
  // his level.
  const int64_t needed = experienceNeededAt(g_player.level);
  const float percentNow = percentOf(g_player.experience, needed);
  const int64_t experienceBefore = int64_t{g_player.experience} - gained;
  const bool hasRisen = experienceBefore < 0;
  if (!hasRisen) {
    m_pSpriteExp->setPercent(percentOf(experienceBefore, needed));
    m_pSpriteExp->run(sequence(delay(1), progressTo(2, percentNow)));
    return;
  }

  // The bar fills up for the former level, and begins again for the new one.
  const int64_t neededInFormerLevel = experienceNeededAt(g_player.level - 1);
  const int64_t experienceInFormerLevel = neededInFormerLevel + experienceBefore;
  m_pSpriteExp->setPercent(percentOf(experienceInFormerLevel, neededInFormerLevel));
  m_pSpriteExp->run(sequence(delay(1), progressTo(1, 100), progressTo(0.01f, 0), progressTo(1, percentNow)));
}

// Gives the experience to each hero of the lineup, and shows the hero on a node of his own. Hides the remaining nodes.
void CBattleEndLayer::giveExperienceToHeroes(int gained) {
  constexpr int kNodeCount = 6;
  int usedNodes = 0;
  for (size_t slot = 0; slot < Data::kLineupSlots && usedNodes < kNodeCount; ++slot) {
    Data::CHero* hero = g_player.GetHeroFromBattleList(slot);
    const engine::Node* heroNode = hero ? find(formatText("m_NodeHero%d", usedNodes)) : nullptr;
    if (!heroNode) continue;

    showHead(engine::Ref<engine::Node>(heroNode->find("head")), HeroLook::of(*hero));
    const int levelBefore = hero->GetLevel();
    giveExperience(*hero, gained);
    showHeroExperience(*heroNode, gained, levelBefore, hero->GetLevel());
    ++usedNodes;
  }
  for (int i = usedNodes; i < kNodeCount; ++i) {
    setShown(engine::Ref<engine::Node>(find(formatText("m_NodeHero%d", i))), false);
  }
}

// Shows the silver. After a stage of the dreamland, also shows the soul points.
void CBattleEndLayer::showMissionRewards(const SMissionBaseData& mission) {
  const bool isDreamland = g_BattleData.pveKind == Data::PVE_DREAMLAND;
  if (!isDreamland) {
    m_RoleSiliver->setText(formatText("%d", mission.silver));
    return;
  }

  // The mission table lacks the rewards for stages of the dreamland. The server has sent them.
  m_RoleSiliver->setText(formatText("%d", g_player.stageSilver));
  m_pLabelReward->setText(GameString(texts::soulPoints));
  m_pRealm->setText(formatText("%d", Data::g_campaign.iIncJingHunValue));
}

// Shows the silver and the honour for the guided duel. The client computes the amounts itself, because the server pays
// them only when the client next requests the opponents in the arena.
void CBattleEndLayer::showDuelRewards() {
  const int silverPerLevel = isWon() ? 60 : 36;
  const int silver = silverPerLevel * g_player.level;
  const int honour = isWon() ? 10 : 4;
  m_RoleSiliver->setText(std::to_string(silver));
  m_pLabelReward->setText(GameString(texts::honour));
  m_pRealm->setText(std::to_string(honour));
}

// Shows the first drops of the battle. The guided duel has none.
void CBattleEndLayer::showDrops() {
  constexpr size_t kNodeCount = 4;
  const Data::PlayerNumbers::Drops noDrops;
  const Data::PlayerNumbers::Drops& drops = isGuidedDuel_ ? noDrops : g_player.lastDrops;
  m_pNoDrops->setVisible(drops.empty());
  for (size_t i = 0; i < std::min(kNodeCount, drops.size()); ++i) {
    const engine::Ref<engine::Node> node(find(formatText("m_NodeDrop%d", i)));
    const GameNet::_t_SDropItemInfo& drop = drops[i];
    if (node) showThing(node, Thing::fromRecord(drop.kind, drop.id, drop.count, drop.uid));
  }
}

// --- Buttons ---

void CBattleEndLayer::OnBtn_Replay_Click() {
  if (isGuidedDuel_) {
    close();
    return playGuidedDuel();
  }

  // The monsters begin the replay with full life.
  for (Data::BattleUnit& monster : g_BattleData.monsters) {
    monster.life = monster.maxLife;
  }
  close();
  Game::OpenInterface(Page::Battle);
  if (g_pBattleLayer) g_pBattleLayer->replay();
}

// Closes the popup, and opens the page to which the battle belongs.
void CBattleEndLayer::OnBtn_End_Click() {
  if (isWaitingForReply()) return;
  close();
  if (isGuidedDuel_) return Game::OpenInterface(Page::Arena);

  g_player.lastDrops.clear();  // later popups must not show these drops
  switch (g_BattleData.pveKind) {
    case Data::PVE_STORY:
      Game::OpenInterface(Page::StoryMap);
      break;
    case Data::PVE_VALLEY:
    case Data::PVE_RUSH_RIVER:
    case Data::PVE_DREAMLAND:
    case Data::PVE_STORY_BOSS:  // not to the story map, for an unknown reason
      Game::OpenInterface(Page::Adventures);
      break;
    default:
      break;
  }
}

}  // namespace Halvorn
