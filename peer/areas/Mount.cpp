// The mount: the lead hero's horse.
//
// The player buys its levels one after another, for ingots. Each level of the mount requires a certain player level,
// and some also require a VIP level.
#include "peer/areas/Mount.h"

#include "peer/Area.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"

namespace peer {
namespace {

// Sub id of the request and of its reply.
enum EquipmentRequest : uint8_t { RaiseMount = 14 };

// RideBaseData, by level of the mount: the required player level and VIP level, and the price in ingots. The columns
// from `Bonuses` on have the bonuses for the first 18 properties.
namespace MountColumn {
enum : size_t { PlayerLevel = 1, VipLevel = 2, Price = 3, Bonuses = 4 };
}
constexpr size_t kRaisedProperties = 18;

// Raises the mount by one level. A player without a mount gets one of level 1.
void raiseMount(Session& session, Reader& request) {
  Role& role = *session.role;
  int& level = role.state<Mount>().level;
  const int nextLevel = level + 1;
  const Table& levels = session.world.tables["RideBaseData"];
  if (!levels.has(nextLevel)) return session.refuse(Refusal::NotPossible);

  // The request contains the mount's level, on which the price depends. If the client has another level than the
  // server, the player has seen another price.
  const uint8_t levelSeen = request.u8();
  if (levelSeen != level) return session.refuse(Refusal::NotPossible);

  const Row& next = levels[nextLevel];
  Transaction transaction(session);
  transaction.require(role.level >= next.number(MountColumn::PlayerLevel), Refusal::LevelTooLow)
      .require(role.vip >= next.number(MountColumn::VipLevel), Refusal::VipTooLow)
      .addCost(ingots(amountAt(next, MountColumn::Price)));
  if (!transaction.commit()) return;

  level = nextLevel;
  transaction.sendBalances();
  sendHeroProperties(session, role.heroes.front());
  session.send(4, RaiseMount, Body().u8(static_cast<uint8_t>(level)));
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kMountLevel = 569;  // offset
  record.set<uint8_t>(kMountLevel, static_cast<uint8_t>(role.state<Mount>().level));
}

const AddArea mount({
    .requestHandlers = {{4, RaiseMount, raiseMount}},
    .fillPlayerRecord = fillPlayerRecord,
});

}  // namespace

void addMountBonuses(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  const int level = role.state<Mount>().level;
  const bool hasMount = level > 0;
  const bool isLeadHero = hero.uid == role.heroes.front().uid;
  if (!hasMount || !isLeadHero) return;

  const Row& row = world.tables["RideBaseData"][level];
  for (size_t property = 0; property < kRaisedProperties; ++property) {
    properties[property] += static_cast<float>(row.number(MountColumn::Bonuses + property));
  }
}

}  // namespace peer
