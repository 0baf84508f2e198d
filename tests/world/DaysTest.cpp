#include "tests/world/PlayedWorld.h"

namespace {

using peer::Body;
using peer::Packet;
using peer::Reader;

// What time brings and takes while somebody plays on.
class Days : public testing::Test, protected PlayedWorld {
 protected:
  static constexpr int64_t kDay = 24 * 3600;

  // The messages of one kind that have come, in their order.
  std::vector<Packet> told(uint8_t main, uint8_t sub) {
    std::vector<Packet> packets = PlayedWorld::told();
    std::erase_if(packets, [=](const Packet& packet) { return packet.main != main || packet.sub != sub; });
    return packets;
  }
};

TEST_F(Days, TakeOldMailsWithThem) {
  told(16, 1);  // those of the login
  wait(29 * kDay);
  const std::vector<Packet> mails = told(16, 1);
  ASSERT_EQ(mails.size(), 1u);
  Reader first(mails.front().body);
  EXPECT_EQ(first.u8(), 4);
  const uint32_t id = first.u32();
  EXPECT_EQ(first.u32(), 1u) << "a day is left";
  wait(kDay);
  const std::vector<Packet> gone = told(16, 4);
  ASSERT_EQ(gone.size(), 4u);
  EXPECT_EQ(Reader(gone.front().body).u32(), id);
}

TEST_F(Days, EndTheRacesForThoseWhoAreThere) {
  wait(7 * kDay - 10);
  EXPECT_TRUE(told(15, 3).empty());
  wait(10);
  const std::vector<Packet> ends = told(15, 3);
  ASSERT_EQ(ends.size(), 2u);
  EXPECT_EQ(ends.back().body, Body().i32(2).i32(0).bytes());
  wait(10);
  EXPECT_TRUE(told(15, 3).empty()) << "once";
}

// While nobody is there to be struck, the next boss is announced.
TEST_F(Days, BringOneBossAfterTheOther) {
  const auto boss = [&] {
    const Packet answer = ask(19, 3).front();
    Reader state(answer.body);
    const int id = state.i32();
    return std::pair{id, state.u32() == 0};
  };
  wait(1);
  EXPECT_EQ(boss(), (std::pair{0, true}));
  for (int second = 0; boss().second && second < 3000; ++second)
    wait(1);
  EXPECT_EQ(boss(), (std::pair{1, false}));
  wait(1800);
  EXPECT_EQ(boss(), (std::pair{1, true}));
}

}  // namespace
