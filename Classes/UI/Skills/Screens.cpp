#include "Classes/Base/Screens.h"

#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Screens.h"
#include "Classes/UI/Skills/HeadCell.h"
#include "Classes/UI/Skills/HeartDemonsLayer.h"
#include "Classes/UI/Skills/HeartMethodListLayer.h"
#include "Classes/UI/Skills/HeartPracticeLayer.h"
#include "Classes/UI/Skills/ReincarnationChapterLayer.h"
#include "Classes/UI/Skills/ReincarnationLayer.h"
#include "Classes/UI/Skills/ReincarnationUpPropertyLayer.h"
#include "Classes/UI/Skills/SkillChangeListLayer.h"
#include "Classes/UI/Skills/SkillDuiHuanLayer.h"
#include "Classes/UI/Skills/SkillExchangeLayer.h"
#include "Classes/UI/Skills/SkillFusionLayer.h"
#include "Classes/UI/Skills/SkillInfoLayer.h"
#include "Classes/UI/Skills/SkillJiangLiLayer.h"
#include "Classes/UI/Skills/SkillListLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"
#include "Classes/UI/Skills/SkillMercenaryListLayer.h"
#include "Classes/UI/Skills/SkillPicker.h"
#include "Classes/UI/Skills/SkillShengjiLayer.h"
#include "Classes/UI/Skills/SkillTanSuoLayer.h"
#include "Classes/UI/Skills/SkillTanSuoResultLayer.h"

namespace Halvorn {
namespace {

// The heroes rest from exploring, whatever page is shown.
void TickSkillTanSuoTime(int seconds) { Data::g_skills.iTSCDTime = std::max(Data::g_skills.iTSCDTime - seconds, 0); }

}  // namespace

void registerSkillsScreens() {
  Screens::add<CSkillListLayer>("CSkillListLayer", Page::Skills);
  Screens::add<CSkillItemLayer>("CSkillItemLayer");
  Screens::add<CSkillChangeListLayer>("CSkillChangeListLayer");
  Screens::add<CSkillChangeItemLayer>("CSkillChangeItemLayer");
  Screens::add<CSkillInfoLayer>("CSkillInfoLayer");
  Screens::add<CSkillShengjiLayer>("CSkillShengjiLayer", Page::SkillUpgrade);
  Screens::add<CSkillPicker>("CSkillPicker");
  Screens::add<CSkillDuiHuanLayer>("CSkillDuiHuanLayer", Page::SkillExchange);
  Screens::add<CSkillDuiHuanItem>("CSkillDuiHuanItem");
  Screens::add<CSkillTanSuoLayer>("CSkillTanSuoLayer", Page::SkillExploration);
  Screens::add<CSkillCave>("CSkillCave");
  Screens::add<CSkillTanSuoResultLayer>("CSkillTanSuoResultLayer");
  Screens::add<CSkillJiangLiLayer>("CSkillJiangLiLayer");
  Screens::add<CSkillFind>("CSkillFind");
  Screens::add<CSkillLotteryLayer>("CSkillLotteryLayer");
  Screens::add<CSkillFusionLayer>("CSkillFusionLayer");
  Screens::add<CSkillExchangeLayer>("CSkillExchangeLayer");
  Screens::add<CSkillExchangeItemLayer>("CSkillExchangeItemLayer");
  Screens::add<CSkillMercenaryListLayer>("CSkillMercenaryListLayer");
  Screens::add<CSkillMercenaryItemLayer>("CSkillMercenaryItemLayer");
  Screens::add<HeadCell>("HeadCell");
  Screens::add<HeartDemonsChapterLayer>("HeartDemonsChapterLayer");
  Screens::add<HeartPracticeLayer>("HeartPracticeLayer");
  Screens::add<HeartSlot>("HeartSlot");
  Screens::add<HeartMethodListLayer>("HeartMethodListLayer");
  Screens::add<HeartMethodItemLayer>("HeartMethodItemLayer");
  Screens::add<ReincarnationLayer>("ReincarnationLayer");
  Screens::add<ReincarnationTipsLayer>("ReincarnationTipsLayer");
  Screens::add<ReincarnationChapterLayer>("ReincarnationChapterLayer");
  Screens::add<ReincarnationGuanKaCell>("ReincarnationGuanKaCell");
  Screens::add<ReincarnationChapterBattleLayer>("ReincarnationChapterBattleLayer");
  Screens::add<ReincarnationUpPropertyLayer>("ReincarnationUpPropertyLayer");
  Screens::everySecond(TickSkillTanSuoTime);
  Screens::addDoor(Screens::Door::PartnerSkills, [](uint64_t hero) { openPopup<CSkillMercenaryListLayer>(hero); });
  Screens::addDoor(Screens::Door::HeartPractice, [](uint64_t hero) { openPopup<HeartPracticeLayer>(hero); });
  Screens::addDoor(Screens::Door::HeartDemons,
                   [](uint64_t firstChapter) { openPopup<HeartDemonsChapterLayer>(static_cast<int>(firstChapter)); });
  Screens::addDoor(Screens::Door::Reincarnation, [](uint64_t) { openPopup<ReincarnationLayer>(); });
  onOpenThing(Thing::Skill, [](const Thing& skill) { openPopup<CSkillInfoLayer>(skill.id); });
}

}  // namespace Halvorn
