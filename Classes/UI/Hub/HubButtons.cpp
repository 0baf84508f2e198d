/*
 * Drives the buttons of the hub and the player's card from one static table, in which each row
 * joins a node name and a handler name to a requirement, an effect and the conditions for showing
 * and marking. Taps and other screens come in through openFromHub, which finds the row by its
 * handler, checks that the hub can react, checks the requirement and then runs the row's function
 * or opens its page. updateHubButtons reads the same rows to refresh a screen. Rows store
 * functions rather than results, so visibility, markers and table-based requirements are worked
 * out anew at every use.
 */
#include "Classes/UI/Hub/HubButtons.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "Classes/UI/Events/Crazy7daysLayer.h"
#include "Classes/UI/Events/DailyWelfareLayer.h"
#include "Classes/UI/Events/FirstChargeLayer.h"
#include "Classes/UI/Events/GrowGiftLayer.h"
#include "Classes/UI/Events/RewardMainLayer.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "Classes/UI/Hub/HubFeatures.h"
#include "Classes/UI/Hub/HubPopups.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "Classes/UI/Hub/RedPackets.h"
#include "Classes/UI/Hub/Rewards.h"
#include "Classes/UI/People/ChatLayer.h"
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

// Tips for players who don't meet a requirement.
namespace texts {
// These tips have no %d, so the level in a row must agree with its tip by hand. For example, a
// change of kGuildLevel from 18 also needs another text for the guild's row.
constexpr uint32_t opensAtLevel18 = 876, opensAtLevel20 = 1517, opensAtLevel30 = 1126;

// These texts contain %d for the required level or combat power.
constexpr uint32_t combatPowerTooLow = 760;
// The number for %d comes from the row's own requirement, so rows can share a text: opensAtLevel
// shows 20 for the adventures, and the result of trialLevel for the heart demons.
constexpr uint32_t needsLevel = 196, opensAtLevel = 1440;
constexpr uint32_t ventureOpensAtLevel = 1441, reincarnationNeedsLevel = 227;
}  // namespace texts

namespace captions {
// Ids for the rows whose buttons are created by code. Rows that keep the default parent InLayout
// set no caption.
constexpr uint32_t reincarnation = 1570, heartDemons = 1437, venture = 1439;
constexpr uint32_t mail = 1064, boardEvents = 1568, worldBoss = 1569, notice = 1571, season = 1573, sevenDays = 1592;
constexpr uint32_t help = 1651, wealthGod = 1699, adventures = 1746, settings = 1790, chat = 1803, recruiting = 1898;
constexpr uint32_t gifts = 1915, redPacket = 1949, activities = 1966, vitality = 1989;
}  // namespace captions

// Opens a popup, unless it is open already.
template <class Popup>
void openOnce() {
  // Without this check, a second call would put another copy of the popup on top of the first.
  // Each instance of the template is a plain function without parameters, so a row can store it in
  // `open`. Popups that need an argument, such as the chat, use a lambda instead and skip this
  // check.
  if (!findOpenScreen<Popup>()) openPopup<Popup>();
}

// Goes by the field `taken`: one mail with the value 0 is enough for the marker, and an empty
// mailbox gives false.
bool hasUnreadMail() {
  return std::ranges::any_of(g_player.mails, [](const auto& idAndMail) { return idAndMail.second.taken == 0; });
}

// For offers that shine as long as they are shown. A row without isMarked would get no marker at
// all, and updateHubButtons already switches the marker off when the button is hidden.
bool isAlwaysMarked() { return true; }

}  // namespace

// --- The table of all buttons ---

const std::vector<HubButton>& hubButtons() {
  using enum HubButton::Parent;

  // Built at the first call and kept until the program ends, so pointers to rows stay valid.
  // Handlers must be unique, because findButton returns the first match. Names may repeat: both
  // portrait rows refer to the same node. Each row needs either `open` or `page`, and designated
  // initializers must follow the order of the fields in HubButton.
  static const std::vector<HubButton> buttons = {
      // --- Buildings in the hub's picture
      {.name = "m_BtnJingji",
       .handler = "OnMain_Jingji_Click",
       .requirement = {Requirement::CombatPower, kArenaCombatPower, texts::combatPowerTooLow},
       .open = openArena,
       .isShown = Config::showsAllFeatures,
       .isMarked = isArenaNew},
      {.name = "m_BtnMingmen",
       .handler = "OnMain_Mingmen_Click",
       .requirement = {Requirement::Level, 30, texts::opensAtLevel30},
       .page = Page::NobleHouse},
      {.name = "m_BtnShop", .handler = "OnMain_Shop_Click", .page = Page::Mall},
      {.name = "m_BtnSmelt",
       .handler = "OnMain_Smelt_Click",
       .open = openOnce<CEquipSmeltLayer>,
       .isMarked = shouldSmelt},
      {.name = "m_BtnUnion",
       .handler = "OnMain_Union_Click",
       .requirement = {Requirement::Level, kGuildLevel, texts::opensAtLevel18},
       .open = openGuild,
       .isShown = Config::showsAllFeatures,
       .marker = Marker::New,
       .isMarked = isGuildNew},

      // --- At the left and right edges of the hub
      {.name = "m_pBtnFirstCharge",
       .handler = "OnBtn_FirstCharge_Click",
       .open = openOnce<CFirstChargeLayer>,
       .isShown = isFirstRechargeOffered,
       .marker = Marker::Shine,
       .isMarked = isAlwaysMarked},
      {.name = "m_pBtnGrowGift",
       .handler = "OnBtn_GrowGift_Click",
       .open = openOnce<CGrowGiftLayer>,
       .isShown = isSecondRechargeOffered,
       .marker = Marker::Shine,
       .isMarked = isAlwaysMarked},
      {.name = "recharge",
       .handler = "OnMain_Chongzhi_Click",
       .open = openRecharge,
       .parent = OnHub,
       .position = {116, 636},
       .picture = "btn_chongzhi",
       .isShown = isRechargeOffered},
      {.name = "board",
       .handler = "OnMain_Gonggao_Click",
       .open = openAnnouncementBoard,
       .parent = OnHub,
       .position = {34, 570},
       .picture = "btn_gonggao",
       .caption = captions::boardEvents,
       .marker = Marker::RedPoint,
       .isMarked = hasUnseenBonus},
      {.name = "sevenDays",
       .handler = "OnBtn_Craze7Day_Click",
       .open = openOnce<CCrazy7daysLayer>,
       .parent = OnHub,
       .position = {34, 502},
       .picture = "pic_fengkuangqiri",
       .caption = captions::sevenDays,
       .marker = Marker::Shine,
       .isMarked = hasUnclaimedSevenDaysGift},
      {.name = "gift",
       .handler = "OnMain_Gift_Click",
       .open = openOnce<CRewardMainLayer>,
       .parent = OnHub,
       .position = {34, 434},
       .picture = "btn_libao",
       .caption = captions::gifts,
       .isMarked = shouldMarkGifts},
      {.name = "mail",
       .handler = "OnMain_Mail_Click",
       .open = openOnce<CMailLayer>,
       .parent = OnHub,
       .position = {34, 314},
       .picture = "btn_youjian",
       .caption = captions::mail,
       .isMarked = hasUnreadMail},
      {.name = "chat",
       .handler = "OnMain_Chat_Click",
       .open = [] { openPopup<CChatLayer>(&g_worldChat); },
       .parent = OnHub,
       .position = {34, 250},
       .picture = "btn_chat",
       .caption = captions::chat,
       .isShown = Config::showsAllFeatures,
       .marker = Marker::RedPoint,
       .isMarked = [] { return g_guildChat.hasUnreadMessages(); }},
      {.name = "settings",
       .handler = "OnMain_Shezhi_Click",
       .page = Page::Settings,
       .parent = UnderPanel,
       .position = {446, 436},
       .picture = "btn_shezhi",
       .caption = captions::settings},
      {.name = "gameHelp",
       .handler = "OnMain_Bangzhu_Click",
       .page = Page::GameHelp,
       .parent = UnderPanel,
       .position = {446, 372},
       .picture = "btn_bangzhu",
       .caption = captions::help},
      {.name = "m_pBtnNotice",
       .handler = "OnBtn_Notice_Click",
       .open = openNotice,
       .parent = UnderPanel,
       .position = {446, 308},
       .picture = "btn_notice",
       .caption = captions::notice},
      {.name = "redPacket0",
       .handler = "OnBtn_RedPack_Click",
       .open = [] { openRedPacket(0); },
       .parent = OnHub,
       .position = {34, 374},
       .picture = "pic_red_pack_small",
       .caption = captions::redPacket,
       .isShown = [] { return offeredRedPacket(0) >= 0; }},
      {.name = "redPacket1",
       .handler = "OnBtn_Small_RedPack_Click",
       .open = [] { openRedPacket(1); },
       .parent = UnderPanel,
       .position = {446, 502},
       .picture = "pic_red_pack",
       .caption = captions::redPacket,
       .isShown = [] { return offeredRedPacket(1) >= 0; }},

      // --- In the two panels that pop out of the hub's corner
      {.name = "worldBoss",
       .handler = "OnMain_War_Click",
       .requirement = {Requirement::CombatPower, worldBossCombatPower, texts::combatPowerTooLow},
       .open = openWorldBoss,
       .parent = InHorizontalPanel,
       .position = {126, 40},
       .picture = "bg_boss",
       .caption = captions::worldBoss,
       .darkPicture = "bg_boss1",
       .brightFrom = {Requirement::CombatPower, 1500},
       .isMarked = isWorldBossNew},
      {.name = "wealthGod",
       .handler = "OnBtn_Manmon_Click",
       .requirement = {Requirement::Level, 16, texts::needsLevel},
       .open = openOnce<TapMammonLayer>,
       .parent = InHorizontalPanel,
       .position = {206, 40},
       .picture = "lb_mammon",
       .caption = captions::wealthGod,
       .darkPicture = "lb_mammon_s",
       .brightFrom = {Requirement::Level, 16}},
      {.name = "demons",
       .handler = "OnBtn_DemonsBattle_Click",
       .requirement = {Requirement::Level, [] { return trialLevel(kHeartDemons); }, texts::opensAtLevel},
       .open = [] { openTrials(kHeartDemons); },
       .parent = InHorizontalPanel,
       .position = {284, 40},
       .picture = "pic_heart_demons",
       .caption = captions::heartDemons,
       .darkPicture = "pic_heart_demons1",
       .brightFrom = {Requirement::Level, kHeartDemons.buttonLevel},
       .isMarked = [] { return hasNewTrial(kHeartDemons); }},
      // The handler and the pictures are named after the rush river, but the button opens the venture.
      {.name = "venture",
       .handler = "OnBtn_RushRiver_Click",
       .requirement = {Requirement::Level, [] { return trialLevel(kVenture); }, texts::ventureOpensAtLevel},
       .open = [] { openTrials(kVenture); },
       .parent = InHorizontalPanel,
       .position = {362, 40},
       .picture = "pic_rush_river",
       .caption = captions::venture,
       .darkPicture = "pic_rush_river1",
       .brightFrom = {Requirement::Level, kVenture.buttonLevel},
       .isMarked = [] { return hasNewTrial(kVenture); }},
      {.name = "reincarnation",
       .handler = "OnBtn_ReincarnationChapterLayer_Click",
       .requirement = {Requirement::Level, 40, texts::reincarnationNeedsLevel},
       .open = openOnce<ReincarnationChapterLayer>,
       .parent = InVerticalPanel,
       .position = {50, 30},
       .picture = "pic_reincarnationSoul",
       .caption = captions::reincarnation,
       .darkPicture = "pic_reincarnationSoulDark",
       .brightFrom = {Requirement::Level, 40}},
      {.name = "duels",
       .handler = "onBtn_Cross_Click",
       .requirement = {Requirement::Level, 20, texts::opensAtLevel20},
       .open = openSeason,
       .parent = InVerticalPanel,
       .position = {50, 98},
       .picture = "btn_crossSuit",
       .caption = captions::season,
       .darkPicture = "btn_crossSuit1",
       .brightFrom = {Requirement::Level, 20},
       .isShown = [] { return Config::crossSuitOpen; }},
      {.name = "recruiting",
       .handler = "OnMain_Recruit_Click",
       .page = Page::Recruitment,
       .parent = InVerticalPanel,
       .position = {50, 166},
       .picture = "btn_zhaoxian",
       .caption = captions::recruiting},
      {.name = "adventures",
       .handler = "OnBtn_Adventures_Click",
       .requirement = {Requirement::Level, 20, texts::opensAtLevel},
       .page = Page::Adventures,
       .parent = InVerticalPanel,
       .position = {50, 234},
       .picture = "btn_adventure",
       .caption = captions::adventures,
       .darkPicture = "btn_adventure1",
       .brightFrom = {Requirement::Level, 20}},
      {.name = "vitality",
       .handler = "OnBtn_Vitality_Click",
       .page = Page::Vitality,
       .parent = InHorizontalPanel,
       .position = {46, 40},
       .picture = "btn_vitality",
       .caption = captions::vitality,
       .isMarked = hasUnclaimedVitalityChest},
      {.name = "activities",
       .handler = "OnBtn_Activities_Click",
       .page = Page::Activities,
       .parent = InVerticalPanel,
       .position = {50, 302},
       .picture = "btn_activity",
       .caption = captions::activities},

      // --- On the player's card
      {.name = "m_pBtnAssist",
       .handler = "OnBtn_Assist_Click",
       .open = openOnce<CDailyWelfareLayer>,
       .isShown = Config::showsAllFeatures,
       .marker = Marker::RedPoint,
       .isMarked = hasUnclaimedWelfare},
      {.name = "m_pBtnRank",
       .handler = "OnBtn_Rank_Click",
       .open = [] { openPopup<CRankLayer>(CRankLayer::Equipment); },
       .isShown = Config::showsAllFeatures},
      {.name = "m_pBtnVip", .handler = "OnBtn_Vip_Click", .open = openOnce<CVipInfoLayer>},
      {.name = "m_pBtnAddIngots", .handler = "On_AddIngots_Click", .open = openRecharge},
      {.name = "portrait", .handler = "OnBtn_View_Click", .open = openOnce<CPlayerInfoLayer>},
      // Another handler for the portrait. No layout uses this handler yet.
      {.name = "portrait", .handler = "OnBtn_Xingxi_Click", .open = openOnce<CPlayerInfoLayer>},
  };
  return buttons;
}

// Takes the bare name from a row: "btn_libao" becomes "texture/picture/btn_libao.png".
std::string hubPicture(const char* name) { return formatText("texture/picture/%s.png", name); }

// --- Requirements ---

int Requirement::requiredNumber() const {
  // get_if returns null if the variant holds the function instead of a fixed number.
  if (const int* fixedNumber = std::get_if<int>(&number)) return *fixedNumber;
  // The variant has just two alternatives, so it must hold the function here, and std::get can't
  // throw. The function is called each time and its result isn't stored, so the number follows the
  // tables.
  const auto numberFromTables = std::get<int (*)()>(number);
  return numberFromTables();
}

// The limit itself suffices: with a required level of 30, level 29 fails and level 30 passes. Rows
// that name no requirement have the kind None and pass.
bool Requirement::isMet() const {
  switch (kind) {
    case None:
      return true;
    case Level:
      return g_player.level >= requiredNumber();
    case CombatPower:
      return g_player.LeadHeroCombatPower() >= requiredNumber();
  }
  // Each kind returns inside the switch, so this is reached only with a value outside the enum.
  return true;
}

namespace {

// Returns whether the player meets the requirement. If not, shows a tip.
bool requireMet(const Requirement& requirement) {
  if (requirement.isMet()) return true;
  // Passes the number for every tip, including those whose text has no place for it.
  showTip(requirement.tipText, requirement.requiredNumber());
  return false;
}

bool isShown(const HubButton& button) { return !button.isShown || button.isShown(); }

// Returns null for an unknown handler. The search compares the characters, not the addresses,
// because the argument is a string_view. Upper and lower case count: "onBtn_Cross_Click" begins
// with a small letter, unlike most other handlers.
const HubButton* findButton(std::string_view handler) {
  const auto button = std::ranges::find(hubButtons(), handler, &HubButton::handler);
  return button == hubButtons().end() ? nullptr : &*button;
}

}  // namespace

// An unknown handler gives false without a tip. Unlike openFromHub, this ignores whether the
// button is shown, and it opens nothing.
bool requireHubFeature(std::string_view handler) {
  const HubButton* button = findButton(handler);
  return button && requireMet(button->requirement);
}

// --- Appearance and effect of the buttons ---

void updateHubButtons(const engine::Node& screen) {
  for (const HubButton& button : hubButtons()) {
    // The cast also gives null for a node with this name that isn't a button.
    const engine::Ref<engine::Button> node(dynamic_cast<engine::Button*>(screen.find(button.name)));
    if (!node) continue;  // the button is on another screen

    const bool isVisible = isShown(button);
    node->setVisible(isVisible);
    // Rows without a dark picture keep the picture that they already have. For the wealth god,
    // level 15 gives "lb_mammon_s" and level 16 gives "lb_mammon".
    if (button.darkPicture) {
      const bool isBright = button.brightFrom.isMet();
      node->setBackground(hubPicture(isBright ? button.picture : button.darkPicture));
    }
    // A hidden button loses its marker, and its isMarked isn't called. setMarker also runs when
    // the result is false, which removes a marker from an earlier update.
    if (button.isMarked) setMarker(node, button.marker, isVisible && button.isMarked());
  }
}

// An unknown handler does nothing, without a tip or a sound.
void openFromHub(std::string_view handler) {
  if (const HubButton* button = findButton(handler)) openFromHub(*button);
}

void openFromHub(const HubButton& button) {
  const bool isHubCovered = isSeasonPopupOpen();
  // These cases end silently, before the requirement is checked, so a hidden button never shows a
  // tip. The hub must exist because functions such as openArena and openGuild update g_pMainLayer
  // without checking it.
  if (!g_pMainLayer || isHubCovered || !isShown(button)) return;
  if (!requireMet(button.requirement)) return;
  // The click sounds only once the feature really opens; a refused tap shows just the tip.
  playClickSound();
  // `open` takes precedence over `page`, which is 0 in rows that have a function.
  if (button.open) {
    button.open();
  } else {
    Game::OpenInterface(button.page);
  }
}

}  // namespace Halvorn
