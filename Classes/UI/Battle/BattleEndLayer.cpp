#include "Classes/UI/Battle/BattleEndLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Inside.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/GuidedDuel.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

using Data::g_BattleData;
using Data::g_player;

namespace texts {
constexpr uint32_t soulPoints = 510, honour = 511;
}

bool isWon() { return g_BattleData.result != 0; }

const SMissionBaseData* mission() {
  return CGameDataManager::Instance->missionBaseDataList.GetMissionBaseByID(g_BattleData.info.missionId);
}

}  // namespace

CBattleEndLayer::CBattleEndLayer() {
  onClick("OnBtn_Replay_Click", &CBattleEndLayer::OnBtn_Replay_Click);
  onClick("OnBtn_End_Click", &CBattleEndLayer::OnBtn_End_Click);
  const auto lead = [this](const char* button, int page) {
    onClick(button, [this, page](engine::Node*) {
      close();
      Game::OpenInterface(page);
    });
  };
  lead("OnBtn_QH_Click", Page::EquipList);
  lead("OnBtn_WuJiang_Click", Page::Mall);
}

void CBattleEndLayer::onNodeLoaded() {
  Sound::playEffect(isWon() ? "sound/s_win.mp3" : "sound/s_lost.mp3");
  m_pSuccessLayer->setVisible(isWon());
  m_pFailLayer->setVisible(!isWon());
  for (int star = 0; star < 3; ++star) {
    using namespace engine::act;
    engine::Node* node = find(formatText("m_Star%d", star));
    if (!node) continue;
    node->setOpacity(0);
    const float wait = 1.1f + 0.3f * static_cast<float>(star);
    if (star < g_BattleData.result)
      node->run(sequence(delay(wait), fadeIn(0.1f), scaleTo(0.1f, 1.5f), scaleTo(0.1f, 1)));
  }
  // Other battles begin while this one is looked at.
  isDuel_ = Data::g_battle.mPVPorPVE == 2;
  m_pTrial->setVisible(isDuel_);
  const SMissionBaseData* gains = isWon() && !isDuel_ ? mission() : nullptr;
  showPlayer(gains && g_player.level < Data::kHighestLevel ? gains->experience : 0);
  showHeroes(gains ? gains->heroExperience : 0);
  if (gains) showMoney(*gains);
  if (isDuel_) showHonour();
  showDrops();
}

void CBattleEndLayer::showPlayer(int experience) {
  const auto* level = CGameDataManager::Instance->playerBaseDataList.GetPlayerBaseByID(g_player.level);
  const auto needed = static_cast<float>(level ? level->experience : 0);
  const auto percent = [&](float owned) { return needed > 0 ? std::clamp(100 * owned / needed, 0.0f, 100.0f) : 0; };
  const auto now = static_cast<float>(g_player.experience), before = now - static_cast<float>(experience);
  m_pSpriteExp->setPercent(percent(before));
  m_pSpriteExp->run(engine::act::sequence(engine::act::delay(1), engine::act::progressTo(2, percent(now))));
  m_RoleEXP->setText(formatText("%d", experience));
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
    const Data::CHero* hero = g_player.GetHeroFromBattleList(place);
    engine::Node* node = hero ? find(formatText("m_NodeHero%d", row)) : nullptr;
    if (!node) continue;
    ++row;
    showHead(engine::Ref<engine::Node>(node->find("head")), HeroHead::of(*hero));
    write(*node, "experience", formatText("+%d", experience));
    write(*node, "level", formatText("Lv.%d", hero->GetLevel()));
  }
  for (; row < kRows; ++row)
    setShown(engine::Ref<engine::Node>(find(formatText("m_NodeHero%d", row))), false);
}

void CBattleEndLayer::showDrops() {
  const auto drops = isDuel_ ? Data::CPlayer::Drops{} : g_player.lastDrops;
  m_pNoDrops->setVisible(drops.empty());
  for (size_t i = 0; i < 4; ++i) {
    const engine::Ref<engine::Node> holder(find(formatText("m_NodeDrop%d", i)));
    if (holder && i < drops.size())
      showThing(holder, Thing::dropped(drops[i].kind, drops[i].id, drops[i].count, drops[i].uid));
  }
}

// Only what the record tells: whatever it brought has been given.
void CBattleEndLayer::OnBtn_Replay_Click() {
  if (isDuel_) {
    close();
    return playGuidedDuel();
  }
  for (Data::BattleUnit& monster : g_BattleData.monsters)
    monster.life = monster.maxLife;
  close();
  Game::OpenInterface(Page::Battle);
  if (g_pBattleLayer) g_pBattleLayer->replay();
}

void CBattleEndLayer::OnBtn_End_Click() {
  if (busy()) return;
  close();
  if (isDuel_) return Game::OpenInterface(Page::Arena);
  g_player.lastDrops.clear();
  if (g_BattleData.pveKind == Data::PVE_STORY) Game::OpenInterface(Page::StoryMap);
  if (g_BattleData.pveKind >= Data::PVE_BHG && g_BattleData.pveKind <= Data::PVE_SINGLE_BOSS)
    Game::OpenInterface(Page::Adventures);
}

}  // namespace Halvorn
