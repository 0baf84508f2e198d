#include <gtest/gtest.h>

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

TEST(PacketPool, APacketUsesAHeaderAndItsBodyRoundedUpToFourBytes) {
  constexpr uint32_t kHeader = 20;
  Net::CNetMemoryPool pool(1, 65536);
  const struct {
    uint16_t bodyLength;
    uint32_t usedBytes;
  } kCases[] = {{0, kHeader}, {1, kHeader + 4}, {4, kHeader + 4}, {5, kHeader + 8}, {4096, kHeader + 4096}};
  for (const auto& [bodyLength, usedBytes] : kCases) {
    _SNetPacket* packet = pool.ExtractFreePacket(bodyLength);
    EXPECT_EQ(packet->slotSize, usedBytes) << "body of " << bodyLength << " bytes";
    EXPECT_EQ(pool.usedBytes(), packet->slotSize);

    pool.ReleasUsedPacket(packet);
    pool.ReleasUsedPacket(packet);  // has no effect
    EXPECT_EQ(pool.usedBytes(), 0u);
    EXPECT_EQ(pool.usedPackets(), 0u);
  }
}

TEST(PacketPool, APoolIsFullIfAtMost8KilobytesAreFree) {
  constexpr uint32_t kReserve = 8192, kFirstPacket = 20 + 4;  // header and body
  Net::CNetMemoryPool fullPool(1, kFirstPacket + kReserve), largerPool(1, kFirstPacket + kReserve + 1);
  EXPECT_TRUE(fullPool.ExtractFreePacket(4));
  EXPECT_FALSE(fullPool.ExtractFreePacket(0)) << "only 8 KB are free now";
  EXPECT_TRUE(largerPool.ExtractFreePacket(4));
  EXPECT_TRUE(largerPool.ExtractFreePacket(0)) << "one more byte is free here";
}

// Takes and releases packets at random: most of them in the order in which they were taken, some much later.
TEST(PacketPool, PacketsNeverOverlap) {
  std::mt19937 random(1);
  Net::CNetMemoryPool pool(2, 30000);
  std::deque<std::pair<_SNetPacket*, uint8_t>> used;  // packets, each with the value of all bytes in its body
  int taken = 0, refused = 0;
  for (int i = 0; i < 200000; ++i) {
    const bool takesPacket = random() % 2;
    if (takesPacket) {
      const bool isShort = random() % 10 != 0;
      const uint16_t length = random() % (isShort ? 200 : 4096);
      if (_SNetPacket* packet = pool.ExtractFreePacket(length)) {
        ++taken;
        const auto value = static_cast<uint8_t>(i);
        std::memset(packet->body(), value, length);
        used.emplace_back(packet, value);
      } else {
        ++refused;
      }
    } else if (!used.empty()) {
      const bool isAmongOldest = random() % 50 != 0;
      const size_t index = random() % (isAmongOldest ? std::min<size_t>(3, used.size()) : used.size());
      const auto [packet, value] = used[index];
      used.erase(used.begin() + static_cast<ptrdiff_t>(index));
      for (int byte = 0; byte < packet->bodyLength; ++byte) {
        ASSERT_EQ(packet->body()[byte], value) << "another packet has changed this one";
      }
      pool.ReleasUsedPacket(packet);
    }
  }
  for (const auto& [packet, value] : used) {
    pool.ReleasUsedPacket(packet);
  }
  EXPECT_EQ(pool.usedBytes(), 0u);
  EXPECT_GT(taken, 50000);
  EXPECT_GT(refused, 0) << "the pool has been full at times";
  EXPECT_TRUE(pool.ExtractFreePacket(4000)) << "the released space can be used again";
}

TEST(ReaderTest, NothingIsReadAfterTheEndOfTheBody) {
  using Triple = std::array<char, 3>;
  const std::string body = hex("01 0203 04050607 08 616263");
  Reader in(body.data(), body.size());
  EXPECT_EQ(in.U8(), 1);
  EXPECT_EQ(in.U16(), 0x0302);
  EXPECT_EQ(in.I32(), 0x07060504);

  Reader tooFar = in;
  EXPECT_EQ(tooFar.U64(), 0u) << "the body has only four more bytes";
  EXPECT_EQ(tooFar.BytesLeft(), 0u);
  EXPECT_EQ(tooFar.U8(), 0);
  EXPECT_EQ(tooFar.Text(8), "");

  EXPECT_EQ(in.Skip(1).Text(40), "abc") << "the text ends with the body";
  EXPECT_EQ(in.Seek(1000).Position(), body.size());
  EXPECT_EQ(in.Skip(SIZE_MAX).BytesLeft(), 0u);

  constexpr size_t kTooManyRecords = 60000, kLimit = 2;
  EXPECT_EQ(in.Seek(1).Records<Triple>(kTooManyRecords).size(), 3u) << "ten bytes follow, which contain three records";
  EXPECT_EQ(in.Seek(1).Records<Triple>(kTooManyRecords, kLimit).size(), kLimit);
}

TEST(ReaderTest, TextFieldsConsistOfCompleteCharacters) {
  constexpr size_t kFieldWidth = 6;
  const struct {
    const char* label;
    const char* body;
    const char* text;
  } kCases[] = {
      {"ends at the zero", "616263 00 7878", "abc"},
      {"the last byte of a field is never read", "616263 646566", "abcde"},
      {"the last byte belongs to a character", "e6ada6 e4bea0", "武"},
      {"the sender has cut a character", "e6ada6 e4be 00", "武"},
      {"the body ends before the field", "61", "a"},
      {"another field follows", "61 00 00 00 00 00 62", "a"},
  };
  for (const auto& [label, digits, text] : kCases) {
    const std::string body = hex(digits);
    Reader in(body.data(), body.size());
    EXPECT_EQ(in.Text(kFieldWidth), text) << label;
    EXPECT_EQ(in.Position(), std::min(kFieldWidth, body.size())) << label;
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
  Net::CNetMemoryPool pool(1, 65536);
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
  WaitTest() {
    Data::g_Loading = Data::WaitPhase::None;
    manager_.SetTcpUnit(&unit_);
    GameNet::g_GameNetManager = &manager_;
  }
  ~WaitTest() override {
    Data::g_Loading = Data::WaitPhase::None;
    GameNet::g_GameNetManager = nullptr;
  }

  static uint8_t waitPhase() { return Data::g_Loading; }

  Net::NetTcpUnit unit_;
  GameNet::CGameNetManager manager_;
};

// A message is the reply to the request with the same ids, even if it has no handler. Here, message 10/2 is also the
// reply to the requests 10/1 and 10/8.
TEST_F(WaitTest, OnlyTheReplyEndsTheWait) {
  GameNet::initializeGameMsgTypeHandle(
      {{10, [](GameNet::MessageTable& table) { table.Register(2, firstHandler, {1, 8}); }}});
  struct Message {
    int mainId, subId;
  };
  constexpr bool kReply = true, kOtherMessage = false;
  const struct {
    uint8_t requestSubId;
    Message message;
    bool isReply;
  } kCases[] = {
      {7, {10, 7}, kReply},        {2, {10, 2}, kReply},        {1, {10, 2}, kReply},       {8, {10, 2}, kReply},
      {7, {10, 2}, kOtherMessage}, {2, {10, 1}, kOtherMessage}, {7, {2, 7}, kOtherMessage}, {7, {26, 7}, kOtherMessage},
  };
  for (const auto& c : kCases) {
    Request(10, c.requestSubId).Send(Wait::SpinnerAfterSecond);
    handleMessage(manager_, c.message.mainId, c.message.subId);
    EXPECT_EQ(waitPhase(), c.isReply ? Data::WaitPhase::ReplyHandled : Data::WaitPhase::RequestSent)
        << "request 10/" << +c.requestSubId << ", message " << c.message.mainId << '/' << c.message.subId;
  }

  Data::g_Loading = Data::WaitPhase::None;
  handleMessage(manager_, 10, 7);
  EXPECT_EQ(waitPhase(), Data::WaitPhase::None) << "a message without a request doesn't begin a wait";
}

TEST_F(WaitTest, ARequestFromAHandlerBeginsANewWait) {
  constexpr uint8_t kFirstRequest = 25, kNextRequest = 7;
  const auto registerHandler = [](GameNet::MessageTable& table) {
    table.Register(kFirstRequest, [](Reader&) { Request(21, kNextRequest).Send(Wait::SpinnerAtOnce); });
  };
  GameNet::initializeGameMsgTypeHandle({{21, registerHandler}});

  Request(21, kFirstRequest).Send(Wait::SpinnerAtOnce);
  Data::g_Loading = Data::WaitPhase::OverlayWaiting;  // the player has waited for a while
  handleMessage(manager_, 21, kFirstRequest);
  EXPECT_EQ(waitPhase(), Data::WaitPhase::RequestSent) << "the reply to the next request is still missing";
}

constexpr uint8_t kAnySubId = 22;

// Sends a valid request. Returns whether it was sent.
bool send(Wait wait) { return Request(2, kAnySubId, 1).U8(1).Send(wait); }

TEST_F(WaitTest, OnlyASentRequestBeginsAWait) {
  GameNet::g_GameNetManager = nullptr;
  EXPECT_FALSE(send(Wait::SpinnerAtOnce)) << "the network isn't initialized";
  GameNet::g_GameNetManager = &manager_;

  manager_.SetTcpUnit(nullptr);
  EXPECT_FALSE(send(Wait::SpinnerAtOnce)) << "the manager has no transport";

  manager_.SetTcpUnit(&unit_);
  EXPECT_FALSE(Request(2, kAnySubId, 2).U8(1).Send(Wait::SpinnerAtOnce))
      << "the fields have one of the two announced bytes";
  EXPECT_FALSE(Request(2, kAnySubId, 2).U8(1).U16(1).Send(Wait::SpinnerAtOnce))
      << "the fields have three bytes instead of two";

  EXPECT_EQ(waitPhase(), Data::WaitPhase::None);

  EXPECT_TRUE(Request(2, kAnySubId).Send());
  EXPECT_EQ(waitPhase(), Data::WaitPhase::None) << "this request doesn't let the player wait";

  EXPECT_TRUE(send(Wait::SpinnerAfterSecond));
  EXPECT_EQ(waitPhase(), Data::WaitPhase::RequestSent);
}

// g_Allsec is a stopwatch. The spinner appears when it exceeds kSecondsBeforeSpinner.
TEST_F(WaitTest, TheRequestDecidesWhenTheSpinnerAppears) {
  EXPECT_TRUE(send(Wait::SpinnerAfterSecond));
  EXPECT_EQ(Data::g_Allsec, 0.0f);
  EXPECT_TRUE(send(Wait::SpinnerAtOnce));
  EXPECT_EQ(Data::g_Allsec, Data::kSecondsBeforeSpinner);
}

TEST_F(WaitTest, ARequestWithoutAFreePacketBeginsNoWait) {
  // Nothing sends the packets, so they fill the pool. Its last 8 KB stay free.
  constexpr int kPoolSize = 512 * 1024, kReserve = 8192, kHeader = 20, kBody = 4000;
  constexpr int kPacketsInPool = (kPoolSize - kReserve) / (kHeader + kBody);
  const std::string body(kBody, 'x');
  int queued = 0;
  while (Request(2, kAnySubId, kBody).Bytes(body.data(), body.size()).Send()) {
    ++queued;
  }
  EXPECT_NEAR(queued, kPacketsInPool, 2);
  EXPECT_FALSE(send(Wait::SpinnerAtOnce)) << "the pool is full";
  EXPECT_EQ(waitPhase(), Data::WaitPhase::None);
}

}  // namespace
}  // namespace Halvorn
