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

TEST(PacketPool, CountsSlotsAndKeepsItsReserve) {
  Net::CNetMemoryPool pool(1, 65536);
  const int kSlots[][2] = {{0, 20}, {1, 24}, {4, 24}, {5, 28}, {4096, 4116}};
  for (const auto& [body, slot] : kSlots) {
    _SNetPacket* packet = pool.ExtractFreePacket(body);
    EXPECT_EQ(packet->slotSize, static_cast<uint32_t>(slot));
    EXPECT_EQ(pool.usedBytes(), packet->slotSize);
    pool.ReleasUsedPacket(packet);
    pool.ReleasUsedPacket(packet);  // refused
    EXPECT_EQ(pool.usedBytes(), 0u);
    EXPECT_EQ(pool.usedPackets(), 0u);
  }

  Net::CNetMemoryPool tight(1, 8192 + 24), roomy(1, 8193 + 24);
  EXPECT_TRUE(tight.ExtractFreePacket(4));
  EXPECT_FALSE(tight.ExtractFreePacket(0));
  EXPECT_TRUE(roomy.ExtractFreePacket(4));
  EXPECT_TRUE(roomy.ExtractFreePacket(0));
}

// Packets come back in about the order in which they went out, and some much later. None may change meanwhile.
TEST(PacketPool, NeverHandsOutMemoryInUse) {
  std::mt19937 random(1);
  Net::CNetMemoryPool pool(2, 30000);
  std::deque<std::pair<_SNetPacket*, uint8_t>> used;
  int taken = 0, refused = 0;
  for (int i = 0; i < 200000; ++i) {
    if (random() % 2) {
      const uint16_t length = random() % 10 ? random() % 200 : random() % 4096;
      if (_SNetPacket* packet = pool.ExtractFreePacket(length)) {
        ++taken;
        const auto mark = static_cast<uint8_t>(i);
        std::memset(packet->body(), mark, length);
        used.emplace_back(packet, mark);
      } else {
        ++refused;
      }
    } else if (!used.empty()) {
      const size_t at = random() % 50 ? std::min<size_t>(random() % 3, used.size() - 1) : random() % used.size();
      const auto [packet, mark] = used[at];
      used.erase(used.begin() + static_cast<ptrdiff_t>(at));
      for (int byte = 0; byte < packet->bodyLength; ++byte) {
        ASSERT_EQ(packet->body()[byte], mark);
      }
      pool.ReleasUsedPacket(packet);
    }
  }
  for (const auto& [packet, mark] : used) {
    pool.ReleasUsedPacket(packet);
  }
  EXPECT_EQ(pool.usedBytes(), 0u);
  EXPECT_GT(taken, 50000);
  EXPECT_GT(refused, 0);
  EXPECT_TRUE(pool.ExtractFreePacket(4000));
}

TEST(ReaderTest, StaysInsideTheBody) {
  using Triple = std::array<char, 3>;
  const std::string body = hex("01 0203 04050607 08 616263");
  Reader in(body.data(), body.size());
  EXPECT_EQ(in.U8(), 1);
  EXPECT_EQ(in.U16(), 0x0302);
  EXPECT_EQ(in.I32(), 0x07060504);
  Reader ahead = in;
  EXPECT_EQ(ahead.U64(), 0u);  // four bytes are left
  EXPECT_EQ(ahead.BytesLeft(), 0u);
  EXPECT_EQ(ahead.U8(), 0);
  EXPECT_EQ(ahead.Text(8), "");
  EXPECT_EQ(in.Skip(1).Text(40), "abc");
  EXPECT_EQ(in.Seek(1000).Position(), body.size());
  EXPECT_EQ(in.Skip(SIZE_MAX).BytesLeft(), 0u);
  EXPECT_EQ(in.Seek(1).Records<Triple>(60000).size(), 3u);
  EXPECT_EQ(in.Seek(1).Records<Triple>(60000, 2).size(), 2u);
}

TEST(ReaderTest, ReadsWholeCharactersOfATextField) {
  const struct {
    const char* field;
    size_t width;
    const char* text;
  } kCases[] = {
      {"616263 00 7878", 6, "abc"},   // what stands behind the end is left over from something else
      {"616263 646566", 6, "abcde"},  // no terminator
      {"e6ada6 e4bea0", 6, "武"},     // ... and a character that it cuts
      {"e6ada6 e4be 00", 6, "武"},    // cut by the sender
      {"61", 6, "a"},                 // the body ends first
      {"61 00 00 00 00 00 62", 6, "a"},
  };
  for (const auto& [field, width, text] : kCases) {
    const std::string body = hex(field);
    Reader in(body.data(), body.size());
    EXPECT_EQ(in.Text(width), text) << field;
    EXPECT_EQ(in.Position(), std::min(width, body.size())) << field;
  }
}

TEST(Rewards, ComeInSixForms) {
  using enum GameNet::RewardStats;
  using enum GameNet::RewardRecord;
  const std::string item = "01 0a00 05000000 0700000000000000 0000000000000000";
  const std::string equipment = "02 0b00 01000000 0800000000000000 0000000000000000";
  const std::string stats = "01000000 02000000 03000000 04000000 05000000", none(40, '0');
  const struct {
    std::string body;
    GameNet::RewardStats stats;
    GameNet::RewardRecord record;
    uint32_t gemSlots;
  } kCases[] = {
      {item + equipment, None, Base, 0},
      {item + equipment + stats, AfterEachEquipment, Base, 5},
      {item + none + equipment + stats, AfterEachReward, Base, 5},
      {item + equipment + stats, AfterWholeList, Base, 5},
      {"01 0a00 0700000000000000 0500 0000000000000000 02 0b00 0800000000000000 0100 0000000000000000", None, Short, 0},
      {"00 0a00 0700000000000000 0500000000000000 01 0b00 0800000000000000 0100000000000000", None, Gift, 0},
  };
  for (const auto& c : kCases) {
    const std::string body = hex(c.body);
    Reader in(body.data(), body.size());
    const auto rewards = GameNet::ReadRewards(in, 200, c.stats, c.record);
    ASSERT_EQ(rewards.size(), 2u) << c.body;
    EXPECT_EQ(in.BytesLeft(), 0u) << c.body;
    const auto is = [&](size_t i, int kind, int id, uint32_t count, uint64_t uid) {
      return rewards[i].kind == kind && rewards[i].id == id && rewards[i].count == count && rewards[i].uid == uid;
    };
    EXPECT_TRUE(is(0, 1, 10, 5, 7)) << c.body;
    EXPECT_TRUE(is(1, 2, 11, 1, 8)) << c.body;
    EXPECT_EQ(uint32_t{rewards[1].gemSlots}, c.gemSlots) << c.body;

    Reader cut(body.data(), body.size() - 1);
    EXPECT_EQ(GameNet::ReadRewards(cut, 2, c.stats, c.record).size(), c.stats == AfterWholeList ? 2u : 1u) << c.body;
  }
}

std::string handled;
void first(Reader& in) { handled += "first " + std::to_string(in.Size()) + ' '; }
void second(Reader&) { handled += "second "; }

// A message of three bytes comes in.
void hear(const GameNet::CGameNetManager& manager, int mainId, int subId) {
  Net::CNetMemoryPool pool(1, 65536);
  _SNetPacket* packet = pool.ExtractFreePacket(3);
  packet->mainId = static_cast<uint8_t>(mainId);
  packet->subId = static_cast<uint8_t>(subId);
  manager.ProcessMsg(*packet);
}

TEST(MessageTables, DispatchByMainAndSubId) {
  GameNet::CGameNetManager manager;
  GameNet::initializeGameMsgTypeHandle({});  // without a manager nothing happens
  GameNet::g_GameNetManager = &manager;
  GameNet::initializeGameMsgTypeHandle({{2,
                                         [](GameNet::MessageTable& table) {
                                           table.Register(7, first);
                                           table.Register(96, second);
                                           table.Register(97, second);  // there is no such slot
                                           table.Register(7, second);   // it is taken
                                         }},
                                        {21, [](GameNet::MessageTable& table) {
                                           table.Register(0, second);
                                           table.Register(25, second);
                                         }}});
  const struct {
    int mainId, subId;
    const char* handled;
  } kCases[] = {
      {2, 7, "first 3 "}, {2, 96, "second "}, {2, 97, ""}, {2, 28, ""}, {21, 25, "second "},
      {21, 0, ""},        {3, 1, ""},         {0, 0, ""},  {26, 7, ""}, {255, 7, ""},
  };
  for (const auto& c : kCases) {
    handled.clear();
    hear(manager, c.mainId, c.subId);
    EXPECT_EQ(handled, c.handled) << c.mainId << '/' << c.subId;
  }
  GameNet::g_GameNetManager = nullptr;
}

TEST(MessageTables, OnlyTheAnswerEndsTheWait) {
  Net::NetTcpUnit unit;
  GameNet::CGameNetManager manager;
  GameNet::g_GameNetManager = &manager;
  manager.SetTcpUnit(&unit);
  GameNet::initializeGameMsgTypeHandle({{10, [](GameNet::MessageTable& table) { table.Register(2, first, {1, 8}); }}});
  const struct {
    uint8_t mainId, request;
    int replyMainId, reply;
    bool ends;
  } kCases[] = {
      {10, 7, 10, 7, true},  // whether it has a handler or not
      {10, 2, 10, 2, true},  {10, 1, 10, 2, true}, {10, 8, 10, 2, true},  {10, 7, 10, 2, false},
      {10, 2, 10, 1, false}, {10, 7, 2, 7, false}, {10, 7, 26, 7, false},
  };
  for (const auto& c : kCases) {
    Request(c.mainId, c.request).Send(Wait::SpinnerAfterSecond);
    hear(manager, c.replyMainId, c.reply);
    EXPECT_EQ(Data::g_Loading, c.ends ? 2 : 1) << +c.mainId << '/' << +c.request << ", " << c.reply;
  }

  // What comes without being asked for keeps nobody waiting.
  Data::g_Loading = 0;
  hear(manager, 10, 7);
  EXPECT_EQ(Data::g_Loading, 0);
  GameNet::g_GameNetManager = nullptr;
}

TEST(MessageTables, WaitForWhatAHandlerAsksFor) {
  Net::NetTcpUnit unit;
  GameNet::CGameNetManager manager;
  GameNet::g_GameNetManager = &manager;
  manager.SetTcpUnit(&unit);
  GameNet::initializeGameMsgTypeHandle({{21, [](GameNet::MessageTable& table) {
                                           table.Register(25,
                                                          [](Reader&) { Request(21, 7).Send(Wait::SpinnerAtOnce); });
                                         }}});
  Request(21, 25).Send(Wait::SpinnerAtOnce);
  Data::g_Loading = 3;
  hear(manager, 21, 25);
  EXPECT_EQ(Data::g_Loading, 1);
  Data::g_Loading = 0;
  GameNet::g_GameNetManager = nullptr;
}

TEST(RequestTest, LeavesTheWaitStateAloneWhenItCannotBeSent) {
  Data::g_Loading = 0;
  EXPECT_FALSE(Request(2, 22, 1).U8(1).Send(Wait::SpinnerAtOnce));  // no manager

  Net::NetTcpUnit unit;
  GameNet::CGameNetManager manager;
  GameNet::g_GameNetManager = &manager;
  EXPECT_FALSE(Request(2, 22, 1).U8(1).Send(Wait::SpinnerAtOnce));  // no unit
  manager.SetTcpUnit(&unit);
  EXPECT_FALSE(Request(2, 22, 2).U8(1).Send(Wait::SpinnerAtOnce));         // too short
  EXPECT_FALSE(Request(2, 22, 2).U8(1).U16(1).Send(Wait::SpinnerAtOnce));  // too long
  EXPECT_EQ(Data::g_Loading, 0);

  EXPECT_TRUE(Request(2, 7).Send());
  EXPECT_EQ(Data::g_Loading, 0);
  EXPECT_TRUE(Request(2, 22, 1).U8(1).Send(Wait::SpinnerAfterSecond));
  EXPECT_EQ(Data::g_Loading, 1);
  EXPECT_EQ(Data::g_Allsec, 0.0f);
  EXPECT_TRUE(Request(2, 22, 1).U8(1).Send(Wait::SpinnerAtOnce));
  EXPECT_EQ(Data::g_Allsec, 1.0f);

  // Nothing takes the packets away, so the pool fills up.
  int sent = 0;
  const std::string body(4000, 'x');
  while (Request(2, 22, 4000).Bytes(body.data(), body.size()).Send()) {
    ++sent;
  }
  EXPECT_NEAR(sent, (524288 - 8192) / 4020, 2);
  Data::g_Loading = 0;
  EXPECT_FALSE(Request(2, 22, 1).U8(1).Send(Wait::SpinnerAtOnce));
  EXPECT_EQ(Data::g_Loading, 0);
  GameNet::g_GameNetManager = nullptr;
}

}  // namespace
}  // namespace Halvorn
