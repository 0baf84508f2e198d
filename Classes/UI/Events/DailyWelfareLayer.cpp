#include "Classes/UI/Events/DailyWelfareLayer.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Equipment/PackageLayer.h"
#include "Classes/UI/Events/MonthSignLayer.h"
#include "Classes/UI/Events/RewardMainLayer.h"
#include "Classes/UI/Guild/Trade.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/Hub/Markers.h"
#include "Classes/UI/People/GiftCodeLayer.h"

namespace Halvorn {

namespace {

using Data::g_events;
using Data::g_player;
using GameNet::Request, GameNet::Wait;

// --- The 21 tasks: from when they are offered, and where they are done ---

struct Task {
  int level = 0;
  int vip = 0;
  int combatPower = 0;
  bool inGuild = false;
  bool (*isPossible)() = nullptr;  // always, when there is none

  int page = 0;
  void (*open)() = nullptr;      // in place of a page
  const char* button = nullptr;  // of the hub
  int guildAction = -1;          // goes on in the guild's hall
};
constexpr const char* kGuild = "OnMain_Union_Click";

// Most acupoints ask for a higher level than the one before, and a new meridian for its material.
bool canOpenAcupoint() {
  const auto* next = tables().acupointBaseData.find(Data::g_heroes.iAcupointID);
  return next && g_player.level >= next->level &&
         (next->group <= Data::g_heroes.iAcupointGroupID ||
          std::cmp_greater_equal(g_player.CountOf(next->material), next->materialCount));
}

// Nobody sets out without one. Until the hall has told of the guild, it may have one.
bool mayHaveCamp() { return Data::g_united.level == 0 || Data::g_united.campLevel > 0; }

// The first partner of whom that holds; those who fight go before.
bool openPartnerWho(bool (*suits)(int partner)) {
  for (const bool fights : {true, false}) {
    for (int i = 0; i < tables().heroBaseDataList.partnerCount(); ++i) {
      if (!suits(i) || (fights && partner(i)->position < 0)) continue;
      openPartner(i);
      return true;
    }
  }
  return false;
}

void openTrainee() {
  if (!openPartnerWho([](int i) { return partnerLock(i).empty(); })) openLeadHero();
}

bool wearsWhatCanRise(const Data::CHero* hero) {
  for (uint8_t kind = 1; hero && kind <= kEquipKinds.size(); ++kind) {
    const Data::CEquip* piece = hero->GetEquip(kind);
    if (piece && piece->enhanceLevel < piece->GetMaxEnhanceLevel()) return true;
  }
  return false;
}

// Whoever wears something that can still be enhanced; where there is nobody, the pieces in the bag.
void openEnhancement() {
  if (wearsWhatCanRise(g_player.GetHeroFromDisplayList(0))) return openLeadHero();
  if (openPartnerWho([](int i) { return wearsWhatCanRise(partner(i)); })) return;
  Game::OpenInterface(Page::Bag);
  if (auto* bag = findOpenScreen<CPackageLayer>()) bag->open(CPackageLayer::Equipment);
}

constexpr std::array<Task, 21> kTasks = {{
    {.page = Page::StoryMap},
    {.button = "OnMain_Chat_Click"},
    {.page = Page::Battle},
    {.level = 10, .combatPower = kArenaBattleValue, .button = "OnMain_Jingji_Click"},
    {.level = 15, .open = openTrainee},
    {.level = 30, .button = "OnMain_War_Click"},
    {.button = "OnMain_Smelt_Click"},
    {.level = 5, .button = "OnMain_Shop_Click"},
    {.level = 30, .button = "OnMain_Mingmen_Click"},
    {.level = kGuildLevel, .vip = 2, .inGuild = true, .isPossible = hasGatherer, .button = kGuild, .guildAction = 9},
    {.level = kGuildLevel, .inGuild = true, .isPossible = mayHaveCamp, .button = kGuild, .guildAction = 10},
    {.level = kGuildLevel, .inGuild = true, .isPossible = mayHaveCamp, .button = kGuild, .guildAction = 11},
    {.level = kGuildLevel, .inGuild = true, .button = kGuild, .guildAction = 12},
    {.level = 20, .button = "OnBtn_DemonsBattle_Click"},
    {.level = 10, .button = "OnBtn_RushRiver_Click"},
    {.level = 5, .button = "OnMain_Smelt_Click"},
    {.level = 5, .open = openEnhancement},
    {.level = 35, .isPossible = canOpenAcupoint, .open = openLeadHero},
    {},  // never offered
    {.level = 16, .button = "OnBtn_Manmon_Click"},
    {.level = 40, .button = "OnBtn_ReincarnationChapterLayer_Click"},
}};
constexpr int kNeverOffered = 18;

bool isOpen(const Task& task) {
  return g_player.level >= task.level && g_player.vipLevel >= task.vip && (!task.inGuild || Data::g_united.id > 0) &&
         g_player.LeadHeroCombatPower() >= task.combatPower && (!task.isPossible || task.isPossible());
}

const WelfareInfo* rowOf(int task) {
  return tables().welfareInfoData.getWelfareDetailInfo(static_cast<uint32_t>(task + 1));
}
int doneTimes(int task) { return g_events.finishCount[static_cast<size_t>(task)]; }
bool isFinished(int task) { return doneTimes(task) >= rowOf(task)->times; }

// Those with a reward to claim first; they stay even when their feature has closed to the player.
std::vector<int> offered() {
  std::vector<int> tasks;
  for (int task = 0; task < static_cast<int>(kTasks.size()); ++task) {
    const auto place = static_cast<size_t>(task);
    if (task == kNeverOffered || g_events.isReceiveReward[place] || !rowOf(task)) continue;
    if (isFinished(task) || isOpen(kTasks[place])) tasks.push_back(task);
  }
  std::ranges::stable_partition(tasks, isFinished);
  return tasks;
}

}  // namespace

// --- One task ---

CDailyTaskRow::CDailyTaskRow() {
  onClick("OnBtn_Go_Click", &CDailyTaskRow::OnBtn_Go_Click);
  onClick("OnBtn_Get_Click", &CDailyTaskRow::OnBtn_Get_Click);
}

void CDailyTaskRow::Initialize(int task) {
  task_ = task;
  const WelfareInfo& row = *rowOf(task);
  picture->setPicture(formatText("texture/picture/welfare_%d.png", row.picture - 1));
  name->setText(row.name);
  description->setText(row.description);
  const std::string rewarded = lookOf(Thing::of(row.reward)).name;
  reward->setText(rewarded.empty() ? "" : formatText("%s:%d", rewarded, row.reward.count));
  showOwnedAndNeeded(progress, std::min(doneTimes(task), row.times), row.times);
  m_pBtnGo->setVisible(!isFinished(task));
  m_pBtnGet->setVisible(isFinished(task));
}

void CDailyTaskRow::OnBtn_Go_Click() {
  const Task& task = kTasks[static_cast<size_t>(task_)];
  Request(2, 53, 1).U8(static_cast<uint8_t>(task_ + 1)).Send();
  Data::g_guild.GHEnterFlag = task.guildAction;
  if (auto* popup = findOpenScreen<CDailyWelfareLayer>()) popup->removeFromParent();
  if (task.button) return openFromHub(task.button);
  playClickSound();
  task.open ? task.open() : Game::OpenInterface(task.page);
}

void CDailyTaskRow::OnBtn_Get_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  Request(2, 66, 1).U8(static_cast<uint8_t>(task_ + 1)).Send(Wait::SpinnerAtOnce, Data::ClaimedTask{task_});
}

// --- The hub ---

CDailyWelfareLayer::CDailyWelfareLayer() {
  Data::g_guild.GHEnterFlag = -1;
  onClick("OnBtn_Exchange_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGiftCodeLayer>();
  });
}

void CDailyWelfareLayer::onNodeLoaded() {
  m_pBtnExchange->setVisible(Config::showsAllFeatures());
  tabs_.add(
      m_pBtnAssist,
      [this] {
        tasks_ = RowList::createAt(m_pContainer, [this](int index) -> engine::Ref<engine::Node> {
          const auto row = createFromLayout<CDailyTaskRow>("layout/DailyTaskItem.layout");
          row->Initialize(shown_[static_cast<size_t>(index)]);
          return row;
        });
        return tasks_;
      },
      pages);
  tabs_.add(
      m_pBtnGift,
      [this] {
        gifts_ = CRewardMainTableViewLayer::createAt(m_pScopeLayer);
        return m_pDailyRewardLayer;
      },
      pages);
  tabs_.add(
      m_pBtnDailySign, [] { return createFromLayout<MonthSignLayer>("layout/hd/MonthSignLayer.layout"); },
      m_pContainerSignNode);
  tabs_.choose(0);
  tabs_.onChoose([this](int) { updateLayer(); });
}

void CDailyWelfareLayer::updateLayer() {
  shown_ = offered();
  tasks_->setCount(static_cast<int>(shown_.size()));
  empty->setVisible(tabs_.chosenIndex() == 0 && shown_.empty());
  if (gifts_) gifts_->updateItems();
  back->setX(tabs_.chosenIndex() == 1 && m_pBtnExchange->isVisible() ? 136 : 240);  // beside the gifts' own button
  setMarker(m_pBtnDailySign, Marker::RedPoint, !g_events.IsSigned);
}

}  // namespace Halvorn
