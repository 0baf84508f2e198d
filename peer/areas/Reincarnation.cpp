// The stages of the reincarnation: battles against bosses who guard what the lead hero needs for his rebirths.
//
// The player fights the stages in their order. Each difficulty has twelve stages, and the number of rebirths decides
// which difficulty he plays. After a rebirth or a reset, he begins with the first stage again (see Cultivation.cpp).
// From VIP level 6 on, he can sweep a stage that he has ever won before, when it is the next one in the order.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

// Sub ids of main id 8.
enum StageMessage : uint8_t { EnterStage = 20, SweepResult = 21 };

// Returns the item that the boss of a stage guards. Every fourth boss guards a pill that a rebirth costs, and the
// others guard pills for the reincarnation spirit. After the last rebirth, both would be useless. So the player then
// finds food for the primordial spirits of his heroes.
Thing prizeOf(const World& world, const Role& role, int stage) {
  constexpr uint16_t kRebirthPill = 507, kPrimordialSpiritFood = 508;
  const int rebirths = role.state<Cultivation>().rebirths;
  const bool isAnotherRebirthPossible = world.tables["ReincarnationSpirit"].has(rebirths + 1);
  if (!isAnotherRebirthPossible) return item(kPrimordialSpiritFood);
  return item(stage % 4 == 0 ? kRebirthPill : kSpiritPill);
}

// Lets the player fight a stage. `mission` is the id of its battle.
void fightStage(Session& session, int stage, int mission) {
  Role& role = *session.role;
  role.countAction(DailyAction::Reincarnation);
  const Thing prize = prizeOf(session.world, role, stage);

  // Messages have no number for the battles of the reincarnation, so they use that of the trials.
  const FightOutcome outcome = fight(session, {.kind = Encounter::Trial, .mission = mission, .prize = prize});
  const bool isWon = outcome.stars > 0;
  if (!isWon) return;

  // The server doesn't send the new progress now, because the client requests it when the playback has ended.
  Cultivation& progress = role.state<Cultivation>();
  ++progress.stagesWon;
  progress.highestStage = std::max(progress.highestStage, stage);
}

// Gives the player the rewards of a stage without its battle. The stage counts as won. `mission` is the battle's id.
void sweepStage(Session& session, int stage, int mission) {
  constexpr int kVipLevelForSweeps = 6;
  World& world = session.world;
  Role& role = *session.role;
  Cultivation& progress = role.state<Cultivation>();

  // The two conditions have the same refusal, because clients only offer a sweep if both are fulfilled.
  const bool wasEverWon = stage <= progress.highestStage;
  const bool canSweep = wasEverWon && role.vip >= kVipLevelForSweeps;
  if (!canSweep) return session.refuse(Refusal::VipTooLow);

  role.countAction(DailyAction::Reincarnation);
  ++progress.stagesWon;
  MissionRewards rewards;
  addMissionRewards(world, role, mission, rewards);
  give(world, role, prizeOf(world, role, stage), rewards.things);
  grantRewards(world, role, rewards);

  sendGains(session, rewards.things);
  Body result;
  result.u16(static_cast<uint16_t>(stage)).u32(rewards.experience).u32(rewards.silver).raw(sweepRewardList(rewards));
  session.send(8, SweepResult, result);
  sendReincarnation(session);
  sendRewardEffects(session, rewards);
}

// Starts the battle of a stage, or a sweep. The stages of all difficulties are numbered together, from 1.
void enterStage(Session& session, Reader& request) {
  const World& world = session.world;
  const Role& role = *session.role;
  const int stage = request.u16();
  const bool isSweep = request.u16() != 0;

  // After the last stage of his difficulty, the player can only go on after a rebirth or a reset.
  const bool hasStagesLeft = role.state<Cultivation>().stagesWon < kStagesPerDifficulty;
  const bool isNextStage = stage == nextReincarnationStage(world, role);
  if (!hasStagesLeft || !isNextStage) return session.refuse(Refusal::NotOpen);

  const int mission = world.tables["Reincarnation"][stage].number(ReincarnationStageColumn::Mission);
  if (isSweep) {
    sweepStage(session, stage, mission);
  } else {
    fightStage(session, stage, mission);
  }
}

const AddArea reincarnation({.requestHandlers = {{8, EnterStage, enterStage}}});

}  // namespace
}  // namespace peer
