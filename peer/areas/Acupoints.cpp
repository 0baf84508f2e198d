// The lead hero's acupoints. They open one by one, and after every ten a meridian has to be broken through.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct Acupoints {
  static constexpr const char* kName = "acupoints";
  int next = 1, meridian = 1;
  int luck = 0;  // gathered by failures; when it is full, the next attempt succeeds
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Acupoints, next, meridian, luck)
};

constexpr size_t kId = 0, kMeridian = 1, kLevel = 4, kPrice = 5, kFullLuck = 6, kProperty = 7, kValue = 8, kChance = 9,
                 kMaterial = 10, kMaterialCount = 11;

void sendAcupoints(Session& session) {
  constexpr size_t kProperties = 20;
  const Acupoints& state = session.role->state<Acupoints>();
  std::array<int32_t, kProperties> sums{};
  for (const Row& point : session.world.tables["AcupointBaseData"]) {
    const auto property = static_cast<size_t>(point.number(kProperty));
    if (point.number(kId) < state.next && property < sums.size()) sums[property] += point.number(kValue);
  }
  Body body;
  for (const int number : {state.next, state.meridian, state.luck}) {
    body.u16(static_cast<uint16_t>(number));
  }
  for (const int32_t sum : sums) {
    body.i32(sum);
  }
  session.send(22, 1, body);
}

void openAcupoint(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  Acupoints& state = role.state<Acupoints>();
  const Row& point = world.tables["AcupointBaseData"][state.next];
  Transaction transaction(session);
  transaction.require(request.u16() == state.next, Refusal::NotPossible);
  transaction.require(point.number(kId) != 0 && point.number(kMeridian) == state.meridian, Refusal::NotPossible);
  transaction.require(role.level >= point.number(kLevel), Refusal::LevelTooLow);
  transaction.addCost(silver(static_cast<uint32_t>(point.number(kPrice))));
  if (!transaction.commit()) return;

  const bool opens = state.luck >= point.number(kFullLuck) || world.random.chance(point.number(kChance));
  state.luck = opens ? 0 : std::min(state.luck + world.random.between(4, 8), point.number(kFullLuck));
  state.next += opens;
  role.countAction(DailyAction::Meridian);
  transaction.sendBalances();
  sendHeroProperties(session, role.heroes.front());
  session.send(22, 2, Body().u8(opens));
  sendAcupoints(session);
}

void breakMeridian(Session& session, Reader& request) {
  Role& role = *session.role;
  Acupoints& state = role.state<Acupoints>();
  const Row& point = session.world.tables["AcupointBaseData"][state.next];
  const auto material = static_cast<uint16_t>(point.number(kMaterial));
  const auto count = static_cast<uint32_t>(point.number(kMaterialCount));
  const auto pile = std::ranges::find(role.items, material, &Item::id);
  const uint64_t pileUid = pile == role.items.end() ? 0 : pile->uid;
  Transaction transaction(session);
  transaction.require(request.u16() == state.next && point.number(kMeridian) > state.meridian, Refusal::NotPossible);
  transaction.require(role.level >= point.number(kLevel), Refusal::LevelTooLow).addCost(item(material, count));
  if (!transaction.commit()) return;

  state.meridian = point.number(kMeridian);
  role.countAction(DailyAction::Meridian);
  session.send(22, 3, Body().u16(static_cast<uint16_t>(state.meridian)).u64(pileUid).u32(count));
  sendAcupoints(session);
}

void strengthen(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  if (hero.position != 0) return;
  const int next = role.state<Acupoints>().next;
  for (const Row& point : world.tables["AcupointBaseData"]) {
    const auto property = static_cast<size_t>(point.number(kProperty));
    if (point.number(kId) < next && property < properties.size()) {
      properties[property] += static_cast<float>(point.number(kValue));
    }
  }
}

const AddArea acupoints({
    .requestHandlers = {{22, 2, openAcupoint}, {22, 3, breakMeridian}},
    .onLogin = sendAcupoints,
    .addProperties = strengthen,
});

}  // namespace
}  // namespace peer
