/*
 * Checks over a real client connection how the server handles mails, names, signatures, rankings,
 * gift codes and commands of game masters. A test enters either as a newcomer or with a role
 * prepared from JSON, sends a message with a Body, and then reads the bytes of the reply or the
 * reason of the refusal. The constants between the tests describe the layout of the replies. For a
 * record in a list, the offset of the record is passed to in() and the field's own offset counts
 * from there.
 */
#include "peer/Things.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;

class People : public PeerTest {
 protected:
  // Starts the servers with a role that has these changes (see startWithRole()), and enters the game with it.
  Client startAndEnter(const std::string& changes) {
    // The server must have the prepared role before a client can enter with it, so the order of
    // these two calls matters.
    startWithRole(changes);
    return enterWithPreparedRole();
  }
  Client startAsNewcomer() {
    start();
    return newcomer();
  }
};

// In AllMails. The last mail of a new player is the one with the largest gift: ingots and some objects.
constexpr size_t kMailCount = 4, kMailSize = 389;
// One byte with the count and three mails come before it, so the fourth mail starts at 1 + 3 * 389
// = 1168.
constexpr size_t kOffsetOfFirstMail = 1, kOffsetOfMailWithGift = kOffsetOfFirstMail + 3 * kMailSize;
constexpr FieldAt<uint8_t> kCount{0};
// This offset counts from the start of a mail. In the reply to DeleteMail the id is at the start
// of the whole body, so the same field works there without an offset.
constexpr FieldAt<uint32_t> kMailId{0};
constexpr uint32_t kIngotsInMail = 30;
// Only fits the AllMails of a newcomer, since the position is fixed. It checks neither the count
// nor the size; NewPlayersHaveAMailWithAGift does that.
uint32_t idOfMailWithGift(const std::string& allMails) { return kMailId.in(allMails, kOffsetOfMailWithGift); }

TEST_F(People, NewPlayersHaveAMailWithAGift) {
  constexpr FieldAt<uint8_t> kIsClaimed{8}, kFirstObjectKind{361};
  constexpr FieldAt<uint32_t> kAttachedIngots{345};
  const std::string mails = startAsNewcomer().expect(AllMails);
  // The count and the size (1 + 4 * 389 = 1557 bytes) are asserted, because the reads below use
  // fixed offsets that mean nothing if the layout differs.
  ASSERT_EQ(kCount.in(mails), kMailCount);
  ASSERT_EQ(mails.size(), kOffsetOfFirstMail + kMailCount * kMailSize);
  EXPECT_FALSE(kIsClaimed.in(mails, kOffsetOfMailWithGift)) << "The player must be able to claim the gift.";
  EXPECT_EQ(kAttachedIngots.in(mails, kOffsetOfMailWithGift), kIngotsInMail);
  EXPECT_EQ(kFirstObjectKind.in(mails, kOffsetOfMailWithGift), peer::Thing::Item);
}

// The gift consists of four objects and some ingots. The reply contains only the objects.
TEST_F(People, GiftInAMailCanBeClaimedOnce) {
  constexpr size_t kObjects = 4, kCountSize = 1, kObjectSize = 23;
  constexpr uint32_t kIngotsAtFirst = 100;
  Client game = startAsNewcomer();
  // The id is read from the server's list, and the body is kept because the second attempt must
  // name exactly the same mail.
  const Body mail = Body().u32(idOfMailWithGift(game.expect(AllMails)));
  game.send(ClaimMail, mail);
  const std::string reply = game.expect(ClaimMail);
  EXPECT_EQ(kCount.in(reply), kObjects);
  EXPECT_EQ(reply.size(), kCountSize + kObjects * kObjectSize);
  // The ingots are missing from the reply, so they show only in the new balance: 100 + 30 = 130.
  EXPECT_EQ(kIngots.in(game.expect(Balances)), kIngotsAtFirst + kIngotsInMail);

  game.send(ClaimMail, mail);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The gift is claimed already.";
}

TEST_F(People, MailsCanBeDeleted) {
  Client game = startAsNewcomer();
  const uint32_t id = idOfMailWithGift(game.expect(AllMails));
  game.send(DeleteMail, Body().u32(id));
  EXPECT_EQ(kMailId.in(game.expect(DeleteMail)), id);
  game.send(DeleteMail, Body().u32(id));
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The mail is deleted already.";
}

// Returns the body of Rename.
Body newName(const std::string& name) { return Body().zeros(4).text(name, 24); }

TEST_F(People, InvalidAndTakenNamesAreRefused) {
  Client game = startAndEnter(R"({"ingots": 399})");  // enough for a new name
  // 豹子头 also has three characters, but is accepted in the next test. So the shortest length isn't
  // a plain count of characters.
  game.send(Rename, newName("abc"));
  EXPECT_EQ(expectRefusal(game), NameInvalid) << "The name is too short.";
  game.send(Rename, newName("\u3000\u3000"));
  EXPECT_EQ(expectRefusal(game), NameInvalid) << "A name of wide spaces would be invisible.";
  game.send(Rename, newName(kPreparedRoleName));
  EXPECT_EQ(expectRefusal(game), NameTaken) << "The player has this name himself.";
}

TEST_F(People, RenamingCostsIngots) {
  // 399 is one less than two names cost. After the first one 199 are left, so the second fails by
  // a single ingot. The constant must match the number in the JSON below.
  constexpr uint32_t kIngotsAtFirst = 399, kPrice = 200;
  Client game = startAndEnter(R"({"ingots": 399})");
  game.send(Rename, newName("豹子头"));
  game.expect(Rename);
  EXPECT_EQ(kIngots.in(game.expect(Balances)), kIngotsAtFirst - kPrice);
  game.send(Rename, newName("林教头"));
  EXPECT_EQ(expectRefusal(game), TooFewIngots) << "The player could pay for only one new name.";
}

// The player, whose name is 云游客, has won a race, sent a red packet, and taken a share of it.
TEST_F(People, NewNameReplacesTheFormerOneInRacesAndRedPackets) {
  // These offsets belong to three messages: the winner to RaceGoal, the new name to Rename, and
  // the sender and the taker to ListRedPackets.
  constexpr size_t kOffsetOfWinner = 12, kOffsetOfNewName = 4, kOffsetOfSender = 10, kOffsetOfTaker = 44;
  Client game = startAndEnter(
      R"({"ingots": 399, "world": {"races": {"goals": [[1, [{"first": "云游客"}]]]}, "redPackets": {
      "packets": [{"uid": 1, "sender": "云游客", "type": 1, "shares": [{"name": "云游客"}]}]}}})");
  game.send(Rename, newName("豹子头"));
  EXPECT_EQ(textAt(game.expect(RaceGoal), kOffsetOfWinner, kPlayerNameSize), "豹子头") << "The race is sent again.";
  EXPECT_EQ(textAt(game.expect(Rename), kOffsetOfNewName, kPlayerNameSize), "豹子头");
  game.send(ListRedPackets);
  const std::string redPackets = game.expect(ListRedPackets);
  EXPECT_EQ(textAt(redPackets, kOffsetOfSender, kPlayerNameSize), "豹子头");
  EXPECT_EQ(textAt(redPackets, kOffsetOfTaker, kPlayerNameSize), "豹子头");
}

TEST_F(People, SignatureCanFillItsWholeField) {
  constexpr FieldAt<uint8_t> kIsAccepted{0};
  const std::string longestSignature(64, 'a');
  Client game = startAsNewcomer();
  // Unlike command(), this adds no zero after the text. All 64 bytes are letters, so the server
  // can't rely on a terminator within the field.
  game.send(SetSignature, Body().raw(longestSignature));
  EXPECT_TRUE(kIsAccepted.in(game.expect(SetSignature)));
}

// In BestPlayers.
constexpr size_t kOffsetOfBestPlayer = 3;
// This and the power of the lineup count from the start of a ranked player, so the power of the
// best one is at 3 + 99 = 102 in the message.
constexpr FieldAt<uint32_t> kRankedId{0};
constexpr FieldAt<int32_t> kPowerOfLineup{99};

// In ShowPlayer.
constexpr FieldAt<uint32_t> kShownId{0};
// Counts from the start of the whole message, because ShowPlayer describes a single player.
constexpr FieldAt<int32_t> kPowerOfLeadHero{101};
// Returns the ids of the pieces of equipment that the shown player wears, one of each kind.
std::vector<int> shownPieces(const std::string& player) {
  constexpr size_t kFirstPieceOffset = 307, kKinds = 10, kEndOfPieces = kFirstPieceOffset + kKinds * kPieceSize;
  constexpr size_t kOtherFieldsSize = 8;  // after the pieces
  // This can't be an ASSERT, because those of GoogleTest return without a value and so work only
  // in functions that return void.
  EXPECT_EQ(player.size(), kEndOfPieces + kOtherFieldsSize);
  std::vector<int> pieces;
  // Each kind has its place even if the player wears nothing there, so the result has ten entries,
  // with 0 for a missing piece.
  for (size_t piece = kFirstPieceOffset; piece < kEndOfPieces; piece += kPieceSize) {
    pieces.push_back(kPieceId.in(player, piece));
  }
  return pieces;
}

TEST_F(People, PlayersCanViewThePowerAndTheEquipmentOfTheBestPlayer) {
  Client game = startAsNewcomer();
  game.send(BestPlayers);
  const std::string ranking = game.expect(BestPlayers);
  // The id comes from the ranking, so ShowPlayer is asked for a player whom the server itself has
  // named.
  const uint32_t best = kRankedId.in(ranking, kOffsetOfBestPlayer);

  game.send(ShowPlayer, playerDetails(best));
  const std::string player = game.expect(ShowPlayer);
  EXPECT_EQ(kShownId.in(player), best);
  EXPECT_GT(kPowerOfLeadHero.in(player), 0);
  EXPECT_LT(kPowerOfLeadHero.in(player), kPowerOfLineup.in(ranking, kOffsetOfBestPlayer))
      << "The lead hero is only one of the heroes in the lineup, so he must have less power.";
  // Each() would also accept an empty list, but shownPieces() returns ten entries in any case.
  EXPECT_THAT(shownPieces(player), testing::Each(testing::Gt(0))) << "0 means that a piece is missing.";
}

TEST_F(People, UnknownPlayerCannotBeViewed) {
  constexpr uint32_t kUnknownId = 999999;
  Client game = startAsNewcomer();
  game.send(ShowPlayer, playerDetails(kUnknownId));
  EXPECT_EQ(expectRefusal(game), NotPossible);
}

// In EquipmentRanking, which has the best pieces of a kind.
constexpr size_t kRankedPieceSize = 120, kOffsetOfBestPiece = 9;
constexpr size_t kOffsetOfSecondPiece = kOffsetOfBestPiece + kRankedPieceSize;
constexpr FieldAt<uint32_t> kScore{40};

TEST_F(People, EquipmentIsRankedByItsScore) {
  // These two bytes end at 9, where the first piece begins.
  constexpr FieldAt<uint16_t> kPieces{7};
  Client game = startAsNewcomer();
  game.send(EquipmentRanking, Body().u16(Boots));
  const std::string boots = game.expect(EquipmentRanking);
  const uint16_t count = kPieces.in(boots);
  // The size must fit the count before pieces are read by offset. With 11 pieces, it would be 9 +
  // 120 * 11 = 1329 bytes.
  ASSERT_EQ(boots.size(), kOffsetOfBestPiece + kRankedPieceSize * count);
  EXPECT_GT(count, 10) << "Bots fill the ranking.";
  // Equal scores are allowed, since two pieces can be equally good.
  EXPECT_GE(kScore.in(boots, kOffsetOfBestPiece), kScore.in(boots, kOffsetOfSecondPiece))
      << "The piece with the highest score must come first.";
}

// The sword has two main properties, life (7) and energy (8). They are so high that it has the first rank.
TEST_F(People, ScoreOfAPieceComesFromItsProperties) {
  // The 9 at the end of the life makes the fraction matter: 1005009 / 10 is 100500.9, which counts
  // as 100500. With twice the sum of the stats, 2 * 10, the score is 100520.
  constexpr uint32_t kLife = 1000009, kEnergy = 5000, kSumOfStats = 1 + 2 + 3 + 4;
  Client owner = startAndEnter(R"({"equipment": [{"uid": 9, "id": 103, "wearer": 1, "stats": [1, 2, 3, 4],
    "main": [{"property": 7, "value": 1000009}, {"property": 8, "value": 5000}]}]})");
  owner.send(EquipmentRanking, Body().u16(Weapon));
  EXPECT_EQ(kScore.in(owner.expect(EquipmentRanking), kOffsetOfBestPiece), (kLife + kEnergy) / 10 + 2 * kSumOfStats)
      << "A tenth of the life and energy counts, without its fraction. The four stats count twice.";
}

TEST_F(People, EachGiftCodeWorksOnce) {
  Client game = startAsNewcomer();
  constexpr FieldAt<uint8_t> kThingCount{0};
  const auto useCode = [&](const char* code) { game.send(UseCode, Body().text(code, 16)); };
  useCode("NOTHING");
  EXPECT_EQ(expectRefusal(game), CodeUnknown);
  useCode("jianghu");
  EXPECT_EQ(kThingCount.in(game.expect(UseCode)), 3);
  useCode("JIANGHU");
  EXPECT_EQ(expectRefusal(game), CodeUsed) << "This is the same code, because the case of letters doesn't matter.";
}

// Sends a command that a game master has written into the chat.
void command(Client& game, const std::string& line) { game.send(GameMasterCommand, Body().raw(line).zeros(1)); }

constexpr const char* kGameMaster = R"({"gameMaster": {"is": true}})";

TEST_F(People, GameMastersCanGiveThemselvesItemsAndLevels) {
  constexpr FieldAt<uint16_t> kItemId{3}, kItemsInBag{13};  // fields of NewItems
  Client game = startAndEnter(kGameMaster);
  command(game, "item 700 7");  // seven items with the id 700
  const std::string items = game.expect(NewItems);
  EXPECT_EQ(kItemId.in(items), 700);
  // The bag may have held some of these items before, so the number can exceed the seven that were
  // added.
  EXPECT_GE(kItemsInBag.in(items), 7) << "The message has the number of all items of this kind in the bag.";
  command(game, "item 1");
  EXPECT_EQ(expectRefusal(game), NotPossible) << "There is no item with the id 1.";
  command(game, "level 20");
  EXPECT_EQ(kNewLevel.in(game.expect(Balances)), 20);
}

TEST_F(People, GameMastersCanSendMailsAndAnnouncements) {
  constexpr size_t kMailTitle = 9, kTitleSize = 36, kAnnouncedText = 4, kTextSize = 100;
  Client game = startAndEnter(kGameMaster);
  command(game, "mail 急报");
  EXPECT_EQ(textAt(game.expect(NewMail), kMailTitle, kTitleSize), "急报");
  // In UTF-8 these ten characters take 30 bytes, and the ellipsis takes 3 more, so the cut title
  // fits into the field of 36 bytes. The whole title with its 14 characters would need 42.
  const std::string tenCharacters = "武林大会筹备处的一封";
  command(game, "mail " + tenCharacters + "很长的信");
  EXPECT_EQ(textAt(game.expect(NewMail), kMailTitle, kTitleSize), tenCharacters + "…") << "Long titles are cut.";
  command(game, "banner 今晚维护");
  EXPECT_EQ(textAt(game.expect(Announcement), kAnnouncedText, kTextSize), "今晚维护");
}

TEST_F(People, OnlyGameMastersCanUseCommands) {
  Client game = startAsNewcomer();
  command(game, "item 500 7");
  EXPECT_EQ(expectRefusal(game), NotPossible);
}

}  // namespace
