/*
 * Registers the skill pages, rows and popups, so that other code can open them by key. The four
 * pages share one tab of the tab bar and differ in their titles. A shared popup receives a single
 * 64-bit number, whose meaning depends on the popup: a hero's uid, a chapter, or nothing at all.
 * The lambdas open a popup only when they are called.
 */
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
namespace {

namespace texts {
constexpr int skills = 1167, feeding = 1763, exchange = 1773, exploration = 1254;
}

constexpr int kSkillsTab = 4;  // index in the tab bar

}  // namespace

void registerSkillsScreens() {
  using Screens::SharedPopup;

  Screens::add<CSkillListLayer>(Page::Skills, {.title = texts::skills, .tab = kSkillsTab});
  Screens::add<CSkillShengjiLayer>(Page::SkillUpgrade, {.title = texts::feeding, .tab = kSkillsTab});
  Screens::add<CSkillDuiHuanLayer>(Page::SkillExchange, {.title = texts::exchange, .tab = kSkillsTab});
  Screens::add<CSkillTanSuoLayer>(Page::SkillExploration, {.title = texts::exploration, .tab = kSkillsTab});

  // Rows that layouts can contain.
  Screens::add<CSkillChangeItemLayer>();
  Screens::add<CSkillMercenaryItemLayer>();
  Screens::add<HeartSlot>();

  Screens::addSharedPopup(SharedPopup::PartnerSkills,
                          [](uint64_t heroUid) { openPopup<CSkillMercenaryListLayer>(heroUid); });
  Screens::addSharedPopup(SharedPopup::HeartPractice, [](uint64_t heroUid) { openPopup<HeartPracticeLayer>(heroUid); });
  // The chapter arrives in the 64 bits of the common signature but is passed on as an int, so it
  // must fit into one.
  Screens::addSharedPopup(SharedPopup::Trials, [](uint64_t firstChapter) {
    openPopup<HeartDemonsChapterLayer>(static_cast<int>(firstChapter));
  });
  // This popup is about the lead hero, so the number is ignored.
  Screens::addSharedPopup(SharedPopup::Reincarnation, [](uint64_t) { openPopup<ReincarnationLayer>(); });

  // Here the handler gets the whole Thing, and not just a number.
  onOpenThingInfo(Thing::Skill, [](const Thing& skill) { openPopup<CSkillInfoLayer>(skill); });
}

}  // namespace Halvorn
