#include "Classes/Base/GuideSteps.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

// The order of the guide's steps, and the actions and events that lead from one to the next.
namespace Halvorn {
namespace {

using Data::g_player;

// Steps of the first sequence.
constexpr uint16_t kFirstStep = 2001;
constexpr uint16_t kReturnToFirstBoss = 2005;
constexpr uint16_t kFirstBossBeaten = 2010;
constexpr uint16_t kSecondBossBeaten = 2019;

// Steps between and after the sequences. The guide shows nothing there.
constexpr uint16_t kAfterFirstSequence = 2100;
constexpr uint16_t kAfterPartnerSequence = 2200;

constexpr uint16_t kFirstPartnerStep = 2101;
constexpr int kPartnerLevel = 15;  // at which the partner sequence begins

// --- Sequences ---

struct Sequence {
  uint16_t first, last;
  uint16_t idleStep;  // the current step after the sequence, until another one begins

  bool contains(int step) const { return first <= step && step <= last; }
};

// The current step table has no rows for the sequences before kFirstStep.
constexpr Sequence kSequences[] = {{0, 1199, GuideStep::LastOfArena},
                                   {1200, 1299, 1203},
                                   {1300, 1399, 1307},
                                   {1400, 1499, 1405},
                                   {1500, 1599, 1502},
                                   {kFirstStep, GuideStep::LastOfFirstSequence, kAfterFirstSequence},
                                   {kFirstPartnerStep, GuideStep::LastOfPartnerSequence, kAfterPartnerSequence}};

// Returns the sequence of a step, or null.
const Sequence* findSequence(uint16_t step) {
  const auto found =
      std::ranges::find_if(kSequences, [step](const Sequence& sequence) { return sequence.contains(step); });
  return found == std::end(kSequences) ? nullptr : found;
}

void endSequence(const Sequence& sequence) {
  if (sequence.idleStep == kAfterFirstSequence) g_GuildFlag[FirstSequenceDone] = 1;
  if (sequence.idleStep == kAfterPartnerSequence) g_GuildFlag[PartnerSequenceDone] = 1;
  g_guide.GuideId = sequence.idleStep;
  setGuideBossUndecided(false);
  g_WriteGuideNum();
  g_RemoveGrayLayer();

  // New features are not announced while the guide is open.
  Screens::openDialog(Screens::Dialog::NewFunction);
}

// Returns whether the step table has the step, or a later one of the same sequence.
bool hasRowsFrom(uint16_t step, const Sequence& sequence) {
  return std::ranges::any_of(tables().freshmanGuideData.rows(),
                             [&](const SFreshmanGuide& row) { return row.id >= step && sequence.contains(row.id); });
}

// --- Actions ---

struct AwaitedAction {
  uint16_t step;
  GuideAction action;
};
constexpr AwaitedAction kAwaitedActions[] = {
    {1102, GuideAction::FinishBattle},   {1105, GuideAction::OpenGoldDraw},  {1107, GuideAction::MeetHero},
    {1111, GuideAction::OpenHeroPicker}, {1112, GuideAction::PickHero},      {1113, GuideAction::SaveLineup},
    {1115, GuideAction::FinishBattle},   {1118, GuideAction::OpenPieces},    {1121, GuideAction::OpenHub},
    {1122, GuideAction::OpenPieces},     {1126, GuideAction::FinishBattle},  {1201, GuideAction::OpenHub},
    {1202, GuideAction::OpenBag},        {1302, GuideAction::FinishBattle},  {1303, GuideAction::OpenArena},
    {1304, GuideAction::OpenHub},        {1305, GuideAction::OpenLineup},    {1503, GuideAction::OpenExploration},
    {1504, GuideAction::Explore},        {1505, GuideAction::Explore},       {1506, GuideAction::Explore},
    {1507, GuideAction::OpenFinds},      {2001, GuideAction::OpenBattles},   {2002, GuideAction::OpenHeroes},
    {2003, GuideAction::OpenPieces},     {2004, GuideAction::OpenHeroes},    {2005, GuideAction::OpenBattles},
    {2006, GuideAction::OpenMap},        {2007, GuideAction::ChooseChapter}, {2008, GuideAction::ChallengeBoss},
    {2010, GuideAction::OpenSkills},     {2011, GuideAction::ChangeSkills},  {2012, GuideAction::PickSkill},
    {2013, GuideAction::SaveSkills},     {2014, GuideAction::OpenBattles},   {2015, GuideAction::OpenMap},
    {2016, GuideAction::ChooseChapter},  {2017, GuideAction::ChallengeBoss}, {2018, GuideAction::OpenBattles},
    {2019, GuideAction::OpenMap},        {2101, GuideAction::OpenBattles},   {2102, GuideAction::UnfoldPartners},
    {2103, GuideAction::FieldPartner}};

// --- In the hub ---

// Marks all open features as announced when a role plays on this device for the first time, because they are not new to
// the player.
void skipAnnouncementsOfOpenFeatures() {
  const auto role = static_cast<uint16_t>(g_player.roleId);
  const bool isRoleKnown = g_GuildFlag[FunctionsTold] != 0 && g_GuildFlag[AnnouncedRole] == role;
  if (isRoleKnown) return;
  g_GuildFlag[FunctionsTold] = g_player.level;
  g_GuildFlag[AnnouncedRole] = role;
  g_WriteGuideNum();
}

// Skips the first steps for players who have come far without the guide.
void skipStepsForExperiencedPlayer() {
  constexpr uint16_t kLastSkippedStep = 2027;
  constexpr int kExperiencedLevel = 4;
  if (g_guide.GuideId > kLastSkippedStep || g_player.level < kExperiencedLevel) return;

  const bool knowsPartners = g_player.level > kPartnerLevel;
  g_guide.GuideId = knowsPartners ? kAfterPartnerSequence : kAfterFirstSequence;
  g_GuildFlag[FirstSequenceDone] = 1;
  g_GuildFlag[PartnerSequenceDone] = knowsPartners;
  g_WriteGuideNum();
}

// Returns to the first step of the page that the player left unfinished. The first boss has to be beaten before the
// other steps. If the player has done so, maybe on another device, the guide goes on with the step after this victory.
void repeatUnfinishedSteps() {
  struct StepRange {
    uint16_t first, last, restart;
  };
  static constexpr StepRange kBeforeVictory[] = {{2002, 2003, 2002}, {2004, 2017, kReturnToFirstBoss}};
  static constexpr StepRange kAfterVictory[] = {{2001, 2013, kFirstBossBeaten}, {2014, 2017, 2014}};

  const bool isFirstBossBeaten = g_player.storyProcess > 1;
  for (const auto& [first, last, restart] : isFirstBossBeaten ? kAfterVictory : kBeforeVictory) {
    if (g_guide.GuideId < first || g_guide.GuideId > last) continue;
    g_guide.GuideId = restart;
    g_AddGrayLayer();
    return;
  }
}

// Ends the first sequence if the player left it at one of its last steps.
void endFirstSequenceAfterSecondBoss() {
  const bool isAfterSecondBoss =
      g_guide.GuideId >= GuideStep::SecondBoss && g_guide.GuideId <= GuideStep::LastOfFirstSequence;
  if (!isAfterSecondBoss) return;
  g_guide.GuideId = kAfterFirstSequence;
  g_GuildFlag[FirstSequenceDone] = 1;
  g_WriteGuideNum();
  g_RemoveGrayLayer();
}

// Starts the partner sequence, or starts it again if the player left it unfinished.
void startPartnerSequence() {
  constexpr uint16_t kLastRepeatedStep = 2103;
  constexpr size_t kSecondPartner = 2;  // place in the lineup
  const bool isPartnerSequenceNext = g_guide.GuideId >= kAfterFirstSequence && g_guide.GuideId <= kLastRepeatedStep;
  if (!isPartnerSequenceNext || g_player.level < kPartnerLevel || g_GuildFlag[PartnerSequenceDone]) return;
  g_guide.GuideId = kAfterFirstSequence;

  // Right after a login the lineup is still unknown, and the guide would keep the report of the idle battles from
  // opening. The sequence then starts when the player next returns to the hub.
  const bool isLineupKnown = g_player.GetHeroFromDisplayList(0) != nullptr;
  if (!isLineupKnown) return;

  // Players with two partners know how to add them.
  const bool hasTwoPartners = g_player.GetHeroFromDisplayList(kSecondPartner) != nullptr;
  if (!hasTwoPartners) return startGuideStep(kFirstPartnerStep);
  g_GuildFlag[PartnerSequenceDone] = 1;
  g_WriteGuideNum();
}

}  // namespace

// --- Sequences ---

bool isInGuideSequence() { return findSequence(g_guide.GuideId) != nullptr; }

void endGuideSequence() {
  if (const Sequence* sequence = findSequence(g_guide.GuideId)) endSequence(*sequence);
}

void startGuideStep(uint16_t step) {
  const Sequence* sequence = findSequence(step);
  const bool isInStepTable = sequence && sequence->first >= kFirstStep;
  if (isInStepTable && !hasRowsFrom(step, *sequence)) return endSequence(*sequence);
  g_guide.GuideId = step;
  g_WriteGuideNum();
  g_AddGrayLayer();
}

// --- Actions ---

bool guideAwaits(GuideAction action) {
  const auto awaited = std::ranges::find(kAwaitedActions, g_guide.GuideId, &AwaitedAction::step);
  return awaited != std::end(kAwaitedActions) && awaited->action == action;
}

bool isGuideActionInPopup() {
  return guideAwaits(GuideAction::MeetHero) || guideAwaits(GuideAction::PickSkill) ||
         guideAwaits(GuideAction::SaveSkills);
}

void completeGuideAction(GuideAction action) {
  if (!guideAwaits(action)) return;
  if (action == GuideAction::ChallengeBoss) setGuideBossUndecided(true);
  startGuideStep(g_guide.GuideId + 1);
}

// --- The hub ---

void beginGuide() {
  g_ReadGuideNum();
  skipAnnouncementsOfOpenFeatures();
  skipStepsForExperiencedPlayer();
}

void guideNewcomer() {
  constexpr uint16_t kStepShownInHub = 1101;
  if (guideAwaits(GuideAction::OpenHub)) return completeGuideAction(GuideAction::OpenHub);
  if (g_guide.GuideId == kStepShownInHub) return g_AddGrayLayer();

  g_ReadGuideNum();
  repeatUnfinishedSteps();
  endFirstSequenceAfterSecondBoss();
  if (g_guide.GuideId == kFirstStep && g_player.level <= Data::kHighestLevel) startGuideStep(kFirstStep);
  startPartnerSequence();
}

// --- Battles ---

void passGuideAfterBattle(int mission) {
  struct SequenceStart {
    uint16_t idleStep, firstStep;
    bool isDue;
  };
  const SequenceStart starts[] = {{1502, 1200, g_player.level == 10},
                                  {1203, 1300, g_player.level == 15},
                                  {GuideStep::LastOfArena, 1400, mission == 7},
                                  {1405, 1500, mission == 11}};
  for (const auto& [idleStep, firstStep, isDue] : starts) {
    if (g_guide.GuideId == idleStep && isDue) return startGuideStep(firstStep);
  }
  completeGuideAction(GuideAction::FinishBattle);
}

void bossFought(int chapter, bool won) {
  constexpr int kFirstChapter = 1;
  constexpr int kSecondChapter = 2;
  const bool wasAskedFor = isGuideBossUndecided();
  setGuideBossUndecided(false);

  // The guide also continues after a later victory that it didn't ask for. Its next step begins on the battle page, so
  // this page has to be open.
  const bool isFirstBossPending = chapter == kFirstChapter && g_guide.GuideId == kReturnToFirstBoss;
  const bool isSecondBossPending = chapter == kSecondChapter && g_GuildFlag[SecondBossPending];
  const bool isLateVictory =
      won && (isFirstBossPending || isSecondBossPending) && Game::shownInterface() == Page::Battle;
  if (!wasAskedFor && !isLateVictory) return;

  setGuidePhase(GuidePhase::Speaking);
  if (chapter != kSecondChapter) return startGuideStep(won ? kFirstBossBeaten : kReturnToFirstBoss);
  g_GuildFlag[SecondBossPending] = !won;
  startGuideStep(won ? kSecondBossBeaten : GuideStep::LastOfFirstSequence);
}

void passGuideBattle() {
  // Steps that ask for a battle, and the steps that follow it.
  static constexpr std::pair<uint16_t, uint16_t> kStepsAfterBattle[] = {
      {1102, 1104}, {1103, 1104}, {1115, 1117}, {1116, 1117}, {1119, 1121}, {1200, 1201}, {1300, 1301}, {1400, 1401}};
  const bool hasChosenBattle = g_guide.bTiaoZhan;
  if (!hasChosenBattle) return;

  const auto found = std::ranges::find(kStepsAfterBattle, g_guide.GuideId, &std::pair<uint16_t, uint16_t>::first);
  if (found == std::end(kStepsAfterBattle)) return;
  g_guide.GuideId = found->second;
  g_WriteGuideNum();
}

}  // namespace Halvorn
