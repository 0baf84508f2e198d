#include "Classes/Base/Screens.h"

#include "Classes/Base/Recorder.h"
#include "Classes/Base/RootScene.h"
#include "Classes/UI/People/ChangePlayerNameLayer.h"
#include "Classes/UI/People/ChatLayer.h"
#include "Classes/UI/People/GMLayer.h"
#include "Classes/UI/People/GiftCodeLayer.h"
#include "Classes/UI/People/GmAnnouncementLayer.h"
#include "Classes/UI/People/GonggaoLayer.h"
#include "Classes/UI/People/HelpLayer.h"
#include "Classes/UI/People/HeroChallengeLayer.h"
#include "Classes/UI/People/MailInfoLayer.h"
#include "Classes/UI/People/MailLayer.h"
#include "Classes/UI/People/OpenFunctionLayer.h"
#include "Classes/UI/People/PlayerInfoLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "Classes/UI/People/RankLayer.h"
#include "Classes/UI/People/SettingLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerPeopleScreens() {
  Screens::add<CGameHelpLayer>("CGameHelpLayer", Page::Guide);
  Screens::add<CHelpLayer>("CHelpLayer");
  Screens::addDoor(Screens::Door::Help, [](uint64_t topic) { openPopup<CHelpLayer>(topic); });
  Screens::add<CMailLayer>("CMailLayer");
  Screens::add<CMailItemLayer>("CMailItemLayer");
  Screens::add<CMailInfoLayer>("CMailInfoLayer");
  Screens::add<CPlayerInfoLayer>("CPlayerInfoLayer");
  Screens::add<CChangePlayerNameLayer>("CChangePlayerNameLayer");
  Screens::add<CHeroChallengeLayer>("CHeroChallengeLayer");
  Screens::add<CSettingLayer>("CSettingLayer", Page::Settings);
  Screens::add<CGiftCodeLayer>("CGiftCodeLayer");
  Screens::add<CGmAnnouncementLayer>("CGmAnnouncementLayer");
  Screens::add<CPlayerShengJiLayer>("CPlayerShengJiLayer");
  Screens::add<COpenFunctionLayer>("COpenFunctionLayer");
  Screens::add<CGMLayer>("CGMLayer", Page::GameMaster);  // nothing opens it
  Screens::add<CChatLayer>("CChatLayer");
  Screens::add<CChatRow>("CChatRow");
  Screens::add<CGonggaoLayer>("CGonggaoLayer");
  Screens::add<CActiveRow>("CActiveRow");
  Screens::add<CRankLayer>("CRankLayer");
  Screens::add<CEquipRankBtnLayer>("CEquipRankBtnLayer");
  Screens::add<CEquipRankItemLayer>("CEquipRankItemLayer");
  Screens::addClosing(leaveChats);
  Screens::everyFrame(Screens::Moment::Afterwards, [](float dt) { g_recorder.update(dt); });
}

}  // namespace Halvorn
