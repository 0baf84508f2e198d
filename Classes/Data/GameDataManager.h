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
extern int32_t g_PlatformType;  // 1 Windows, 2 or 3 a phone; only changes a line of the log
}

// All configuration tables of the game. They are loaded once, before the login, and only read afterwards:
//
//   const SItemBaseData* item = tables().itemBaseDataList.GetItemBaseByID(500);
//
// Lookups such as GetItemBaseByID report a missing row. Use `find` if the row may be missing.
class CGameDataManager {
 public:
  static CGameDataManager* Instance;  // null before StaticInit
  static void StaticInit();
  static void StaticDestroy();

  // Loads all tables. Further calls do nothing.
  void InitAllData();

  // Replaces the tables of timed activities with those of a game server, from text files or binary ones. Keeps the
  // present tables if activityMappingData lacks the server.
  void RefreshActivityData(int32_t serverId, bool text);

  // Returns all files in the order in which they are loaded. Files with the extension ".dat" are binary.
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
  CGameHelpData gameHelpData;                       // help about the game
  CHelpData helpData;                               // help about single screens
  HelpAnnounceData helpAnnounceData;                // hints in the hub

  // --- Heroes
  CHeroBaseDataList heroBaseDataList;
  CHeroExpIntervalData heroExpIntervalData;  // levels
  CHeroAptitude heroAptitude;                // levels of the primordial spirit
  CHeroAptitudeDetail heroAptitudeDetail;    // bonuses of the primordial spirit
  CHeroEvolutionData heroEvolutionData;
  CHeroMatureInterval heroMatureInterval;          // aptitude training: potential
  CMatureCostInfo matureCostInfo;                  // aptitude training: ingots
  CHeroMatureVipInfo heroMatureVipInfo;            // aptitude training: VIP levels
  CHeroSpecialEnhanceCost heroSpecialEnhanceCost;  // special training
  CHeroEquipInfoData heroEquipInfoData;            // affinities
  CHeroJinjieData heroJinjieData;                  // realm stars
  CAcupointBaseData acupointBaseData;

  // --- Reincarnation of the lead hero
  PrimordialSpiritData primordialSpiritData;
  ReincarnationGuanKaData reincarnationGuanKaData;    // stages
  ResetReincarnationGKData resetReincarnationGKData;  // rewards for resetting the stages
  ReinResetChapterData reinResetChapterData;          // resets by VIP level

  // --- Skills
  CSkillBaseData skillBaseData;
  CHeroSkillBaseData heroSkillBaseData;  // skills of the lead hero
  CStateBaseData stateBaseData;
  CEffectBaseData effectBaseData;                // animations
  BattleSkillEffectData battleSkillEffectData;   // animations
  CSkillTanSuoData skillTanSuoData;              // caves to explore
  CSkillTanSuoSpendData skillTanSuoSpendData;    // explorations by VIP level
  CSkillDuiHuanData skillDuiHuanData;            // skills for skill pieces
  CSkillExchangeBaseData skillExchangeBaseData;  // skill books for points
  CSkillMergeData skillMergeData;                // fusing of skill books
  CRefreshSkillCost refreshSkillCost;            // new skills for partners
  HeartPracticeData heartPracticeData;           // heart methods

  // --- Items and equipment
  CItemBaseDataList itemBaseDataList;
  CBaoshiHechengBaseData baoshiHechengBaseData;  // merging of gems
  CGemUpData gemUpData;                          // advancing of gems
  CEquipBaseDataList equipBaseDataList;
  CEquipExtPropBaseDataList equipExtPropBaseDataList;  // limits of random properties
  CEquipJinjieBaseData equipJinjieBaseData;            // rank-up
  CEquipBestQhBaseData equipBestQhBaseData;            // best enhancement
  CEquipSuitData equipSuitData;                        // equipment sets
  CArtifactBasedata artifactBasedata;                  // divine attributes
  CSmeltingBaseData smeltingBaseData;
  CSpecialbuildBaseData specialbuildBaseData;  // forging
  CRideBaseData rideBaseData;                  // mount

  // --- Battles
  CBattlePosData battlePosData;    // slots of the lineup
  CAttackDescData attackDescData;  // sentences of the battle log
  CSkillDescData skillDescData;    // sentences of the battle log
  CPlayBattle playBattle;          // scripted battle
  CMonsterBaseDataList monsterBaseDataList;

  // --- Story and adventures
  CChapterBaseDataList chapterBaseDataList;
  CMissionBaseDataList missionBaseDataList;
  CMissionDropInfoList missionDropInfoList;
  CMainLineRewardBaseData mainLineRewardBaseData;  // tasks of the main line
  CBossBuyData bossBuyData;                        // prices of boss attempts
  CBossBuyVipData bossBuyVipData;
  CFastBattleBuyData fastBattleBuyData;  // quick battles
  CFastBattleBuyVipData fastBattleBuyVipData;
  CHuoDongBaseDataList ldlhBaseDataList;        // rush river
  CHuoDongBaseDataList bhgBaseDataList;         // valley
  CResetTimes resetTimes;                       // resets of these dungeons
  CQMHJSWBaseData qMHJSWBaseData;               // powers in the dreamland
  HeartDemonsBattleData heartDemonsBattleData;  // trials
  CNobleBattleData nobleBattleData;             // noble houses
  CWorldBossData worldBossData;                 // rules of the world boss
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
  CBusinessMapData businessMapData;                // trade routes
  CBusinessVipData businessVipData;                // trade by VIP level
  CBusinessSkillBaseData businessSkillBaseData;    // trade skills
  CBusinessSkillRoleData businessSkillRoleData;    // trade skills of each hero
  CBusinessSkillLearnData businessSkillLearnData;  // prices of trade skills

  // --- Shops and VIP levels
  CVipInfoData vipInfoData;
  CVipGiftBasedata vipGiftBasedata;
  CZhanliTiliPurchase zhanliTiliPurchase;                    // purchases of energy and stamina
  CPlayerPowerVIPPurchasePrice playerPowerVIPPurchasePrice;  // prices of energy and stamina
  CVipShopTimesData vipShopTimesData;                        // refreshes of the VIP shop
  CRefreshCostByCount refreshCostByCount;                    // refreshes of other shops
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

  // --- Timed activities. RefreshActivityData replaces these tables, except the first one.
  CActivityMappingData activityMappingData;  // activity files of each server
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
  void ReadTxtData();  // loads binary files, too

  bool isLoaded_ = false;
};
inline CGameDataManager& tables() { return *CGameDataManager::Instance; }

}  // namespace Halvorn
