// Two shops for skills, and the fusion of skill books.
//
// - The *skill shop* sells skills for skill pieces, which are items from explorations.
// - The *book shop* sells skill books for skill points. The books are sorted by character class and quality, and the
//   player can only buy those for his own class.
// - A fusion turns up to five books of the same quality into skill points. The player can also get a book of the next
//   quality for his character class, and each fused book raises the chance of this. Books of the highest quality give
//   only points.
#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"
#include "peer/areas/Bag.h"
#include "peer/areas/Cells.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
enum SkillRequest : uint8_t { Buy = 4, FuseBooks = 7 };

// --- The shops ---
//
// The table SkillExchange has the offers of both shops, in different kinds of rows.

// Rows of the skill shop: a skill, and its price in skill pieces.
namespace SkillOfferColumn {
enum : size_t { Skill = 0, Price = 1 };
}

// Rows of the book shop: up to 20 books of one quality for one character class. Each book has three columns, and its
// price is in skill points.
namespace BookOfferColumn {
enum : size_t { Race = 1, Quality = 2, Book = 3, Price = 5, BookWidth = 3 };
}
constexpr size_t kBooksPerRow = 20;

// Sends the reply to a purchase: the number of items of one kind that the player has now. For a bought skill, these are
// the skill pieces with which he has paid. For a bought book, they are the books of the same kind.
void sendPurchaseReply(Session& session, uint16_t itemId) {
  const Role& role = *session.role;
  session.send(6, Buy, Body().u32(itemId).u64(pileUidOf(role, itemId)).u32(role.countOf(itemId)));
}

// Sells a skill to the player for skill pieces.
void buySkill(Session& session, uint16_t skillId) {
  constexpr uint16_t kSkillPiece = 2;
  const Row& offer = session.world.tables["SkillExchange"][skillId];
  const bool isOffered = offer.number(SkillOfferColumn::Skill) != 0;

  // The table also has the rows of the book shop. The player can't buy them as skills, because their ids aren't ids of
  // skills.
  const bool isSkill = session.world.tables["SkillBaseData"][skillId].number(SkillColumn::Id) != 0;
  Transaction transaction(session);
  transaction.require(isSkill && isOffered, Refusal::NotPossible)
      .addCost(item(kSkillPiece, amountAt(offer, SkillOfferColumn::Price)))
      .addReward({Thing::Skill, skillId});
  if (!transaction.commit()) return;

  transaction.sendGainedThings();
  sendPurchaseReply(session, kSkillPiece);
  useBetterSkills(session, transaction.gains());
}

struct BookOffer {
  uint16_t bookId;
  uint32_t price;
};

// Returns the books of one quality that the book shop has for a character class.
std::vector<BookOffer> bookOffers(const World& world, int characterClass, int quality) {
  const Table& rows = world.tables["SkillExchange"];
  const auto row = std::ranges::find_if(rows, [&](const Row& candidate) {
    return candidate.number(BookOfferColumn::Race) == characterClass &&
           candidate.number(BookOfferColumn::Quality) == quality;
  });
  if (row == rows.end()) return {};

  std::vector<BookOffer> offers;
  for (size_t i = 0; i < kBooksPerRow; ++i) {
    const size_t offset = BookOfferColumn::BookWidth * i;
    const uint16_t bookId = idAt(*row, BookOfferColumn::Book + offset);
    if (bookId != 0) offers.push_back({.bookId = bookId, .price = amountAt(*row, BookOfferColumn::Price + offset)});
  }
  return offers;
}

// Sells a skill book to the player for skill points. `index` is the book's index in bookOffers().
void buyBook(Session& session, int characterClass, int quality, size_t index) {
  const std::vector<BookOffer> offers = bookOffers(session.world, characterClass, quality);
  const bool isForPlayer = characterClass == session.role->race;
  if (!isForPlayer || index >= offers.size()) return session.refuse(Refusal::NotPossible);

  const auto& [bookId, price] = offers[index];
  Transaction transaction(session);
  transaction.addCost({Thing::SkillPoints, 0, price}).addReward(item(bookId));
  if (!transaction.commit()) return;

  transaction.sendBalances();
  sendPurchaseReply(session, bookId);
}

// Handles purchases in both shops. Their requests have the same sub id and the same length, but different fields:
// - Skill: id (two bytes), price (two bytes).
// - Book: character class (one byte), quality (one byte), index (two bytes).
//
// Only the second byte distinguishes them. It is 0 for a skill, because the ids of all offered skills are below 256.
// For a book, it is the quality, which is never 0.
void buy(Session& session, Reader& request) {
  const uint8_t firstByte = request.u8();
  const uint8_t secondByte = request.u8();
  const uint16_t lastField = request.u16();

  const bool isSkill = secondByte == 0;
  if (isSkill) {
    const uint16_t skillId = firstByte;
    return buySkill(session, skillId);
  }
  const int characterClass = firstByte;
  const int quality = secondByte;
  const size_t index = lastField;
  buyBook(session, characterClass, quality, index);
}

// --- The fusion of skill books ---

constexpr int kSkillBook = 7;  // type of item

// SkillsMergeData, by quality: what each fused book adds to the chance of a better book, in hundredths of a percent.
namespace FusionColumn {
enum : size_t { Chance = 3 };
}

// Returns the ids of all skill books of a quality for a character class.
std::vector<uint16_t> booksOfQuality(const World& world, int quality, int characterClass) {
  std::vector<uint16_t> bookIds;
  for (const Row& row : world.tables["ItemBaseData"]) {
    const bool isBook = row.number(ItemColumn::Type) == kSkillBook;
    const bool isForClass = row.number(ItemColumn::Race) == characterClass;
    const bool hasQuality = row.number(ItemColumn::Quality) == quality;
    if (isBook && isForClass && hasQuality) bookIds.push_back(idAt(row, ItemColumn::Id));
  }
  return bookIds;
}

// A skill book that the player wants to fuse.
struct ChosenBook {
  uint64_t pileUid;
  uint16_t itemId;
  int quality;
};

// Reads the books for a fusion. Returns an empty list if the player has chosen none, or anything but skill books.
std::vector<ChosenBook> readChosenBooks(const World& world, const Role& role, Reader& request) {
  constexpr int kMaxBooks = 5;
  std::vector<ChosenBook> books;
  for (int i = 0; i < kMaxBooks; ++i) {
    const uint64_t pileUid = request.u64();
    if (pileUid == 0) continue;  // the player has chosen fewer books

    const Item* pile = find(role.items, pileUid);
    if (!pile) return {};
    const Row& row = world.tables["ItemBaseData"][pile->id];
    if (row.number(ItemColumn::Type) != kSkillBook) return {};
    books.push_back({.pileUid = pileUid, .itemId = pile->id, .quality = row.number(ItemColumn::Quality)});
  }
  return books;
}

// By chance, returns a random book of the next quality for the player's character class. Otherwise returns nothing.
// Each fused book raises the chance.
std::optional<uint16_t> drawBetterBook(World& world, const Role& role, int fusedBooks, int quality) {
  const int chancePerBook = world.tables["SkillsMergeData"][quality].number(FusionColumn::Chance);
  const int percent = fusedBooks * chancePerBook / 100;
  const bool isLucky = world.random.percentChance(percent);
  if (!isLucky) return {};

  // The chance is 0 for the highest quality, so there is always a better book.
  const std::vector<uint16_t> betterBooks = booksOfQuality(world, quality + 1, role.race);
  return world.random.oneOf(betterBooks);
}

// Turns skill books of the same quality into skill points, and sometimes also into a better book.
void fuseBooks(Session& session, Reader& request) {
  constexpr int kPointsPerQuality = 5;  // for each book
  World& world = session.world;
  Role& role = *session.role;
  const std::vector<ChosenBook> books = readChosenBooks(world, role, request);
  if (books.empty()) return session.refuse(Refusal::NotPossible);

  Transaction transaction(session);
  std::map<uint64_t, uint16_t> usedBooks;  // number of books, by unique id of the pile
  for (const ChosenBook& book : books) {
    transaction.addCost(item(book.itemId));
    ++usedBooks[book.pileUid];
  }

  const auto bookCount = static_cast<int>(books.size());
  const int quality = books.back().quality;  // all books must have it
  const bool haveSameQuality = std::ranges::count(books, quality, &ChosenBook::quality) == bookCount;
  const auto points = static_cast<uint32_t>(kPointsPerQuality * quality * bookCount);
  transaction.require(haveSameQuality, Refusal::NotPossible).addReward({Thing::SkillPoints, 0, points});

  const std::optional<uint16_t> betterBook = drawBetterBook(world, role, bookCount, quality);
  if (betterBook) transaction.addReward(item(*betterBook));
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
