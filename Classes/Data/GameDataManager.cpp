#include "Classes/Data/GameDataManager.h"

#include <string_view>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace Halvorn {

bool Data::g_bReadBinFile = false;
int32_t Platform::g_PlatformType = 2;

CGameDataManager* CGameDataManager::Instance = nullptr;

std::vector<CGameDataManager::File> CGameDataManager::files() {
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
      {"data/fresh_player_Tips.txt", freshmanGuideData},
      {"data/OpenNewFunction.dat", openFunctionData},
      {"data/SensitiveWord.txt", getRidOfSensenitiveWord},
      {"data/Strategy.txt", gameHelpData},
      {"data/help.txt", helpData},
      {"data/Task.txt", mainLineRewardBaseData},
      {"data/PlayBatttleHero.txt", playBattle},
      {"data/PlayBatttleData.txt", playBattle.actions},
      {"data/storyIntro.dat", storyIntroData},
      {"data/BattlePos.txt", battlePosData},
      {"data/AttackDesc.txt", attackDescData},
      {"data/SkillDesc.txt", skillDescData},
      {"data/EvilTask.txt", heartDemonsBattleData},
      {"data/EvilTime.txt", heartDemonsBattleData.times},
      {"data/EvilEquipBaseData.txt", heartPracticeData},
      {"data/EffectId.txt", battleSkillEffectData.ids},
      {"data/EffectType.txt", battleSkillEffectData},
      {"data/Subtitle.txt", helpAnnounceData},
  };
}

void CGameDataManager::StaticInit() {
  if (!Instance) Instance = new CGameDataManager;
}

void CGameDataManager::StaticDestroy() {
  delete Instance;
  Instance = nullptr;
}

void CGameDataManager::InitAllData() {
  if (loaded_) {
    engine::log("have load data before now");
    return;
  }
  engine::log("CGameDataManager::InitAllData");
  Logger::LogTrace("CGameDataManager::InitAllData");
  Data::g_bReadBinFile = false;
  switch (Platform::g_PlatformType) {
    case 1:
      Logger::LogInfo("Platform: Windows");
      ReadTxtData();
      break;
    case 2:
    case 3:
      Logger::LogInfo("Platform: IOS");
      ReadTxtData();
      break;
    default:
      HALVORN_CHECK(false, "Platform not support, Error!");
  }
  engine::log("CGameDataManager::InitAllData-End");
  Logger::LogTrace("CGameDataManager::InitAllData-End");
  loaded_ = true;
}

void CGameDataManager::ReadTxtData() {
  for (const File& file : files()) {
    if (std::string_view(file.name).ends_with(".dat")) {
      const std::string path = engine::files::fullPath(file.name);
      file.table.LoadFromFileBin(path);
      engine::log("%s", path.c_str());
    } else {
      file.table.LoadFromFile(file.name);
      engine::log("%s", file.name);
    }
  }
}

}  // namespace Halvorn
