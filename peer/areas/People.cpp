// Information that players show each other: names, signatures, titles and lead heroes.
//
// A new name costs 200 ingots. A player has a title from the beginning, and gets a further one every 20 levels, up to
// five.
#include <algorithm>
#include <string>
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

// Sub ids of main id 2. A reply has the sub id of its request.
enum PeopleMessage : uint8_t { SetSignature = 37, ShowPlayer = 38, Titles = 41, Rename = 94 };
// Sub ids of main id 13. These requests get no reply.
enum ChatRequest : uint8_t { TextSent = 1, BattlePageClosed = 2 };

constexpr size_t kNameSize = 24;

// --- The player himself ---

void setSignature(Session& session, Reader& request) {
  constexpr size_t kSignatureSize = 64;
  const std::string signature = request.text(kSignatureSize);
  const bool isAccepted = !signature.empty();
  if (isAccepted) session.role->signature = signature;
  session.send(2, SetSignature, Body().u8(isAccepted));
}

void rename(Session& session, Reader& request) {
  constexpr uint32_t kPrice = 200;  // ingots
  request.u32();                    // ignored: the role id, because the session has its role
  const std::string newName = request.text(kNameSize);
  Transaction transaction(session);
  transaction.require(isValidName(newName), Refusal::NameInvalid);
  transaction.require(!session.world.isNameTaken(newName), Refusal::NameTaken);
  transaction.addCost(ingots(kPrice));
  if (!transaction.commit()) return;

  const std::string oldName = std::exchange(session.role->name, newName);
  callAreas(&Area::onRenamed, session.world, oldName, newName);
  session.send(2, Rename, Body().u32(session.role->id).text(newName, kNameSize));
  transaction.sendBalances();
}

// Sends the titles that the player has reached. He always bears the highest one.
void sendTitles(Session& session) {
  constexpr int kTitles = 5, kLevelsPerTitle = 20;
  const int highestTitle = std::min(1 + session.role->level / kLevelsPerTitle, kTitles);
  const uint64_t titleMask = (uint64_t{1} << highestTitle) - 1;  // bit n for title n + 1
  session.send(2, Titles, Body().u64(titleMask).i32(highestTitle));
}

// --- Other players ---

// Returns all properties of a hero, as messages contain them.
Body propertyList(const World& world, const Role& player, const Hero& hero) {
  Body properties;
  for (const float property : totalProperties(world, player, hero)) {
    properties.f32(property);
  }
  return properties;
}

// Returns the 1075 bytes that describe a player's lead hero and his equipment.
Record leadHeroDetails(const World& world, const Role& player) {
  constexpr size_t kSize = 1075;
  constexpr size_t kFirstPiece = 307, kPieceSize = 76, kKindsOfEquipment = 10;
  const Hero& leadHero = player.heroes.front();

  Record details(kSize);  // the first argument of each call is a field's offset
  details.set<uint32_t>(0, player.id);
  details.text(4, player.name, kNameSize);
  details.set<uint8_t>(95, static_cast<uint8_t>(player.state<Mount>().level));
  details.set<uint8_t>(96, reincarnationLevel(player));
  details.set<uint16_t>(97, leadHero.id);
  details.set<uint16_t>(99, player.level);
  details.set<int32_t>(101, leadHeroCombatPower(world, player));
  details.put(105, propertyList(world, player, leadHero));

  for (const Equipment& piece : player.equipment) {
    const auto kind = static_cast<size_t>(world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::Type));
    const bool isKindListed = kind >= 1 && kind <= kKindsOfEquipment;
    if (piece.wearer != leadHero.uid || !isKindListed) continue;
    details.put(kFirstPiece + kPieceSize * (kind - 1), record(world, player, piece));
  }
  return details;
}

void showPlayer(Session& session, Reader& request) {
  request.u8();  // always 1, unknown meaning
  const uint32_t roleId = request.u32();
  const Role* player = session.world.player(roleId);
  if (!player) return session.refuse(Refusal::NotPossible);

  const Record details = leadHeroDetails(session.world, *player);
  session.send(2, ShowPlayer, Body().raw(details.bytes()));
}

// --- Chat ---

// Counts a chat text for the daily tasks. The text itself goes through other servers.
void countText(Session& session, Reader&) { session.role->countAction(DailyAction::Chat); }

// Ignores the report of a client that its battle page has closed. Clients send it even after the player has logged out,
// so the handler is for anyone.
void ignoreClosedBattlePage(Session&, Reader&) {}

const AddArea people({
    .requestHandlers = {{2, SetSignature, setSignature},
                        {2, ShowPlayer, showPlayer},
                        {2, Rename, rename},
                        {13, TextSent, countText},
                        {13, BattlePageClosed, ignoreClosedBattlePage, RequestHandler::Anyone}},
    .onLogin = sendTitles,
    .onLevelUp = sendTitles,
});

}  // namespace
}  // namespace peer
