#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/GameLogic/Player.h"

// Which step of the guide follows which.
namespace Halvorn {
namespace {

using Data::g_player;

constexpr uint16_t kEndOfFirstSteps = 2100, kEndOfPartners = 2200;
constexpr int kPartnersLevel = 15;    // at which the tutor introduces them
constexpr size_t kSecondPartner = 2;  // his place in the lineup

struct Awaited {
  uint16_t step;
  GuideAction action;
};
constexpr Awaited kAwaited[] = {
    {1102, GuideAction::FinishBattle},   {1105, GuideAction::OpenGoldDraw},  {1107, GuideAction::MeetHero},
    {1111, GuideAction::OpenHeroPicker}, {1112, GuideAction::PickHero},      {1113, GuideAction::SaveLineup},
    {1115, GuideAction::FinishBattle},   {1118, GuideAction::OpenPieces},    {1121, GuideAction::ComeHome},
    {1122, GuideAction::OpenPieces},     {1126, GuideAction::FinishBattle},  {1201, GuideAction::ComeHome},
    {1202, GuideAction::OpenBag},        {1302, GuideAction::FinishBattle},  {1303, GuideAction::OpenArena},
    {1304, GuideAction::ComeHome},       {1305, GuideAction::OpenLineup},    {1503, GuideAction::OpenExploration},
    {1504, GuideAction::Explore},        {1505, GuideAction::Explore},       {1506, GuideAction::Explore},
    {1507, GuideAction::OpenFinds},      {2001, GuideAction::OpenBattles},   {2002, GuideAction::OpenHeroes},
    {2003, GuideAction::OpenPieces},     {2004, GuideAction::OpenHeroes},    {2005, GuideAction::OpenBattles},
    {2006, GuideAction::OpenMap},        {2007, GuideAction::ChooseChapter}, {2008, GuideAction::ChallengeBoss},
    {2010, GuideAction::OpenSkills},     {2011, GuideAction::ChangeSkills},  {2012, GuideAction::PickSkill},
    {2013, GuideAction::SaveSkills},     {2014, GuideAction::OpenBattles},   {2015, GuideAction::OpenMap},
    {2016, GuideAction::ChooseChapter},  {2017, GuideAction::ChallengeBoss}, {2018, GuideAction::OpenBattles},
    {2019, GuideAction::OpenMap},        {2101, GuideAction::OpenBattles},   {2102, GuideAction::UnfoldPartners},
    {2103, GuideAction::FieldPartner}};

}  // namespace

bool guideAwaits(GuideAction action) {
  const auto step = std::ranges::find(kAwaited, g_guide.GuideId, &Awaited::step);
  return step != std::end(kAwaited) && step->action == action;
}

bool isGuideInPopup() {
  return guideAwaits(GuideAction::MeetHero) || guideAwaits(GuideAction::PickSkill) ||
         guideAwaits(GuideAction::SaveSkills);
}

void completeGuideAction(GuideAction action) {
  if (!guideAwaits(action)) return;
  if (action == GuideAction::ChallengeBoss) g_guide.bStartNewMission = true;
  startGuideStep(g_guide.GuideId + 1);
}

void passGuideAfterBattle(int mission) {
  struct Sequence {
    uint16_t last, next;
    bool begins;
  };
  const Sequence sequences[] = {{1502, 1200, g_player.level == 10},
                                {1203, 1300, g_player.level == 15},
                                {1128, 1400, mission == 7},
                                {1405, 1500, mission == 11}};
  for (const auto& [last, next, begins] : sequences) {
    if (g_guide.GuideId == last && begins) return startGuideStep(next);
  }
  completeGuideAction(GuideAction::FinishBattle);
}

void beginGuide() {
  g_ReadGuideNum();
  const auto role = static_cast<uint16_t>(g_player.roleId);
  if (g_GuildFlag[FunctionsTold] == 0 || g_GuildFlag[ToldRole] != role) {  // what is open by now is no news
    g_GuildFlag[FunctionsTold] = g_player.level;
    g_GuildFlag[ToldRole] = role;
    g_WriteGuideNum();
  }
  if (g_guide.GuideId > 2027 || g_player.level < 4) return;
  const bool knowsPartners = g_player.level > kPartnersLevel;
  g_guide.GuideId = knowsPartners ? kEndOfPartners : kEndOfFirstSteps;
  g_GuildFlag[FirstStepsDone] = 1;
  g_GuildFlag[PartnersKnown] = knowsPartners;
  g_WriteGuideNum();
}

void guideNewcomer() {
  if (guideAwaits(GuideAction::ComeHome)) return completeGuideAction(GuideAction::ComeHome);
  if (g_guide.GuideId == 1101) return g_AddGrayLayer();

  // Whoever left in the middle of a page's steps begins them anew. The first boss has to be beaten before the others,
  // and for whoever has done that, maybe on another device, the guide goes on behind him.
  g_ReadGuideNum();
  struct Steps {
    uint16_t first, last, again;
  };
  static constexpr Steps kUntilBoss[] = {{2002, 2003, 2002}, {2004, 2017, 2005}},
                         kBehindHim[] = {{2001, 2013, 2010}, {2014, 2017, 2014}};
  for (const auto& [first, last, again] : g_player.storyProcess > 1 ? kBehindHim : kUntilBoss) {
    if (g_guide.GuideId < first || g_guide.GuideId > last) continue;
    g_guide.GuideId = again;
    g_AddGrayLayer();
    break;
  }
  if (g_guide.GuideId >= 2018 && g_guide.GuideId <= 2020) {
    g_guide.GuideId = kEndOfFirstSteps;
    g_GuildFlag[FirstStepsDone] = 1;
    g_WriteGuideNum();
    g_RemoveGrayLayer();
  }
  if (g_guide.GuideId == 2001 && g_player.level <= Data::kHighestLevel) startGuideStep(2001);
  const bool meetsPartners = g_guide.GuideId >= kEndOfFirstSteps && g_guide.GuideId <= 2103;
  if (!meetsPartners || g_player.level < kPartnersLevel || g_GuildFlag[PartnersKnown]) return;
  g_guide.GuideId = kEndOfFirstSteps;
  if (!g_player.GetHeroFromDisplayList(0)) return;  // a login tells the lineup, and of the night; he'll come home again
  if (!g_player.GetHeroFromDisplayList(kSecondPartner)) return startGuideStep(2101);
  g_GuildFlag[PartnersKnown] = 1;  // whoever has two of them knows the way
  g_WriteGuideNum();
}

}  // namespace Halvorn
