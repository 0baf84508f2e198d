// The battles of the chapters, one after the other, and their bosses.
#include <algorithm>
#include <utility>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Playback.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

constexpr int kWinsToPassChapter = 3;
// The guide leads newcomers to the first boss, who have nothing but a sword. He goes easy on them until they beat him.
constexpr int kFirstBossStrength = 4;  // percent

// A won boss battle opens the next chapter; so do some ordinary ones, once the level is right. The battles of the one
// before move there as soon as they would be won. Whoever has been there, or has chosen another chapter instead,
// decides for himself.
void goOn(const World& world, Role& role, const Encounter& won) {
  const Table& chapters = world.tables["StoryBaseData"];
  const int next = won.place + 1;
  // Behind the last boss there is nothing, but who has beaten him may sweep him.
  const bool opens =
      won.kind == Encounter::StoryBoss || (chapters.has(next) && role.chapters[won.place].wins >= kWinsToPassChapter &&
                                           role.level >= chapters[next].number(StoryColumn::Level));
  if (opens) role.highestChapter = std::max(role.highestChapter, next);
  const bool leadsOn = won.place == role.chapter && next <= role.highestChapter && !role.chapters.contains(next) &&
                       next > role.state<BattleRules>().newestWhenChosen;
  if (leadsOn && wouldWin(world, role, next)) role.chapter = next;
}

// What was long ago says nothing of who has grown since. Still, it was won.
void forgetTheOldest(ChapterRecord& past, int64_t rememberedFights) {
  while (past.fights >= rememberedFights) {
    past.wins = std::max(past.wins / 2, std::min<int64_t>(past.wins, kWinsToPassChapter));
    for (int64_t* sum : {&past.fights, &past.pieces, &past.experience, &past.silver, &past.unsearched}) {
      *sum /= 2;
    }
  }
}

// Where the player wants to be, or to stay. Whoever arrives again may have grown a lot.
void choose(Role& role, int place) {
  role.state<BattleRules>().newestWhenChosen = role.highestChapter;
  if (std::exchange(role.chapter, place) == place) return;
  const auto past = role.chapters.find(place);
  if (past != role.chapters.end()) forgetTheOldest(past->second, 10);
}

// Clients whose battle is late ask again, for the chapter where they were before it led them on. So do those who have
// lost it with the connection.
bool isAskedAgain(const World& world, const Role& role, int place) {
  constexpr int64_t kLate = 12'000;  // milliseconds
  const BattleRules& rules = role.state<BattleRules>();
  const bool isLate = !world.hasPassed(role.lastBattle + kLate), isLost = role.lastBattle == rules.lastBeforeLogin;
  return place == role.chapter ? isLate || isLost : isLate && place == rules.ledFrom;
}

void fightStory(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const int place = request.u16();
  const bool boss = request.u16() != 0;
  const Row& chapter = world.tables["StoryBaseData"][place];
  const std::vector<int> missions = missionsOf(world, place);
  if (place > role.highestChapter) return session.refuse(Refusal::NotOpen);
  if (missions.empty()) return session.refuse(Refusal::NotPossible);
  if (!isBattleDue(world, role)) {
    if (!boss && isAskedAgain(world, role, place)) return;  // it is on its way
    if (boss) return session.refuse(Refusal::TooEarly);
    // Whoever chooses a chapter is there at once, and fights when it is time.
    choose(role, place);
    return sendChapter(session);
  }
  if (boss && role.bossAttempts == 0) return session.refuse(Refusal::NotPossible);
  const int newest = role.highestChapter;
  Encounter encounter{.place = place, .mission = world.random.oneOf(missions)};
  if (boss) {
    encounter = {.kind = Encounter::StoryBoss, .place = place, .mission = chapter.number(StoryColumn::BossMission)};
  }
  if (boss && newest == 1) encounter.strength = kFirstBossStrength;
  const FightOutcome fought = fight(session, encounter);

  if (!boss && place != role.chapter) choose(role, place);
  const int here = role.chapter;
  ChapterRecord ofBosses;  // which nobody asks for
  ChapterRecord& past = boss ? ofBosses : role.chapters[place];
  forgetTheOldest(past, 100);  // most of an hour
  ++past.fights;
  if (fought.stars > 0) {
    keep(past, fought.rewards);
    ++past.wins;
    if (boss) --role.bossAttempts;
    role.countAction(boss ? DailyAction::BossFight : DailyAction::Battle);
    goOn(world, role, encounter);
  }
  role.state<BattleRules>().ledFrom = role.chapter == here ? 0 : here;
  role.highestChapter > newest ? sendStory(session, fought.rewards.chests)
                               : sendChapter(session, fought.rewards.chests);
}

namespace BossBuyVipColumn {
enum : size_t { Times = 1 };
}
namespace BossBuyColumn {
enum : size_t { Price = 1 };
}

// The next attempt that is for sale today, if it is the one whose price the player has seen.
void payForBoss(Transaction& transaction, const Session& session, uint64_t seen) {
  const Role& role = *session.role;
  const Table &offers = session.world.tables["Bossbuyvip"], &prices = session.world.tables["Bossbuy"];
  const int bought = role.state<BattleRules>().bossesBought;
  transaction.require(bought < offers.at(std::min<size_t>(role.vip, offers.size() - 1)).number(BossBuyVipColumn::Times),
                      Refusal::DoneForToday);
  transaction.require(seen == static_cast<uint64_t>(bought), Refusal::NotPossible);
  transaction.addCost(ingots(static_cast<uint32_t>(prices[bought + 1].number(BossBuyColumn::Price))));
}

// --- Bosses: more attempts, and sweeps of those that were beaten ---

void buyBossAttempt(Session& session, Reader& request) {
  Role& role = *session.role;
  int& bought = role.state<BattleRules>().bossesBought;
  Transaction transaction(session);
  payForBoss(transaction, session, request.u8());
  if (!transaction.commit()) return;
  ++bought;
  transaction.sendBalances();
  addBossAttempts(session, 1);
}

void sweepBoss(Session& session, Reader& request) {
  enum Payment : uint16_t { Attempt = 1, Ticket = 2, Purchase = 3 };
  World& world = session.world;
  Role& role = *session.role;
  const int place = request.u16();
  const uint16_t payment = request.u16();
  Transaction transaction(session);
  transaction.require(place > 0 && place < role.highestChapter, Refusal::NotOpen);
  transaction.require(payment >= Attempt && payment <= Purchase, Refusal::NotPossible);
  if (payment == Attempt) transaction.require(role.bossAttempts > 0, Refusal::DoneForToday);
  if (payment == Ticket) transaction.addCost(item(kBossTicket));
  if (payment == Purchase) payForBoss(transaction, session, request.u64());
  if (!transaction.commit()) return;
  if (payment == Attempt) --role.bossAttempts;
  if (payment == Purchase) ++role.state<BattleRules>().bossesBought;

  MissionRewards rewards{.opensChests = true};
  win(world, role, world.tables["StoryBaseData"][place].number(StoryColumn::BossMission), rewards);
  pay(world, role, rewards);
  role.countAction(DailyAction::BossFight);
  sendGains(session, rewards.things);
  report(session, rewards);
  Body body;
  body.u32(rewards.experience).u32(rewards.silver).u16(static_cast<uint16_t>(place)).u16(payment);
  body.u32(payment == Purchase ? static_cast<uint32_t>(role.state<BattleRules>().bossesBought) : role.bossAttempts);
  body.u32(0);
  if (payment == Ticket) body.u16(role.shortCountOf(kBossTicket));
  constexpr int kShopIsNear = 20;  // percent
  const bool seesShop = world.random.chance(kShopIsNear);
  if (seesShop) inviteToTreasures(role);
  session.send(8, 13, body.raw(chestList(rewards.chests)).u8(seesShop));
}

// --- Settings ---

void settle(Session& session, Reader& request) {
  const uint8_t settings = request.u8();
  session.role->state<BattleRules>().settings = settings;
  session.send(8, 12, Body().u8(settings));
}

void describe(const World&, const Role& role, Record& record) {
  const BattleRules& rules = role.state<BattleRules>();
  record.set<uint8_t>(489, static_cast<uint8_t>(rules.settings));
  record.set<uint8_t>(490, static_cast<uint8_t>(rules.bossesBought));
}

void beginDay(World&, Role& role) {
  constexpr uint32_t kAttemptsADay = 3;
  BattleRules& rules = role.state<BattleRules>();
  renewAttempts(role.bossAttempts, rules.attemptsPaidFor, kAttemptsADay);
  rules.bossesBought = 0;
}

const AddArea battle({
    .requestHandlers = {{8, 1, fightStory}, {8, 12, settle}, {8, 13, sweepBoss}, {2, 35, buyBossAttempt}},
    .fillPlayerRecord = describe,
    .onLogin = [](Session& session) { session.role->state<BattleRules>().lastBeforeLogin = session.role->lastBattle; },
    .onDayStart = beginDay,
    .sendNewDay = sendPoints,
});

}  // namespace
}  // namespace peer
