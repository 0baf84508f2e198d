#include "Classes/Base/ScreenTools.h"
#include "Classes/UI/People/MailInfoLayer.h"
#include "tests/game/HubTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

constexpr uint16_t kWine = 500;
constexpr uint32_t kClaimed = 425;  // text id

GameNet::_SDBMail mailWithoutAttachments(uint32_t id, const std::string& title) {
  GameNet::_SDBMail mail{.id = id, .time = 7};
  title.copy(mail.title, sizeof mail.title - 1);
  std::strcpy(mail.text, "山高水长。");
  return mail;
}

// Returns a mail with ingots, silver and two wines.
GameNet::_SDBMail mail(uint32_t id, const std::string& title, bool isClaimed = false) {
  GameNet::_SDBMail mail = mailWithoutAttachments(id, title);
  constexpr size_t kIngots = 0, kSilver = 1;  // indexes of amounts
  constexpr uint8_t kItemKind = 1;
  mail.taken = isClaimed;
  mail.amounts[kIngots] = 20;
  mail.amounts[kSilver] = 1000;
  mail.goods[0] = {.kind = kItemKind, .id = kWine, .count = 2};
  return mail;
}

// A player with an open mailbox. Its upper row is mail 9, whose attachments he has claimed. The lower row is mail 5.
// The titles of the mails are Chinese numbers: 五 is 5, 九 is 9, 十二 is 12 and 十三 is 13.
class Mail : public HubTest {
 protected:
  // Names of the buttons in an open mail.
  static constexpr const char *kClaimButton = "mBtnGet", *kReturnButton = "mBtnReturn";

  void SetUp() override {
    HubTest::SetUp();
    openHub(5);
    constexpr bool kIsClaimed = true;
    receiveAll({mail(5, "五"), mail(9, "九", kIsClaimed)});
    tap("mail");
    run(0.3f);
  }

  static void receiveAll(const std::vector<GameNet::_SDBMail>& mails) {
    peer::Body body;
    body.u8(static_cast<uint8_t>(mails.size()));
    for (const GameNet::_SDBMail& mail : mails) {
      body.raw(peer::bytesOf(mail));
    }
    receive(message::AllMails, body);
  }
  // Receives a new mail. It replaces the mail with the id `replacedId`, unless this is 0.
  static void receiveNew(const GameNet::_SDBMail& mail, uint32_t replacedId = 0) {
    receive(message::NewMail, peer::Body().raw(peer::bytesOf(mail)).u32(replacedId));
  }
  static void receiveDeletion(uint32_t id) { receive(message::DeleteMail, peer::Body().u32(id)); }
  // Opens the mail in a row of the mailbox.
  static void openMail(int row) { tap(formatText("row%d/mBtnGet", row)); }
};

TEST_F(Mail, MailCanBeDeletedOnceItsAttachmentsAreClaimed) {
  EXPECT_TRUE(text("row0").starts_with("九"));
  EXPECT_TRUE(find("row0/m_pBtnDelete")) << "the player has claimed the attachments of mail 9";
  EXPECT_TRUE(find("row1/mBtnGet")) << "the player can open this mail, to claim its attachments";
  saveGalleryPicture("mailbox.png");
}

TEST_F(Mail, NewestMailIsOnTopUntilItIsReplacedOrDeleted) {
  receiveNew(mail(12, "十二"));
  EXPECT_TRUE(text("row0").starts_with("十二"));
  constexpr uint32_t kUnknownMail = 99;
  receiveNew(mail(13, "十三"), kUnknownMail);
  EXPECT_EQ(Data::g_player.mails.size(), 3u) << "the client must ignore a mail that replaces an unknown one";
  receiveNew(mail(13, "十三"), 12);
  EXPECT_TRUE(text("row0").starts_with("十三"));
  receiveDeletion(13);
  EXPECT_TRUE(text("row0").starts_with("九"));
}

TEST_F(Mail, OpeningAMailWithoutAttachmentsMarksItAsRead) {
  receiveNew(mailWithoutAttachments(12, "家书"));
  run(0.1f);
  openMail(0);
  EXPECT_TRUE(Data::isWaiting()) << "the client must report to the server that the player reads the mail";
  EXPECT_FALSE(findOpenScreen<CMailInfoLayer>()->find(kClaimButton)->isVisible());
  constexpr uint8_t kAttachments = 0;
  receive(message::ClaimMail, peer::Body().u8(kAttachments));
  skipPendingReplies();
  EXPECT_EQ(Data::g_player.mails.at(12).taken, 1);
  EXPECT_FALSE(wasTipShown(kClaimed)) << "the mail has no attachments";
  tap(kReturnButton);
  run(0.1f);
  EXPECT_TRUE(find("row0/m_pBtnDelete")) << "a mail that was read can be deleted";
  EXPECT_FALSE(find("row0/taken")) << "the stamp for claimed attachments must not appear";
}

// A mailbox with the mails 120 to 101, 9 and 5, from top to bottom.
class FullMailbox : public Mail {
 protected:
  void SetUp() override {
    Mail::SetUp();
    std::vector<GameNet::_SDBMail> mails;
    for (uint32_t id = 101; id <= 120; ++id) {
      mails.push_back(mail(id, "信" + std::to_string(id)));
    }
    receiveAll(mails);
  }
  static engine::TouchDispatcher& touches() { return engine::director().touches(); }
  static engine::Point middleOf(const std::string& name) {
    const engine::Node* node = find(name);
    return node ? engine::middleOf(*node) : engine::Point{};
  }
  // Moves the finger upwards and lifts it. The finger must already touch the screen at `from`.
  static void scrollAndLift(engine::Point from, float distance) {
    for (float moved = 0; moved <= distance; moved += 20) {
      touches().moved(0, from + engine::Point{0, moved});
      run(0.02f);
    }
    touches().ended(0, from + engine::Point{0, distance});
  }
};

TEST_F(FullMailbox, ListScrollsToANewMail) {
  const engine::Point start = middleOf("row3");
  touches().began(0, start);
  scrollAndLift(start, 300);
  run(2);
  EXPECT_FALSE(find("row0")) << "the player has scrolled down";
  receiveNew(mail(200, "新"));
  run(0.3f);
  EXPECT_TRUE(text("row0").starts_with("新"));
}

TEST_F(FullMailbox, TapDoesNothingIfItsMailIsReplacedDuringTheTouch) {
  struct Case {
    const char* button;
    bool isClaimed;  // whether the attachments of the mail are claimed
  };
  for (const Case& each : {Case{"row0/mBtnGet", false}, {"row0/m_pBtnDelete", true}}) {
    SCOPED_TRACE(each.button);
    receiveNew(mail(300, "旧", each.isClaimed));
    run(0.3f);
    const engine::Point buttonPoint = middleOf(each.button);
    touches().began(0, buttonPoint);
    receiveNew(mail(301, "新"), 300);
    touches().ended(0, buttonPoint);
    EXPECT_FALSE(isWaitingForReply()) << "the client must not send a request for the replaced mail";
    run(0.3f);
    EXPECT_FALSE(find(kReturnButton)) << "no mail must open";
    EXPECT_TRUE(text("row0").starts_with("新"));
    receiveDeletion(301);
  }
}

TEST_F(FullMailbox, MailsCanDisappearWhileThePlayerScrolls) {
  const engine::Point start = middleOf("row3");
  touches().began(0, start);
  for (uint32_t id = 101; id <= 117; ++id) {
    receiveDeletion(id);
  }
  scrollAndLift(start, 400);
  run(1);
  EXPECT_EQ(Data::g_player.mails.size(), 5u) << "the mails 120 to 118, 9 and 5 remain";
  EXPECT_TRUE(text("row4").starts_with("五"));
}

TEST_F(FullMailbox, OpenMailClosesIfItIsReplaced) {
  openMail(0);
  run(0.1f);
  const engine::Point claimButton = middleOf(kClaimButton);
  touches().began(0, claimButton);
  constexpr uint32_t kOpenMail = 120;
  receiveNew(mail(400, "新"), kOpenMail);
  touches().ended(0, claimButton);
  EXPECT_FALSE(isWaitingForReply()) << "the client must not send a request for the replaced mail";
  run(0.1f);
  EXPECT_FALSE(find(kReturnButton));
}

TEST_F(Mail, ReplyBelongsToTheClaimedMailEvenIfAnotherOneIsOpen) {
  constexpr uint32_t kClaimedMail = 5, kOpenMail = 12;
  openMail(1);
  run(0.1f);
  saveGalleryPicture("mail.png");
  tap(kClaimButton);
  skipPendingReplies();
  receiveNew(mail(kOpenMail, "十二"));
  tap("btnClose");
  openMail(0);

  constexpr uint8_t kRewards = 1, kItemKind = 1;
  constexpr uint32_t kCount = 2;
  constexpr uint64_t kPile = 77;
  receive(message::ClaimMail, peer::Body().u8(kRewards).u8(kItemKind).u16(kWine).u32(kCount).u64(kPile).zeros(8));
  EXPECT_TRUE(wasTipShown(kClaimed));
  EXPECT_EQ(Data::g_player.GetItem(kPile)->GetPileNum(), kCount);
  EXPECT_EQ(Data::g_player.mails[kClaimedMail].taken, 1);
  EXPECT_EQ(Data::g_player.mails[kOpenMail].taken, 0);
  EXPECT_TRUE(find(kClaimButton)) << "the attachments of the open mail aren't claimed yet";
}

TEST_F(Mail, OpenMailClosesIfItIsDeleted) {
  constexpr uint32_t kOpenMail = 5;
  openMail(1);
  run(0.1f);
  receiveDeletion(kOpenMail);
  run(0.1f);
  EXPECT_FALSE(find(kReturnButton));
}

}  // namespace
}  // namespace Halvorn
