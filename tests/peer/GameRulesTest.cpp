#include <algorithm>
#include <set>
#include <tuple>

#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Tables.h"
#include "peer/Things.h"
#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;
using peer::Row;

// What screens and texts tell the player, and whether it holds.
class GameRules : public PreparedPlayer {
 protected:
  const std::string& body(int main, int sub) { return bodies_[{main, sub}]; }
  uint32_t silver() { return at<uint32_t>(body(2, 15), 5); }
  bool isRefused(uint8_t main, uint8_t sub, const Body& request) { return ask(main, sub, request) == "2/1"; }
  // By this machine's clock, as the servers count.
  static int64_t localTime() {
    const std::time_t now = std::time(nullptr);
    return now + std::localtime(&now)->tm_gmtoff;
  }
  // As files count it; `ago` days before today.
  static std::string day(int ago) { return std::to_string(localTime() / (24 * 3600) - ago); }
};

TEST_F(GameRules, AFullBagSellsWhatTheNightFinds) {
  std::string pieces;
  for (int i = 0; i < 50; ++i) {
    pieces += std::string(i ? "," : "") + R"({"id": 101})";
  }
  std::ofstream(folder_.path / "role.json") << R"({"level": 20, "lastBattle": 1, "highestChapter": 2, "chapter": 2,
      "chapters": [[2, {"fights": 10, "wins": 10}]], "equipment": [)" +
                                                   pieces + "]}";
  start("", 3600, {"--prepare", folder_.path / "role.json"});
  Client game = enter("tour", "tour123");
  const std::string night = game.expect(8, 8);
  int found = 0, sold = 0;
  for (size_t tier = 0; tier < 5; ++tier) {
    found += at<int16_t>(night, 16 + 4 * tier);
    sold += at<int16_t>(night, 18 + 4 * tier);
  }
  EXPECT_GT(found, 20);
  EXPECT_EQ(sold, found);
}

TEST_F(GameRules, EachFirstDayHasItsBonus) {
  const peer::Tables tables(kContentFolder);
  const Row& boss = tables["MissionBaseData"][110];
  const auto experience = static_cast<uint32_t>(boss.number(peer::MissionColumn::Experience)),
             silver = static_cast<uint32_t>(boss.number(peer::MissionColumn::Silver));
  struct Day {
    std::string welfare;
    uint32_t experience, silver;
  };
  const std::string before = R"("since": )" + day(30) + R"(, "vipSince": )";
  for (const Day& first : {Day{R"("since": )" + day(0), 2, 1},
                           {R"("since": )" + day(2), 1, 2},
                           {before + day(0), 2, 1},
                           {before + day(2), 1, 2},
                           {before + day(3), 1, 1},
                           {R"("since": )" + day(0) + R"(, "vipSince": )" + day(0), 4, 1},
                           {before + day(9), 1, 1}}) {
    play(R"({"level": 40, "vip": 3, "highestChapter": 3, "bossAttempts": 1, "welfare": {)" + first.welfare + "}}");
    ask(8, 13, Body().u16(1).u16(1).u64(0));
    EXPECT_EQ(at<uint32_t>(body(8, 13), 0), first.experience * experience) << first.welfare;
    EXPECT_EQ(at<uint32_t>(body(8, 13), 4), first.silver * silver) << first.welfare;
  }
  // Twice as many finds: what comes every second time is certain now.
  play(R"({"level": 40, "highestChapter": 3, "bossAttempts": 9, "welfare": {"since": )" + day(1) + "}}");
  for (int i = 0; i < 9; ++i) {
    ask(8, 13, Body().u16(1).u16(1).u64(0));
    EXPECT_EQ(at<uint16_t>(body(2, 16), 0), 2) << "medicine and a key";
  }
}

// Clients say how many times as many there are that day.
TEST_F(GameRules, TheStatisticsTellOfAnOrdinaryDay) {
  constexpr int kBattles = 20;
  for (const auto& [since, times] : {std::pair{day(9), 1}, {day(1), 2}}) {
    play(R"({"level": 20, "welfare": {"since": )" + since + R"(}, "chapters": [[1, {"fights": 10, "wins": 10}]]})");
    game_->send(8, 7, Body().u16(1).u16(0));
    const int rate = at<uint16_t>(game_->expect(2, 11), 12);
    const std::string result = game_->expect(8, 8);
    int found = 0;
    for (size_t tier = 0; tier < 5; ++tier) {
      found += at<int16_t>(result, 16 + 4 * tier);
    }
    EXPECT_GT(found, 0);
    EXPECT_EQ(rate, 10000 * found / times / kBattles) << "finds in ten thousand battles";
  }
}

// Each line of the privileges holds, as often as it says, and not once more.
TEST_F(GameRules, EachVipLevelMayWhatItsLinesSay) {
  const peer::Tables tables(kContentFolder);
  constexpr uint16_t kMission = 101, kSweeps = 5;
  for (const Row& vip : tables["VipInfo"]) {
    const int level = vip.number(peer::VipLevelColumn::Level);
    if (level == 0) continue;  // which has no privileges
    const std::string title = "VIP" + std::to_string(level);
    play(R"({"today": 0, "level": 25, "ingots": 90000000, "stamina": 100, "highestChapter": 2, "bossAttempts": 1,
         "chapters": [[1, {"fights": 10, "wins": 10}]], "nobleHouses": {"open": 2},
         "dungeons": {"river": [[1, {"reached": 4}]]}, "heroes": [{"uid": 1, "id": 1, "position": 0}], "items": [],
         "equipment": [], "bagExpansions": 25, "vip": )" +
         std::to_string(level) + "}");
    struct Privilege {
      const char* words;  // before the number, if there is one
      uint8_t main, sub;
      Body request;
    };
    const Privilege counted[] = {{"每日快速战斗", 8, 7, Body().u16(1).u16(0)},
                                 {"每日可摇钱", 12, 1, Body().u32(1)},
                                 {"每日可购买体力", 2, 22, Body().u8(1)},
                                 {"每日可购买首领挑战", 2, 35, {}},
                                 {"50级起奇珍阁开放，每日可换", 12, 27, {}}};
    const Privilege single[] = {{"首领", 8, 13, Body().u16(1).u16(1).u64(0)},
                                {"名门", 8, 14, Body().u16(1).u16(1).u16(0)},
                                {"激流", 11, 3, Body().u16(1)},
                                {"进化缺少的材料可用元宝补齐", 5, 1, Body().u8(0).u64(1)},
                                {"关卡扫荡即刻完成", 8, 7, Body().u16(kMission).u16(kSweeps)},
                                {"礼包", 2, 44, Body().u8(static_cast<uint8_t>(level))}};
    const auto requestOf = [](const Privilege& privilege, int bought) {  // attempts against bosses go by their number
      return privilege.sub == 35 ? Body().u8(static_cast<uint8_t>(bought)) : privilege.request;
    };
    for (size_t column = peer::VipLevelColumn::Lines; column < peer::VipLevelColumn::LinesEnd; column += 2) {
      const std::string& line = vip.text(column);
      if (line == "0") continue;
      SCOPED_TRACE(title + ": " + line);
      bool isKnown = false;
      for (const Privilege& privilege : counted) {
        if (!line.starts_with(privilege.words)) continue;
        isKnown = true;
        const int times = std::atoi(line.c_str() + std::strlen(privilege.words));
        EXPECT_GT(times, 0);
        for (int i = 0; i < times; ++i) {
          EXPECT_FALSE(isRefused(privilege.main, privilege.sub, requestOf(privilege, i))) << i;
        }
        EXPECT_TRUE(isRefused(privilege.main, privilege.sub, requestOf(privilege, times))) << "once more";
      }
      for (const Privilege& privilege : single) {
        if (isKnown && !line.ends_with("均可扫荡")) break;
        if (line.find(privilege.words) == std::string::npos) continue;
        isKnown = true;
        EXPECT_FALSE(isRefused(privilege.main, privilege.sub, privilege.request)) << privilege.words;
        if (privilege.main != 8 || privilege.sub != 7) continue;
        ask(8, 8, {});
        EXPECT_EQ(at<uint32_t>(body(8, 8), 12), kSweeps) << "battles, at once";
      }
      EXPECT_TRUE(isKnown) << "nobody has asked the servers";
    }
  }
}

TEST_F(GameRules, AVipBeginsWithABonusAtOnce) {
  play(R"({"level": 40, "highestChapter": 3, "bossAttempts": 1, "welfare": {"since": )" + day(30) + "}}");
  const std::string reply = webPage(peer_->webPort(), "/order", "serverId=1&accountId=100&playerId=1001&ingots=6480");
  webPage(peer_->webPort(), "/paid", "order=" + reply.substr(reply.find("\r\n\r\n") + 4));
  EXPECT_EQ(at<uint32_t>(game_->expect(2, 49), 0), 1u);
}

// One is free each day, and ten at once are cheaper, whichever comes first.
TEST_F(GameRules, TheFirstDrawsOfADayAreCheaper) {
  constexpr uint32_t kOne = 2, kTen = 3;
  for (const auto& [first, second] : {std::pair{kOne, kTen}, {kTen, kOne}}) {
    play(R"({"level": 40, "ingots": 9000, "recruits": {"nextFree": 0, "nextCheapTen": 0}})");
    uint32_t left = 9000;
    for (const auto& [kind, price] :
         {std::pair{first, first == kOne ? 0 : 2016}, {second, second == kOne ? 0 : 2016}, {kOne, 280}, {kTen, 2520}}) {
      ask(12, 2, Body().u32(kind));
      left -= static_cast<uint32_t>(price);
      const std::string& money = body(2, 15);  // none for what is free
      EXPECT_EQ(money.empty() ? left : at<uint32_t>(money, 9), left) << kind;
    }
  }
}

TEST_F(GameRules, CultivationEndsWhereAttributesCanHoldNoMore) {
  play(R"({"vip": 8, "ingots": 90000, "heroes": [{"uid": 1, "id": 1, "position": 0},
      {"uid": 2, "id": 10, "position": 1, "attributes": [65530, 65535, 65535, 65535]}]})");
  const auto cultivate = [&] { return ask(5, 4, Body().u64(2).u8(4).u8(10).u8(0).u16(0)); };
  EXPECT_THAT(cultivate(), testing::EndsWith("5/4"));
  int risen = 0;
  for (size_t i = 0; i < 10; ++i) {
    risen += at<int16_t>(body(5, 4), 2 + 17 * i + 8);
  }
  EXPECT_EQ(risen, 5);
  EXPECT_EQ(cultivate(), "2/1") << "nobody pays for nothing";
}

TEST_F(GameRules, BreakingAMeridianIsTheDaysTask) {
  play(R"({"level": 60, "items": [{"uid": 7, "id": 6010, "count": 10}], "acupoints": {"next": 11}})");
  EXPECT_EQ(ask(2, 66, Body().u8(18)), "2/1");
  EXPECT_THAT(ask(22, 3, Body().u16(11).u16(1).u64(7).u16(10)), testing::HasSubstr("22/3"));
  EXPECT_THAT(ask(2, 66, Body().u8(18)), testing::EndsWith("2/66"));
}

// Messages that have two bytes for what is left would tell of few, or none.
TEST_F(GameRules, LargePilesStayLarge) {
  play(R"({"level": 59, "equipment": [{"uid": 201, "id": 104}],
      "items": [{"uid": 9, "id": 502, "count": 65616}, {"uid": 10, "id": 503, "count": 8}]})");
  EXPECT_THAT(ask(4, 2, Body().u8(2).u64(201).u64(9).u16(80).u64(10).u16(8)), testing::EndsWith("4/2"));
  EXPECT_EQ(at<uint16_t>(body(4, 2), 85 + 8), 65535);
}

TEST_F(GameRules, LegendsMeltIntoPointsAlone) {
  play(R"({"skillPoints": 0, "items": [{"uid": 9, "id": 812, "count": 5}, {"uid": 10, "id": 601, "count": 5}]})");
  EXPECT_THAT(ask(6, 7, Body().u64(9).u64(9).u64(9).u64(9).u64(9)), testing::EndsWith("6/7"));
  EXPECT_EQ(at<uint16_t>(body(6, 7), 11), 125);
  EXPECT_EQ(ask(6, 7, Body().u64(10).zeros(32)), "2/1") << "no book at all";
}

TEST_F(GameRules, WhoeverPaysForAnotherPropertyGetsAnother) {
  play(R"({"level": 50, "ingots": 90000})");
  uint8_t before = 0;
  for (int i = 0; i < 30; ++i) {
    ask(2, 92, Body().u8(0));
    EXPECT_NE(at<uint8_t>(body(2, 90), 1), before);
    before = at<uint8_t>(body(2, 90), 1);
  }
}

TEST_F(GameRules, NoPillIsSwallowedInVain) {
  play(R"({"level": 50, "items": [{"uid": 9, "id": 10710, "count": 5}],
           "cultivation": {"rebirths": 3, "spiritLevel": 20, "spiritExperience": 0}})");
  EXPECT_EQ(ask(2, 18, Body().u64(9).i32(1)), "2/1") << "there is no further rebirth";
}

// The further somebody has come, the more he gets for beginning anew.
TEST_F(GameRules, MoreStagesAreWorthMore) {
  uint32_t before = 0;
  for (const char* stages : {"4", "8", "12"}) {
    uint32_t pay = 0;
    for (const uint8_t beginning : {91, 93}) {  // by a reset, or by a rebirth
      play(R"({"level": 50, "items": [{"id": 507, "count": 9}],
          "cultivation": {"resets": 0, "rebirths": 0, "spiritLevel": 5, "stagesWon": )" +
           std::string(stages) + "}}");
      bodies_.clear();
      ask(2, beginning, {});
      const auto paid = at<uint32_t>(body(2, 91), 1 + 3);
      EXPECT_EQ(paid, pay ? pay : paid);
      pay = paid;
    }
    EXPECT_GT(pay, before) << stages;
    before = pay;
  }
}

// Replies have no room for the stats of equipment.
TEST_F(GameRules, AGivenSwordIsAsSharpAsAFoundOne) {
  play(R"({"recharged": 60, "equipment": []})");
  ASSERT_EQ(ask(12, 9, {}), "12/9 2/9");
  const std::string& bag = body(2, 9);
  ASSERT_EQ(at<uint16_t>(bag, 2), 1);
  for (size_t stat = 0; stat < 4; ++stat) {
    EXPECT_GT(at<int32_t>(bag, 8 + 42 + 4 * stat), 0);
  }
}

TEST_F(GameRules, EachChapterHasAGift) {
  play(R"({"level": 70, "highestChapter": 7})");
  for (uint16_t chapter = 1; chapter <= 7; ++chapter) {
    EXPECT_THAT(ask(14, 4, Body().u8(11).u16(chapter)), testing::HasSubstr("14/4")) << chapter;
  }
  EXPECT_EQ(ask(14, 4, Body().u8(11).u16(8)), "2/1") << "not there yet";
}

TEST_F(GameRules, TasksCountWhatTheyName) {
  play(R"({"equipment": [{"uid": 11, "id": 101}, {"uid": 12, "id": 101}, {"uid": 13, "id": 101}, {"uid": 14, "id": 101},
      {"uid": 15, "id": 101}]})");
  ask(4, 7, Body().u8(5).u64(11).u64(12).u64(13).u64(14).u64(15));
  EXPECT_THAT(ask(2, 66, Body().u8(7)), testing::HasSubstr("2/66")) << "five pieces melted";
  play(R"({"level": 30})");
  ask(8, 14, Body().u16(1).u16(0).u16(0));
  EXPECT_THAT(ask(2, 66, Body().u8(9)), testing::HasSubstr("2/66")) << "a master challenged, if in vain";
}

// With the answer by which they are reached, whether it counts for the day or not.
TEST_F(GameRules, ReachedTasksAreToldAtOnce) {
  constexpr uint8_t kPartners = 3;
  play(R"({"level": 20, "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}]})");
  ask(5, 2, Body().i16(-1).i16(1).u64(2));
  EXPECT_EQ(at<uint8_t>(body(14, 3), 0), kPartners);
}

TEST_F(GameRules, AsManyBoxesOpenAsThereAreKeys) {
  play(R"({"items": [{"uid": 9, "id": 601, "count": 3}, {"uid": 10, "id": 602, "count": 1}]})");
  ask(2, 18, Body().u64(9).i32(3));
  EXPECT_EQ(at<uint16_t>(body(2, 18), 8), 2) << "boxes left";
  EXPECT_EQ(at<int32_t>(body(2, 18), 15), 1);
  ask(2, 18, Body().u64(9).i32(2));
  EXPECT_EQ(at<int32_t>(body(2, 1), 0), TooFewItems);
}

TEST_F(GameRules, ATravelBagHoldsWhatItSays) {
  play(R"({"items": [{"uid": 9, "id": 605, "count": 1}], "equipment": []})");
  EXPECT_EQ(ask(2, 18, Body().u64(9).i32(1)), "2/16 2/15 2/18") << "the client tells of all with the last one";
  EXPECT_EQ(at<uint16_t>(body(2, 18), 13), 501);
  EXPECT_EQ(at<int32_t>(body(2, 18), 15), 3) << "bottles";
  const std::string& gains = body(2, 16);
  const size_t shoes = 2u + 15 * at<uint16_t>(gains, 0);
  EXPECT_EQ(at<uint16_t>(gains, shoes), 1);
  EXPECT_EQ(at<uint16_t>(gains, shoes + 2), 1001);

  std::string pieces = R"({"id": 101})";
  for (int i = 1; i < 50; ++i) {
    pieces += R"(, {"id": 101})";
  }
  play(R"({"items": [{"uid": 9, "id": 605, "count": 1}], "equipment": [)" + pieces + "]}");
  ask(2, 18, Body().u64(9).i32(1));
  EXPECT_EQ(at<int32_t>(body(2, 1), 0), BagFull);
}

TEST_F(GameRules, OnlyTheForgeMakesDivinePieces) {
  play(R"({"level": 60, "race": 1, "forgePoints": 5000, "smeltingPoints": 5000, "equipment": []})");
  EXPECT_EQ(ask(4, 10, Body().u8(1).u8(59).u16(0)), "2/1") << "at the level before that was another piece";
  EXPECT_EQ(ask(4, 10, Body().u8(1).u8(60).u16(0)), "2/15 4/10 2/9");
  const std::string& piece = body(2, 9);
  EXPECT_EQ(at<uint64_t>(piece, 8 + 3), at<uint64_t>(body(4, 10), 4));
  const peer::Tables tables(kContentFolder);
  const peer::Table& pieces = tables["EquipBaseData"];
  const Row& forged = pieces[at<uint16_t>(piece, 8)];
  EXPECT_EQ(at<uint16_t>(piece, 8 + 58), forged.number(peer::EquipmentColumn::Divine)) << "as the offer has named it";
  EXPECT_EQ(at<uint16_t>(piece, 8 + 60), forged.number(peer::EquipmentColumn::Divine + 1));
  for (const Row& row : tables["SpecialbuildBaseData"]) {
    constexpr size_t kLastKind = peer::DivineForgeColumn::Piece + 9 * 3;
    const int level = row.number(peer::DivineForgeColumn::Level);
    EXPECT_TRUE(level < 100 || row.number(kLastKind)) << "in the end there is one of each kind";
    for (size_t column = peer::DivineForgeColumn::Piece; column < peer::DivineForgeColumn::End && row.number(column);
         column += 3) {
      EXPECT_GT(pieces[row.number(column)].number(peer::EquipmentColumn::Divine), 0);
      EXPECT_LE(pieces[row.number(column)].number(peer::EquipmentColumn::LevelLimit), level + 10)
          << "whoever is offered it can wear it";
    }
  }
  for (const Row& drops : tables["DesignDrop"]) {
    for (size_t column = peer::DropColumn::Drops; column < peer::DropColumn::End; column += 4) {
      const bool isPiece = drops.number(column) == 2;
      EXPECT_TRUE(!isPiece || pieces[drops.number(column + 1)].number(peer::EquipmentColumn::Divine) == 0)
          << drops.number(peer::DropColumn::Id);
    }
  }
  EXPECT_TRUE(std::ranges::all_of(tables["ArtifactBasedata"], [](const Row& row) {
    return row.number(peer::ArtifactColumn::TotalExperience) > 0;
  }));
}

TEST_F(GameRules, TheForgeMakesWhatItHasShown) {
  play(R"({"smeltingPoints": 5000, "equipment": [], "forge": {"kind": 2, "id": 104, "stats": [7, 0, 3, 1]}})");
  ask(4, 12, {});
  const std::string shown = body(4, 12).substr(10, 16);
  EXPECT_EQ(at<int32_t>(shown, 0), 7);
  ask(4, 11, Body().u8(1).u8(1));
  EXPECT_EQ(body(4, 11).substr(14, 16), shown);
}

TEST_F(GameRules, TheFurnaceGivesHalfAsMuchAgainFromVip5On) {
  std::vector<int> points;
  for (const char* vip : {"4", "5"}) {
    play(R"({"equipment": [{"uid": 11, "id": 104}], "vip": )" + std::string(vip) + "}");
    ask(4, 7, Body().u8(1).u64(11));
    points.push_back(at<uint16_t>(body(4, 7), 9));
  }
  EXPECT_EQ(points[1], points[0] * 3 / 2);
}

TEST_F(GameRules, WhatWasReachedComesByMailWhenTheWeekEnds) {
  play(R"({"level": 40, "events": {"score": 5000, "scoreClaimed": 3, "claimed": [[107, 0]]},
      "cards": {"month": {"days": 30}}, "ledger": {"rechargedToday": 100, "recharged": 30, "largestRecharge": 30}})");
  start("", 0, {"--clock", std::to_string(8 * 24 * 3600)});
  game_ = std::make_unique<Client>(enter("tour", "tour123"));
  std::string mails;
  game_->send(2, 7);
  for (const peer::Packet& packet : game_->receiveUntil(2, 7)) {
    if (packet.main == 16) mails += packet.body;
  }
  for (const char* title : {"寻宝排名奖励", "江湖寻宝奖励", "累计充值奖励", "单笔充值奖励", "每日充值奖励",
                            "月卡豪礼奖励", "等级竞赛奖励"}) {
    EXPECT_THAT(mails, testing::HasSubstr(title));
  }
  ask(23, 1, {});
  EXPECT_EQ(at<uint32_t>(body(23, 1), 5), 0u) << "score";
  EXPECT_EQ(at<uint16_t>(body(23, 1), 9), 0) << "claimed";
}

TEST_F(GameRules, TheGodOfWealthGivesStrength) {
  play(R"({"silver": 100000, "wealthGod": {"beaten": true}, "items": [{"id": 502, "count": 50}]})");
  ask(4, 14, {});
  ask(2, 77, {});
  const float risen = at<float>(body(5, 10), 24);
  const peer::Tables tables(kContentFolder);
  start();
  game_ = std::make_unique<Client>(enter("tour", "tour123"));
  EXPECT_EQ(at<float>(game_->expect(5, 10), 24), risen);
  EXPECT_GE(risen, tables["Goldgod"][2].number(peer::WealthGodColumn::Properties));
}

TEST_F(GameRules, NewHeroesAreKnownInFull) {
  play(R"({"silver": 100000})");
  EXPECT_THAT(ask(12, 2, Body().u32(1)), testing::EndsWith("5/10"));
  EXPECT_GT(at<float>(body(5, 10), 24 + 4 * 10), 0) << "harm";
}

TEST_F(GameRules, HeroesOfTheNightAreKnownInFull) {
  std::ofstream(folder_.path / "role.json") << R"({"level": 30, "lastBattle": 1, "highestChapter": 2, "chapter": 2,
      "chapters": [[2, {"fights": 10, "wins": 10}]]})";
  start("", 3600, {"--prepare", folder_.path / "role.json"});
  Client game = enter("tour", "tour123");
  game.send(2, 7);
  std::set<uint64_t> found, known;
  for (const peer::Packet& packet : game.receiveUntil(2, 7)) {
    if (packet.main == 5 && packet.sub == 10) known.insert(at<uint64_t>(packet.body, 0));
    if (packet.main != 2 || packet.sub != 16) continue;
    size_t place = 0;
    for (const size_t record : {15, 35, 15}) {  // items, equipment, skills
      place += 2 + record * at<uint16_t>(packet.body, place);
    }
    for (size_t hero = 0; hero < at<uint16_t>(packet.body, place); ++hero) {
      found.insert(at<uint64_t>(packet.body, place + 2 + 23 * hero + 7));
    }
  }
  EXPECT_FALSE(found.empty());
  EXPECT_TRUE(std::ranges::includes(known, found));
}

TEST_F(GameRules, DivineAttributesShineAfterALogin) {
  std::string pieces = R"({"uid": 11, "id": 104, "wearer": 1, "enhancement": 5, "divine": [1, 0]})";
  for (int kind = 2; kind <= 10; ++kind) {
    pieces += R"(, {"wearer": 1, "enhancement": 5, "id": )" + std::to_string(100 * kind + 4) + "}";
  }
  std::ofstream(folder_.path / "role.json")
      << R"({"level": 40, "items": [], "heroes": [{"uid": 1, "id": 1, "position": 0}], "equipment": [)" << pieces
      << "]}";
  start("", 0, {"--prepare", folder_.path / "role.json"});
  EXPECT_GT(at<uint16_t>(enter("tour", "tour123").expect(2, 9), 8 + 66), 0);
}

TEST_F(GameRules, NobodyPaysForABossWhoIsUnhurt) {
  play(R"({"level": 40, "world": {"guilds": {"founded": 1, "next": 9000000000000, "all": [
      {"id": 101, "fund": 100000, "members": [{"id": 1001, "post": 2}]}]}}})");
  EXPECT_TRUE(isRefused(21, 18, Body().u32(1)));
  ask(21, 19, Body().u32(1));
  EXPECT_FALSE(isRefused(21, 18, Body().u32(1)));
}

TEST_F(GameRules, GuildsHaveBuiltBeforeAnybodyCame) {
  play(R"({"level": 40})");
  const peer::Tables tables(kContentFolder);
  for (uint32_t id = 101; id <= 106; ++id) {
    ask(21, 9, Body().u32(id));
    const int level = at<uint8_t>(body(21, 9), 157), camp = at<uint8_t>(body(21, 9), 179);
    EXPECT_EQ(camp, std::ranges::count_if(
                        tables["SociatyConvoy"],
                        [&](const Row& row) { return row.number(peer::BuildingColumn::GuildLevel) <= level; }))
        << "level " << level;
  }
}

// The lead hero's strength counts, not that of his friends.
TEST_F(GameRules, AGuildAsksForTheLeadHero) {
  const std::string lead = R"({"uid": 1, "id": 1, "position": 0})";
  play(R"({"level": 40, "heroes": [)" + lead + "]}");
  ask(2, 38, Body().u8(1).u32(1001));
  const int power = at<int32_t>(body(2, 38), 101);
  for (const int missing : {1, 0}) {
    play(R"({"level": 40, "heroes": [)" + lead + R"(, {"uid": 2, "id": 15, "position": 1}], "world": {"guilds":
        {"founded": 1, "next": 1, "all": [{"id": 101, "members": [{"id": 12, "post": 2}], "leastPower": )" +
         std::to_string(power + missing) + "}]}}}");
    EXPECT_EQ(ask(21, 3, Body().u32(101)).starts_with("2/1"), missing == 1);
  }
}

// As its text on the screen says: what all rebirths so far give together.
TEST_F(GameRules, ARebirthGivesWhatItSays) {
  const peer::Tables tables(kContentFolder);
  float life = 0, least = 0, most = 0;
  for (const Row& rebirth : tables["ReincarnationSpirit"]) {
    int more = 0, harm = 0, lessHarm = 0;
    std::sscanf(rebirth.text(peer::RebirthColumn::Description).c_str(), "生命+%d%%　伤害+%d%%　减伤%d%%", &more, &harm,
                &lessHarm);
    for (const int rebirths : {0, rebirth.number(peer::RebirthColumn::Id)}) {
      play(R"({"level": 60, "heroes": [{"uid": 1, "id": 1, "position": 0}], "equipment": [{"uid": 11, "id": 105,
          "wearer": 1}, {"uid": 12, "id": 405, "wearer": 1}], "cultivation": {"rebirths": )" +
           std::to_string(rebirths) + "}}");
      ask(2, 38, Body().u8(1).u32(1001));
      const auto property = [&](size_t number) { return at<float>(body(2, 38), 105 + 4 * number); };
      if (rebirths == 0) std::tie(life, least, most) = std::tuple(property(7), property(9), property(10));
      for (const auto& [number, whole, percent] : {std::tuple{7, life, more}, {9, least, harm}, {10, most, harm}}) {
        EXPECT_NEAR(property(number), whole * static_cast<float>(100 + (rebirths ? percent : 0)) / 100, whole / 100)
            << rebirth.text(peer::RebirthColumn::Description) << ", property " << number;
      }
      EXPECT_NEAR(property(19), rebirths ? static_cast<float>(lessHarm) / 100 : 0, 0.001)
          << rebirth.text(peer::RebirthColumn::Description);
    }
  }
}

TEST_F(GameRules, ASeasonEndsAndTheNextOneBegins) {
  play(R"({"level": 30, "season": {"joined": true, "score": 90, "points": 40}})");
  struct Day {
    int days;
    uint8_t isOpen, hasJoined;
    uint32_t score, counter;
  };
  for (const Day& day : {Day{0, 1, 1, 90, 0}, {5, 1, 1, 90, 5}, {6, 0, 1, 90, 1}, {7, 1, 0, 0, 0}}) {
    SCOPED_TRACE(day.days);
    start("", 0, {"--clock", std::to_string(day.days * 24 * 3600)});
    game_ = std::make_unique<Client>(enter("tour", "tour123"));
    ask(2, 81, {});
    const std::string& season = body(2, 81);
    EXPECT_EQ(at<uint8_t>(season, 0), day.isOpen);
    EXPECT_EQ(at<uint8_t>(season, 1), day.hasJoined);
    EXPECT_EQ(at<uint32_t>(season, 4), 40u) << "what was earned stays";
    EXPECT_EQ(at<uint32_t>(season, 16), day.score);
    EXPECT_EQ(at<uint32_t>(season, 30), day.counter);
  }
}

// "首领每天定时出现，所有玩家一起挑战，伤害越高奖励越好，每天前十次出击收获最多。"
TEST_F(GameRules, TheWorldBossComesAtFixedTimesAndPaysForHarm) {
  uint32_t harm = 0, points = 0;
  for (const auto& [level, inspirations, life] :
       {std::tuple{35, 0, 8000000}, {100, 0, 8000000}, {100, 10, 8000000}, {100, 0, 1}}) {
    play(R"({"level": )" + std::to_string(level) + R"(, "bossFighter": {"ready": 0, "number": 3, "inspirations": )" +
         std::to_string(inspirations) + R"(}, "heroes": [
        {"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 13, "position": 1}, {"uid": 3, "id": 14, "position": 2},
        {"uid": 4, "id": 15, "position": 3}], "world": {"worldBoss": {"number": 3, "life": )" +
         std::to_string(life) + "}}}");
    ask(8, 11, Body().zeros(6));
    if (life == 1) break;
    EXPECT_GT(at<uint32_t>(body(8, 11), 0), harm);
    EXPECT_GT(at<uint32_t>(body(8, 11), 4), points);
    harm = at<uint32_t>(body(8, 11), 0);
    points = at<uint32_t>(body(8, 11), 4);
  }
  ask(19, 3, {});
  const int64_t comes = localTime() + at<uint32_t>(body(19, 3), 4);
  EXPECT_LE(std::min(comes % 1800, 1800 - comes % 1800), 2) << "at the full or the half hour";
}

TEST_F(GameRules, SomeWeaponsKnowTheirRace) {
  play(R"({"level": 40, "race": 1, "heroes": [{"uid": 1, "id": 1, "position": 0}],
      "equipment": [{"uid": 113, "id": 113}, {"uid": 123, "id": 123}, {"uid": 133, "id": 133}]})");
  const auto wear = [&](uint64_t piece) { return ask(4, 1, Body().u16(1).u16(1).u64(1).u64(piece)); };
  EXPECT_EQ(wear(123), "2/1");
  EXPECT_EQ(wear(133), "2/1");
  EXPECT_EQ(wear(113), "5/10 4/1");
}

TEST_F(GameRules, TheBestHaveBeenReborn) {
  play(R"({"level": 40})");
  ask(10, 9, {});
  EXPECT_GT(at<uint8_t>(body(10, 9), 3 + 701), 0) << "in the arena's list";
  ask(2, 38, Body().u8(1).u32(1));
  EXPECT_GT(at<uint8_t>(body(2, 38), 96), 0) << "on his page";
}

// The arena opens by strength, and is announced by level: to somebody who wears what the first battles leave behind.
TEST_F(GameRules, WhoeverHearsOfTheArenaMayEnter) {
  const peer::Tables tables(kContentFolder);
  const peer::Table& news = tables["OpenNewFunction"];
  enum Column : size_t { Level = 0, Title = 2 };
  const Row& arena = *std::ranges::find_if(news, [](const Row& row) { return row.text(Title) == "论剑"; });
  std::string pieces;
  for (const char* id : {"101", "301", "401", "501", "601", "1001"}) {
    pieces += std::string(pieces.empty() ? "" : ", ") + R"({"wearer": 1, "stats": [3, 3, 3, 3], "id": )" + id + "}";
  }
  for (const char* race : {"1", "2", "3"}) {
    play(R"({"level": )" + arena.text(Level) + R"(, "equipment": [)" + pieces +
         R"(], "heroes": [{"uid": 1, "position": 0, "id": )" + race + "}]}");
    ask(2, 38, Body().u8(1).u32(1001));
    EXPECT_GE(at<int32_t>(body(2, 38), 101), 1000) << race;
  }
}

TEST_F(GameRules, GuildsLive) {
  play(R"({"level": 40, "world": {
    "guilds": {"founded": 2, "next": 1, "all": [
      {"id": 101, "name": "听潮阁", "level": 2, "fund": 1000, "members": [{"id": 1001, "post": 2}]},
      {"id": 102, "name": "夜雨楼", "level": 2, "fund": 1000, "members": [{"id": 12, "post": 2}, {"id": 13}]}]},
    "escorts": {"sent": 2, "all": [{"id": 5002, "map": 1, "start": 1, "members": [
      {"role": 1001, "hero": 10}, {}, {}, {}, {}]}]}}})");
  ask(21, 7, {});
  EXPECT_EQ(at<uint32_t>(body(21, 7), 0), 2u) << "somebody has knocked at the door";
  ask(21, 9, Body().u32(102));
  EXPECT_EQ(at<uint8_t>(body(21, 9), 28 + 128 + 23), 1) << "their leader has built a camp";

  EXPECT_EQ(ask(25, 1, Body().u8(0)), "21/20 25/1");
  ask(25, 1, Body().u8(0));
  EXPECT_EQ(at<int32_t>(body(2, 1), 0), FundJustUsed) << "another officer was quicker";

  ask(24, 2, Body().u64(0).u8(1));
  ask(25, 8, Body().u32(5002));
  const std::string& report = body(25, 8);
  const size_t end = report.find("#1#");
  ASSERT_NE(end, std::string::npos) << "robbed";
  const size_t number = report.rfind('#', end - 1) + 1;
  ask(2, 38, Body().u8(1).u32(static_cast<uint32_t>(std::stoul(report.substr(number, end - number)))));
  EXPECT_NEAR(at<uint16_t>(body(2, 38), 99), 40, 5) << "by somebody of his level";
}

// Who moves like the wind is hit less often than who only flows like a cloud.
TEST(Content, HasSkillsThatDifferAsTheySay) {
  const peer::Tables tables(kContentFolder);
  peer::Random random(1);
  const auto misses = [&](int skill) {
    int missed = 0;
    for (int i = 0; i < 300; ++i) {
      peer::Properties hero = peer::heroProperties(tables["HeroBaseData"][1], 40);
      peer::addAttributeEffects(hero, tables["HeroBaseData"][1]);
      std::vector<peer::Fighter> own{{0, 1, 40, hero, {skill}}}, others{{8, 1001, 40, hero, {}}};
      for (const auto& round : peer::fight(own, others, tables, random).rounds) {
        for (const auto& action : round) {
          for (const auto& target : action.targets) {
            missed += target.slot == 0 && target.flags == peer::FightRecord::Target::Missed;
          }
        }
      }
    }
    return missed;
  };
  constexpr int kCloud = 107, kSnow = 160, kPlain = 100;
  EXPECT_GT(misses(kCloud), misses(kPlain) * 11 / 10);
  EXPECT_GT(misses(kSnow), misses(kCloud) * 11 / 10);
}

// The better books raise what a lead hero of their race has learnt by himself.
TEST(Content, HasBooksThatTeachSomethingNew) {
  const peer::Tables tables(kContentFolder);
  constexpr int kBook = 7;  // a type of items
  const peer::Table &skills = tables["SkillBaseData"], &learnt = tables["HeroskillBasedata"];
  for (const Row& book : tables["ItemBaseData"]) {
    if (book.number(peer::ItemColumn::Type) != kBook || book.number(peer::ItemColumn::Quality) < 2) continue;
    const Row& taught = skills[book.number(peer::ItemColumn::Content)];
    EXPECT_TRUE(std::ranges::any_of(learnt, [&](const Row& row) {
      const Row& known = skills[row.number(peer::HeroSkillColumn::Skill)];
      return row.number(peer::HeroSkillColumn::Hero) == book.number(peer::ItemColumn::Race) &&
             known.number(peer::SkillColumn::Family) == taught.number(peer::SkillColumn::Family) &&
             known.number(peer::SkillColumn::Level) < taught.number(peer::SkillColumn::Level);
    })) << book.text(peer::ItemColumn::Name);
  }
}

// Numbers in texts are those of the tables by which the servers reckon.
TEST(Content, SaysWhatItsNumbersAre) {
  const peer::Tables tables(kContentFolder);
  // What the text says behind these words, if they are in it.
  const auto agree = [](const std::string& text, const std::string& words, int number) {
    const size_t place = text.find(words);
    const int said = place == std::string::npos ? number : std::atoi(text.c_str() + place + words.size());
    EXPECT_EQ(said, number) << text;
  };
  struct Allowance {
    const char* words;
    const char* table;
    size_t column;
  };
  for (const Row& vip : tables["VipInfo"]) {
    for (size_t column = peer::VipLevelColumn::Lines; column < peer::VipLevelColumn::LinesEnd; column += 2) {
      for (const Allowance& allowance : {Allowance{"每日快速战斗", "Fastbattlebuyvip", 1},
                                         {"次，", "Fastbattlebuyvip", 2},
                                         {"每日可摇钱", "Moneytreevip", peer::MoneyTreeVipColumn::Shakes},
                                         {"每日可购买体力", "PlayerPowerVIPPurchaseTimes", 2},
                                         {"每日可购买首领挑战", "Bossbuyvip", 1},
                                         {"每日可换", "VipShopTimes", 1}}) {
        agree(vip.text(column), allowance.words,
              tables[allowance.table][vip.number(peer::VipLevelColumn::Level)].number(allowance.column));
      }
    }
  }
  for (const Row& item : tables["ItemBaseData"]) {
    agree(item.text(peer::ItemColumn::Description), "恢复", item.number(peer::ItemColumn::ConsumeValue));
    agree(item.text(peer::ItemColumn::Description), "+",
          tables["StateBaseData"][item.number(peer::ItemColumn::GemState)].number(peer::StateColumn::Amount));
  }
  for (const Row& skill : tables["SkillBaseData"]) {
    for (const char* words : {"造成", "恢复", "各受"}) {
      agree(skill.text(peer::SkillColumn::Description), words, skill.number(peer::SkillColumn::Power));
    }
  }
  for (const Row& stage : tables["Reincarnation"]) {
    EXPECT_TRUE(std::ranges::any_of(tables["SkillBaseData"], [&](const Row& skill) {
      const std::string& told = stage.text(peer::ReincarnationStageColumn::SkillDescription);
      return skill.text(peer::SkillColumn::Name) == stage.text(peer::ReincarnationStageColumn::Skill) &&
             (skill.text(peer::SkillColumn::EffectText) == told || skill.text(peer::SkillColumn::Description) == told);
    })) << stage.text(peer::ReincarnationStageColumn::Name);
  }
}

// Where items are said to come from, as far as tables tell.
TEST(Content, GivesItemsWhereTheyAreSaidToBe) {
  const peer::Tables tables(kContentFolder);
  std::map<std::string, std::set<int>> sources;
  const auto add = [&](const char* source, const char* table, size_t first, size_t width, size_t last) {
    for (const Row& row : tables[table]) {
      for (size_t column = first; column <= last; column += width) {
        if (row.number(column) == 1) sources[source].insert(row.number(column + 1));
      }
    }
  };
  add("签到", "SignIn", 1, 3, 1);
  add("主线任务", "Task", 5, 3, 17);
  add("邀请好友", "InviteAward", 5, 3, 14);
  add("每日任务", "DataTask", 5, 3, 5);
  add("山洞探索", "SkillExplore", 4, 2, 10);
  for (const auto& [source, table, first] : {std::tuple{"历练", "StoryBaseData", size_t{peer::StoryColumn::Missions}},
                                             {"历练", "StoryBaseData", size_t{peer::StoryColumn::BossMission}},
                                             {"激流", "ldlhBaseData", size_t{peer::DungeonColumn::Missions}},
                                             {"百花谷", "bhgBaseData", size_t{peer::DungeonColumn::Missions}}}) {
    for (const Row& place : tables[table]) {
      for (const int mission : place.nonZeroNumbers(first, first == peer::StoryColumn::BossMission ? 1 : 20)) {
        const Row& drops = tables["DesignDrop"][tables["MissionBaseData"][mission].number(peer::MissionColumn::Drop)];
        for (size_t column = peer::DropColumn::Drops; column < peer::DropColumn::End; column += 4) {
          if (drops.number(column) == 1) sources[source].insert(drops.number(column + 1));
        }
      }
    }
  }
  for (const Row& row : tables["HeraldryExchange"]) {
    sources["纹章兑换"].insert(row.number(peer::HeraldryColumn::Item));
  }
  for (const Row& row : tables["Gem"]) {
    sources["宝石合成"].insert(row.number(peer::GemColumn::Result));
  }
  for (const Row& item : tables["ItemBaseData"]) {
    for (const auto& [source, items] : sources) {
      const bool isSaid = item.text(peer::ItemColumn::Sources).find(source) != std::string::npos;
      EXPECT_TRUE(!isSaid || items.contains(item.number(peer::ItemColumn::Id)))
          << item.text(peer::ItemColumn::Name) << " from " << source;
    }
  }
}

// What is shown to drop somewhere does, each master fights himself, and a breakthrough is one step.
TEST(Content, KeepsItsPromises) {
  const peer::Tables tables(kContentFolder);
  const auto drops = [&](int mission) {
    std::set<std::pair<int, int>> things;
    const Row& row = tables["DesignDrop"][tables["MissionBaseData"][mission].number(peer::MissionColumn::Drop)];
    for (int i = 0; i < row.number(peer::DropColumn::Count); ++i) {
      const size_t column = peer::DropColumn::Drops + 4 * static_cast<size_t>(i);
      EXPECT_GT(row.number(column + 3), 0) << "chance in " << row.number(peer::DropColumn::Id);
      things.emplace(row.number(column), row.number(column + 1));
    }
    return things;
  };
  for (const char* dungeons : {"ldlhBaseData", "bhgBaseData"}) {
    for (const Row& dungeon : tables[dungeons]) {
      for (const int mission : dungeon.nonZeroNumbers(peer::DungeonColumn::Missions, 20)) {
        for (size_t column = peer::DungeonColumn::Finds; column < peer::DungeonColumn::Missions; column += 3) {
          EXPECT_TRUE(drops(mission).contains({dungeon.number(column), dungeon.number(column + 1)})) << mission;
        }
      }
    }
  }
  for (const Row& chapter : tables["StoryBaseData"]) {
    std::set<int> places;
    for (const int mission : chapter.nonZeroNumbers(peer::StoryColumn::Missions, 20)) {
      for (const auto& [kind, id] : drops(mission)) {
        if (kind == 2) places.insert(tables["EquipBaseData"][id].number(peer::EquipmentColumn::Type));
      }
    }
    EXPECT_EQ(places.size(), 10u) << chapter.text(peer::StoryColumn::Name);
  }
  for (const Row& hero : tables["HeroBaseData"]) {
    const int next = hero.number(peer::HeroColumn::BreakThroughHero), quality = hero.number(peer::HeroColumn::Quality);
    EXPECT_TRUE(next || peer::isBreakthroughResult(tables["HeroBaseData"], hero.number(peer::HeroColumn::Id)))
        << "for what are his copies?";
    EXPECT_EQ(next ? tables["HeroBaseData"][next].number(peer::HeroColumn::Quality) : quality + 1, quality + 1)
        << hero.text(peer::HeroColumn::Name);
  }
  for (const Row& hero : tables["HeroEquipGattai"]) {
    for (size_t group = peer::AffinityColumn::Groups; group < peer::AffinityColumn::GroupsEnd; group += 8) {
      const int best = hero.number(group + 4);
      EXPECT_EQ(tables["EquipBaseData"][best].number(peer::EquipmentColumn::NextRank), 0)
          << best << " can still be ranked up";
    }
  }
  for (const Row& gift : tables["Crazy7daysReward"]) {
    for (size_t column = peer::DayGiftColumn::Rewards; column < peer::DayGiftColumn::End; column += 3) {
      EXPECT_NE(gift.number(column), 2) << "a piece fits only one level";
    }
  }
  for (const Row& stage : tables["MingmenTask"]) {
    const int master =
        tables["MissionBaseData"][stage.number(peer::NobleHouseColumn::Mission)].number(peer::MissionColumn::Monsters);
    EXPECT_EQ(tables["MonsterBaseData"][master].text(peer::MonsterColumn::Name),
              stage.text(peer::NobleHouseColumn::Master));
  }
}

}  // namespace
