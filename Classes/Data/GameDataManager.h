#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Data/ActivityTables.h"
#include "Classes/Data/BattleTables.h"
#include "Classes/Data/EventTables.h"
#include "Classes/Data/ForgeTables.h"
#include "Classes/Data/GrowthTables.h"
#include "Classes/Data/GuildTables.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Data/PlayerTables.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/Data/StoryTables.h"
#include "Classes/Data/TextFiles.h"
#include "Classes/Data/WelfareTables.h"

namespace Halvorn {

namespace Data {
extern bool g_bReadBinFile;  // unused, always false
}
namespace Platform {
// 1 for Windows, 2 or 3 for a phone. The log contains the platform. With any other value, no tables are loaded.
extern int32_t g_PlatformType;
}  // namespace Platform

// All configuration tables of the game. They are loaded before the login. Afterwards, only RefreshActivityData changes
// them.
//
//   const SItemBaseData* item = tables().itemBaseDataList.GetItemBaseByID(500);
//
// Most lookups such as GetItemBaseByID report a missing row as an error. If a row may be missing, use find(id) instead.
class CGameDataManager {
 public:
  static CGameDataManager* Instance;  // null before StaticInit
  static void StaticInit();
  static void StaticDestroy();

  // Loads all tables. Further calls do nothing.
  void InitAllData();

  // Loads the tables of timed activities again, from the files for one game server. If `areTextFiles` is set, these are
  // text files, else binary files. Does nothing if activityMappingData has no row for the server.
  void RefreshActivityData(int32_t serverId, bool areTextFiles);

  // The files that InitAllData loads, in this order. Files with the extension ".dat" are binary.
  struct File {
    const char* name;
    CProperty& table;
  };
  std::vector<File> files();

  // --- Player
  CPlayerBaseDataList playerBaseDataList;
  CCreateRoleData createRoleData;
  CRoleNameBaseData roleNameBaseData;
  COpenFunctionData openFunctionData;
  CFreshmanGuideData freshmanGuideData;  // beginner's guide

  // --- Texts
  GetRidOfSensenitiveWord getRidOfSensenitiveWord;  // forbidden words
  CGameHelpData gameHelpData;                       // help about the whole game
  CHelpData helpData;                               // help by topic
  HelpAnnounceData helpAnnounceData;                // hints on the hub page

  // --- Heroes
  CHeroBaseDataList heroBaseDataList;
  CHeroExpIntervalData heroExpIntervalData;  // levels
  CHeroAptitude heroAptitude;                // levels of the primordial spirit
  CHeroAptitudeDetail heroAptitudeDetail;    // bonuses of the primordial spirit
  CHeroEvolutionData heroEvolutionData;
  CHeroMatureInterval heroMatureInterval;          // aptitude training: price in potential
  CMatureCostInfo matureCostInfo;                  // aptitude training: price in ingots
  CHeroMatureVipInfo heroMatureVipInfo;            // aptitude training: trainings by VIP level
  CHeroSpecialEnhanceCost heroSpecialEnhanceCost;  // special training
  CHeroEquipInfoData heroEquipInfoData;            // affinities
  CHeroJinjieData heroJinjieData;                  // realm stars
  CAcupointBaseData acupointBaseData;

  // --- Reincarnation of the lead hero
  PrimordialSpiritData primordialSpiritData;          // levels of the reincarnation spirit
  ReincarnationGuanKaData reincarnationGuanKaData;    // stages
  ResetReincarnationGKData resetReincarnationGKData;  // rewards for resetting the stages
  ReinResetChapterData reinResetChapterData;          // resets by VIP level

  // --- Skills
  CSkillBaseData skillBaseData;
  CHeroSkillBaseData heroSkillBaseData;  // skills of the lead hero
  CStateBaseData stateBaseData;
  CEffectBaseData effectBaseData;                // animations
  BattleSkillEffectData battleSkillEffectData;   // animations of skill effects
  CSkillTanSuoData skillTanSuoData;              // caves to explore
  CSkillTanSuoSpendData skillTanSuoSpendData;    // explorations by VIP level
  CSkillDuiHuanData skillDuiHuanData;            // skills for skill pieces
  CSkillExchangeBaseData skillExchangeBaseData;  // skill books for skill points
  CSkillMergeData skillMergeData;                // fusing of skill books
  CRefreshSkillCost refreshSkillCost;            // new skills for partners
  HeartPracticeData heartPracticeData;           // heart methods

  // --- Items and equipment
  CItemBaseDataList itemBaseDataList;
  CBaoshiHechengBaseData baoshiHechengBaseData;  // merging of gems
  CGemUpData gemUpData;                          // advancing of gems
  CEquipBaseDataList equipBaseDataList;
  CEquipExtPropBaseDataList equipExtPropBaseDataList;  // limits of extra properties
  CEquipJinjieBaseData equipJinjieBaseData;            // rank-up
  CEquipBestQhBaseData equipBestQhBaseData;            // best enhancement
  CEquipSuitData equipSuitData;                        // equipment sets
  CArtifactBasedata artifactBasedata;                  // divine attributes
  CSmeltingBaseData smeltingBaseData;
  CSpecialbuildBaseData specialbuildBaseData;  // forging
  CRideBaseData rideBaseData;                  // mount

  // --- Battles
  CBattlePosData battlePosData;    // slots of the lineup
  CAttackDescData attackDescData;  // battle log: attacks and targets
  CSkillDescData skillDescData;    // battle log: skills
  CPlayBattle playBattle;          // scripted battle
  CMonsterBaseDataList monsterBaseDataList;

  // --- Story and adventures
  CChapterBaseDataList chapterBaseDataList;
  CMissionBaseDataList missionBaseDataList;
  CMissionDropInfoList missionDropInfoList;
  CMainLineRewardBaseData mainLineRewardBaseData;  // tasks of the main line
  CBossBuyData bossBuyData;                        // prices of boss attempts
  CBossBuyVipData bossBuyVipData;                  // boss attempts by VIP level
  CFastBattleBuyData fastBattleBuyData;            // prices of quick battles
  CFastBattleBuyVipData fastBattleBuyVipData;      // quick battles by VIP level
  CHuoDongBaseDataList ldlhBaseDataList;           // dungeons of the rush river
  CHuoDongBaseDataList bhgBaseDataList;            // dungeons of the valley
  CResetTimes resetTimes;                          // resets of both kinds of dungeons
  CQMHJSWBaseData qMHJSWBaseData;                  // powers that dreamland players buy
  HeartDemonsBattleData heartDemonsBattleData;     // trials
  CNobleBattleData nobleBattleData;                // noble houses
  CWorldBossData worldBossData;                    // rules of the world boss
  CWorldBossList worldBossList;
  CHeraldryExchangeData heraldryExchangeData;

  // --- Arena and rankings
  CRankAwardData rankAwardData;              // rewards of the arena
  CFalserankData falserankData;              // opponents of the guided duel
  CAchievementBaseData achievementBaseData;  // titles
  CActiveChongjiData activeChongjiData;      // race for levels
  CActiveZhanliData activeZhanliData;        // race for combat power

  // --- Guild
  CUnitedBasedata unitedBasedata;                // levels of a guild
  CUnitedCheckinBasedata unitedCheckinBasedata;  // check-ins by VIP level
  CUnitedCheckinReward unitedCheckinReward;
  CUnitedChapterBasedata unitedChapterBasedata;  // dungeon
  CGHExerciseRoomData gHExerciseRoomData;
  CSociatyConvoyData sociatyConvoyData;            // levels of the trade camp
  CBusinessMapData businessMapData;                // maps for escorts and herb trips
  CBusinessVipData businessVipData;                // trade by VIP level
  CBusinessSkillBaseData businessSkillBaseData;    // trade skills
  CBusinessSkillRoleData businessSkillRoleData;    // trade skills of each hero
  CBusinessSkillLearnData businessSkillLearnData;  // prices of trade skills

  // --- Shops and VIP levels
  CVipInfoData vipInfoData;
  CVipGiftBasedata vipGiftBasedata;
  CZhanliTiliPurchase zhanliTiliPurchase;                    // purchases of stamina and arena battles
  CPlayerPowerVIPPurchasePrice playerPowerVIPPurchasePrice;  // prices of stamina and arena battles
  CVipShopTimesData vipShopTimesData;                        // replacements of treasures
  CRefreshCostByCount refreshCostByCount;                    // prices for replacing goods
  CMoneyTreeData moneyTreeData;
  CMoneyTreeVipData moneyTreeVipData;
  CShopRechargeData shopRechargeData;  // offers of ingots
  CChonzhiGiftData chonzhiGiftData;    // gifts for recharges
  CPointMoneyData pointMoneyData;      // prices of recruiting
  CTreasureHouseData treasureHouseData;

  // --- Rewards for playing
  CLoginRewardBaseData loginRewardBaseData;
  MonthSignData monthSignData;       // sign-in
  CWelfareInfoData welfareInfoData;  // daily tasks
  CVitalityData vitalityData;
  CVitalityRewardData vitalityRewardData;
  CNewServerAward newServerAward;
  CNewCharGiftData newCharGiftData;
  CCrazy7daysReward crazy7daysReward;
  CInviteAwardData inviteAwardData;
  MammonsData mammonsData;  // wealth god
  RedPackData redPackData;

  // --- Timed activities
  CActivityMappingData activityMappingData;  // activity files of each server

  // RefreshActivityData loads these tables again.
  CActivityConfigData activityConfigData;
  CSerialChargegift holidayChargegift;
  CSerialChargegift serialChargegift;
  CSerialChargegift silverCostGift;
  CSerialChargegift yuanbaoCostGift;
  CSerialChargegift singleChargegift;
  CSerialChargegift foundationGift;
  CMerchantConfigData merchantConfigData;
  CLotteryActivityData lotteryActivityData;  // treasure hunt

  // --- Treasure hunt: rules and rewards
  CLotteryRule lotteryRule;
  CLotteryScoreAward lotteryScoreAward;
  CLotteryRankAward lotteryRankAward;

  // --- Nobody reads these yet; they are kept for code that builds on the client
  CStoryTalkBaseDataList storyTalkBaseDataList;
  CStoryIntroData storyIntroData;
  CHeroCGData heroCGData;
  CHeroTuPoData heroTuPoData;
  CEquipXilianBaseData equipXilianBaseData;
  CShopDuiHuanData shopDuiHuanData;
  CVipBeforePrice vipBeforePrice;
  CMonthRewardBaseData monthRewardBaseData;
  CFirstChargeBaseData firstChargeBaseData;
  CHolidayGiftData holidayGiftData;
  CGrowGiftBaseData growGiftBaseData;
  CGonggaoData gonggaoData;  // always empty

 private:
  void ReadTxtData();  // loads all files, also binary ones

  bool isLoaded_ = false;
};
inline CGameDataManager& tables() { return *CGameDataManager::Instance; }

}  // namespace Halvorn
