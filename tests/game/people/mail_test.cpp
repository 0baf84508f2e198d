#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

peer::Body mail(uint32_t id, const std::string& title, bool taken = false) {
  peer::Body body;
  body.u32(id).u32(7).u8(taken).text(title, 36).text("山高水长。", 300);
  return body.u32(20).u32(1000).to(361).u8(1).u16(500).u32(2).to(389);
}

class Mail : public HubTest {
 protected:
  void SetUp() override {
    HubTest::SetUp();
    goHome(5);
    receive(16, 1, peer::Body().u8(2).raw(mail(5, "五").bytes()).raw(mail(9, "九", true).bytes()));
    tap("mail");
    run(0.3f);
  }
  static void answered() {
    Data::g_Loading = 2;
    until([] { return Data::g_Loading == 0; });
  }
};

TEST_F(Mail, TheLatestIsOnTopAndEmptyOnesCanGo) {
  EXPECT_TRUE(text("row0").starts_with("九"));
  EXPECT_TRUE(find("row0/m_pBtnDelete"));
  EXPECT_TRUE(find("row1/mBtnGet"));
  save("mailbox.png");
  receive(16, 2, mail(12, "十二").u32(0));
  EXPECT_TRUE(text("row0").starts_with("十二"));
  receive(16, 2, mail(13, "十三").u32(99));
  EXPECT_EQ(Data::g_player.mails.size(), 3u) << "it takes the place of one that is not there";
  receive(16, 2, mail(13, "十三").u32(12));
  EXPECT_TRUE(text("row0").starts_with("十三"));
  receive(16, 4, peer::Body().u32(13));
  EXPECT_TRUE(text("row0").starts_with("九"));
}

// A push in between ends the wait, and another mail can be open when the answer comes.
TEST_F(Mail, WhatWasAskedForIsTakenWhateverIsOpen) {
  tap("row1/mBtnGet");
  run(0.1f);
  save("mail.png");
  tap("mBtnGet");
  answered();
  receive(16, 2, mail(12, "十二").u32(0));
  tap("btnClose");
  tap("row0/mBtnGet");
  receive(16, 3, peer::Body().u8(1).u8(1).u16(500).u32(2).u64(77).u64(0));
  EXPECT_TRUE(tipped(425));
  EXPECT_EQ(Data::g_player.GetItem(77)->GetPileNum(), 2u);
  EXPECT_EQ(Data::g_player.mails[5].taken, 1);
  EXPECT_EQ(Data::g_player.mails[12].taken, 0);
  EXPECT_TRUE(find("mBtnGet")) << "of the mail that is open";

  receive(16, 4, peer::Body().u32(12));
  run(0.1f);
  EXPECT_FALSE(find("mBtnReturn")) << "a mail that is gone closes";
}

}  // namespace
}  // namespace Halvorn
