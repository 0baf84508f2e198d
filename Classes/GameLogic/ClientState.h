#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <vector>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Geometry.h"

// What the screens and the reply handlers remember for one another: selections, modes, lists. Each value is declared
// with what it starts with, and ReInitializeData gives that back to it when the player leaves for the login screen.
//
// A screen that has such values of its own declares them in the same way, in its own header:
//
//   inline bool g_IsOwnToVip = false;
//   inline const Data::StartValues g_vipStart(g_IsOwnToVip);
namespace Halvorn::Data {

class StartValues {
 public:
  template <class... Values>
  explicit StartValues(Values&... values)
      : restore_([start = std::tuple(values...), &values...] { std::tie(values...) = start; }) {
    all().push_back(this);
  }
  StartValues(const StartValues&) = delete;
  StartValues& operator=(const StartValues&) = delete;

  void Restore() const { restore_(); }
  static void RestoreAll() {
    for (const StartValues* values : all())
      values->Restore();
  }

 private:
  static std::vector<const StartValues*>& all() {
    static std::vector<const StartValues*> groups;
    return groups;
  }

  std::function<void()> restore_;
};

void ReInitializeData();

// --- Where the player is, and which panel blocks what lies below it

inline int32_t g_LastInterfaceID = 8;  // the hub
inline int32_t g_TipsType = 0;         // what the open confirm box is about
inline bool g_canTouchBack = true, g_canTouchBackRecharge = true, g_canTouchBackForCrossWaitFight = true;
inline bool g_DisableMainLayer = false, g_DisableHeroLayer = false, g_DisableMercenaryLayer = false;
inline bool g_pDisableCampLayer = false, g_DisableChapterBattleLayer = false;
inline bool isDisablePlayerInfo = false;        // the rename popup is open over the player's information
inline bool g_WaitForShowOffLineFrame = false;  // the offline earnings are still to be shown
inline uint8_t g_bChallengeLabel = 0;
inline const StartValues g_panelStart(g_LastInterfaceID, g_TipsType, g_canTouchBack, g_canTouchBackRecharge,
                                      g_canTouchBackForCrossWaitFight, g_DisableMainLayer, g_DisableHeroLayer,
                                      g_DisableMercenaryLayer, g_pDisableCampLayer, g_DisableChapterBattleLayer,
                                      isDisablePlayerInfo, g_WaitForShowOffLineFrame, g_bChallengeLabel);

// --- Filters of the lists

using QualityFilter = std::array<uint8_t, 7>;  // by quality: shown or not
inline constexpr QualityFilter kAllShown = {1, 1, 1, 1, 1, 1, 1};
inline QualityFilter g_EquipFilter = kAllShown, g_HeroFilter = kAllShown;
inline QualityFilter g_SkillFilter = kAllShown, g_ItemFilter = kAllShown;
inline int32_t g_FilterType = 0;
inline const StartValues g_filterStart(g_EquipFilter, g_HeroFilter, g_SkillFilter, g_ItemFilter, g_FilterType);

// Which qualities a choice of the quality filter shows; the last one shows all.
inline constexpr std::array<uint32_t, 8> g_HeroFilterMask = {0, 2, 4, 8, 48, 192, 768, 1023};
inline constexpr std::array<uint32_t, 8> g_ItemFilterMask = {0, 2, 4, 8, 16, 32, 64, 127};

inline constexpr engine::Color g_ColorByQuality[7] = {{255, 255, 255}, {255, 255, 255}, {0, 255, 127}, {0, 0, 255},
                                                      {128, 0, 128},   {255, 165, 0},   {255, 215, 0}};
inline constexpr engine::Color g_HeroColorByQuality[10] = {
    {255, 255, 255}, {255, 255, 255}, {0, 255, 127}, {0, 0, 255},   {128, 0, 128},
    {128, 0, 128},   {255, 165, 0},   {255, 165, 0}, {255, 215, 0}, {255, 215, 0}};

// --- Heroes and the lineup

inline int16_t g_LastSelectHeroID = -1;
inline int32_t g_HeroInfoLayer = 0;       // the interface to go back to from the hero's details
inline bool g_bEnterHeroInfoType = true;  // they were opened as a page, not over another screen
inline bool g_bSelectHeroInfoFrom = false, g_bSelectHeroInfoFromBattleEnd = false;
inline uint16_t g_mLastDuiHuanHeroID = 0;  // the hero of a reward or an exchange, to be shown by its template
inline bool g_isBuzhen = false;            // a hero is being picked for the lineup
inline int32_t g_bzItemSelectIdx0 = -1;    // the place that it is picked for
inline uint8_t g_curJinjieIdx = 0;
inline const StartValues g_heroStart(g_LastSelectHeroID, g_HeroInfoLayer, g_bEnterHeroInfoType, g_bSelectHeroInfoFrom,
                                     g_bSelectHeroInfoFromBattleEnd, g_mLastDuiHuanHeroID, g_isBuzhen,
                                     g_bzItemSelectIdx0, g_curJinjieIdx);

// These two last for the whole run.
inline bool g_IsEnterDetailInfoLayer = false;  // the picker keeps its state for when the player comes back
inline int16_t g_FromToEquipList = 0;          // the hero page's panel: 1 a partner's, 2 the lead hero's

// Heroes that a breakthrough prepares; the player's once the server agrees.
inline std::unique_ptr<CHero> g_pTuPoHero, g_pBianYiHero;

// The current acupoint.
inline uint16_t g_iAcupointID = 0, g_iAcupointGroupID = 0, g_iAcupointLuck = 0;
inline std::array<int32_t, 20> g_iAcupointProp{};
inline const StartValues g_acupointStart(g_iAcupointID, g_iAcupointGroupID, g_iAcupointLuck, g_iAcupointProp);

// --- Equipment and the bag

inline int32_t g_EquipType = 0;             // the kind that is listed, 0 for all
inline int16_t g_FromtoEquipInfoLayer = 0;  // which screen opened the piece's details
inline bool g_EquipClickedFromHeroLayer = false, g_EquipClickedFromMainLayer = false;
inline bool g_IsEquipGenhuan = false;      // a worn piece is to be replaced
inline bool g_IsEquipBackClick = false;    // the list keeps its scroll position once
inline bool g_autoExchangeBaoshi = false;  // the gems go over to the new piece
inline bool g_equipSmeltTips = true;       // smelting a good piece asks first
inline bool g_IsSellEquip = false;
inline const StartValues g_equipStart(g_EquipType, g_FromtoEquipInfoLayer, g_EquipClickedFromHeroLayer,
                                      g_EquipClickedFromMainLayer, g_IsEquipGenhuan, g_IsEquipBackClick,
                                      g_autoExchangeBaoshi, g_equipSmeltTips, g_IsSellEquip);

// --- Skills

inline std::vector<int16_t> g_EatedSkillVector;  // bag slots of the skills picked as food
inline bool g_AKeyInThe = false;                 // they are being picked by one tap
inline uint64_t g_UniqueIDskill = 0, g_NowUpSkillUID = 0;
inline int32_t g_indexforskill = -1;  // the hero's skill slot that was levelled up
inline bool g_bstaranimateforskilllevelup = false;
inline uint16_t g_SkillLevelUpId = 0, g_SkillBookId = 0, g_LastSelectSkillBaseID = 0;
inline int32_t g_iTSCDTime = 0;  // seconds until the next exploration
inline bool g_bRevTS = false;    // drops belong to an exploration
inline bool g_bEveryTS = false;  // the last drop message carried something
inline const StartValues g_skillStart(g_EatedSkillVector, g_AKeyInThe, g_UniqueIDskill, g_NowUpSkillUID,
                                      g_indexforskill, g_bstaranimateforskilllevelup, g_SkillLevelUpId, g_SkillBookId,
                                      g_LastSelectSkillBaseID, g_iTSCDTime, g_bRevTS, g_bEveryTS);

// --- Which battle comes next, and what the last one brought

inline int32_t g_LastSelectChapter = 0;  // the chapter of the idle battles
inline bool g_bIsBoss = false;           // its boss is next
inline int32_t g_NobleChapterId = -1;
inline int32_t g_DemonsBattleId = -1, g_DemonsSelectChapterId = 0, g_DemonsSweep = 0;
inline int32_t g_ReincarnationBattleId = -1;
inline int32_t g_CrossFightId = -1;
inline int16_t g_mChanllengeIndx = -1;  // the arena opponent in g_RankPlayerArray
inline int32_t g_iPlunderTeamId = 0;    // the escort to be robbed
inline const StartValues g_nextBattleStart(g_LastSelectChapter, g_bIsBoss, g_NobleChapterId, g_DemonsBattleId,
                                           g_DemonsSelectChapterId, g_DemonsSweep, g_ReincarnationBattleId,
                                           g_CrossFightId, g_mChanllengeIndx, g_iPlunderTeamId);

inline uint8_t g_mPVPorPVE = 0;       // 1 against the game, 2 against a player
inline uint8_t g_mPVPBattleType = 0;  // 0 arena, 1 escort robbery, 2 cross-realm
inline bool g_guanka = false;         // a stage loads: the wait overlay lingers
inline bool isBossBattling = false;
inline bool g_bBattleBeginFlag = false;  // a battle is starting: what drops now belongs to its end
inline bool g_isBeginCrossBattle = false, g_isCrossBattleEnd = true, g_ReqCrossInfoBattleLayer = false;
inline bool g_isReinBattleBegin = false, g_isReinBattleBtnTouch = false;
inline bool g_isFromSweep = false;
inline bool g_bBattleSkip = false, g_bPlayTalk = false, g_ShowBattleEndHeroEXP = true;
inline bool g_bPKGuid = true;  // false while the arena's tutorial battle is to come
inline int32_t g_iIncJingHunValue = 0,
               g_iAllJingHunValue = 0;   // soul points of the last dreamland stage, and of the run
inline uint8_t g_EverySaoDangMin = 3;    // minutes that each battle of a sweep takes
inline uint16_t g_mLastPlayerLevel = 0;  // before the last level-up report
inline uint8_t g_mLastPermitNum = 0;
inline int32_t g_mLastPlayerTiLi = 0;
inline const StartValues g_battleStart(g_mPVPorPVE, g_mPVPBattleType, g_guanka, isBossBattling, g_bBattleBeginFlag,
                                       g_isBeginCrossBattle, g_isCrossBattleEnd, g_ReqCrossInfoBattleLayer,
                                       g_isReinBattleBegin, g_isReinBattleBtnTouch, g_isFromSweep, g_bBattleSkip,
                                       g_bPlayTalk, g_ShowBattleEndHeroEXP, g_bPKGuid, g_iIncJingHunValue,
                                       g_iAllJingHunValue, g_EverySaoDangMin, g_mLastPlayerLevel, g_mLastPermitNum,
                                       g_mLastPlayerTiLi);
inline bool g_InitOnceBattleTitle = false;  // the battle screen has shown its first title; once a run

// Noble-house progress that waits for the end of the battle: -1 hold the next report, 0 take it at once.
inline int16_t iTempMingmenMaxID = 0;
inline uint64_t iTempMingmenRecord = 0;
inline bool isPassNobleBattle = false;  // every stage is won
inline const StartValues g_nobleStart(iTempMingmenMaxID, iTempMingmenRecord, isPassNobleBattle);

// What the last drop message gave, as owned by the player now, with how many of it were new.
struct DroppedItem {
  CItem* item;
  uint32_t count;
};
inline std::vector<DroppedItem> g_DropItem;
inline std::vector<CEquip*> g_DropEquip;
inline std::vector<CSkill*> g_DropSkill;
inline std::vector<CHero*> g_DropHero;
inline std::vector<uint64_t> g_pSmeltDropEquip;  // unique ids of the pieces that no tip has told of yet
inline uint32_t g_iDropGodNum = 0;               // pieces of item 700 in the last drop that had any
inline std::vector<GameNet::_t_SOpenBoxInfo> g_vOpenBoxs;
inline const StartValues g_dropStart(g_DropItem, g_DropEquip, g_DropSkill, g_DropHero, g_pSmeltDropEquip, g_iDropGodNum,
                                     g_vOpenBoxs);

// --- Other players

inline std::vector<GameNet::_t_SRankInfo> g_RankPlayerArray;       // arena opponents
inline std::vector<GameNet::_t_SRankInfo> g_FrontRankPlayerArray;  // the best of the arena
inline std::vector<GameNet::_t_SDBEquipRankInfo> g_RankEquipArray;
inline std::vector<GameNet::_t_SDreamRankInfo> g_QMHJRankPlayerArray;
inline GameNet::_SPlayerRankInfo g_playerRankInfo{};
inline GameNet::_t_SRankInfo g_RankPlayerInfo{};  // the opponent that was challenged
inline uint8_t g_mRankPlayerPermitNum = 0;
inline GameNet::_SDetailPlayerInfo g_DetailPlayerInfo{};
inline std::vector<GameNet::_SSpecialTitleData> g_SpecialTitleData;
inline const StartValues g_rankStart(g_RankPlayerArray, g_FrontRankPlayerArray, g_RankEquipArray, g_QMHJRankPlayerArray,
                                     g_playerRankInfo, g_RankPlayerInfo, g_mRankPlayerPermitNum, g_DetailPlayerInfo,
                                     g_SpecialTitleData);

inline GameNet::_SPVPInfo g_PVPInfo{};  // the cross-realm season
inline std::vector<GameNet::_PVPRankInfo> g_CrossRankPlayerArray;
inline GameNet::_SCrossPlayerInfo g_crossPlayerInfo{};
inline std::vector<GameNet::_CrossFightReport> g_CrossReport;
inline std::vector<GameNet::_SJMBItemParam> g_CrossShop;
inline const StartValues g_seasonStart(g_PVPInfo, g_CrossRankPlayerArray, g_crossPlayerInfo, g_CrossReport,
                                       g_CrossShop);

// --- Guilds

inline std::vector<GameNet::_SociatyInfo> g_SociatyListArray, g_SociatyRankArray;
inline std::vector<GameNet::_t_sociaty_player> g_SociatyMemberArray;
inline std::vector<int32_t> g_SociatyMemberLeaveTimeArray;  // hours offline, in the order of the members
inline std::vector<GameNet::_t_sociaty_player_rank> g_vChapterRanks;
inline uint16_t g_UnitedChapterIndex = 0;
inline GameNet::_SPlunderInfo g_PlunderInfo{};
inline std::vector<GameNet::_PlunderReportInfo> g_PlunderReports;
inline std::vector<GameNet::_RewardBase> g_PlunderDrops;
inline const StartValues g_guildStart(g_SociatyListArray, g_SociatyRankArray, g_SociatyMemberArray,
                                      g_SociatyMemberLeaveTimeArray, g_vChapterRanks, g_UnitedChapterIndex,
                                      g_PlunderInfo, g_PlunderReports, g_PlunderDrops);

// --- Shops, offers and events

inline uint16_t g_ShopSelectBuyItemID = 0, g_ShopSelectBuyItemType = 0;
inline int32_t g_SelectedItemType = 0;
inline bool g_SJMBPoint = false;
inline uint8_t g_shopRefreshIndex = 0;
inline uint16_t g_mLastHeraldryItemID = 0, g_mLastHeraldryItemQuantity = 0;
inline std::vector<GameNet::_str_heraldryexchange_info> g_vHeraldryExchange;  // exchanges made, by goods row
inline bool g_getGoldPoint = false, g_getHeroAnimate = false;
inline int32_t g_SilverPointCoolTime = 0, g_GoldPointCoolTime = 0;  // seconds until a free draw
inline const StartValues g_shopStart(g_ShopSelectBuyItemID, g_ShopSelectBuyItemType, g_SelectedItemType, g_SJMBPoint,
                                     g_shopRefreshIndex, g_mLastHeraldryItemID, g_mLastHeraldryItemQuantity,
                                     g_vHeraldryExchange, g_getGoldPoint, g_getHeroAnimate, g_SilverPointCoolTime,
                                     g_GoldPointCoolTime);

// Bonuses of the first days, as character and as VIP: the day, 1 to 7, and the id of its bonus.
inline int32_t g_NewCharDays = 0, g_ServerBufId = 0, g_OpenVipDays = 0, g_OpenVipBufId = 0;
inline bool isTripleActOpen = false;
inline uint32_t iTripleChargeFlag = 0;  // bit n for offer n + 1: its triple bonus is used
inline int32_t iHolidayGiftDays = 0, iHolidayGiftFlag = 0;
inline int32_t g_iChargeLink = 1, g_iAppVersion = 0, g_iActivateCode = 0;
inline uint32_t g_iAssistFlag = 0;
inline bool g_CanEatChicken = false;
inline std::vector<GameNet::_SActivityConfigInfo> g_ActivityConfigArray;
inline const StartValues g_offerStart(g_NewCharDays, g_ServerBufId, g_OpenVipDays, g_OpenVipBufId, isTripleActOpen,
                                      iTripleChargeFlag, iHolidayGiftDays, iHolidayGiftFlag, g_iChargeLink,
                                      g_iAppVersion, g_iActivateCode, g_iAssistFlag, g_CanEatChicken,
                                      g_ActivityConfigArray);

// What a VIP gets each day, by VIP level.
inline constexpr std::array<int32_t, 21> awardInGotArry = {0,   10,  10,  15,  15,  30,  30,  50,  60,  80, 100,
                                                           120, 130, 150, 160, 170, 180, 200, 300, 400, 500};

// The event's red packets: who may grab from them, until when, and what there is.
struct _t_hb_activity {
  uint32_t id;
  uint8_t grabbed;
  uint32_t conditions[2];
  uint8_t value;
  uint32_t countdowns[4];
  std::vector<GameNet::_t_hongbao_oper_data> operations;
};
inline std::vector<_t_hb_activity> g_vHbActivity;
inline std::map<int32_t, std::vector<GameNet::_str_redpackage_info>> g_mHongbaoRank;  // by packet, the player in front
inline const StartValues g_redPacketStart(g_vHbActivity, g_mHongbaoRank);

inline uint32_t g_inviteCode = 0;  // waits to be sent
inline int32_t g_inviteLowerLevel = 0, g_inviteHigherLevel = 0;
inline bool g_bHaveInviter = false;
inline std::vector<int32_t> g_InviterAwardStatus;
inline std::vector<GameNet::_str_invitation_info> g_inviterList;
inline const StartValues g_inviteStart(g_inviteCode, g_inviteLowerLevel, g_inviteHigherLevel, g_bHaveInviter,
                                       g_InviterAwardStatus, g_inviterList);

// The world boss. The rank list begins with the one who killed it and the player.
inline bool g_canSycBossTime = false, g_IsShowDamageRank = false;
inline int32_t g_iBossId = 0, g_iBossHuodongCountdown = 0, g_iBossBattleCountdown = 0, g_iBossRemainHp = 0;
inline int32_t g_iBossInspireTimes = 0, g_BossDamage = 0;
inline int32_t g_BossMySumDamage = 0, g_BossMyBattleTimes = 0, g_BossMyRank = 0;
inline int32_t g_BossMyDamage = 0, g_BossMyRealm = 0, g_BossMyHeraldry = 0;
inline std::string g_BossHurtName, g_BossKillerName;
inline std::vector<GameNet::_str_worldboss_info> g_vBossRank;
inline const StartValues g_bossStart(g_canSycBossTime, g_IsShowDamageRank, g_iBossId, g_iBossHuodongCountdown,
                                     g_iBossBattleCountdown, g_iBossRemainHp, g_iBossInspireTimes, g_BossDamage,
                                     g_BossMySumDamage, g_BossMyBattleTimes, g_BossMyRank, g_BossMyDamage,
                                     g_BossMyRealm, g_BossMyHeraldry, g_BossHurtName, g_BossKillerName, g_vBossRank);

// --- The hub

inline uint8_t g_RoleIconIndex = 0;
inline std::string g_NormalAnnounce, g_PlayerAnnounce;
inline GameNet::_SItemAnnounce g_ItemAnnounce{};  // what somebody has found
inline const StartValues g_hubStart(g_RoleIconIndex, g_NormalAnnounce, g_PlayerAnnounce, g_ItemAnnounce);

// --- The connection

inline float g_dwHeartBeatTime = 0;
inline uint8_t g_cWaitHeartBeatTime = 0;  // heartbeats without an answer
inline const StartValues g_heartBeatStart(g_dwHeartBeatTime, g_cWaitHeartBeatTime);

}  // namespace Halvorn::Data

namespace Halvorn {

namespace GameNet {
inline uint32_t g_dwRoleId = 0;
}

inline uint16_t g_GuideId = 2001;  // the tutorial's step
inline bool g_bIsFirstStep = false;
inline bool g_bStartNewMission = false;

inline uint64_t g_qwNowShowHeroUniID = 0;  // the hero whose pages are shown
inline int16_t g_SacrificeHeroNum = 0;
inline uint8_t g_EatedSkillNum = 0;
inline int64_t g_SkillCDTime = 0;
inline uint8_t g_SkillEvent = 0;

inline bool g_isComeFromDemons = false;
inline bool g_bTiaoZhan = false;
inline uint16_t g_pTempNum = 0;  // a clearance step that counts at the end of the boss battle
inline uint8_t g_TouchedPackIndex = 0;
inline GameNet::_SCConvoyTeamInfo g_ConvoyTeamInfo{};  // found by the last search

inline std::array<uint16_t, 7> g_chapterHasBattled{};    // heart-demon and rush-river chapters: attempts
inline std::array<uint32_t, 7> g_chapterMaxIdBattled{};  // the current stage, 1 to 5, or 6 when all are beaten
inline uint32_t g_mPlayerSoulMethodExp = 0;
inline GameNet::_SReincarnationInfo g_pReincarnationInfo{.level = 0,
                                                         .properties = {},
                                                         .spiritLevel = 1,
                                                         .stagesCleared = 0,
                                                         .spiritExperience = 0,
                                                         .resets = 0,
                                                         .draws = 0,
                                                         .highestStage = 0};
inline std::array<float, Data::kHeroProperties> g_originalProps{};  // before a change that is to be reported

inline std::array<int32_t, 21> finishCount{};  // today's tasks: how often done
inline std::array<uint8_t, 21> isReceiveReward{};
inline int32_t getID = 0;          // the task whose reward was asked for
inline int32_t g_SignDays = 0;     // this month
inline bool g_IsSigned = false;    // today
inline uint8_t g_cDayOfMonth = 0;  // of the last login reward

inline const Data::StartValues g_clientStart(GameNet::g_dwRoleId, g_GuideId, g_bIsFirstStep, g_bStartNewMission,
                                             g_qwNowShowHeroUniID, g_SacrificeHeroNum, g_EatedSkillNum, g_SkillCDTime,
                                             g_SkillEvent, g_isComeFromDemons, g_bTiaoZhan, g_pTempNum,
                                             g_TouchedPackIndex, g_ConvoyTeamInfo, g_chapterHasBattled,
                                             g_chapterMaxIdBattled, g_mPlayerSoulMethodExp, g_pReincarnationInfo,
                                             g_originalProps, finishCount, isReceiveReward, getID, g_SignDays,
                                             g_IsSigned, g_cDayOfMonth);

}  // namespace Halvorn
