#include "Classes/UI/Hub/HubButtons.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "Classes/UI/Events/ActiveLayer.h"
#include "Classes/UI/Events/Crazy7daysLayer.h"
#include "Classes/UI/Events/DailyWelfareLayer.h"
#include "Classes/UI/Events/FirstChargeLayer.h"
#include "Classes/UI/Events/RewardMainLayer.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "Classes/UI/Hub/RedPackets.h"
#include "Classes/UI/Hub/Rewards.h"
#include "Classes/UI/People/ChatLayer.h"
#include "Classes/UI/People/GonggaoLayer.h"
#include "Classes/UI/People/MailLayer.h"
#include "Classes/UI/People/PlayerInfoLayer.h"
#include "Classes/UI/People/RankLayer.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "Classes/UI/Shop/VipInfoLayer.h"
#include "Classes/UI/Skills/ReincarnationChapterLayer.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request;
using GameNet::Wait;

constexpr uint16_t kGuildSeen = 1;  // in isShowNewFuture

// --- What features ask ---

constexpr uint32_t kTooWeak = 760;

int bossBattleValue() {
  const WorldBossData* boss = tables().worldBossData.getWorldBossConfig();
  return boss ? boss->power : 0;
}

template <int Chapter>
int chapterLevel() {
  const auto* row = tables().heartDemonsBattleData.getDemonsAndRushTimesConfigDataByType(Chapter);
  return row ? row->level : 0;
}

// --- What opens in a way of its own ---

// A popup, unless it is there already.
template <class Popup>
void open() {
  if (!findOpenScreen<Popup>()) openPopup<Popup>();
}
template <class Popup>
void close() {
  if (auto* popup = findOpenScreen<Popup>()) popup->removeFromParent();
}

void seen(GuideFlag flag) {
  if (std::exchange(g_GuildFlag[flag], 1)) return;
  g_WriteGuideNum();
  g_pMainLayer->updateLayer();
}

void openArena() {
  seen(ArenaSeen);
  const bool isKnown = !Data::g_arena.RankPlayerArray.empty();
  if (isKnown) return Game::OpenInterface(Page::Arena);
  Request(10, 1).Send(Wait::SpinnerAfterSecond, Data::OpensArena{});
}

void openWorldBoss() {
  seen(BossSeen);
  Game::OpenInterface(Data::g_events.iBossHuodongCountdown > 0 ? Page::WorldBossIntro : Page::WorldBoss);
}

void openGuild() {
  if (!(Data::isShowNewFuture & kGuildSeen)) {
    Data::isShowNewFuture |= kGuildSeen;
    saveLocalFlag();
    g_pMainLayer->updateLayer();
  }
  Request(21, Data::g_united.id > 0 ? 2 : 1)
      .IfNoReply([] { Data::g_guild.GHEnterFlag = -1; })
      .Send(Wait::SpinnerAtOnce);
}

template <int FirstChapter>
void openChapterBattles() {
  Screens::openSharedPopup(Screens::SharedPopup::Trials, FirstChapter);
}

void openCrossRealm() {
  if (Data::g_battle.queue.isFighting<Data::SeasonDuel>()) return CCrossRealmLayer::open();
  Request(2, 81).Send(Wait::SpinnerAfterSecond, Data::OpensSeason{});
}

// --- When a button shows, and when it wants attention ---

bool isVerified() { return Config::showsAllFeatures(); }
bool isCrossRealmOn() { return Config::crossSuitOpen; }

bool offersFirstCharge() { return (g_player.firstRecharge & 15) == 0; }
bool offersGrowGift() { return !offersFirstCharge() && g_player.growGift != 2; }
bool offersRecharge() { return !offersFirstCharge() && !offersGrowGift(); }

bool hasUnreadMail() {
  return std::ranges::any_of(g_player.mails, [](const auto& mail) { return mail.second.taken == 0; });
}

bool isArenaNew() { return !g_GuildFlag[ArenaSeen] && g_player.LeadHeroCombatPower() >= kArenaBattleValue; }
bool isBossNew() {
  return !g_GuildFlag[BossSeen] && g_player.LeadHeroCombatPower() > 0 &&
         g_player.LeadHeroCombatPower() >= bossBattleValue();
}
bool isGuildNew() { return g_player.level >= kGuildLevel && !(Data::isShowNewFuture & kGuildSeen); }

// A beginner's bag fills up with pieces that nobody wears: time to smelt them.
bool hasMuchToSmelt() {
  constexpr int kMuch = 30, kBeginner = 14;
  const auto isSpare = [](const auto& entry) {
    const auto& piece = static_cast<const Data::CEquip&>(*entry.second);
    return !piece.GetOwner() && piece.divine[0] == 0 && piece.gems[0] == 0;
  };
  return g_player.level <= kBeginner &&
         std::ranges::count_if(g_player.GetObjects(Data::EType::Equip), isSpare) >= kMuch;
}

// A chapter is open that can still be tried today, in the first levels after the feature has opened.
template <size_t First, size_t Last, int FromLevel>
bool hasNewChapter() {
  if (g_player.level < FromLevel || g_player.level > FromLevel + 5) return false;
  for (size_t chapter = First; chapter <= Last && chapter < g_player.trialChapters.size(); ++chapter) {
    if (g_player.trialChapters[chapter].open && Data::g_skills.chapterHasBattled[chapter] > 0) return true;
  }
  return false;
}

// Of each kind the day; 0 while none runs.
std::array<int32_t, 2> bonuses() {
  const auto& events = Data::g_events;
  return {events.ServerBufId ? events.NewCharDays : 0, events.OpenVipBufId ? events.OpenVipDays : 0};
}
bool hasNewBonus() { return bonuses() != std::array<int32_t, 2>{} && bonuses() != Data::g_hub.seenBonuses; }

void tellBonuses() {
  constexpr std::array<uint32_t, 2> kTitles{1102, 1578};  // both may say the same, and count both
  for (size_t i = 0; i < kTitles.size(); ++i) {
    const int32_t day = bonuses()[i];
    if (const auto* row = day > 0 ? tables().newCharGiftData.GetSNewCharGiftDataByDays(day) : nullptr) {
      ShowSystemTips(formatText("%s：%s", GameString(kTitles[i]), row->description));
    }
  }
}

bool hasGiftOfSevenDays() {
  const int reached = std::min<int>(Data::g_events.crazyDays, 7);
  return g_player.level >= 5 && (~Data::g_events.crazyRewardFlag & ((1 << reached) - 1)) != 0;
}

bool hasVitalityChest() {
  return std::ranges::any_of(tables().vitalityRewardData.rows(), [](const VitalityRewardData& chest) {
    return g_player.vitality >= chest.points && !g_player.IsGetVitalityReward(static_cast<uint16_t>(chest.points));
  });
}

bool isAlwaysMarked() { return true; }

}  // namespace

int Gate::needed() const {
  const auto* ask = std::get_if<int (*)()>(&number);
  return ask ? (*ask)() : std::get<int>(number);
}

bool Gate::isOpen() const {
  return asks == Nothing || (asks == Level ? g_player.level : g_player.LeadHeroCombatPower()) >= needed();
}

const std::vector<HubButton>& hubButtons() {
  using enum HubButton::Parent;

  static const std::vector<HubButton> buttons = {
      // --- The houses
      {.name = "m_BtnJingji",
       .handler = "OnMain_Jingji_Click",
       .gate = {Gate::BattleValue, kArenaBattleValue, kTooWeak},
       .open = openArena,
       .isShown = isVerified,
       .isMarked = isArenaNew},
      {.name = "m_BtnMingmen",
       .handler = "OnMain_Mingmen_Click",
       .gate = {Gate::Level, 30, 1126},
       .page = Page::NobleHouse},
      {.name = "m_BtnShop", .handler = "OnMain_Shop_Click", .page = Page::Mall},
      {.name = "m_BtnSmelt",
       .handler = "OnMain_Smelt_Click",
       .open = open<CEquipSmeltLayer>,
       .isMarked = hasMuchToSmelt},
      {.name = "m_BtnUnion",
       .handler = "OnMain_Union_Click",
       .gate = {Gate::Level, kGuildLevel, 876},
       .open = openGuild,
       .isShown = isVerified,
       .marker = Marker::New,
       .isMarked = isGuildNew},

      // --- At the left edge
      {.name = "m_pBtnFirstCharge",
       .handler = "OnBtn_FirstCharge_Click",
       .open = open<CFirstChargeLayer>,
       .isShown = offersFirstCharge,
       .marker = Marker::Shine,
       .isMarked = isAlwaysMarked},
      {.name = "m_pBtnGrowGift",
       .handler = "OnBtn_GrowGift_Click",
       .open = open<CGrowGiftLayer>,
       .isShown = offersGrowGift,
       .marker = Marker::Shine,
       .isMarked = isAlwaysMarked},
      {.name = "recharge",
       .handler = "OnMain_Chongzhi_Click",
       .open = openRecharge,
       .parent = Hub,
       .place = {116, 636},
       .picture = "btn_chongzhi",
       .isShown = offersRecharge},
      {.name = "notice",
       .handler = "OnMain_Gonggao_Click",
       .open = openAnnouncements,
       .parent = Hub,
       .place = {34, 570},
       .picture = "btn_gonggao",
       .caption = 1568,
       .marker = Marker::RedPoint,
       .isMarked = hasNewBonus},
      {.name = "sevenDays",
       .handler = "OnBtn_Craze7Day_Click",
       .open = open<CCrazy7daysLayer>,
       .parent = Hub,
       .place = {34, 502},
       .picture = "pic_fengkuangqiri",
       .caption = 1592,
       .marker = Marker::Shine,
       .isMarked = hasGiftOfSevenDays},
      {.name = "gift",
       .handler = "OnMain_Gift_Click",
       .open = open<CRewardMainLayer>,
       .parent = Hub,
       .place = {34, 434},
       .picture = "btn_libao",
       .caption = 1915,
       .isMarked = hasGifts},
      {.name = "mail",
       .handler = "OnMain_Mail_Click",
       .open = open<CMailLayer>,
       .parent = Hub,
       .place = {34, 314},
       .picture = "btn_youjian",
       .caption = 1064,
       .isMarked = hasUnreadMail},
      {.name = "chat",
       .handler = "OnMain_Chat_Click",
       .open = [] { openPopup<CChatLayer>(&g_worldChat); },
       .parent = Hub,
       .place = {34, 250},
       .picture = "btn_chat",
       .caption = 1803,
       .isShown = isVerified,
       .marker = Marker::RedPoint,
       .isMarked = [] { return g_guildChat.hasUnreadMessages(); }},
      {.name = "settings",
       .handler = "OnMain_Shezhi_Click",
       .page = Page::Settings,
       .parent = Covered,
       .place = {446, 436},
       .picture = "btn_shezhi",
       .caption = 1790},
      {.name = "guide",
       .handler = "OnMain_Bangzhu_Click",
       .page = Page::GameHelp,
       .parent = Covered,
       .place = {446, 372},
       .picture = "btn_bangzhu",
       .caption = 1651},
      {.name = "m_pBtnNotice",
       .handler = "OnBtn_Notice_Click",
       .open = openNotice,
       .parent = Covered,
       .place = {446, 308},
       .picture = "btn_notice",
       .caption = 1571},
      {.name = "redPacket0",
       .handler = "OnBtn_RedPack_Click",
       .open = [] { openRedPacket(0); },
       .parent = Hub,
       .place = {34, 374},
       .picture = "pic_red_pack_small",
       .caption = 1949,
       .isShown = [] { return shownRedPacket(0) >= 0; }},
      {.name = "redPacket1",
       .handler = "OnBtn_Small_RedPack_Click",
       .open = [] { openRedPacket(1); },
       .parent = Covered,
       .place = {446, 502},
       .picture = "pic_red_pack",
       .caption = 1949,
       .isShown = [] { return shownRedPacket(1) >= 0; }},

      // --- In the panels that pop out
      {.name = "worldBoss",
       .handler = "OnMain_War_Click",
       .gate = {Gate::BattleValue, bossBattleValue, kTooWeak},
       .open = openWorldBoss,
       .parent = Across,
       .place = {126, 40},
       .picture = "bg_boss",
       .dark = "bg_boss1",
       .bright = {Gate::BattleValue, 1500},
       .caption = 1569,
       .isMarked = isBossNew},
      {.name = "wealthGod",
       .handler = "OnBtn_Manmon_Click",
       .gate = {Gate::Level, 16, 196},
       .open = open<TapMammonLayer>,
       .parent = Across,
       .place = {206, 40},
       .picture = "lb_mammon",
       .dark = "lb_mammon_s",
       .bright = {Gate::Level, 16},
       .caption = 1699},
      {.name = "demons",
       .handler = "OnBtn_DemonsBattle_Click",
       .gate = {Gate::Level, chapterLevel<4>, 1440},
       .open = openChapterBattles<4>,
       .parent = Across,
       .place = {284, 40},
       .picture = "pic_heart_demons",
       .dark = "pic_heart_demons1",
       .bright = {Gate::Level, 20},
       .caption = 1437,
       .isMarked = hasNewChapter<3, 6, 20>},
      {.name = "river",
       .handler = "OnBtn_RushRiver_Click",
       .gate = {Gate::Level, chapterLevel<1>, 1441},
       .open = openChapterBattles<1>,
       .parent = Across,
       .place = {362, 40},
       .picture = "pic_rush_river",
       .dark = "pic_rush_river1",
       .bright = {Gate::Level, 10},
       .caption = 1439,
       .isMarked = hasNewChapter<0, 2, 10>},
      {.name = "reincarnation",
       .handler = "OnBtn_ReincarnationChapterLayer_Click",
       .gate = {Gate::Level, 40, 227},
       .open = open<ReincarnationChapterLayer>,
       .parent = Upwards,
       .place = {50, 30},
       .picture = "pic_reincarnationSoul",
       .dark = "pic_reincarnationSoulDark",
       .bright = {Gate::Level, 40},
       .caption = 1570},
      {.name = "duels",
       .handler = "onBtn_Cross_Click",
       .gate = {Gate::Level, 20, 1517},
       .open = openCrossRealm,
       .parent = Upwards,
       .place = {50, 98},
       .picture = "btn_crossSuit",
       .dark = "btn_crossSuit1",
       .bright = {Gate::Level, 20},
       .caption = 1573,
       .isShown = isCrossRealmOn},
      {.name = "recruiting",
       .handler = "OnMain_Recruit_Click",
       .page = Page::Recruitment,
       .parent = Upwards,
       .place = {50, 166},
       .picture = "btn_zhaoxian",
       .caption = 1898},

      {.name = "adventures",
       .handler = "OnBtn_Adventures_Click",
       .gate = {Gate::Level, 20, 1440},
       .page = Page::Adventures,
       .parent = Upwards,
       .place = {50, 234},
       .picture = "btn_adventure",
       .dark = "btn_adventure1",
       .bright = {Gate::Level, 20},
       .caption = 1746},
      {.name = "vitality",
       .handler = "OnBtn_Vitality_Click",
       .page = Page::Vitality,
       .parent = Across,
       .place = {46, 40},
       .picture = "btn_vitality",
       .caption = 1989,
       .isMarked = hasVitalityChest},
      {.name = "activities",
       .handler = "OnBtn_Activities_Click",
       .page = Page::Activities,
       .parent = Upwards,
       .place = {50, 302},
       .picture = "btn_activity",
       .caption = 1966},

      // --- On the player's card
      {.name = "m_pBtnAssist",
       .handler = "OnBtn_Assist_Click",
       .open = open<CDailyWelfareLayer>,
       .isShown = isVerified,
       .marker = Marker::RedPoint,
       .isMarked = hasWelfare},
      {.name = "m_pBtnRank",
       .handler = "OnBtn_Rank_Click",
       .open = [] { openPopup<CRankLayer>(CRankLayer::Equipment); },
       .isShown = isVerified},
      {.name = "m_pBtnVip", .handler = "OnBtn_Vip_Click", .open = open<CVipInfoLayer>},
      {.name = "m_pBtnAddIngots", .handler = "On_AddIngots_Click", .open = openRecharge},
      {.name = "portrait", .handler = "OnBtn_View_Click", .open = open<CPlayerInfoLayer>},

      // --- In other layouts
      {.name = "portrait", .handler = "OnBtn_Xingxi_Click", .open = open<CPlayerInfoLayer>},
  };
  return buttons;
}

std::string hubPicture(const char* name) { return formatText("texture/picture/%s.png", name); }

void updateHubButtons(const engine::Node& screen) {
  for (const HubButton& button : hubButtons()) {
    const engine::Ref<engine::Button> node(dynamic_cast<engine::Button*>(screen.find(button.name)));
    if (!node) continue;
    const bool shown = !button.isShown || button.isShown();
    node->setVisible(shown);
    if (button.dark) node->setBackground(hubPicture(button.bright.isOpen() ? button.picture : button.dark));
    if (button.isMarked) setMarker(node, button.marker, shown && button.isMarked());
  }
}

void openAnnouncements() {
  if (hasNewBonus()) tellBonuses();  // the board doesn't list them
  Data::g_hub.seenBonuses = bonuses();
  if (g_pMainLayer) g_pMainLayer->updateLayer();
  openPopup<CGonggaoLayer>(CGonggaoLayer::Events);
}
void openNotice() {
  if (NoticeParser::inst().lines.empty()) Game::g_RootScene->doDownloadNoticeIni();
  openPopup<CGonggaoLayer>(CGonggaoLayer::Notice);
}

void closeAnnouncements() { close<CGonggaoLayer>(); }

namespace {

bool passes(const Gate& gate) {
  if (!gate.isOpen()) showTip(gate.tip, gate.needed());
  return gate.isOpen();
}

}  // namespace

bool isOpenFromHub(std::string_view handler) {
  const auto button = std::ranges::find(hubButtons(), handler, &HubButton::handler);
  return button != hubButtons().end() && passes(button->gate);
}

void openFromHub(std::string_view handler) {
  const auto button = std::ranges::find(hubButtons(), handler, &HubButton::handler);
  if (button != hubButtons().end()) openFromHub(*button);
}

void openFromHub(const HubButton& button) {
  if (!g_pMainLayer || isCrossRealmOpen() || (button.isShown && !button.isShown())) return;
  if (!passes(button.gate)) return;
  playClickSound();
  if (button.open) return button.open();
  Game::OpenInterface(button.page);
}

bool isCrossRealmOpen() { return g_pCrossRealmLayer != nullptr; }
void closeCrossRealm() {
  if (g_pCrossRealmLayer) g_pCrossRealmLayer->removeFromParent();
}
void closeHubPopups() {
  close<CMailLayer>();
  close<CPlayerInfoLayer>();
}
bool isReincarnationOpen() { return g_pReincarnationChapterLayer; }

}  // namespace Halvorn
