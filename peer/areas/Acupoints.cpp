// Acupoints: a hundred points on the lead hero's body. Each adds to one of his properties once it is open.
//
// The player opens them one after another. An attempt costs silver, and it can fail. Failures increase his luck, and
// with full luck the next attempt succeeds. Ten acupoints form a meridian. Before the first one of the next meridian,
// he has to open this meridian for some items.
#include <algorithm>
#include <array>

#include "peer/Area.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Bag.h"
#include "peer/areas/Cells.h"

namespace peer {
namespace {

enum AcupointMessage : uint8_t { AcupointState = 1, OpenAcupoint = 2, OpenMeridian = 3 };

// The role's progress.
struct Acupoints {
  static constexpr const char* kName = "acupoints";
  int next = 1;      // id of the acupoint that the player opens next
  int meridian = 1;  // the last open one
  int luck = 0;      // gained by failed attempts at the next acupoint
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Acupoints, next, meridian, luck)
};

// AcupointBaseData. The material is for opening the meridian of the acupoint.
namespace AcupointColumn {
enum : size_t {
  Id = 0,
  Meridian = 1,
  PlayerLevel = 4,
  Price = 5,
  FullLuck = 6,
  Property = 7,
  Value = 8,
  Chance = 9,  // percent
  Material = 10,
  MaterialCount = 11
};
}

const Table& acupointTable(const World& world) { return world.tables["AcupointBaseData"]; }

void sendAcupoints(Session& session) {
  constexpr size_t kProperties = 20;
  const Acupoints& state = session.role->state<Acupoints>();
  std::array<int32_t, kProperties> sums{};  // what all open acupoints add, by property
  for (const Row& acupoint : acupointTable(session.world)) {
    const bool isOpen = acupoint.number(AcupointColumn::Id) < state.next;
    const auto property = static_cast<size_t>(acupoint.number(AcupointColumn::Property));
    if (isOpen && property < sums.size()) sums[property] += acupoint.number(AcupointColumn::Value);
  }

  Body body;
  body.u16(static_cast<uint16_t>(state.next))
      .u16(static_cast<uint16_t>(state.meridian))
      .u16(static_cast<uint16_t>(state.luck));
  for (const int32_t sum : sums) {
    body.i32(sum);
  }
  session.send(22, AcupointState, body);
}

// Tries to open the next acupoint.
void openAcupoint(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  Acupoints& state = role.state<Acupoints>();
  const uint16_t acupointSeen = request.u16();

  const Row& acupoint = acupointTable(world)[state.next];
  const bool exists = acupoint.number(AcupointColumn::Id) != 0;
  const bool isMeridianOpen = acupoint.number(AcupointColumn::Meridian) == state.meridian;
  Transaction transaction(session);
  transaction.require(acupointSeen == state.next, Refusal::NotPossible)
      .require(exists && isMeridianOpen, Refusal::NotPossible)
      .require(role.level >= acupoint.number(AcupointColumn::PlayerLevel), Refusal::LevelTooLow)
      .addCost(silver(amountAt(acupoint, AcupointColumn::Price)));
  if (!transaction.commit()) return;

  const int fullLuck = acupoint.number(AcupointColumn::FullLuck);
  const bool isOpened = state.luck >= fullLuck || world.random.chance(acupoint.number(AcupointColumn::Chance));
  if (isOpened) {
    state.luck = 0;
    ++state.next;
  } else {
    state.luck = std::min(state.luck + world.random.between(4, 8), fullLuck);
  }
  role.countAction(DailyAction::Meridian);
  transaction.sendBalances();
  sendHeroProperties(session, role.heroes.front());
  session.send(22, OpenAcupoint, Body().u8(isOpened));
  sendAcupoints(session);
}

// Opens the meridian of the next acupoint.
void openMeridian(Session& session, Reader& request) {
  Role& role = *session.role;
  Acupoints& state = role.state<Acupoints>();
  const uint16_t acupointSeen = request.u16();

  const Row& acupoint = acupointTable(session.world)[state.next];
  const int meridian = acupoint.number(AcupointColumn::Meridian);
  const uint16_t material = idAt(acupoint, AcupointColumn::Material);
  const uint32_t materialCount = amountAt(acupoint, AcupointColumn::MaterialCount);
  const uint64_t materialPile = pileUidOf(role, material);
  Transaction transaction(session);
  transaction.require(acupointSeen == state.next && meridian > state.meridian, Refusal::NotPossible)
      .require(role.level >= acupoint.number(AcupointColumn::PlayerLevel), Refusal::LevelTooLow)
      .addCost(item(material, materialCount));
  if (!transaction.commit()) return;

  state.meridian = meridian;
  role.countAction(DailyAction::Meridian);
  session.send(22, OpenMeridian, Body().u16(static_cast<uint16_t>(meridian)).u64(materialPile).u32(materialCount));
  sendAcupoints(session);
}

void addAcupointProperties(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  const bool isLeadHero = hero.position == 0;
  if (!isLeadHero) return;

  const int next = role.state<Acupoints>().next;
  for (const Row& acupoint : acupointTable(world)) {
    const bool isOpen = acupoint.number(AcupointColumn::Id) < next;
    const auto property = static_cast<size_t>(acupoint.number(AcupointColumn::Property));
    if (!isOpen || property >= properties.size()) continue;
    properties[property] += static_cast<float>(acupoint.number(AcupointColumn::Value));
  }
}

const AddArea acupoints({
    .requestHandlers = {{22, OpenAcupoint, openAcupoint}, {22, OpenMeridian, openMeridian}},
    .onLogin = sendAcupoints,
    .addProperties = addAcupointProperties,
});

}  // namespace
}  // namespace peer
