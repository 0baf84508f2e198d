/*
 * Creates the one manager object that holds the game's configuration tables and fills those tables
 * from files. StaticInit has to run first, then InitAllData, which checks the platform and lets
 * ReadTxtData load each entry of files() into the table it refers to. RefreshActivityData comes
 * later: it takes the server's row from activityMappingData, builds file names from the numbers in
 * it and loads nine of the tables again. Both ways of loading end in logWhetherLoaded. After
 * StaticDestroy the object is gone, and the order starts again with StaticInit.
 */
#include "Classes/Data/GameDataManager.h"

#include <string>
#include <string_view>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace Halvorn {

bool Data::g_bReadBinFile = false;
// The initial 2 lies in the range that InitAllData accepts, so the tables load even if nothing
// assigns another value. An assignment has to come before InitAllData, because a manager that has
// finished loading does not look at the platform again.
int32_t Platform::g_PlatformType = 2;

// StaticInit and StaticDestroy manage this object. tables() dereferences the pointer without a
// test, so it may be called only between the two.
CGameDataManager* CGameDataManager::Instance = nullptr;

// Builds the manager with isLoaded_ still false and reads no file, so InitAllData has to follow. A
// second call keeps the existing object and with it the rows already loaded.
void CGameDataManager::StaticInit() {
  if (!Instance) Instance = new CGameDataManager;
}

// Ends the life of all tables at once, so references taken through tables() must not be used
// afterwards. A call without an object has no effect, because deleting a null pointer does
// nothing.
void CGameDataManager::StaticDestroy() {
  delete Instance;
  // Without this reset, StaticInit would see a pointer that is not null and keep the deleted
  // object instead of building a new one.
  Instance = nullptr;
}

// --- Loading ---

namespace {

// Writes a line to the engine's log and to the game's own one.
void logInBoth(const char* line) {
  // The text is passed as an argument and not as the format, so a percent sign in it is printed as
  // it stands.
  engine::note("%s", line);
  Logger::LogTrace("%s", line);
}

// Logs `loggedPath` if the file exists, else that the file is missing.
void logWhetherLoaded(const std::string& name, const std::string& loggedPath) {
  // The test is for existence alone and the outcome of the load is not passed in, so a path in the
  // log does not prove that the table has rows.
  if (engine::files::exists(name)) {
    engine::note("%s", loggedPath.c_str());
  } else {
    engine::log("%s is missing: its table stays empty", name.c_str());
  }
}

}  // namespace

void CGameDataManager::InitAllData() {
  // The flag belongs to the object: a repeated call on the same manager stops here, while a
  // manager built after StaticDestroy loads everything again.
  if (isLoaded_) {
    engine::note("have load data before now");
    return;
  }

  logInBoth("CGameDataManager::InitAllData");
  Data::g_bReadBinFile = false;  // nothing reads it

  constexpr int32_t kWindows = 1, kLastPhone = 3;
  const int32_t platform = Platform::g_PlatformType;
  // Both bounds belong to the range. The initial platform 2 passes, since 1 <= 2 and 2 <= 3,
  // whereas 0 and 4 do not.
  const bool isKnownPlatform = platform >= kWindows && platform <= kLastPhone;
  // The result of the check guards the loading: for an unknown platform ReadTxtData is not
  // reached, and the tables stay as they were constructed.
  if (HALVORN_CHECK(isKnownPlatform, "Platform not support, Error!")) {
    Logger::LogInfo(platform == kWindows ? "Platform: Windows" : "Platform: IOS");
    ReadTxtData();
  }

  logInBoth("CGameDataManager::InitAllData-End");
  // This is set whatever the platform check returned, so a later call does not try again, even if
  // g_PlatformType has changed in the meantime.
  isLoaded_ = true;
}

void CGameDataManager::ReadTxtData() {
  // files() returns a new vector, which the loop keeps alive until its end. The entries refer to
  // the member tables, so loading through file.table fills the manager itself and not a copy.
  for (const File& file : files()) {
    // The extension alone picks the reader: data/EquipPure.dat goes to LoadFromFileBin,
    // data/Gem.txt to LoadFromFile. The comparison is case-sensitive, so a name ending in .DAT
    // would be read as text.
    const bool isBinary = std::string_view(file.name).ends_with(".dat");
    if (isBinary) {
      file.table.LoadFromFileBin(file.name);
    } else {
      file.table.LoadFromFile(file.name);
    }

    // Only binary files are logged with full paths. The path can change while the file is loaded, because a damaged
    // download is deleted.
    const std::string loggedPath = isBinary ? engine::files::fullPath(file.name) : file.name;
    // The existence test has to follow the load too, or a file deleted during the load would count
    // as present. It uses the name from the list; loggedPath is only printed.
    logWhetherLoaded(file.name, loggedPath);
  }
}

// Loads numbered files into the same nine tables that InitAllData fills from files without a
// number, such as data/ActivityConfig/SilverCostGift.txt. InitAllData must have run before,
// because it loads activityMappingData, where the numbers come from.
void CGameDataManager::RefreshActivityData(int32_t serverId, bool areTextFiles) {
  // The server has a number for each table, which is a part of the file name.
  const _SActivityMappingData* fileNumbers = activityMappingData.GetActivityMappingData(serverId);
  // Returning here leaves the nine tables with the rows they already have, either from InitAllData
  // or from an earlier refresh.
  if (!fileNumbers) return;

  // The numbers are copied, but the tables are held by reference, so the loop below loads straight
  // into the members. The name is that of the file and can differ from the member: BusinessProp
  // fills merchantConfigData.
  const struct {
    const char* name;
    int32_t number;
    TableFile& table;
  } files[] = {
      {"ActivityConfig", fileNumbers->activityConfig, activityConfigData},
      {"HolidayChargegift", fileNumbers->holidayChargegift, holidayChargegift},
      {"SerialChargegift", fileNumbers->serialChargegift, serialChargegift},
      {"SilverCostGift", fileNumbers->silverCostGift, silverCostGift},
      {"YuanbaoCostGift", fileNumbers->yuanbaoCostGift, yuanbaoCostGift},
      {"SingleChargegift", fileNumbers->singleChargegift, singleChargegift},
      {"FoundationGift", fileNumbers->foundationGift, foundationGift},
      {"BusinessProp", fileNumbers->businessProp, merchantConfigData},
      {"LotteryActivityData", fileNumbers->lotteryActivityData, lotteryActivityData},
  };

  // The same flag is passed to RefreshFromFile below. Extension and format have to agree, or a
  // binary file would be parsed as text.
  const char* extension = areTextFiles ? "txt" : "dat";
  for (const auto& file : files) {
    // SilverCostGift with the number 12 and text files gives
    // data/ActivityConfig/SilverCostGift_12.txt. The number is not padded, so 3 becomes _3 and not
    // _03.
    const std::string path = formatText("data/ActivityConfig/%s_%d.%s", file.name, file.number, extension);
    file.table.RefreshFromFile(path, areTextFiles);
    // A missing file is logged and the loop goes on with the next table. Unlike in ReadTxtData,
    // the relative path is logged for binary files too.
    logWhetherLoaded(path, /*loggedPath=*/path);
  }
}

// A new table needs an entry here, or InitAllData does not fill it. Tables inside other tables,
// such as playBattle.actions or mammonsData.coolDowns, have entries of their own because their
// rows come from separate files. A name may occur twice: data/SkillExchange.txt feeds both
// skillDuiHuanData and skillExchangeBaseData.
std::vector<CGameDataManager::File> CGameDataManager::files() {
  // Copying an entry into the vector copies a pointer to a string literal and a reference, not the
  // table. The entries stay usable as long as the manager lives.
  return {
      {"data/HeroBaseData.txt", heroBaseDataList},
      {"data/MissionBaseData.txt", missionBaseDataList},
      {"data/DesignDrop.txt", missionDropInfoList},
      {"data/ldlhBaseData.dat", ldlhBaseDataList},
      {"data/bhgBaseData.dat", bhgBaseDataList},
      {"data/DreamlandPower.dat", qMHJSWBaseData},
      {"data/StoryBaseData.txt", chapterBaseDataList},
      {"data/PlayerName.txt", roleNameBaseData},
      {"data/StoryTalkBaseData.dat", storyTalkBaseDataList},
      {"data/MonsterBaseData.txt", monsterBaseDataList},
      {"data/ItemBaseData.txt", itemBaseDataList},
      {"data/EquipExtPropList.dat", equipExtPropBaseDataList},
      {"data/EquipPure.dat", equipXilianBaseData},
      {"data/EquipEvolution.dat", equipJinjieBaseData},
      {"data/Gem.txt", baoshiHechengBaseData},
      {"data/EquipBaseData.txt", equipBaseDataList},
      {"data/UtmostStrengthen.txt", equipBestQhBaseData},
      {"data/PlayerBaseData.txt", playerBaseDataList},
      {"data/SkillBaseData.txt", skillBaseData},
      {"data/EffectFrame.dat", effectBaseData},
      {"data/StateBaseData.txt", stateBaseData},
      {"data/CreateRoleData.txt", createRoleData},
      {"data/RealmInfo.dat", heroJinjieData},
      {"data/HeroMatureInterval.dat", heroMatureInterval},
      {"data/HeroMatureCost.dat", matureCostInfo},
      {"data/HeroMatureVipInfo.dat", heroMatureVipInfo},
      {"data/HeroEvolution.dat", heroEvolutionData},
      {"data/SkillExplore.dat", skillTanSuoData},
      {"data/HeroTransform.dat", heroCGData},
      {"data/HeroExp.txt", heroExpIntervalData},
      {"data/SkillExploreVip.dat", skillTanSuoSpendData},
      {"data/SkillExchange.txt", skillDuiHuanData},
      {"data/HeroAptitudeDetail.dat", heroAptitudeDetail},
      {"data/HeroAptitude.dat", heroAptitude},
      {"data/HeroBreakThrough.dat", heroTuPoData},
      {"data/HeroEquipGattai.dat", heroEquipInfoData},
      {"data/Treasurehouse.dat", treasureHouseData},
      {"data/Moneytree.txt", moneyTreeData},
      {"data/Moneytreevip.txt", moneyTreeVipData},
      {"data/Chargegift.txt", chonzhiGiftData},
      {"data/PointMoney.txt", pointMoneyData},
      {"data/fresh_player_Tips.txt", freshmanGuideData},
      {"data/OpenNewFunction.dat", openFunctionData},
      {"data/ShopRecharge.txt", shopRechargeData},
      {"data/ShopDuiHuan.dat", shopDuiHuanData},
      {"data/falserank.dat", falserankData},
      {"data/PlayerReward.txt", loginRewardBaseData},
      {"data/VipInfo.txt", vipInfoData},
      {"data/PlayerPowerVIPPurchaseTimes.txt", zhanliTiliPurchase},
      {"data/PlayerPowerVIPPurchasePrice.txt", playerPowerVIPPurchasePrice},
      {"data/ResetTimes.dat", resetTimes},
      {"data/SensitiveWord.txt", getRidOfSensenitiveWord},
      {"data/Strategy.txt", gameHelpData},
      {"data/30daysReward.txt", monthRewardBaseData},
      {"data/firstchargegift.txt", firstChargeBaseData},
      {"data/help.txt", helpData},
      {"data/Task.txt", mainLineRewardBaseData},
      {"data/RankLevel.dat", activeChongjiData},
      {"data/RankZhanli.dat", activeZhanliData},
      {"data/Vitality.dat", vitalityData},
      {"data/VitalityReward.dat", vitalityRewardData},
      {"data/PlayBatttleHero.txt", playBattle},
      {"data/PlayBatttleData.txt", playBattle.actions},
      {"data/VipBeforePrice.dat", vipBeforePrice},
      {"data/storyIntro.dat", storyIntroData},
      {"data/WorldBossConfig.txt", worldBossData},
      {"data/InviteAward.dat", inviteAwardData},
      {"data/HeraldryExchange.dat", heraldryExchangeData},
      {"data/BattlePos.txt", battlePosData},
      {"data/HeroskillBasedata.txt", heroSkillBaseData},
      {"data/SmeltingBaseData.txt", smeltingBaseData},
      {"data/ArtifactBasedata.txt", artifactBasedata},
      {"data/RankAward.txt", rankAwardData},
      {"data/Bossbuy.txt", bossBuyData},
      {"data/Bossbuyvip.txt", bossBuyVipData},
      {"data/Fastbattlebuy.txt", fastBattleBuyData},
      {"data/Fastbattlebuyvip.txt", fastBattleBuyVipData},
      {"data/SpecialbuildBaseData.txt", specialbuildBaseData},
      {"data/UpdateCost.txt", refreshCostByCount},
      {"data/WorldBossList.txt", worldBossList},
      {"data/AttackDesc.txt", attackDescData},
      {"data/SkillDesc.txt", skillDescData},
      {"data/Title.txt", achievementBaseData},
      {"data/SociatySignin.txt", unitedCheckinBasedata},
      {"data/SociatySigninAward.txt", unitedCheckinReward},
      {"data/SociatyBase.txt", unitedBasedata},
      {"data/SociatyCopy.txt", unitedChapterBasedata},
      {"data/VipGift.txt", vipGiftBasedata},
      {"data/newServerAward.txt", newServerAward},
      {"data/NewCharGift.txt", newCharGiftData},
      {"data/RefreshSkillCost.txt", refreshSkillCost},
      {"data/MingmenTask.txt", nobleBattleData},
      {"data/RideBaseData.txt", rideBaseData},
      {"data/HeroEnhanceCost.txt", heroSpecialEnhanceCost},
      {"data/HolidayGift.txt", holidayGiftData},
      {"data/SkillExchange.txt", skillExchangeBaseData},
      {"data/SkillsMergeData.txt", skillMergeData},
      {"data/VipShopTimes.txt", vipShopTimesData},
      {"data/Crazy7daysReward.txt", crazy7daysReward},
      {"data/AcupointBaseData.txt", acupointBaseData},
      {"data/gemUpData.txt", gemUpData},
      {"data/LotteryRule.txt", lotteryRule},
      {"data/LotteryScoreAward.txt", lotteryScoreAward},
      {"data/LotteryRankAward.txt", lotteryRankAward},
      {"data/BusinessSkillMap.txt", businessMapData},
      {"data/SociatyConvoy.txt", sociatyConvoyData},
      {"data/ActivityMapping.txt", activityMappingData},
      {"data/ActivityConfig/ActivityConfig.txt", activityConfigData},
      {"data/ActivityConfig/HolidayChargegift.txt", holidayChargegift},
      {"data/ActivityConfig/SerialChargegift.txt", serialChargegift},
      {"data/ActivityConfig/SilverCostGift.txt", silverCostGift},
      {"data/ActivityConfig/YuanbaoCostGift.txt", yuanbaoCostGift},
      {"data/ActivityConfig/SingleChargegift.txt", singleChargegift},
      {"data/ActivityConfig/FoundationGift.txt", foundationGift},
      {"data/ActivityConfig/BusinessProp.txt", merchantConfigData},
      {"data/ActivityConfig/LotteryActivityData.txt", lotteryActivityData},
      {"data/BusinessSkillBase.txt", businessSkillBaseData},
      {"data/BusinessSkillRoleData.txt", businessSkillRoleData},
      {"data/BusinessSkillLearn.txt", businessSkillLearnData},
      {"data/SociatyExpRoom.txt", gHExerciseRoomData},
      {"data/growgift.txt", growGiftBaseData},
      {"data/BusinessVip.txt", businessVipData},
      {"data/EquipmentSuit.txt", equipSuitData},
      {"data/SignIn.txt", monthSignData},
      {"data/DataTask.txt", welfareInfoData},
      {"data/EvilTask.txt", heartDemonsBattleData},
      {"data/EvilTime.txt", heartDemonsBattleData.conditions},
      {"data/EvilEquipBaseData.txt", heartPracticeData},
      {"data/Goldgod.txt", mammonsData},
      {"data/GoldgodCD.txt", mammonsData.coolDowns},
      {"data/GoldgodAward.txt", redPackData},
      {"data/ReincarnationSpirit.txt", primordialSpiritData.reincarnations},
      {"data/PrimordialSpirit.txt", primordialSpiritData},
      {"data/ReincarnationProperty.txt", reincarnationGuanKaData.properties},
      {"data/Reincarnation.txt", reincarnationGuanKaData},
      {"data/Propertyextract.txt", resetReincarnationGKData.draws},
      {"data/ReincarnationLevelReset.txt", resetReincarnationGKData},
      {"data/ReincarnationLevelResetVip.txt", reinResetChapterData},
      {"data/EffectId.txt", battleSkillEffectData.effects},
      {"data/EffectType.txt", battleSkillEffectData},
      {"data/Subtitle.txt", helpAnnounceData},
  };
}

}  // namespace Halvorn
