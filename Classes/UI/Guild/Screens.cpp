#include "Classes/Base/Screens.h"

#include "Classes/GameLogic/United.h"
#include "Classes/UI/Guild/ChooseCharacterLayer.h"
#include "Classes/UI/Guild/ChooseMapLayer.h"
#include "Classes/UI/Guild/GHBusinessAttackLayer.h"
#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"
#include "Classes/UI/Guild/GHBusinessMainLayer.h"
#include "Classes/UI/Guild/GHBusinessReportLayer.h"
#include "Classes/UI/Guild/GHBusinessSearchSelectMapLayer.h"
#include "Classes/UI/Guild/GHBusinessSkillLayer.h"
#include "Classes/UI/Guild/GHCampLayer.h"
#include "Classes/UI/Guild/GHChapterBattleLayer.h"
#include "Classes/UI/Guild/GHChapterRankLayer.h"
#include "Classes/UI/Guild/GHChapterResultLayer.h"
#include "Classes/UI/Guild/GHChapterTipsLayer.h"
#include "Classes/UI/Guild/GHCheckinLayer.h"
#include "Classes/UI/Guild/GHCreateLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/GHItemLayer.h"
#include "Classes/UI/Guild/GHListLayer.h"
#include "Classes/UI/Guild/GHMainLayer.h"
#include "Classes/UI/Guild/GHManageLayer.h"
#include "Classes/UI/Guild/GHMapCell.h"
#include "Classes/UI/Guild/GHMemberListLayer.h"
#include "Classes/UI/Guild/GHMemberSetLayer.h"
#include "Classes/UI/Guild/GHRankListLayer.h"
#include "Classes/UI/Guild/GHShopLayer.h"
#include "Classes/UI/Guild/Trade.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerGuildScreens() {
  Screens::add<CGHMainLayer>("CGHMainLayer", Page::GuildHall);
  Screens::add<CGHListLayer>("CGHListLayer", Page::GuildList);
  Screens::add<CGHItemLayer>("CGHItemLayer");
  Screens::add<CGHCreateLayer>("CGHCreateLayer");
  Screens::add<CGHCheckinLayer>("CGHCheckinLayer");
  Screens::add<CGHMemberListLayer>("CGHMemberListLayer");
  Screens::add<CGHMemberItemLayer>("CGHMemberItemLayer");
  Screens::add<CGHMemberSetLayer>("CGHMemberSetLayer");
  Screens::add<CGHManageLayer>("CGHManageLayer");
  Screens::add<CGHRankListLayer>("CGHRankListLayer", Page::GuildRanks);  // nothing opens it
  Screens::add<CGHShopLayer>("CGHShopLayer");
  Screens::add<CGHExerciseRoomLayer>("CGHExerciseRoomLayer");
  Screens::add<CGHChapterBattleLayer>("CGHChapterBattleLayer");
  Screens::add<CGHChapterTipLayer>("CGHChapterTipLayer");
  Screens::add<CGHChapterRankLayer>("CGHChapterRankLayer");
  Screens::add<CGHChapterRankItemLayer>("CGHChapterRankItemLayer");
  Screens::add<CGHChapterResultLayer>("CGHChapterResultLayer");
  Screens::add<CGHMapCell>("CGHMapCell");
  Screens::add<CGHBusinessMainLayer>("CGHBusinessMainLayer");
  Screens::add<CGHCampLayer>("CGHCampLayer");
  Screens::add<CGHBusinessSkillLayer>("CGHBusinessSkillLayer");
  Screens::add<CGHBusinessSkillItem>("CGHBusinessSkillItem");
  Screens::add<CGHTeamPlace>("CGHTeamPlace");
  Screens::add<CGHBusinessDefenseLayer>("CGHBusinessDefenseLayer");
  Screens::add<CChooseCharacterLayer>("CChooseCharacterLayer");
  Screens::add<CChooseMapLayer>("CChooseMapLayer");
  Screens::add<CGHBusinessAttackLayer>("CGHBusinessAttackLayer");
  Screens::add<CGHBusinessAttackReportItem>("CGHBusinessAttackReportItem");
  Screens::add<CGHBusinessReportLayer>("CGHBusinessReportLayer");
  Screens::add<CGHBusinessCaiyaoLayer>("CGHBusinessCaiyaoLayer");
  Screens::add<CGHBusinessSearchSelectMapLayer>("CGHBusinessSearchSelectMapLayer");
  Screens::everySecond(TickBusinessTime);
  Screens::everySecond([](int passed) { Data::g_united.CountDownUnitedChapter(passed); });
}

}  // namespace Halvorn
