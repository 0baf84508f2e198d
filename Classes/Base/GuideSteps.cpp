#include "Classes/Base/GuideSteps.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

// The order of the guide's steps, and the actions and events that lead from one to the next.
namespace Halvorn {
namespace {

using Data::g_player;

// --- Sequences ---

// Steps of the first sequence. The last one stands for the time after this sequence.
constexpr uint16_t kReturnToFirstBoss = GuideStep::Armed;
constexpr uint16_t kFirstBossBeaten = 2010;
constexpr uint16_t kSecondBossBeaten = 2019;
constexpr uint16_t kAfterFirstSequence = 2100;

// Steps of the partner sequence. The last one stands for the time after this sequence.
constexpr int kPartnerLevel = 15;  // player level that starts the sequence
constexpr uint16_t kFirstPartnerStep = 2101;
constexpr uint16_t kAfterPartnerSequence = 2200;

// The chapters of the first and the second boss.
constexpr int kFirstChapter = 1;
constexpr int kSecondChapter = 2;

struct Sequence {
  uint16_t first;
  uint16_t last;
  uint16_t idleStep;  // current step after the sequence, until another one begins

  bool contains(int step) const { return first <= step && step <= last; }
};

// The step table has rows only for the last two sequences. The mask shows nothing during the others.
constexpr Sequence kSequences[] = {{0, 1199, GuideStep::LastOfArena},
                                   {1200, 1299, 1203},
                                   {1300, 1399, 1307},
                                   {1400, 1499, 1405},
                                   {1500, 1599, 1502},
                                   {GuideStep::First, GuideStep::LastOfFirstSequence, kAfterFirstSequence},
                                   {kFirstPartnerStep, GuideStep::LastOfPartnerSequence, kAfterPartnerSequence}};

// Returns the sequence of a step, or null.
const Sequence* findSequence(uint16_t step) {
  const auto found =
      std::ranges::find_if(kSequences, [step](const Sequence& sequence) { return sequence.contains(step); });
  return found == std::end(kSequences) ? nullptr : found;
}

// Returns whether the step table has a row for the step, or for a later one of the same sequence.
bool hasRowsFrom(uint16_t step, const Sequence& sequence) {
  return std::ranges::any_of(tables().freshmanGuideData.rows(),
                             [&](const SFreshmanGuide& row) { return row.id >= step && sequence.contains(row.id); });
}

void endSequence(const Sequence& sequence) {
  if (sequence.idleStep == kAfterFirstSequence) guideFlags[FirstSequenceDone] = 1;
  if (sequence.idleStep == kAfterPartnerSequence) guideFlags[PartnerSequenceDone] = 1;
  g_guide.GuideId = sequence.idleStep;
  setGuideBossUndecided(false);
  g_WriteGuideNum();
  g_RemoveGrayLayer();

  // New features aren't announced while the mask is open. So the next announcement may have waited for this moment.
  Screens::openSharedPopup(Screens::SharedPopup::NewFunction);
}

// --- Actions ---

// A step, and the action that it asks for.
struct AwaitedAction {
  uint16_t step;
  GuideAction action;
};
constexpr AwaitedAction kAwaitedActions[] = {
    {1102, GuideAction::FinishBattle},   {1105, GuideAction::OpenIngotDraw}, {1107, GuideAction::MeetHero},
    {1111, GuideAction::OpenHeroPicker}, {1112, GuideAction::PickHero},      {1113, GuideAction::SaveLineup},
    {1115, GuideAction::FinishBattle},   {1118, GuideAction::OpenEquipment}, {1121, GuideAction::OpenHub},
    {1122, GuideAction::OpenEquipment},  {1126, GuideAction::FinishBattle},  {1201, GuideAction::OpenHub},
    {1202, GuideAction::OpenBag},        {1302, GuideAction::FinishBattle},  {1303, GuideAction::OpenArena},
    {1304, GuideAction::OpenHub},        {1305, GuideAction::OpenLineup},    {1503, GuideAction::OpenExploration},
    {1504, GuideAction::Explore},        {1505, GuideAction::Explore},       {1506, GuideAction::Explore},
    {1507, GuideAction::OpenFinds},      {2001, GuideAction::OpenBattles},   {2002, GuideAction::OpenHeroes},
    {2003, GuideAction::OpenEquipment},  {2004, GuideAction::OpenHeroes},    {2005, GuideAction::OpenBattles},
    {2006, GuideAction::OpenMap},        {2007, GuideAction::ChooseChapter}, {2008, GuideAction::ChallengeBoss},
    {2010, GuideAction::OpenSkills},     {2011, GuideAction::ChangeSkills},  {2012, GuideAction::PickSkill},
    {2013, GuideAction::SaveSkills},     {2014, GuideAction::OpenBattles},   {2015, GuideAction::OpenMap},
    {2016, GuideAction::ChooseChapter},  {2017, GuideAction::ChallengeBoss}, {2018, GuideAction::OpenBattles},
    {2019, GuideAction::OpenMap},        {2101, GuideAction::OpenBattles},   {2102, GuideAction::OpenPartnerList},
    {2103, GuideAction::FieldPartner}};

// --- In the hub ---

// If the role plays on this device for the first time, marks all features up to the player's level as announced, so
// that only features of higher levels are announced later.
void skipOldAnnouncements() {
  const auto role = static_cast<uint16_t>(g_player.roleId);
  const bool isRoleKnown = guideFlags[LastAnnouncedLevel] != 0 && guideFlags[AnnouncedRole] == role;
  if (isRoleKnown) return;
  guideFlags[LastAnnouncedLevel] = g_player.level;
  guideFlags[AnnouncedRole] = role;
  g_WriteGuideNum();
}

// Skips the first sequence for players who have come far without it. If their level is above that of the partner
// sequence, skips the partner sequence as well.
void skipStepsForExperiencedPlayer() {
  constexpr uint16_t kLastSkippedStep = 2027;
  constexpr int kExperiencedLevel = 4;
  const bool isAfterFirstSequence = g_guide.GuideId > kLastSkippedStep;
  if (isAfterFirstSequence || g_player.level < kExperiencedLevel) return;

  const bool knowsPartners = g_player.level > kPartnerLevel;
  g_guide.GuideId = knowsPartners ? kAfterPartnerSequence : kAfterFirstSequence;
  guideFlags[FirstSequenceDone] = 1;
  guideFlags[PartnerSequenceDone] = knowsPartners;
  g_WriteGuideNum();
}

// Continues the first sequence if the player left it on another page. Goes back to a step that leads him from the hub
// to that page.
void returnToStepInHub() {
  // If the current step is one of those from `first` to `last`, the guide continues with `stepInHub`.
  struct StepRange {
    uint16_t first;
    uint16_t last;
    uint16_t stepInHub;
  };

  // The player has to beat the first boss before the later steps.
  static constexpr StepRange kBeforeVictory[] = {{2002, 2003, 2002}, {2004, 2017, kReturnToFirstBoss}};

  // The player may have beaten the first boss on another device. The earlier steps are then skipped.
  static constexpr StepRange kAfterVictory[] = {{2001, 2013, kFirstBossBeaten}, {2014, 2017, 2014}};

  const bool isFirstBossBeaten = g_player.highestOpenChapter > kFirstChapter;
  for (const StepRange& range : isFirstBossBeaten ? kAfterVictory : kBeforeVictory) {
    const bool containsStep = range.first <= g_guide.GuideId && g_guide.GuideId <= range.last;
    if (!containsStep) continue;
    g_guide.GuideId = range.stepInHub;
    g_AddGrayLayer();
    return;
  }
}

// Ends the first sequence if the player left it during the battle against the second boss, or after it.
void endFirstSequenceAfterSecondBoss() {
  const bool isAtSecondBoss =
      g_guide.GuideId >= GuideStep::SecondBoss && g_guide.GuideId <= GuideStep::LastOfFirstSequence;
  if (!isAtSecondBoss) return;
  g_guide.GuideId = kAfterFirstSequence;
  guideFlags[FirstSequenceDone] = 1;
  g_WriteGuideNum();
  g_RemoveGrayLayer();
}

// Starts the partner sequence if the player has reached its level. Starts it again if the player left it unfinished.
void startPartnerSequence() {
  constexpr uint16_t kLastRepeatedStep = 2103;
  constexpr size_t kSlotOfSecondPartner = 2;  // index in the lineup
  const bool isNextOrUnfinished = g_guide.GuideId >= kAfterFirstSequence && g_guide.GuideId <= kLastRepeatedStep;
  const bool isDue = isNextOrUnfinished && g_player.level >= kPartnerLevel && !guideFlags[PartnerSequenceDone];
  if (!isDue) return;
  g_guide.GuideId = kAfterFirstSequence;  // an unfinished sequence begins anew

  // After a login, the hub opens before the server has sent the lineup and the report of the idle battles. An open mask
  // would suppress this report, so the sequence waits until the player returns to the hub.
  const bool isLineupKnown = g_player.FindLeadHero() != nullptr;
  if (!isLineupKnown) return;

  // A player with two partners has already learned how to add them.
  const bool hasTwoPartners = g_player.GetHeroFromDisplayList(kSlotOfSecondPartner) != nullptr;
  if (!hasTwoPartners) return startGuideStep(kFirstPartnerStep);
  guideFlags[PartnerSequenceDone] = 1;
  g_WriteGuideNum();
}

// --- Boss battles ---

// Returns whether the guide continues when the player beats the chapter's boss without being asked to.
bool isGuideBossPending(int chapter) {
  if (chapter == kFirstChapter) return g_guide.GuideId == kReturnToFirstBoss;
  return chapter == kSecondChapter && guideFlags[SecondBossPending] != 0;
}

}  // namespace

// --- Sequences ---

bool isInGuideSequence() { return findSequence(g_guide.GuideId) != nullptr; }

void endGuideSequence() {
  if (const Sequence* sequence = findSequence(g_guide.GuideId)) endSequence(*sequence);
}

void startGuideStep(uint16_t step) {
  // Missing rows end a sequence, except for the sequences before GuideStep::First, which have no rows at all.
  const Sequence* sequence = findSequence(step);
  const bool isOver = sequence && sequence->first >= GuideStep::First && !hasRowsFrom(step, *sequence);
  if (isOver) return endSequence(*sequence);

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

void initializeGuide() {
  g_ReadGuideNum();
  skipOldAnnouncements();
  skipStepsForExperiencedPlayer();
}

void resumeGuideInHub() {
  constexpr uint16_t kStepInHub = 1101;
  if (guideAwaits(GuideAction::OpenHub)) return completeGuideAction(GuideAction::OpenHub);
  if (g_guide.GuideId == kStepInHub) return g_AddGrayLayer();

  g_ReadGuideNum();  // returns to the saved step
  returnToStepInHub();
  endFirstSequenceAfterSecondBoss();

  // The level is always valid, unless the server makes a mistake.
  const bool isLevelValid = g_player.level <= Data::kHighestLevel;
  if (g_guide.GuideId == GuideStep::First && isLevelValid) startGuideStep(GuideStep::First);
  startPartnerSequence();
}

// --- Battles ---

void continueGuideAfterBattle(int mission) {
  // Sequences that begin after a battle. Each one begins only if the guide is at the idle step of the sequence before.
  struct SequenceStart {
    uint16_t idleStepBefore;
    uint16_t firstStep;
    bool isDue;
  };
  const SequenceStart starts[] = {{GuideStep::LastOfArena, 1400, mission == 7},
                                  {1405, 1500, mission == 11},
                                  {1502, 1200, g_player.level == 10},
                                  {1203, 1300, g_player.level == 15}};
  for (const SequenceStart& start : starts) {
    if (g_guide.GuideId == start.idleStepBefore && start.isDue) return startGuideStep(start.firstStep);
  }
  completeGuideAction(GuideAction::FinishBattle);
}

void onBossBattleEnded(int chapter, bool won) {
  const bool wasAskedFor = isGuideBossUndecided();
  setGuideBossUndecided(false);

  // After a defeat, the player can beat the boss later, without being asked to. The guide then continues only if the
  // battle page is shown, because the next step begins there.
  const bool isOnBattlePage = Game::shownPageId() == Page::Battle;
  const bool isLateVictory = won && isGuideBossPending(chapter) && isOnBattlePage;
  if (!wasAskedFor && !isLateVictory) return;

  setGuidePhase(GuidePhase::Speaking);
  if (chapter == kSecondChapter) {
    guideFlags[SecondBossPending] = !won;
    startGuideStep(won ? kSecondBossBeaten : GuideStep::LastOfFirstSequence);
  } else {
    startGuideStep(won ? kFirstBossBeaten : kReturnToFirstBoss);
  }
}

void completeGuideBattleOnExit() {
  // Steps during which the player chooses or fights a battle, and the steps that follow this battle.
  struct BattleStep {
    uint16_t step;
    uint16_t stepAfterBattle;
  };
  static constexpr BattleStep kBattleSteps[] = {{1102, 1104}, {1103, 1104}, {1115, 1117}, {1116, 1117},
                                                {1119, 1121}, {1200, 1201}, {1300, 1301}, {1400, 1401}};
  const bool hasChosenBattle = g_guide.bTiaoZhan;
  if (!hasChosenBattle) return;

  const auto found = std::ranges::find(kBattleSteps, g_guide.GuideId, &BattleStep::step);
  if (found == std::end(kBattleSteps)) return;
  g_guide.GuideId = found->stepAfterBattle;
  g_WriteGuideNum();
}

}  // namespace Halvorn
