#include "Classes/Base/Screens.h"

#include "Classes/Base/ConvenientUILayer.h"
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
  Screens::add<CGHRankListLayer>("CGHRankListLayer", Page::GuildRanks);
  Screens::add<CGHExerciseRoomLayer>("CGHExerciseRoomLayer");
  Screens::add<CGHChapterBattleLayer>("CGHChapterBattleLayer");
  Screens::add<CGHChapterTipLayer>("CGHChapterTipLayer");
  Screens::add<CGHChapterRankLayer>("CGHChapterRankLayer");
  Screens::add<CGHChapterRankItemLayer>("CGHChapterRankItemLayer");
  Screens::add<CGHChapterResultLayer>("CGHChapterResultLayer");
  Screens::add<CGHMapCell>("CGHMapCell");
  Screens::addConfirmAction(SetGuildPost, [](int) {
    if (g_pGHMemberSetLayer) g_pGHMemberSetLayer->confirmSet();
  });
}

}  // namespace Halvorn
