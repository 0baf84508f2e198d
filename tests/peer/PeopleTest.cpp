#include "peer/Things.h"
#include "tests/peer/PeerTest.h"
#include "tests/peer/PlayerMessages.h"

namespace {

using namespace message;
using peer::Body;

enum GiftCodeRefusal { CodeUnknown = 230, CodeUsed = 231 };

class People : public PeerTest {
 protected:
  // Enters the game with a role in whose file these fields are changed.
  Client enterWith(const std::string& changes) {
    startWithRole(changes);
    return enterWithPreparedRole();
  }
};

TEST_F(People, MailsGiveTheirThingsOnceAndCanBeDeleted) {
  constexpr size_t kMailRecord = 389, kIsRead = 8, kAttachedIngots = 345, kFirstObjectKind = 361;
  constexpr size_t kLastMail = 1 + 3 * kMailRecord;
  start();
  Client game = newcomer();
  const std::string mails = game.expect(AllMails);
  ASSERT_EQ(at<uint8_t>(mails, 0), 4);
  ASSERT_EQ(mails.size(), 1u + 4 * kMailRecord);
  const uint32_t id = at<uint32_t>(mails, kLastMail);
  EXPECT_EQ(at<uint8_t>(mails, 1 + kIsRead), 0);
  EXPECT_EQ(at<int32_t>(mails, kLastMail + kAttachedIngots), 30);
  EXPECT_EQ(at<uint8_t>(mails, kLastMail + kFirstObjectKind), peer::Thing::Item);

  const auto requestForMail = [&](MessageId message) { game.send(message, Body().u32(id)); };
  requestForMail(ClaimMail);
  const std::string objects = game.expect(ClaimMail);
  EXPECT_EQ(at<uint8_t>(objects, 0), 4) << "The reply contains only objects, because Balances has the ingots.";
  EXPECT_EQ(objects.size(), 1u + 4 * 23);
  EXPECT_GE(kIngots.in(game.expect(Balances)), 30u);
  requestForMail(ClaimMail);
  EXPECT_EQ(refusal(game), NotPossible) << "The things are claimed already.";
  requestForMail(DeleteMail);
  EXPECT_EQ(at<uint32_t>(game.expect(DeleteMail), 0), id);
  requestForMail(DeleteMail);
  EXPECT_EQ(refusal(game), NotPossible) << "The mail is deleted already.";
}

TEST_F(People, RenamingCostsIngotsAndChangesTheNameEverywhere) {
  constexpr size_t kWinnerOfRace = 12, kSenderOfRedPacket = 10, kTakerOfShare = 44;
  constexpr uint32_t kPrice = 200;
  Client game = enterWith(R"({"ingots": 399, "world": {"races": {"goals": [[1, [{"first": "云游客"}]]]},
    "redPackets": {"packets": [{"uid": 1, "sender": "云游客", "type": 1, "shares": [{"role": 7, "name": "云游客"}]}]}}})");
  const auto rename = [&](const std::string& name) { game.send(Rename, Body().u32(0).text(name, 24)); };
  rename("abc");
  EXPECT_EQ(refusal(game), NameInvalid);
  rename("\u3000\u3000");
  EXPECT_EQ(refusal(game), NameInvalid) << "A name of wide spaces would be invisible.";
  rename("云游客");
  EXPECT_EQ(refusal(game), NameTaken);
  rename("豹子头");
  EXPECT_EQ(textAt(game.expect(RaceGoal), kWinnerOfRace, 24), "豹子头");
  EXPECT_EQ(textAt(game.expect(Rename), 4, 24), "豹子头");
  EXPECT_EQ(kIngots.in(game.expect(Balances)), 399 - kPrice);
  game.send(ListRedPackets);
  const std::string redPackets = game.expect(ListRedPackets);
  EXPECT_EQ(textAt(redPackets, kSenderOfRedPacket, 24), "豹子头");
  EXPECT_EQ(textAt(redPackets, kTakerOfShare, 28), "豹子头");
  rename("林教头");
  EXPECT_EQ(refusal(game), TooFewIngots);

  game.send(SetSignature, Body().raw(std::string(64, 'a')));
  EXPECT_EQ(at<uint8_t>(game.expect(SetSignature), 0), 1) << "A signature can fill its whole field.";
}

TEST_F(People, PlayersCanViewTheBestPlayersAndTheirEquipment) {
  constexpr size_t kFirstOfRanking = 3, kPowerOfLineup = 99;
  constexpr size_t kPowerOfLeadHero = 101, kEquipment = 307, kPieceRecord = 76;
  start();
  Client game = newcomer();
  game.send(BestPlayers);
  const std::string ranking = game.expect(BestPlayers);
  const uint32_t best = at<uint32_t>(ranking, kFirstOfRanking);
  const auto show = [&](uint32_t player) { game.send(ShowPlayer, Body().u8(1).u32(player)); };
  show(best);
  const std::string player = game.expect(ShowPlayer);
  ASSERT_EQ(player.size(), 1075u);
  EXPECT_EQ(at<uint32_t>(player, 0), best);
  EXPECT_GT(at<int32_t>(player, kPowerOfLeadHero), 0);
  EXPECT_LT(at<int32_t>(player, kPowerOfLeadHero), at<int32_t>(ranking, kFirstOfRanking + kPowerOfLineup))
      << "The ranking shows the combat power of the whole lineup.";
  for (size_t kind = 0; kind < 10; ++kind) {
    EXPECT_GT(at<uint16_t>(player, kEquipment + kPieceRecord * kind), 0) << "piece of kind " << kind;
  }
  show(999999);
  EXPECT_EQ(refusal(game), NotPossible) << "There is no such player.";
}

TEST_F(People, EquipmentIsRankedByItsScore) {
  constexpr size_t kCount = 7, kFirstPiece = 9, kPieceRecord = 120, kScore = 40;
  constexpr uint16_t kWeapons = 1, kBoots = 10;
  start();
  Client game = newcomer();
  game.send(EquipmentRanking, Body().u16(kBoots));
  const std::string boots = game.expect(EquipmentRanking);
  const uint16_t count = at<uint16_t>(boots, kCount);
  ASSERT_EQ(boots.size(), kFirstPiece + kPieceRecord * count);
  EXPECT_GT(count, 10);
  EXPECT_GE(at<uint32_t>(boots, kFirstPiece + kScore), at<uint32_t>(boots, kFirstPiece + kPieceRecord + kScore));

  Client owner = enterWith(R"({"equipment": [{"uid": 9, "id": 103, "wearer": 1, "stats": [1, 2, 3, 4],
    "main": [{"property": 7, "value": 1000009}, {"property": 8, "value": 5000}]}]})");
  owner.send(EquipmentRanking, Body().u16(kWeapons));
  EXPECT_EQ(at<uint32_t>(owner.expect(EquipmentRanking), kFirstPiece + kScore), (1000009u + 5000) / 10 + 2 * 10)
      << "Life and energy count a tenth, and the four stats count twice.";
}

TEST_F(People, EachGiftCodeWorksOnce) {
  start();
  Client game = newcomer();
  const auto redeem = [&](const char* code) { game.send(UseCode, Body().text(code, 16)); };
  redeem("NOTHING");
  EXPECT_EQ(refusal(game), CodeUnknown);
  redeem("jianghu");
  EXPECT_EQ(at<uint8_t>(game.expect(UseCode), 0), 3) << "number of things";
  redeem("JIANGHU");
  EXPECT_EQ(refusal(game), CodeUsed) << "Codes ignore the case of letters.";
}

TEST_F(People, OnlyGameMastersCanUseCommands) {
  constexpr size_t kItemId = 3, kItemCount = 13;  // fields of NewItems
  constexpr size_t kLevel = 5;                    // field of Balances
  constexpr size_t kMailTitle = 9, kTitleSize = 36;
  Client game = enterWith(R"({"gameMaster": {"is": true}})");
  const auto command = [](Client& client, const std::string& line) {
    client.send(GameMasterCommand, Body().raw(line).u8(0));
  };
  command(game, "item 700 7");
  const std::string items = game.expect(NewItems);
  EXPECT_EQ(at<uint16_t>(items, kItemId), 700);
  EXPECT_GE(at<uint16_t>(items, kItemCount), 7) << "The message has the number of all items of this kind in the bag.";
  command(game, "level 20");
  EXPECT_EQ(at<uint16_t>(game.expect(Balances), kLevel), 20);
  command(game, "mail 急报");
  EXPECT_EQ(textAt(game.expect(NewMail), kMailTitle, kTitleSize), "急报");
  command(game, "mail 武林大会筹备处的一封很长的信");
  EXPECT_EQ(textAt(game.expect(NewMail), kMailTitle, kTitleSize), "武林大会筹备处的一封…") << "Long titles are cut.";
  command(game, "banner 今晚维护");
  EXPECT_EQ(textAt(game.expect(Announcement), 4, 100), "今晚维护");
  command(game, "item 1");
  EXPECT_EQ(refusal(game), NotPossible) << "There is no item 1.";

  Client other = newcomer("WuCen");
  command(other, "item 500 7");
  EXPECT_EQ(refusal(other), NotPossible) << "This player isn't a game master.";
}

}  // namespace
