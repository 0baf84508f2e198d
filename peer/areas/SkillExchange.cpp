// Two shops for skills, and the fusion of skill books.
//
// - The first shop sells skills for skill pieces, which are items from explorations.
// - The second shop sells skill books for skill points, by character class and quality.
// - A fusion turns up to five books of one quality into skill points, and sometimes into a book of the next quality for
//   the player's character class. The chance rises with the number of books. The highest quality gives only points.
#include <algorithm>
#include <map>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
enum SkillRequest : uint8_t { Buy = 4, FuseBooks = 7 };

// --- The shops ---

// The table SkillExchange has the offers of both shops. The first shop has a row for each skill, with its price in
// skill pieces. The second shop has a row for each character class and quality, with up to 20 books and their prices in
// skill points.
namespace SkillOfferColumn {
enum : size_t { Skill = 0, Price = 1 };
}
namespace BookOfferColumn {
enum : size_t { Race = 1, Quality = 2, Book = 3, Price = 5, Width = 3 };
}
constexpr size_t kBookOffers = 20;

// Sends the reply of both shops: the new size of the pile that has changed. It is the pile of skill pieces with which
// the player has paid, or the one with his new book.
void sendPile(Session& session, uint16_t itemId) {
  const auto& items = session.role->items;
  const auto pile = std::ranges::find(items, itemId, &Item::id);
  const bool isEmpty = pile == items.end();
  const uint64_t uid = isEmpty ? 0 : pile->uid;
  const uint32_t count = isEmpty ? 0 : pile->count;
  session.send(6, Buy, Body().u32(itemId).u64(uid).u32(count));
}

void buySkill(Session& session, uint16_t skillId) {
  constexpr uint16_t kSkillPiece = 2;
  const Row& offer = session.world.tables["SkillExchange"][skillId];
  const bool isOffered = offer.number(SkillOfferColumn::Skill) != 0;
  // The table also has the rows of the second shop, whose ids aren't those of skills.
  const bool isSkill = session.world.tables["SkillBaseData"][skillId].number(SkillColumn::Id) != 0;
  Transaction transaction(session);
  transaction.require(isSkill && isOffered, Refusal::NotPossible)
      .addCost(item(kSkillPiece, amountAt(offer, SkillOfferColumn::Price)))
      .addReward({Thing::Skill, skillId});
  if (!transaction.commit()) return;

  transaction.sendGainedThings();
  sendPile(session, kSkillPiece);
  carry(session, transaction.gains());
}

// Buys a book. `index` is its place among the books that the row offers.
void buyBook(Session& session, int characterClass, int quality, size_t index) {
  const Table& offers = session.world.tables["SkillExchange"];
  const auto row = std::ranges::find_if(offers, [&](const Row& candidate) {
    return candidate.number(BookOfferColumn::Race) == characterClass &&
           candidate.number(BookOfferColumn::Quality) == quality;
  });
  if (row == offers.end() || characterClass != session.role->race) return session.refuse(Refusal::NotPossible);

  std::vector<size_t> offsets;  // of all offers that have a book
  for (size_t i = 0; i < kBookOffers; ++i) {
    const size_t offset = BookOfferColumn::Width * i;
    if (idAt(*row, BookOfferColumn::Book + offset) != 0) offsets.push_back(offset);
  }
  if (index >= offsets.size()) return session.refuse(Refusal::NotPossible);

  const uint16_t bookId = idAt(*row, BookOfferColumn::Book + offsets[index]);
  const uint32_t price = amountAt(*row, BookOfferColumn::Price + offsets[index]);
  Transaction transaction(session);
  transaction.addCost({Thing::SkillPoints, 0, price}).addReward(item(bookId));
  if (!transaction.commit()) return;

  transaction.sendBalances();
  sendPile(session, bookId);
}

// Handles purchases in both shops, whose requests have the same sub id. For a skill, the request begins with its id,
// and all ids of skills are below 256. For a book, it has the character class, the quality and the index, and the
// quality is never 0. So the second byte distinguishes them.
void buy(Session& session, Reader& request) {
  const uint8_t firstByte = request.u8();
  const uint8_t secondByte = request.u8();
  const uint16_t rest = request.u16();
  const bool isSkill = secondByte == 0;
  if (isSkill) return buySkill(session, firstByte);
  buyBook(session, firstByte, secondByte, rest);
}

// --- Fusion ---

constexpr int kSkillBook = 7;  // type of item

// SkillsMergeData, by quality: the chance of a better book for each fused one, in hundredths of a percent
namespace FusionColumn {
enum : size_t { Chance = 3 };
}

// Returns the ids of all skill books of a quality for a character class.
std::vector<uint16_t> booksOfQuality(const World& world, int quality, int characterClass) {
  std::vector<uint16_t> bookIds;
  for (const Row& row : world.tables["ItemBaseData"]) {
    const bool isBook = row.number(ItemColumn::Type) == kSkillBook;
    const bool isForClass = row.number(ItemColumn::Race) == characterClass;
    if (isBook && isForClass && row.number(ItemColumn::Quality) == quality) {
      bookIds.push_back(idAt(row, ItemColumn::Id));
    }
  }
  return bookIds;
}

void fuseBooks(Session& session, Reader& request) {
  constexpr int kMaxBooks = 5;
  constexpr int kPointsPerQuality = 5;  // for each book
  World& world = session.world;
  Role& role = *session.role;
  Transaction transaction(session);
  std::map<uint64_t, uint16_t> usedBooks;  // number of books, by unique id of the pile
  int bookCount = 0;
  int quality = 0;
  for (int i = 0; i < kMaxBooks; ++i) {
    const uint64_t pileUid = request.u64();
    if (pileUid == 0) continue;

    const Item* pile = find(role.items, pileUid);
    if (!pile) return session.refuse(Refusal::NotPossible);
    const Row& book = world.tables["ItemBaseData"][pile->id];
    if (book.number(ItemColumn::Type) != kSkillBook) return session.refuse(Refusal::NotPossible);

    const int formerQuality = quality;
    quality = book.number(ItemColumn::Quality);
    const bool hasSameQuality = bookCount == 0 || quality == formerQuality;
    transaction.require(hasSameQuality, Refusal::NotPossible).addCost(item(pile->id));
    ++usedBooks[pileUid];
    ++bookCount;
  }
  if (bookCount == 0) return session.refuse(Refusal::NotPossible);

  const auto points = static_cast<uint32_t>(kPointsPerQuality * quality * bookCount);
  transaction.addReward({Thing::SkillPoints, 0, points});
  const int chancePerBook = world.tables["SkillsMergeData"][quality].number(FusionColumn::Chance);
  const bool isBookGained = world.random.chance(bookCount * chancePerBook / 100);
  if (isBookGained) {
    const std::vector<uint16_t> betterBooks = booksOfQuality(world, quality + 1, role.race);
    const uint16_t bookId = world.random.oneOf(betterBooks);
    transaction.addReward(item(bookId));
  }
  if (!transaction.commit()) return;

  transaction.sendGainedThings();
  transaction.sendBalances();
  Body reply;
  reply.u8(static_cast<uint8_t>(usedBooks.size()));
  for (const auto& [pileUid, count] : usedBooks) {
    reply.u64(pileUid).u16(count);
  }
  session.send(6, FuseBooks, reply.u16(static_cast<uint16_t>(points)));
}

const AddArea skillExchange({.requestHandlers = {{6, Buy, buy}, {6, FuseBooks, fuseBooks}}});

}  // namespace
}  // namespace peer
