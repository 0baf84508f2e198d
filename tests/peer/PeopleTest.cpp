#include "peer/Things.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;

class People : public PeerTest {
 protected:
  // Starts the servers with a role that has these changes (see startWithRole()), and enters the game with it.
  Client startAndEnter(const std::string& changes) {
    startWithRole(changes);
    return enterWithPreparedRole();
  }
};

TEST_F(People, MailsGiveTheirThingsOnceAndCanBeDeleted) {
  constexpr size_t kMailCount = 4, kFirstMail = 1, kMailSize = 389;
  constexpr size_t kLastMail = kFirstMail + (kMailCount - 1) * kMailSize;
  constexpr Field<uint8_t> kCount{0}, kIsClaimed{8}, kFirstObjectKind{361};
  constexpr Field<uint32_t> kMailId{0}, kAttachedIngots{345};
  constexpr size_t kObjectCount = 4, kFirstObject = 1, kObjectSize = 23;
  start();
  Client game = newcomer();
  const std::string mails = game.expect(AllMails);
  ASSERT_EQ(kCount.in(mails), kMailCount);
  ASSERT_EQ(mails.size(), kFirstMail + kMailCount * kMailSize);
  const uint32_t id = kMailId.in(mails, kLastMail);
  EXPECT_FALSE(kIsClaimed.in(mails, kFirstMail));
  constexpr uint32_t kIngotsInMail = 30;
  EXPECT_EQ(kAttachedIngots.in(mails, kLastMail), kIngotsInMail);
  EXPECT_EQ(kFirstObjectKind.in(mails, kLastMail), peer::Thing::Item);

  const auto requestForMail = [&](MessageId message) { game.send(message, Body().u32(id)); };
  requestForMail(ClaimMail);
  const std::string objects = game.expect(ClaimMail);
  EXPECT_EQ(kCount.in(objects), kObjectCount) << "The reply contains only objects, because Balances has the ingots.";
  EXPECT_EQ(objects.size(), kFirstObject + kObjectCount * kObjectSize);
  EXPECT_GE(kIngots.in(game.expect(Balances)), kIngotsInMail);
  requestForMail(ClaimMail);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The things are claimed already.";
  requestForMail(DeleteMail);
  EXPECT_EQ(kMailId.in(game.expect(DeleteMail)), id);
  requestForMail(DeleteMail);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The mail is deleted already.";
}

TEST_F(People, RenamingCostsIngotsAndChangesTheNameEverywhere) {
  // Offsets of the player's name in several messages.
  constexpr size_t kWinnerOfRace = 12, kRenamedPlayer = 4, kSenderOfRedPacket = 10, kTakerOfShare = 44;
  constexpr uint32_t kIngotsAtFirst = 399, kPrice = 200;
  Client game = startAndEnter(R"({"ingots": 399, "world": {"races": {"goals": [[1, [{"first": "云游客"}]]]},
    "redPackets": {"packets": [{"uid": 1, "sender": "云游客", "type": 1, "shares": [{"role": 7, "name": "云游客"}]}]}}})");
  const auto rename = [&](const std::string& name) { game.send(Rename, Body().zeros(4).text(name, 24)); };
  rename("abc");
  EXPECT_EQ(expectRefusal(game), NameInvalid) << "The name is too short.";
  rename("\u3000\u3000");
  EXPECT_EQ(expectRefusal(game), NameInvalid) << "A name of wide spaces would be invisible.";
  rename("云游客");
  EXPECT_EQ(expectRefusal(game), NameTaken);
  rename("豹子头");
  EXPECT_EQ(textAt(game.expect(RaceGoal), kWinnerOfRace, 24), "豹子头");
  EXPECT_EQ(textAt(game.expect(Rename), kRenamedPlayer, 24), "豹子头");
  EXPECT_EQ(kIngots.in(game.expect(Balances)), kIngotsAtFirst - kPrice);
  game.send(ListRedPackets);
  const std::string redPackets = game.expect(ListRedPackets);
  EXPECT_EQ(textAt(redPackets, kSenderOfRedPacket, 24), "豹子头");
  EXPECT_EQ(textAt(redPackets, kTakerOfShare, 28), "豹子头");
  rename("林教头");
  EXPECT_EQ(expectRefusal(game), TooFewIngots);

  game.send(SetSignature, Body().raw(std::string(64, 'a')));
  constexpr Field<uint8_t> kIsAccepted{0};
  EXPECT_TRUE(kIsAccepted.in(game.expect(SetSignature))) << "A signature can fill its whole field.";
}

TEST_F(People, PlayersCanViewTheBestPlayersAndTheirEquipment) {
  constexpr uint32_t kUnknownId = 999999;
  constexpr size_t kFirstOfRanking = 3;  // offset in BestPlayers
  constexpr size_t kDetailsSize = 1075;  // size of ShowPlayer, which has a record for each kind of equipment
  constexpr size_t kFirstPiece = 307, kKinds = 10;
  constexpr Field<uint32_t> kId{0};
  constexpr Field<int32_t> kPowerOfLineup{99}, kPowerOfLeadHero{101};
  start();
  Client game = newcomer();
  game.send(BestPlayers);
  const std::string ranking = game.expect(BestPlayers);
  const uint32_t best = kId.in(ranking, kFirstOfRanking);
  game.send(ShowPlayer, playerDetails(best));
  const std::string player = game.expect(ShowPlayer);
  ASSERT_EQ(player.size(), kDetailsSize);
  EXPECT_EQ(kId.in(player), best);
  EXPECT_GT(kPowerOfLeadHero.in(player), 0);
  EXPECT_LT(kPowerOfLeadHero.in(player), kPowerOfLineup.in(ranking, kFirstOfRanking))
      << "The ranking shows the combat power of the whole lineup.";
  for (size_t kind = 0; kind < kKinds; ++kind) {
    EXPECT_GT(kPieceId.in(player, kFirstPiece + kPieceSize * kind), 0) << "The player wears no piece of kind " << kind;
  }
  game.send(ShowPlayer, playerDetails(kUnknownId));
  EXPECT_EQ(expectRefusal(game), NotPossible);
}

TEST_F(People, EquipmentIsRankedByItsScore) {
  constexpr size_t kFirstPiece = 9, kRankedPieceSize = 120;
  constexpr Field<uint16_t> kCount{7};
  constexpr Field<uint32_t> kScore{40};
  start();
  Client game = newcomer();
  game.send(EquipmentRanking, Body().u16(Boots));
  const std::string boots = game.expect(EquipmentRanking);
  const uint16_t count = kCount.in(boots);
  ASSERT_EQ(boots.size(), kFirstPiece + kRankedPieceSize * count);
  EXPECT_GT(count, 10);
  EXPECT_GE(kScore.in(boots, kFirstPiece), kScore.in(boots, kFirstPiece + kRankedPieceSize));

  Client owner = startAndEnter(R"({"equipment": [{"uid": 9, "id": 103, "wearer": 1, "stats": [1, 2, 3, 4],
    "main": [{"property": 7, "value": 1000009}, {"property": 8, "value": 5000}]}]})");
  constexpr uint32_t kLife = 1000009, kEnergy = 5000, kSumOfStats = 1 + 2 + 3 + 4;
  owner.send(EquipmentRanking, Body().u16(Weapon));
  EXPECT_EQ(kScore.in(owner.expect(EquipmentRanking), kFirstPiece), (kLife + kEnergy) / 10 + 2 * kSumOfStats)
      << "Life and energy count a tenth, and the four stats count twice.";
}

TEST_F(People, EachGiftCodeWorksOnce) {
  start();
  Client game = newcomer();
  constexpr Field<uint8_t> kThingCount{0};
  const auto useCode = [&](const char* code) { game.send(UseCode, Body().text(code, 16)); };
  useCode("NOTHING");
  EXPECT_EQ(expectRefusal(game), CodeUnknown);
  useCode("jianghu");
  EXPECT_EQ(kThingCount.in(game.expect(UseCode)), 3);
  useCode("JIANGHU");
  EXPECT_EQ(expectRefusal(game), CodeUsed) << "Codes ignore the case of letters.";
}

TEST_F(People, OnlyGameMastersCanUseCommands) {
  constexpr Field<uint16_t> kItemId{3}, kItemsInBag{13};  // fields of NewItems
  constexpr size_t kMailTitle = 9, kTitleSize = 36, kAnnouncedText = 4;
  Client game = startAndEnter(R"({"gameMaster": {"is": true}})");
  const auto command = [](Client& client, const std::string& line) {
    client.send(GameMasterCommand, Body().raw(line).zeros(1));
  };
  command(game, "item 700 7");
  const std::string items = game.expect(NewItems);
  EXPECT_EQ(kItemId.in(items), 700);
  EXPECT_GE(kItemsInBag.in(items), 7) << "The message has the number of all items of this kind in the bag.";
  command(game, "level 20");
  EXPECT_EQ(kNewLevel.in(game.expect(Balances)), 20);
  command(game, "mail 急报");
  EXPECT_EQ(textAt(game.expect(NewMail), kMailTitle, kTitleSize), "急报");
  command(game, "mail 武林大会筹备处的一封很长的信");
  EXPECT_EQ(textAt(game.expect(NewMail), kMailTitle, kTitleSize), "武林大会筹备处的一封…") << "Long titles are cut.";
  command(game, "banner 今晚维护");
  EXPECT_EQ(textAt(game.expect(Announcement), kAnnouncedText, 100), "今晚维护");
  command(game, "item 1");
  EXPECT_EQ(expectRefusal(game), NotPossible) << "There is no item 1.";

  Client other = newcomer("WuCen");
  command(other, "item 500 7");
  EXPECT_EQ(expectRefusal(other), NotPossible) << "This player isn't a game master.";
}

}  // namespace
