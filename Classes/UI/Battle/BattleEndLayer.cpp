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
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/GuidedDuel.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

using Data::g_BattleData;
using Data::g_player;

namespace texts {
constexpr uint32_t soulPoints = 510, honour = 511;
}

constexpr int kDoubleExperience = 3, kDoubleSilver = 4;  // server events
bool isOn(int event) {
  const Data::ServerEvent* found = g_player.FindServerEvent(event);
  return found && found->running;
}

// Its report celebrates enough.
bool hasNewLevel() { return Data::g_people.lastLevelReport.level < g_player.level; }

bool isWon() { return g_BattleData.result != 0; }

const SMissionBaseData* mission() {
  return tables().missionBaseDataList.GetMissionBaseByID(g_BattleData.info.missionId);
}

}  // namespace

CBattleEndLayer::CBattleEndLayer() {
  onClick("OnBtn_Replay_Click", &CBattleEndLayer::OnBtn_Replay_Click);
  onClick("OnBtn_End_Click", &CBattleEndLayer::OnBtn_End_Click);
  onClick("OnBtn_QH_Click", [this](engine::Node*) {
    close();
    openPage<CEquipListLayer>(0, 0);
  });
  onClick("OnBtn_WuJiang_Click", [this](engine::Node*) {
    close();
    Game::OpenInterface(Page::Mall);
  });
}

void CBattleEndLayer::onNodeLoaded() {
  using namespace engine::act;
  Sound::playEffect(isWon() ? "sound/s_win.mp3" : "sound/s_lost.mp3");
  m_pSuccessLayer->setVisible(isWon());
  m_pFailLayer->setVisible(!isWon());
  for (const auto& star : stars_) {
    star->setOpacity(0);
  }
  m_pColorLight->setVisible(false);
  m_pFailTitle->setOpacity(0);
  m_pRotateLight->run(forever(rotateBy(5, -360)));
  scheduleOnce(isWon() ? &CBattleEndLayer::cfSuccessTip : &CBattleEndLayer::cfFailTip, 1);
  // Other battles begin while this one is looked at.
  isDuel_ = Data::g_battle.against() != Data::Against::Monsters;
  m_pTrial->setVisible(isDuel_);
  const SMissionBaseData* gains = isWon() && !isDuel_ ? mission() : nullptr;
  showPlayer(gains && g_player.level < Data::kHighestLevel ? gains->experience : 0);
  showHeroes(gains ? gains->heroExperience : 0);
  if (gains) showMoney(*gains);
  if (isDuel_) showHonour();
  m_pTtfDoubleExp->setVisible(gains && isOn(kDoubleExperience));
  m_pTtfDoubleMoney->setVisible(gains && isOn(kDoubleSilver));
  showDrops();
}

void CBattleEndLayer::onEnter() {
  CGameLayer::onEnter();
  if (hasNewLevel()) m_pRotateLight->stopAllActions();  // the report has its own
  reportNewLevel();
  GudideFunc();
}

void CBattleEndLayer::cfSuccessTip(float) {
  using namespace engine::act;
  m_pColorLight->setVisible(true);
  const bool isReported = hasNewLevel();
  for (size_t star = 0; star < stars_.size() && star < g_BattleData.result; ++star) {
    const float wait = 0.1f + 0.3f * static_cast<float>(star);
    if (isReported) {
      stars_[star]->setOpacity(255);
    } else {
      stars_[star]->run(sequence(delay(wait), fadeIn(0.1f), scaleTo(0.1f, 1.5f), scaleTo(0.1f, 1)));
    }
  }
  if (!isReported) playVictoryAnimation(*this);
}

void CBattleEndLayer::cfFailTip(float) {
  using namespace engine::act;
  m_pFailTitle->setScale(1.3f);
  m_pFailTitle->run(sequence(parallel(fadeIn(0.5f), scaleTo(0.5f, 1)), scaleTo(0.1f, 1.3f), scaleTo(0.1f, 1)));
  m_pSos->run(forever(sequence(rotateBy(0.7f, 10), delay(0.2f), rotateBy(0.7f, -10), delay(0.2f))));
}

// Where the guide has led the player into this battle, it goes on.
void CBattleEndLayer::GudideFunc() { continueGuideAfterBattle(g_BattleData.info.missionId); }

void CBattleEndLayer::showPlayer(int experience) {
  using namespace engine::act;
  const auto needed = [](int level) {
    const auto* row = tables().playerBaseDataList.GetPlayerBaseByID(level);
    return int64_t{row ? row->experience : 0};
  };
  const auto percent = [](int64_t owned, int64_t all) {
    return all > 0 ? std::clamp(100 * static_cast<float>(owned) / static_cast<float>(all), 0.0f, 100.0f) : 0;
  };
  const int64_t before = int64_t{g_player.experience} - experience, level = needed(g_player.level);
  const float now = percent(g_player.experience, level);
  if (before >= 0) {
    m_pSpriteExp->setPercent(percent(before, level));
    m_pSpriteExp->run(sequence(delay(1), progressTo(2, now)));
  } else {  // the bar runs over the new level
    const int64_t last = needed(g_player.level - 1);
    m_pSpriteExp->setPercent(percent(before + last, last));
    m_pSpriteExp->run(sequence(delay(1), progressTo(1, 100), progressTo(0.01f, 0), progressTo(1, now)));
  }
  m_RoleEXP->setText(std::to_string(experience));
}

void CBattleEndLayer::showMoney(const SMissionBaseData& mission) {
  const bool isDream = g_BattleData.pveKind == Data::PVE_DREAMLAND;
  m_RoleSiliver->setText(formatText("%d", isDream ? g_player.stageSilver : mission.silver));
  if (!isDream) return;
  m_pLabelReward->setText(GameString(texts::soulPoints));
  m_pRealm->setText(formatText("%d", Data::g_campaign.iIncJingHunValue));
}

// The servers pay it when the player looks at his rivals again.
void CBattleEndLayer::showHonour() {
  const int silver = g_player.level * 60;
  m_RoleSiliver->setText(std::to_string(isWon() ? silver : silver * 6 / 10));
  m_pLabelReward->setText(GameString(texts::honour));
  m_pRealm->setText(isWon() ? "10" : "4");
}

void CBattleEndLayer::showHeroes(int experience) {
  constexpr int kRows = 6;
  int row = 0;
  for (size_t place = 0; place < Data::kLineupSlots && row < kRows; ++place) {
    Data::CHero* hero = g_player.GetHeroFromBattleList(place);
    engine::Node* node = hero ? find(formatText("m_NodeHero%d", row)) : nullptr;
    if (!node) continue;
    ++row;
    showHead(engine::Ref<engine::Node>(node->find("head")), HeroLook::of(*hero));
    const int before = hero->GetLevel();
    const bool isDoubled = experience > 0 && isOn(kDoubleExperience);
    // Nobody else gives it to those who don't grow with the player.
    if (!sharesPlayersLevel(*hero)) hero->LevelUp(static_cast<uint32_t>(isDoubled ? 2 * experience : experience));
    const bool hasRisen = hero->GetLevel() > before;
    setChildText(*node, "experience", formatText("+%d", experience));
    setChildText(*node, "level", formatText("Lv.%d", before));
    setChildText(*node, "after", hasRisen ? formatText("Lv.%d", hero->GetLevel()) : "");
    setShown(engine::Ref<engine::Node>(node->find("arrow")), hasRisen);
    setShown(engine::Ref<engine::Node>(node->find("double")), isDoubled);
  }
  for (; row < kRows; ++row) {
    setShown(engine::Ref<engine::Node>(find(formatText("m_NodeHero%d", row))), false);
  }
}

void CBattleEndLayer::showDrops() {
  const auto drops = isDuel_ ? Data::CPlayer::Drops{} : g_player.lastDrops;
  m_pNoDrops->setVisible(drops.empty());
  for (size_t i = 0; i < 4; ++i) {
    const engine::Ref<engine::Node> holder(find(formatText("m_NodeDrop%d", i)));
    if (holder && i < drops.size()) {
      showThing(holder, Thing::fromRecord(drops[i].kind, drops[i].id, drops[i].count, drops[i].uid));
    }
  }
}

// Only what the record tells: whatever it brought has been given.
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

void CBattleEndLayer::OnBtn_End_Click() {
  if (isWaitingForReply()) return;
  close();
  if (isDuel_) return Game::OpenInterface(Page::Arena);
  g_player.lastDrops.clear();
  if (g_BattleData.pveKind == Data::PVE_STORY) Game::OpenInterface(Page::StoryMap);
  if (g_BattleData.pveKind >= Data::PVE_VALLEY && g_BattleData.pveKind <= Data::PVE_STORY_BOSS) {
    Game::OpenInterface(Page::Adventures);
  }
}

}  // namespace Halvorn
