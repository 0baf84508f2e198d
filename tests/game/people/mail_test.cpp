#include "Classes/UI/People/MailInfoLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

peer::Body mail(uint32_t id, const std::string& title, bool taken = false) {
  peer::Body body;
  body.u32(id).u32(7).u8(taken).text(title, 36).text("山高水长。", 300);
  return body.u32(20).u32(1000).padTo(361).u8(1).u16(500).u32(2).padTo(389);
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
};

TEST_F(Mail, TheLatestIsOnTopAndEmptyOnesCanGo) {
  EXPECT_TRUE(text("row0").starts_with("九"));
  EXPECT_TRUE(find("row0/m_pBtnDelete"));
  EXPECT_TRUE(find("row1/mBtnGet"));
  saveGalleryPicture("mailbox.png");
  receive(16, 2, mail(12, "十二").u32(0));
  EXPECT_TRUE(text("row0").starts_with("十二"));
  receive(16, 2, mail(13, "十三").u32(99));
  EXPECT_EQ(Data::g_player.mails.size(), 3u) << "it takes the place of one that is not there";
  receive(16, 2, mail(13, "十三").u32(12));
  EXPECT_TRUE(text("row0").starts_with("十三"));
  receive(16, 4, peer::Body().u32(13));
  EXPECT_TRUE(text("row0").starts_with("九"));
}

TEST_F(Mail, ALetterWithoutGiftsOnlyWantsToBeRead) {
  receive(16, 2, peer::Body().u32(12).u32(7).u8(0).text("家书", 36).text("一切安好。", 300).padTo(389).u32(0));
  run(0.1f);
  tap("row0/mBtnGet");
  EXPECT_EQ(Data::g_Loading, 1);
  EXPECT_FALSE(findOpenScreen<CMailInfoLayer>()->find("mBtnGet")->isVisible());
  receive(16, 3, peer::Body().u8(0));
  skipPendingReplies();
  EXPECT_EQ(Data::g_player.mails.at(12).taken, 1);
  EXPECT_FALSE(wasTipShown(425)) << "nothing was taken";
  tap("mBtnReturn");
  run(0.1f);
  EXPECT_TRUE(find("row0/m_pBtnDelete"));
  EXPECT_FALSE(find("row0/taken"));
}

class FullMailbox : public Mail {
 protected:
  void SetUp() override {
    Mail::SetUp();
    peer::Body mails;
    mails.u8(20);
    for (uint32_t id = 101; id <= 120; ++id) {
      mails.raw(mail(id, "信" + std::to_string(id)).bytes());
    }
    receive(16, 1, mails);
  }
  static engine::TouchDispatcher& touches() { return engine::director().touches(); }
  static engine::Point middleOf(const std::string& name) {
    const engine::Node* node = find(name);
    return node ? engine::middleOf(*node) : engine::Point{};
  }
  // Moves a finger that is down upwards.
  static void scroll(engine::Point from, float distance) {
    for (float way = 0; way <= distance; way += 20) {
      touches().moved(0, from + engine::Point{0, way});
      run(0.02f);
    }
  }
};

TEST_F(FullMailbox, ScrollsToANewMail) {
  const engine::Point start = middleOf("row3");
  touches().began(0, start);
  scroll(start, 300);
  touches().ended(0, start + engine::Point{0, 300});
  run(2);
  EXPECT_FALSE(find("row0"));
  receive(16, 2, mail(200, "新").u32(0));
  run(0.3f);
  EXPECT_TRUE(text("row0").starts_with("新"));
}

TEST_F(FullMailbox, MailsMayGoUnderTheFinger) {
  // While it is on a button.
  for (const char* button : {"row0/mBtnGet", "row0/m_pBtnDelete"}) {
    SCOPED_TRACE(button);
    receive(16, 2, mail(300, "旧", button != std::string("row0/mBtnGet")).u32(0));
    run(0.3f);
    const engine::Point at = middleOf(button);
    touches().began(0, at);
    receive(16, 2, mail(301, "新").u32(300));
    touches().ended(0, at);
    EXPECT_EQ(Data::g_Loading, 0) << "nothing is asked for a mail that is gone";
    run(0.3f);
    EXPECT_FALSE(find("mBtnReturn"));
    EXPECT_TRUE(text("row0").starts_with("新"));
    receive(16, 4, peer::Body().u32(301));
  }

  // While it scrolls, past those that are gone.
  const engine::Point start = middleOf("row3");
  touches().began(0, start);
  for (uint32_t id = 101; id <= 117; ++id) {
    receive(16, 4, peer::Body().u32(id));
  }
  scroll(start, 400);
  touches().ended(0, start + engine::Point{0, 400});
  run(1);
  EXPECT_EQ(Data::g_player.mails.size(), 5u);
  EXPECT_TRUE(text("row4").starts_with("五"));

  // In the mail itself.
  tap("row0/mBtnGet");
  run(0.1f);
  const engine::Point take = middleOf("mBtnGet");
  touches().began(0, take);
  receive(16, 2, mail(400, "新").u32(120));
  touches().ended(0, take);
  EXPECT_EQ(Data::g_Loading, 0);
  run(0.1f);
  EXPECT_FALSE(find("mBtnReturn"));
}

// A push in between ends the wait, and another mail can be open when the answer comes.
TEST_F(Mail, WhatWasAskedForIsTakenWhateverIsOpen) {
  tap("row1/mBtnGet");
  run(0.1f);
  saveGalleryPicture("mail.png");
  tap("mBtnGet");
  skipPendingReplies();
  receive(16, 2, mail(12, "十二").u32(0));
  tap("btnClose");
  tap("row0/mBtnGet");
  receive(16, 3, peer::Body().u8(1).u8(1).u16(500).u32(2).u64(77).u64(0));
  EXPECT_TRUE(wasTipShown(425));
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
