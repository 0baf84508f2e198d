#include <fstream>

#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

enum MoreRefusals { CodeUnknown = 230, CodeUsed = 231 };

class PeoplePeer : public PeerTest {
 protected:
  // Enters the game with a role that has been changed so.
  Client with(const std::string& changes) {
    const auto file = folder_.path / "changes.json";
    std::ofstream(file) << changes;
    start("", 0, {"--prepare", file});
    return enter("tour", "tour123");
  }
};

TEST_F(PeoplePeer, AMailGivesItsThingsOnceAndCanGo) {
  start();
  Client game = newcomer();
  const std::string mails = game.expect(16, 1);
  ASSERT_EQ(at<uint8_t>(mails, 0), 4);
  ASSERT_EQ(mails.size(), 1u + 4 * 389);
  const size_t full = 1 + 3 * 389;
  const uint32_t id = at<uint32_t>(mails, full);
  EXPECT_EQ(at<uint8_t>(mails, 1 + 8), 0) << "nobody has read the first one yet";
  EXPECT_EQ(at<int32_t>(mails, full + 345), 30) << "ingots";
  EXPECT_EQ(at<uint8_t>(mails, full + 361), 1) << "then objects";

  game.send(16, 3, Body().u32(id));
  const std::string goods = game.expect(16, 3);
  EXPECT_EQ(at<uint8_t>(goods, 0), 4) << "money comes by itself";
  EXPECT_EQ(goods.size(), 1u + 4 * 23);
  EXPECT_GE(at<uint32_t>(game.expect(2, 15), 9), 30u);
  game.send(16, 3, Body().u32(id));
  EXPECT_EQ(refusal(game), NotPossible);
  game.send(16, 4, Body().u32(id));
  EXPECT_EQ(at<uint32_t>(game.expect(16, 4), 0), id);
  game.send(16, 4, Body().u32(id));
  EXPECT_EQ(refusal(game), NotPossible);
}

TEST_F(PeoplePeer, ANameIsFreeAndCosts) {
  Client game = with(R"({"ingots": 399, "world": {"races": {"goals": [[1, [{"first": "云游客"}]]]},
    "redPackets": {"packets": [{"uid": 1, "sender": "云游客", "type": 1, "shares": [{"role": 7, "name": "云游客"}]}]}}})");
  const auto rename = [&](const std::string& name) { game.send(2, 94, Body().u32(0).text(name, 24)); };
  rename("abc");
  EXPECT_EQ(refusal(game), NameInvalid);
  rename("\u3000\u3000");
  EXPECT_EQ(refusal(game), NameInvalid) << "nobody would see it";
  rename("云游客");
  EXPECT_EQ(refusal(game), NameTaken);
  rename("豹子头");
  EXPECT_EQ(textAt(game.expect(15, 4), 12, 24), "豹子头") << "the first of a race";
  EXPECT_EQ(textAt(game.expect(2, 94), 4, 24), "豹子头");
  EXPECT_EQ(at<uint32_t>(game.expect(2, 15), 9), 199u);
  game.send(2, 78);
  const std::string packets = game.expect(2, 78);
  EXPECT_EQ(textAt(packets, 10, 24), "豹子头") << "who has left a red packet";
  EXPECT_EQ(textAt(packets, 44, 28), "豹子头") << "and taken of it";
  rename("林教头");
  EXPECT_EQ(refusal(game), TooFewIngots);

  game.send(2, 37, Body().raw(std::string(64, 'a')));
  EXPECT_EQ(at<uint8_t>(game.expect(2, 37), 0), 1);
}

TEST_F(PeoplePeer, ShowsAnybodyWithAllThatHeWears) {
  start();
  Client game = newcomer();
  game.send(10, 9);
  const std::string ladder = game.expect(10, 9);
  const uint32_t best = at<uint32_t>(ladder, 3);
  game.send(2, 38, Body().u8(1).u32(best));
  const std::string player = game.expect(2, 38);
  ASSERT_EQ(player.size(), 1075u);
  EXPECT_EQ(at<uint32_t>(player, 0), best);
  EXPECT_GT(at<int32_t>(player, 101), 0);
  EXPECT_LT(at<int32_t>(player, 101), at<int32_t>(ladder, 3 + 99)) << "his own strength, not that of his team";
  for (size_t kind = 0; kind < 10; ++kind) {
    EXPECT_GT(at<uint16_t>(player, 307 + 76 * kind), 0) << kind;
  }
  game.send(2, 38, Body().u8(1).u32(999999));
  EXPECT_EQ(refusal(game), NotPossible);

  game.send(10, 10, Body().u16(10));
  const std::string boots = game.expect(10, 10);
  const uint16_t count = at<uint16_t>(boots, 7);
  ASSERT_EQ(boots.size(), 9u + 120 * count);
  EXPECT_GT(count, 10);
  EXPECT_GE(at<uint32_t>(boots, 9 + 40), at<uint32_t>(boots, 9 + 120 + 40));
}

// As the bag has it.
TEST_F(PeoplePeer, RanksPiecesByTheirScore) {
  Client game = with(R"({"equipment": [{"uid": 9, "id": 103, "wearer": 1, "stats": [1, 2, 3, 4],
    "main": [{"property": 7, "value": 1000009}, {"property": 8, "value": 5000}]}]})");
  game.send(10, 10, Body().u16(1));
  EXPECT_EQ(at<uint32_t>(game.expect(10, 10), 9 + 40), 100500u + 2 * 10);
}

TEST_F(PeoplePeer, ACodeWorksOnce) {
  start();
  Client game = newcomer();
  const auto redeem = [&](const char* code) { game.send(14, 5, Body().text(code, 16)); };
  redeem("NOTHING");
  EXPECT_EQ(refusal(game), CodeUnknown);
  redeem("jianghu");
  EXPECT_EQ(at<uint8_t>(game.expect(14, 5), 0), 3);
  redeem("JIANGHU");
  EXPECT_EQ(refusal(game), CodeUsed);
}

TEST_F(PeoplePeer, ObeysOnlyGameMasters) {
  Client game = with(R"({"gameMaster": {"is": true}})");
  const auto say = [&](const std::string& line) { game.send(3, 5, Body().raw(line).u8(0)); };
  say("item 700 7");
  const std::string items = game.expect(3, 1);
  EXPECT_EQ(at<uint16_t>(items, 3), 700);
  EXPECT_GE(at<uint16_t>(items, 13), 7) << "all there are";
  say("level 20");
  EXPECT_EQ(at<uint16_t>(game.expect(2, 15), 5), 20);
  say("mail 急报");
  EXPECT_EQ(textAt(game.expect(16, 2), 9, 36), "急报");
  say("mail 武林大会筹备处的一封很长的信");
  EXPECT_EQ(textAt(game.expect(16, 2), 9, 36), "武林大会筹备处的一封…") << "as much as there is room for";
  say("banner 今晚维护");
  EXPECT_EQ(textAt(game.expect(2, 24), 4, 100), "今晚维护");
  say("item 1");
  EXPECT_EQ(refusal(game), NotPossible);

  Client other = newcomer("WuCen");
  other.send(3, 5, Body().raw("item 500 7").u8(0));
  EXPECT_EQ(refusal(other), NotPossible);
}

}  // namespace
