// Acupoints: a hundred points on the lead hero's body. Each adds to one of his properties once it is open.
//
// The player opens them one after another. An attempt costs silver, and it can fail. Each failure increases the
// player's luck, and with full luck the next attempt succeeds.
//
// Ten acupoints form a meridian. The first meridian is open from the beginning. Before the player can open the
// acupoints of another meridian, he must open the meridian itself, which costs some items.
#include <algorithm>
#include <array>
#include <vector>

#include "peer/Area.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Bag.h"
#include "peer/areas/Cells.h"

namespace peer {
namespace {

// Sub ids of main id 22.
enum AcupointMessage : uint8_t { AcupointState = 1, OpenAcupoint = 2, OpenMeridian = 3 };

// A player's progress in opening acupoints.
struct Acupoints {
  static constexpr const char* kName = "acupoints";
  int next = 1;      // id of the first closed acupoint
  int meridian = 1;  // number of the last open meridian
  int luck = 0;      // grows with failed attempts
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Acupoints, next, meridian, luck)
};

// AcupointBaseData: the acupoints. Their ids are the numbers from 1 to 100, in the order in which they open.
namespace AcupointColumn {
enum : size_t {
  Id = 0,
  Meridian = 1,     // number of its meridian
  PlayerLevel = 4,  // required

  // An attempt to open the acupoint.
  Silver = 5,
  FullLuck = 6,
  Chance = 9,  // percent

  // The effect of the open acupoint.
  Property = 7,
  Points = 8,

  // The price for opening the acupoint's meridian.
  Material = 10,
  MaterialCount = 11
};
}

const Row& acupointRow(const World& world, int id) { return world.tables["AcupointBaseData"][id]; }

// --- Effects ---

struct AcupointEffect {
  size_t property;
  int points;
};

// Returns the effects of all open acupoints.
std::vector<AcupointEffect> openAcupointEffects(const World& world, const Role& role) {
  const int next = role.state<Acupoints>().next;
  std::vector<AcupointEffect> effects;
  for (const Row& acupoint : world.tables["AcupointBaseData"]) {
    const bool isOpen = acupoint.number(AcupointColumn::Id) < next;
    if (!isOpen) continue;
    effects.push_back({.property = static_cast<size_t>(acupoint.number(AcupointColumn::Property)),
                       .points = acupoint.number(AcupointColumn::Points)});
  }
  return effects;
}

void addAcupointProperties(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  const bool isLeadHero = hero.position == 0;
  if (!isLeadHero) return;
  for (const auto& [property, points] : openAcupointEffects(world, role)) {
    if (property < properties.size()) properties[property] += static_cast<float>(points);
  }
}

// Sends the player's progress, and how many points all open acupoints together add to each property.
void sendAcupoints(Session& session) {
  constexpr size_t kPropertiesInMessage = 20;
  std::array<int32_t, kPropertiesInMessage> sums{};
  for (const auto& [property, points] : openAcupointEffects(session.world, *session.role)) {
    if (property < sums.size()) sums[property] += points;
  }

  const Acupoints& state = session.role->state<Acupoints>();
  Body body;
  body.u16(static_cast<uint16_t>(state.next))
      .u16(static_cast<uint16_t>(state.meridian))
      .u16(static_cast<uint16_t>(state.luck));
  for (const int32_t sum : sums) {
    body.i32(sum);
  }
  session.send(22, AcupointState, body);
}

// --- Opening acupoints and meridians ---

// Tries to open the next acupoint. The attempt costs silver even if it fails. Each failure increases the player's luck,
// and with full luck the next attempt succeeds.
void openAcupoint(Session& session, Reader& request) {
  constexpr int kLowestLuckGain = 4, kHighestLuckGain = 8;
  World& world = session.world;
  Role& role = *session.role;
  Acupoints& state = role.state<Acupoints>();
  const uint16_t requestedId = request.u16();

  // After the last acupoint, the table has no row for the next one.
  const Row& acupoint = acupointRow(world, state.next);
  const bool isAnyClosed = acupoint.number(AcupointColumn::Id) != 0;
  const bool isMeridianOpen = acupoint.number(AcupointColumn::Meridian) == state.meridian;
  Transaction transaction(session);
  transaction.require(requestedId == state.next && isAnyClosed && isMeridianOpen, Refusal::NotPossible)
      .require(role.level >= acupoint.number(AcupointColumn::PlayerLevel), Refusal::LevelTooLow)
      .addCost(silver(amountAt(acupoint, AcupointColumn::Silver)));
  if (!transaction.commit()) return;

  const int fullLuck = acupoint.number(AcupointColumn::FullLuck);
  const int chance = acupoint.number(AcupointColumn::Chance);
  const bool isSuccess = state.luck >= fullLuck || world.random.percentChance(chance);
  if (isSuccess) {
    ++state.next;
    state.luck = 0;
  } else {
    const int luckGain = world.random.between(kLowestLuckGain, kHighestLuckGain);
    state.luck = std::min(state.luck + luckGain, fullLuck);
  }
  role.countAction(DailyAction::Meridian);
  transaction.sendBalances();
  sendHeroProperties(session, role.heroes.front());
  session.send(22, OpenAcupoint, Body().u8(isSuccess));
  sendAcupoints(session);
}

// Opens the meridian of the next acupoint, for some items. The request contains the id of this acupoint.
void openMeridian(Session& session, Reader& request) {
  Role& role = *session.role;
  Acupoints& state = role.state<Acupoints>();
  const uint16_t requestedId = request.u16();

  const Row& acupoint = acupointRow(session.world, state.next);
  const int meridian = acupoint.number(AcupointColumn::Meridian);
  const bool isMeridianClosed = meridian > state.meridian;
  const uint16_t material = idAt(acupoint, AcupointColumn::Material);
  const uint32_t materialCount = amountAt(acupoint, AcupointColumn::MaterialCount);
  const uint64_t materialPileUid = pileUidOf(role, material);  // read now, because commit() can remove the pile
  Transaction transaction(session);
  transaction.require(requestedId == state.next && isMeridianClosed, Refusal::NotPossible)
      .require(role.level >= acupoint.number(AcupointColumn::PlayerLevel), Refusal::LevelTooLow)
      .addCost(item(material, materialCount));
  if (!transaction.commit()) return;

  state.meridian = meridian;
  role.countAction(DailyAction::Meridian);
  session.send(22, OpenMeridian, Body().u16(static_cast<uint16_t>(meridian)).u64(materialPileUid).u32(materialCount));
  sendAcupoints(session);
}

const AddArea acupoints({
    .requestHandlers = {{22, OpenAcupoint, openAcupoint}, {22, OpenMeridian, openMeridian}},
    .onLogin = sendAcupoints,
    .addProperties = addAcupointProperties,
});

}  // namespace
}  // namespace peer
