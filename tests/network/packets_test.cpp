#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <deque>
#include <random>

#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/MessageTables.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/Rewards.h"
#include "Classes/NetWork/WaitState.h"
#include "tests/network/Server.h"

namespace Halvorn {
namespace {

using GameNet::Request;
using GameNet::Wait;
using Net::_SNetPacket;
using Net::Reader;
using namespace std::string_literals;

TEST(PacketPool, TheSlotOfAPacketHasAHeaderAndAMultipleOfFourBytesForTheBody) {
  constexpr uint32_t kHeader = 20;
  Net::CNetMemoryPool pool(Net::ReceivePool, 65536);
  const struct {
    uint16_t bodyLength;
    uint32_t slotSize;
  } kCases[] = {{0, kHeader}, {1, kHeader + 4}, {4, kHeader + 4}, {5, kHeader + 8}, {4096, kHeader + 4096}};
  for (const auto& [bodyLength, slotSize] : kCases) {
    _SNetPacket* packet = pool.ExtractFreePacket(bodyLength);
    EXPECT_EQ(packet->slotSize, slotSize) << "body of " << bodyLength << " bytes";
    EXPECT_EQ(pool.usedBytes(), slotSize) << "body of " << bodyLength << " bytes";
    pool.ReleasUsedPacket(packet);
  }
}

TEST(PacketPool, ReleasingAPacketAgainHasNoEffect) {
  Net::CNetMemoryPool pool(Net::ReceivePool, 65536);
  _SNetPacket* packet = pool.ExtractFreePacket(/*length=*/4);
  pool.ReleasUsedPacket(packet);
  pool.ReleasUsedPacket(packet);
  EXPECT_EQ(pool.usedBytes(), 0u);
  EXPECT_EQ(pool.usedPackets(), 0u);
}

TEST(PacketPool, APoolIsFullIfAtMost8KilobytesAreFree) {
  constexpr uint32_t kReserve = 8192, kEmptyPacket = 20;
  Net::CNetMemoryPool smallPool(Net::ReceivePool, kReserve + kEmptyPacket);
  EXPECT_TRUE(smallPool.ExtractFreePacket(0));
  EXPECT_FALSE(smallPool.ExtractFreePacket(0)) << "exactly 8 KB are free now";

  Net::CNetMemoryPool largerPool(Net::ReceivePool, kReserve + kEmptyPacket + 1);
  EXPECT_TRUE(largerPool.ExtractFreePacket(0));
  EXPECT_TRUE(largerPool.ExtractFreePacket(0)) << "one more byte is free here";
}

// Takes packets of random sizes from a pool, and releases them in a random order. All bytes of a packet's body have the
// same value, so that a change by another packet is noticed.
class RandomPackets {
 public:
  void takeAndReleaseMany() {
    for (int i = 0; i < 200000; ++i) {
      takeOrReleaseOne();
    }
    while (!used_.empty()) {
      release(0);
    }
    EXPECT_GT(taken_, 50000) << "the test needs many packets";
    EXPECT_GT(refused_, 0) << "the pool must have been full at times";
  }

  Net::CNetMemoryPool pool{Net::SendPool, 30000};
  int changedBytes = 0;  // bytes that another packet has changed

 private:
  void takeOrReleaseOne() {
    const bool mustTake = random_() % 2;
    if (mustTake) {
      takeOne();
    } else if (!used_.empty()) {
      // Most packets are released soon, as in the game, but some much later.
      const bool isAmongOldest = random_() % 50 != 0;
      release(random_() % (isAmongOldest ? std::min<size_t>(3, used_.size()) : used_.size()));
    }
  }
  void takeOne() {
    const bool isShort = random_() % 10 != 0;
    const uint16_t length = random_() % (isShort ? 200 : 4096);
    _SNetPacket* packet = pool.ExtractFreePacket(length);
    if (!packet) {
      ++refused_;
      return;
    }
    ++taken_;
    const auto value = static_cast<uint8_t>(taken_);
    std::memset(packet->body(), value, length);
    used_.emplace_back(packet, value);
  }
  void release(size_t index) {
    const auto [packet, value] = used_[index];
    used_.erase(used_.begin() + static_cast<ptrdiff_t>(index));
    changedBytes += packet->bodyLength - std::count(packet->body(), packet->body() + packet->bodyLength, value);
    pool.ReleasUsedPacket(packet);
  }

  std::mt19937 random_{1};
  int taken_ = 0, refused_ = 0;                        // numbers of packets
  std::deque<std::pair<_SNetPacket*, uint8_t>> used_;  // packets with their values, oldest first
};

TEST(PacketPool, PacketsNeverOverlap) {
  RandomPackets packets;
  packets.takeAndReleaseMany();
  EXPECT_EQ(packets.changedBytes, 0) << "no packet may change the bytes of another one";
}

TEST(PacketPool, ReleasedSpaceCanBeUsedAgain) {
  constexpr uint16_t kLongBody = 4000;
  RandomPackets packets;
  // Together, these packets need more space than the whole pool.
  packets.takeAndReleaseMany();
  EXPECT_EQ(packets.pool.usedBytes(), 0u);
  EXPECT_TRUE(packets.pool.ExtractFreePacket(kLongBody));
}

TEST(ReaderTest, LowestByteOfANumberComesFirst) {
  const std::string body = hex("01 0203 04050607");
  Reader in(body.data(), body.size());
  EXPECT_EQ(in.U8(), 0x01);
  EXPECT_EQ(in.U16(), 0x0302);
  EXPECT_EQ(in.I32(), 0x07060504);
}

TEST(ReaderTest, NothingIsReadAfterTheEndOfTheBody) {
  Reader in("abcd", /*size=*/4);
  EXPECT_EQ(in.U64(), 0u) << "the body is too short for this number";
  EXPECT_EQ(in.BytesLeft(), 0u) << "the incomplete number is skipped";
  EXPECT_EQ(in.U8(), 0);
  EXPECT_EQ(in.Text(8), "");

  EXPECT_EQ(in.Seek(1).Text(8), "bcd") << "the text ends with the body";
  EXPECT_EQ(in.BytesLeft(), 0u);
}

TEST(ReaderTest, PositionIsNeverAfterTheEndOfTheBody) {
  Reader in("abcd", /*size=*/4);
  EXPECT_EQ(in.Seek(1000).Position(), 4u);
  EXPECT_EQ(in.Seek(1).Skip(SIZE_MAX).Position(), 4u) << "the sum of 1 and SIZE_MAX must not overflow to 0";
}

// The server announces the length of a list, but the body can end earlier.
TEST(ReaderTest, ListsConsistOfCompleteRecords) {
  using Triple = std::array<char, 3>;
  Reader in("abcdefgh", /*size=*/8);
  EXPECT_EQ(in.Records<Triple>(/*announcedCount=*/60000).size(), 2u) << "the last two bytes aren't a complete record";
}

TEST(ReaderTest, ListsCanBeLimitedToAMaximalLength) {
  using Triple = std::array<char, 3>;
  Reader in("abcdef", /*size=*/6);
  EXPECT_EQ(in.Records<Triple>(/*announcedCount=*/2, /*maxCount=*/1).size(), 1u);
}

TEST(ReaderTest, TextsEndAtAZeroOrBeforeTheLastByteOfTheirField) {
  constexpr size_t kFieldWidth = 6;
  const struct {
    const char* label;
    std::string body;
    const char* text;
  } kCases[] = {
      {"zero within the field", "abc\0xx"s, "abc"},
      {"field without a zero", "abcdef", "abcde"},
      {"body that ends before the field", "a", "a"},
      {"body with another field", "a\0\0\0\0\0b"s, "a"},
  };
  for (const auto& [label, body, text] : kCases) {
    Reader in(body.data(), body.size());
    EXPECT_EQ(in.Text(kFieldWidth), text) << label;
  }
}

TEST(ReaderTest, ReadingATextSkipsItsWholeField) {
  const std::pair<const char*, std::string> kFields[] = {
      {"text shorter than its field", "ab\0\0\0\0"s},
      {"text without a terminator", "abcdef"},
  };
  for (const auto& [label, field] : kFields) {
    const std::string body = field + "next";
    Reader in(body.data(), body.size());
    in.Text(field.size());
    EXPECT_EQ(in.UnterminatedText(4), "next") << label;
  }
}

// Each of the characters has three bytes. The last byte of a field is only a terminator, and never belongs to the text.
TEST(ReaderTest, AnIncompleteCharacterAtTheEndOfATextIsLeftOut) {
  const std::string sixBytes = "武侠", fiveBytes = sixBytes.substr(0, 5);
  const std::pair<const char*, std::string> kFields[] = {
      {"text that the sender has cut to five bytes", fiveBytes + '\0'},
      {"text whose last byte counts as the terminator", sixBytes},
  };
  for (const auto& [label, field] : kFields) {
    Reader in(field.data(), field.size());
    EXPECT_EQ(in.Text(field.size()), "武") << label;
    EXPECT_EQ(in.BytesLeft(), 0u) << label;
  }
}

// Each list has two rewards: a pile of five items (id 10, unique id 7) and a piece of equipment (id 11, unique id 8).
TEST(RewardsTest, ListsOfRewardsAreReadInAllSixFormats) {
  using enum GameNet::RewardStats;
  using enum GameNet::RewardRecord;
  const std::string items = "01 0a00 05000000 0700000000000000 0000000000000000";
  const std::string equipment = "02 0b00 01000000 0800000000000000 0000000000000000";
  const std::string stats = "01000000 02000000 03000000 04000000 05000000";  // the last one is the number of gem slots
  const std::string noStats(40, '0');
  const struct {
    const char* label;
    std::string body;
    GameNet::RewardStats stats;
    GameNet::RewardRecord record;
    uint32_t gemSlots;
  } kCases[] = {
      {"without stats", items + equipment, None, Base, 0},
      {"stats after equipment", items + equipment + stats, AfterEachEquipment, Base, 5},
      {"stats after each reward", items + noStats + equipment + stats, AfterEachReward, Base, 5},
      {"stats after the list", items + equipment + stats, AfterWholeList, Base, 5},
      {"short records", "01 0a00 0700000000000000 0500 0000000000000000 02 0b00 0800000000000000 0100 0000000000000000",
       None, Short, 0},
      {"gifts", "00 0a00 0700000000000000 0500000000000000 01 0b00 0800000000000000 0100000000000000", None, Gift, 0},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.label);
    const std::string body = hex(c.body);
    constexpr size_t kAnnouncedCount = 200;
    Reader in(body.data(), body.size());
    const auto rewards = GameNet::ReadRewards(in, kAnnouncedCount, c.stats, c.record);
    ASSERT_EQ(rewards.size(), 2u);
    EXPECT_EQ(in.BytesLeft(), 0u);
    const auto isReward = [&](size_t index, int kind, int id, uint32_t count, uint64_t uid) {
      const GameNet::Reward& reward = rewards[index];
      return reward.kind == kind && reward.id == id && reward.count == count && reward.uid == uid;
    };
    EXPECT_TRUE(isReward(0, ThingKind::Item, 10, 5, 7));
    EXPECT_TRUE(isReward(1, ThingKind::Equip, 11, 1, 8));
    EXPECT_EQ(uint32_t{rewards[1].gemSlots}, c.gemSlots);

    Reader cut(body.data(), body.size() - 1);
    EXPECT_EQ(GameNet::ReadRewards(cut, 2, c.stats, c.record).size(), c.stats == AfterWholeList ? 2u : 1u)
        << "if the last byte is missing, the last reward is dropped, unless only its stats are incomplete";
  }
}

// --- Message tables ---

std::string called;  // names of the handlers that were called
void firstHandler(Reader& in) { called += "first(" + std::to_string(in.Size()) + ") "; }
void secondHandler(Reader&) { called += "second "; }

// Lets the client handle a message with a body of three bytes.
void handleMessage(const GameNet::CGameNetManager& manager, int mainId, int subId) {
  Net::CNetMemoryPool pool(Net::ReceivePool, 65536);
  _SNetPacket* packet = pool.ExtractFreePacket(3);
  packet->mainId = static_cast<uint8_t>(mainId);
  packet->subId = static_cast<uint8_t>(subId);
  manager.ProcessMsg(*packet);
}

TEST(MessageTables, EachMessageIsPassedToItsHandler) {
  const auto registerForLogin = [](GameNet::MessageTable& table) {
    table.Register(7, firstHandler);
    table.Register(96, secondHandler);
    table.Register(97, secondHandler);  // ignored, because 96 is the highest id
    table.Register(7, secondHandler);   // ignored, because 7 has a handler
  };
  const auto registerForGuild = [](GameNet::MessageTable& table) {
    table.Register(0, secondHandler);  // ignored, because the sub ids of this table begin at 1
    table.Register(25, secondHandler);
  };

  GameNet::CGameNetManager manager;
  GameNet::initializeGameMsgTypeHandle({});  // does nothing without a manager
  GameNet::g_GameNetManager = &manager;
  GameNet::initializeGameMsgTypeHandle({{2, registerForLogin}, {21, registerForGuild}});

  constexpr const char* kNone = "";
  const struct {
    int mainId, subId;
    const char* called;
  } kCases[] = {
      {2, 7, "first(3) "},  // the message has three bytes
      {2, 96, "second "},
      {21, 25, "second "},
      // These messages have no handler.
      {2, 97, kNone},
      {2, 28, kNone},
      {21, 0, kNone},
      // The tables of these main ids are empty or don't exist.
      {3, 1, kNone},
      {0, 0, kNone},
      {26, 7, kNone},
      {255, 7, kNone},
  };
  for (const auto& c : kCases) {
    called.clear();
    handleMessage(manager, c.mainId, c.subId);
    EXPECT_EQ(called, c.called) << "message " << c.mainId << '/' << c.subId;
  }
  GameNet::g_GameNetManager = nullptr;
}

// Checks when the client waits for a reply. Requests can be queued, but there is no connection to send them.
class WaitTest : public testing::Test {
 protected:
  struct Ids {
    uint8_t main, sub;
  };
  static constexpr uint8_t kMainId = 10;  // main id of messages whose meaning isn't important

  WaitTest() {
    waitPhase_ = Data::WaitPhase::None;
    Data::g_pendingRequests.clear();
    manager_.SetTcpUnit(&unit_);
    GameNet::g_GameNetManager = &manager_;
    GameNet::initializeGameMsgTypeHandle({});
  }
  ~WaitTest() override {
    waitPhase_ = Data::WaitPhase::None;
    GameNet::g_GameNetManager = nullptr;
  }

  // Registers the handler of a message. The message is the reply to the request with the same ids and to these others.
  void registerHandler(uint8_t subId, GameNet::Handler handler, std::initializer_list<uint8_t> otherRequests = {}) {
    table_.Register(subId, handler, otherRequests);
    manager_.RegisterNetMsgProc(kMainId, &table_);
  }

  // Sends a request for whose reply the player waits, and handles a message. Returns whether it ends the wait.
  bool endsWait(Ids request, Ids message) {
    Request(request.main, request.sub).Send(Wait::SpinnerAfterSecond);
    EXPECT_EQ(waitPhase_, Data::WaitPhase::RequestSent);
    handleMessage(manager_, message.main, message.sub);
    if (waitPhase_ == Data::WaitPhase::ReplyHandled) return true;
    EXPECT_EQ(waitPhase_, Data::WaitPhase::RequestSent);
    return false;
  }

  // Sends a valid request. Returns whether it was sent.
  static bool send(Wait wait) { return Request(2, 22, /*bodyLength=*/1).U8(0).Send(wait); }

  // Queues requests until the queue is full, because nothing sends them. Returns their size in kilobytes.
  static int fillQueue() {
    constexpr int kPacket = 4096, kHeader = 20;
    const std::string body(kPacket - kHeader, 'x');
    int kilobytes = 0;
    while (Request(2, 22, kPacket - kHeader).Bytes(body.data(), body.size()).Send()) {
      kilobytes += kPacket / 1024;
    }
    return kilobytes;
  }

  uint8_t& waitPhase_ = Data::g_Loading;
  Net::NetTcpUnit unit_;
  GameNet::MessageTable table_{kMainId, /*slots=*/10, /*assertionText=*/""};
  GameNet::CGameNetManager manager_;
};

TEST_F(WaitTest, OnlyAMessageWithTheIdsOfTheRequestEndsTheWait) {
  const Ids request{10, 7}, sameIds = request, otherSubId{10, 2}, otherMainId{2, 7}, unusedMainId{26, 7};
  EXPECT_FALSE(endsWait(request, otherSubId));
  EXPECT_FALSE(endsWait(request, otherMainId));
  EXPECT_FALSE(endsWait(request, unusedMainId)) << "the game has no messages with the main id 26";
  EXPECT_TRUE(endsWait(request, sameIds));
}

// A reply usually has the ids of its request. But here, the server also replies to a purchase and a sale with the list.
TEST_F(WaitTest, AMessageCanBeTheReplyToSeveralRequests) {
  const Ids list{kMainId, 2}, purchase{kMainId, 1}, sale{kMainId, 8}, unrelatedRequest{kMainId, 7};
  registerHandler(list.sub, GameNet::ignore, /*otherRequests=*/{purchase.sub, sale.sub});
  EXPECT_TRUE(endsWait(list, /*message=*/list));
  EXPECT_TRUE(endsWait(purchase, /*message=*/list));
  EXPECT_TRUE(endsWait(sale, /*message=*/list));
  EXPECT_FALSE(endsWait(unrelatedRequest, /*message=*/list));
  EXPECT_FALSE(endsWait(list, /*message=*/purchase)) << "only the list is the reply to a request for the list";
}

TEST_F(WaitTest, AMessageWithoutARequestBeginsNoWait) {
  handleMessage(manager_, 10, 7);
  EXPECT_EQ(waitPhase_, Data::WaitPhase::None);
}

TEST_F(WaitTest, ARequestFromAHandlerBeginsANewWait) {
  constexpr uint8_t kFirst = 1, kNext = 2;  // sub ids
  registerHandler(kFirst, [](Reader&) { Request(kMainId, kNext).Send(Wait::SpinnerAtOnce); });

  Request(kMainId, kFirst).Send(Wait::SpinnerAtOnce);
  waitPhase_ = Data::WaitPhase::OverlayWaiting;  // the player has waited for a while
  handleMessage(manager_, kMainId, kFirst);      // the reply, which has the ids of its request
  EXPECT_EQ(waitPhase_, Data::WaitPhase::RequestSent) << "the player must wait for the reply to the next request";
}

TEST_F(WaitTest, ARequestThatCannotBeSentBeginsNoWait) {
  fillQueue();
  EXPECT_FALSE(send(Wait::SpinnerAtOnce)) << "the queue is full";
  manager_.SetTcpUnit(nullptr);
  EXPECT_FALSE(send(Wait::SpinnerAtOnce)) << "the manager has no transport";
  GameNet::g_GameNetManager = nullptr;
  EXPECT_FALSE(send(Wait::SpinnerAtOnce)) << "the network isn't initialized";
  EXPECT_EQ(waitPhase_, Data::WaitPhase::None);
}

TEST_F(WaitTest, ARequestWithTooFewOrTooManyBytesIsNotSent) {
  constexpr uint8_t kSubId = 7, kBodyLength = 2;
  EXPECT_FALSE(Request(kMainId, kSubId, kBodyLength).U8(1).Send(Wait::SpinnerAtOnce)) << "one byte is missing";
  EXPECT_FALSE(Request(kMainId, kSubId, kBodyLength).U8(1).U16(1).Send(Wait::SpinnerAtOnce)) << "one byte is too many";
  EXPECT_EQ(waitPhase_, Data::WaitPhase::None) << "the player must not wait for a reply";
}

TEST_F(WaitTest, OnlyARequestWithASpinnerBeginsAWait) {
  EXPECT_TRUE(send(Wait::None));
  EXPECT_EQ(waitPhase_, Data::WaitPhase::None);
  EXPECT_TRUE(send(Wait::SpinnerAtOnce));
  EXPECT_EQ(waitPhase_, Data::WaitPhase::RequestSent) << "each wait begins with this phase";
}

// The spinner appears as soon as the stopwatch of the wait has passed kSecondsBeforeSpinner.
TEST_F(WaitTest, StopwatchBeginsAtItsLimitIfTheSpinnerMustAppearAtOnce) {
  const float& stopwatch = Data::g_Allsec;
  EXPECT_TRUE(send(Wait::SpinnerAfterSecond));
  EXPECT_EQ(stopwatch, 0.0f);
  EXPECT_TRUE(send(Wait::SpinnerAtOnce));
  EXPECT_EQ(stopwatch, Data::kSecondsBeforeSpinner);
}

TEST_F(WaitTest, QueueHas512KilobytesOfWhichTheLastEightStayFree) { EXPECT_EQ(fillQueue(), 512 - 8); }

}  // namespace
}  // namespace Halvorn
