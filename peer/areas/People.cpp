// What players say of themselves and to others, and what they see of one another.
#include <algorithm>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/NewRole.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cultivation.h"
#include "peer/areas/Mount.h"

namespace peer {
namespace {

constexpr size_t kNameField = 24;

void sign(Session& session, Reader& request) {
  const std::string signature = request.text(64);
  const bool accepted = !signature.empty();
  if (accepted) session.role->signature = signature;
  session.send(2, 37, Body().u8(accepted));
}

void rename(Session& session, Reader& request) {
  request.u32();  // the role that says so, which the session knows better
  const std::string name = request.text(kNameField);
  Transaction transaction(session);
  transaction.require(isValidName(name), Refusal::NameInvalid);
  transaction.require(!session.world.isNameTaken(name), Refusal::NameTaken);
  transaction.addCost(ingots(200));
  if (!transaction.commit()) return;
  callAreas(&Area::onRenamed, session.world, std::exchange(session.role->name, name), name);
  session.send(2, 94, Body().u32(session.role->id).text(name, kNameField));
  transaction.sendBalances();
}

Body details(const World& world, const Role& player) {
  constexpr size_t kKinds = 10, kFirstPiece = 307, kPiece = 76;
  const Hero& lead = player.heroes.front();
  Record record(1075);
  record.set<uint32_t>(0, player.id).text(4, player.name, kNameField);
  record.set<uint8_t>(95, static_cast<uint8_t>(player.state<Mount>().level));
  record.set<uint8_t>(96, reincarnationLevel(player));
  record.set<uint16_t>(97, lead.id).set<uint16_t>(99, player.level);
  record.set<int32_t>(101, leadHeroCombatPower(world, player));
  Body properties;
  for (const float property : totalProperties(world, player, lead)) {
    properties.f32(property);
  }
  record.put(105, properties);
  for (const Equipment& piece : player.equipment) {
    const auto kind = static_cast<size_t>(world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::Type));
    if (piece.wearer == lead.uid && kind >= 1 && kind <= kKinds) {
      record.put(kFirstPiece + kPiece * (kind - 1), peer::record(world, player, piece));
    }
  }
  return Body().raw(record.bytes());
}

void showPlayer(Session& session, Reader& request) {
  request.u8();
  const Role* player = session.world.player(request.u32());
  if (!player) return session.refuse(Refusal::NotPossible);
  session.send(2, 38, details(session.world, *player));
}

// --- Titles ---

// Where everybody begins, and what levels bring.
int titleOf(const Role& role) { return std::min(1 + role.level / 20, 5); }

void sendTitles(Session& session) {
  const int title = titleOf(*session.role);
  session.send(2, 41, Body().u64((uint64_t{1} << title) - 1).i32(title));
}

// --- Chat ---

// What is said goes through servers of its own; only that something was said counts here.
void chatted(Session& session, Reader&) { session.role->countAction(DailyAction::Chat); }
// Clients tell when their battle page goes, which is also after a log-out. Nothing follows from it.
void leftBattlePage(Session&, Reader&) {}

const AddArea people({
    .requestHandlers = {{2, 37, sign},
                        {2, 38, showPlayer},
                        {2, 94, rename},
                        {13, 1, chatted},
                        {13, 2, leftBattlePage, RequestHandler::Anyone}},
    .onLogin = sendTitles,
    .onLevelUp = sendTitles,
});

}  // namespace
}  // namespace peer
