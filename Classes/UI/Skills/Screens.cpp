#include "Classes/Base/Screens.h"

#include "Classes/Extern/Things.h"
#include "Classes/UI/Screens.h"
#include "Classes/UI/Skills/HeartDemonsLayer.h"
#include "Classes/UI/Skills/HeartPracticeLayer.h"
#include "Classes/UI/Skills/ReincarnationChapterLayer.h"
#include "Classes/UI/Skills/ReincarnationLayer.h"
#include "Classes/UI/Skills/SkillChangeListLayer.h"
#include "Classes/UI/Skills/SkillDuiHuanLayer.h"
#include "Classes/UI/Skills/SkillInfoLayer.h"
#include "Classes/UI/Skills/SkillListLayer.h"
#include "Classes/UI/Skills/SkillMercenaryListLayer.h"
#include "Classes/UI/Skills/SkillShengjiLayer.h"
#include "Classes/UI/Skills/SkillTanSuoLayer.h"

namespace Halvorn {

void registerSkillsScreens() {
  Screens::add<CSkillListLayer>(Page::Skills, {.title = 1167, .tab = 4});
  Screens::add<CSkillChangeItemLayer>();
  Screens::add<CSkillShengjiLayer>(Page::SkillUpgrade, {.title = 1763, .tab = 4});
  Screens::add<CSkillDuiHuanLayer>(Page::SkillExchange, {.title = 1773, .tab = 4});
  Screens::add<CSkillTanSuoLayer>(Page::SkillExploration, {.title = 1254, .tab = 4});
  Screens::add<CSkillMercenaryItemLayer>();
  Screens::add<HeartSlot>();
  Screens::addSharedPopup(Screens::SharedPopup::PartnerSkills,
                          [](uint64_t hero) { openPopup<CSkillMercenaryListLayer>(hero); });
  Screens::addSharedPopup(Screens::SharedPopup::HeartPractice,
                          [](uint64_t hero) { openPopup<HeartPracticeLayer>(hero); });
  Screens::addSharedPopup(Screens::SharedPopup::Trials, [](uint64_t firstChapter) {
    openPopup<HeartDemonsChapterLayer>(static_cast<int>(firstChapter));
  });
  Screens::addSharedPopup(Screens::SharedPopup::Reincarnation, [](uint64_t) { openPopup<ReincarnationLayer>(); });
  onOpenThingInfo(Thing::Skill, [](const Thing& skill) { openPopup<CSkillInfoLayer>(skill); });
}

}  // namespace Halvorn
