#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Data/BattleTables.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Data/PlayerTables.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/Data/StoryTables.h"

namespace Halvorn {

namespace Data {
extern bool g_bReadBinFile;
}
namespace Platform {
extern int32_t g_PlatformType;  // 2: a phone
}

// Every configuration table of the game. They load once, before the login screens open, and are only read afterwards:
//
//   const SItemBaseData* item = CGameDataManager::Instance->itemBaseDataList.GetItemBaseByID(500);
class CGameDataManager {
 public:
  static CGameDataManager* Instance;  // null before StaticInit
  static void StaticInit();
  static void StaticDestroy();

  void InitAllData();  // once; later calls do nothing

  // The files in the order in which they load, and the table that each fills. Files ending in ".dat" are binary.
  struct File {
    const char* name;
    CProperty& table;
  };
  std::vector<File> files();

  CHeroBaseDataList heroBaseDataList;
  CMissionBaseDataList missionBaseDataList;
  CMissionDropInfoList missionDropInfoList;
  CHuoDongBaseDataList ldlhBaseDataList;  // the rush river
  CHuoDongBaseDataList bhgBaseDataList;   // the valley of a hundred flowers
  CQMHJSWBaseData qMHJSWBaseData;
  CChapterBaseDataList chapterBaseDataList;
  CRoleNameBaseData roleNameBaseData;
  CStoryTalkBaseDataList storyTalkBaseDataList;
  CMonsterBaseDataList monsterBaseDataList;
  CItemBaseDataList itemBaseDataList;
  CEquipExtPropBaseDataList equipExtPropBaseDataList;
  CEquipXilianBaseData equipXilianBaseData;
  CEquipJinjieBaseData equipJinjieBaseData;
  CBaoshiHechengBaseData baoshiHechengBaseData;
  CEquipBaseDataList equipBaseDataList;
  CPlayerBaseDataList playerBaseDataList;
  CSkillBaseData skillBaseData;
  CEffectBaseData effectBaseData;
  CStateBaseData stateBaseData;
  CCreateRoleData createRoleData;
  CHeroJinjieData heroJinjieData;
  CHeroMatureInterval heroMatureInterval;
  CMatureCostInfo matureCostInfo;
  CHeroMatureVipInfo heroMatureVipInfo;
  CHeroEvolutionData heroEvolutionData;
  CSkillTanSuoData skillTanSuoData;
  CHeroCGData heroCGData;
  CHeroExpIntervalData heroExpIntervalData;
  CSkillTanSuoSpendData skillTanSuoSpendData;
  CSkillDuiHuanData skillDuiHuanData;
  CHeroAptitudeDetail heroAptitudeDetail;
  CHeroAptitude heroAptitude;
  CHeroTuPoData heroTuPoData;
  CHeroEquipInfoData heroEquipInfoData;
  CFreshmanGuideData freshmanGuideData;
  COpenFunctionData openFunctionData;
  GetRidOfSensenitiveWord getRidOfSensenitiveWord;
  CGameHelpData gameHelpData;
  CHelpData helpData;
  CMainLineRewardBaseData mainLineRewardBaseData;
  CPlayBattle playBattle;
  CStoryIntroData storyIntroData;
  CBattlePosData battlePosData;
  CAttackDescData attackDescData;
  CSkillDescData skillDescData;
  HeartDemonsBattleData heartDemonsBattleData;
  HeartPracticeData heartPracticeData;
  BattleSkillEffectData battleSkillEffectData;
  HelpAnnounceData helpAnnounceData;
  CGonggaoData gonggaoData;

 private:
  void ReadTxtData();

  bool loaded_ = false;
};

}  // namespace Halvorn
