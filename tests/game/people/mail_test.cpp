#include "Classes/Base/ScreenTools.h"
#include "Classes/UI/People/MailInfoLayer.h"
#include "tests/game/HubTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using GameNet::_SDBMail;
using testing::ElementsAre;

constexpr uint16_t kWine = 500;
constexpr uint32_t kClaimed = 425;  // text id

// Returns a mail whose title is its id.
_SDBMail mailWithoutAttachments(uint32_t id) {
  _SDBMail mail{.id = id, .time = 7};
  std::strcpy(mail.title, std::to_string(id).c_str());
  std::strcpy(mail.text, "山高水长。");
  return mail;
}

// Returns a mail with ingots, silver and two wines.
_SDBMail mail(uint32_t id, bool isClaimed = false) {
  _SDBMail mail = mailWithoutAttachments(id);
  constexpr size_t kIngots = 0, kSilver = 1;  // indexes of amounts
  constexpr uint8_t kItemKind = 1;
  mail.taken = isClaimed;
  mail.amounts[kIngots] = 20;
  mail.amounts[kSilver] = 1000;
  mail.goods[0] = {.kind = kItemKind, .id = kWine, .count = 2};
  return mail;
}
_SDBMail claimedMail(uint32_t id) { return mail(id, true); }

// A player with an open mailbox. He has claimed the attachments of mail 9, but not those of mail 5.
class Mail : public HubTest {
 protected:
  static constexpr uint32_t kUnclaimedMail = 5, kClaimedMail = 9, kNewMail = 130;
  static constexpr uint32_t kAttachedBottles = 2;  // bottles of wine
  // Names of the buttons in an open mail.
  static constexpr const char *kClaimButton = "mBtnGet", *kReturnButton = "mBtnReturn";

  void SetUp() override {
    HubTest::SetUp();
    openHub(5);
    receiveAll({mail(kUnclaimedMail), claimedMail(kClaimedMail)});
    tap("mail");
    run(0.3f);
  }

  static void receiveAll(const std::vector<_SDBMail>& mails) {
    peer::Body body;
    body.u8(static_cast<uint8_t>(mails.size()));
    for (const _SDBMail& mail : mails) {
      body.raw(peer::bytesOf(mail));
    }
    receive(message::AllMails, body);
  }
  static void replaceMail(uint32_t oldId, const _SDBMail& newMail) {
    receive(message::NewMail, peer::Body().raw(peer::bytesOf(newMail)).u32(oldId));
  }
  static void receiveNew(const _SDBMail& mail) { replaceMail(/*oldId=*/0, mail); }
  static void receiveDeletion(uint32_t id) { receive(message::DeleteMail, peer::Body().u32(id)); }
  // The server confirms that the player has read a mail without attachments.
  static void receiveReadConfirmation() { receive(message::ClaimMail, peer::Body().u8(0)); }

  // Receives the reply after the player has claimed the attachments of a mail. It contains only the bottles of wine.
  static void receiveAttachedWine() {
    constexpr uint8_t kRewards = 1, kItemKind = 1;
    constexpr uint64_t kPileUid = 77;
    const peer::Body wine = peer::Body().u8(kItemKind).u16(kWine).u32(kAttachedBottles).u64(kPileUid).zeros(8);
    receive(message::ClaimMail, peer::Body().u8(kRewards).raw(wine.bytes()));
  }

  // Returns the titles in the mailbox, from top to bottom.
  static std::vector<std::string> shownMails() {
    std::vector<std::string> titles;
    while (const engine::Node* title = find(formatText("row%d/mMailTitle", static_cast<int>(titles.size())))) {
      titles.push_back(text(title));
    }
    return titles;
  }
  // Returns the name of the mail's row in the mailbox.
  static std::string rowOf(uint32_t id) {
    const std::vector<std::string> titles = shownMails();
    return formatText("row%d", static_cast<int>(std::ranges::find(titles, std::to_string(id)) - titles.begin()));
  }
  static std::string openButton(uint32_t id) { return rowOf(id) + "/mBtnGet"; }
  static std::string deleteButton(uint32_t id) { return rowOf(id) + "/m_pBtnDelete"; }

  static void openMail(uint32_t id) {
    tap(openButton(id));
    run(0.1f);
  }
  static bool canClaimFromOpenMail() { return findOpenScreen<CMailInfoLayer>()->find(kClaimButton)->isVisible(); }
  // Claims the attachments of the open mail. The player closes the mail before the reply arrives.
  static void claimAndCloseBeforeReply() {
    tap(kClaimButton);
    allowNextTap();
    tap("btnClose");
  }
  static bool isMailOpen() { return find(kReturnButton) != nullptr; }

  // A mail with attachments counts as read once they are claimed.
  static bool isRead(uint32_t id) { return Data::g_player.mails.at(id).taken != 0; }
  static bool isClaimed(uint32_t id) { return isRead(id); }

  static engine::TouchDispatcher& touches() { return engine::director().touches(); }
  // Taps a button. While the finger is on it, a new mail replaces an old one.
  struct Replacement {
    uint32_t oldMail, newMail;
  };
  static void tapDuringReplacement(const std::string& button, Replacement mails) {
    const engine::Node* node = find(button);
    ASSERT_TRUE(node) << button;
    const engine::Point place = engine::middleOf(*node);
    touches().began(0, place);
    replaceMail(mails.oldMail, mail(mails.newMail));
    touches().ended(0, place);
    run(0.3f);
  }
};

TEST_F(Mail, MailCanBeDeletedOnceItsAttachmentsAreClaimed) {
  EXPECT_TRUE(find(deleteButton(kClaimedMail)));
  EXPECT_FALSE(find(deleteButton(kUnclaimedMail)));
  EXPECT_TRUE(find(openButton(kUnclaimedMail))) << "the player must be able to claim the attachments";
  saveGalleryPicture("mailbox.png");
}

// At first, the mailbox contains the mails 9 and 5.
TEST_F(Mail, NewestMailIsOnTopUntilItIsDeleted) {
  receiveNew(mail(12));
  EXPECT_THAT(shownMails(), ElementsAre("12", "9", "5"));
  receiveDeletion(12);
  EXPECT_THAT(shownMails(), ElementsAre("9", "5"));
}

// At first, the mailbox contains the mails 9 and 5.
TEST_F(Mail, NewMailCanReplaceAnotherOne) {
  constexpr uint32_t kUnknownMail = 99;
  replaceMail(kUnknownMail, mail(12));
  EXPECT_THAT(shownMails(), ElementsAre("9", "5")) << "the client must ignore a mail that replaces an unknown one";
  replaceMail(9, mail(12));
  EXPECT_THAT(shownMails(), ElementsAre("12", "5"));
}

// The server uses the same message to confirm that a mail was read, and that its attachments were claimed.
TEST_F(Mail, OpeningAMailWithoutAttachmentsOnlyMarksItAsRead) {
  constexpr uint32_t kLetter = 12;
  receiveNew(mailWithoutAttachments(kLetter));
  openMail(kLetter);
  EXPECT_TRUE(Data::isWaiting()) << "the client must report to the server that the player reads the mail";
  EXPECT_FALSE(canClaimFromOpenMail());

  receiveReadConfirmation();
  EXPECT_TRUE(isRead(kLetter));
  EXPECT_TRUE(find(deleteButton(kLetter))) << "a mail that was read can be deleted";
  EXPECT_FALSE(wasTipShown(kClaimed)) << "the client must not take the message for a successful claim";
  EXPECT_FALSE(find(rowOf(kLetter) + "/taken")) << "the stamp for claimed attachments must not appear";
}

// A mailbox with the mails 120 to 101, 9 and 5, from top to bottom.
class FullMailbox : public Mail {
 protected:
  static constexpr uint32_t kOldestMail = 101, kNewestMail = 120;

  void SetUp() override {
    Mail::SetUp();
    std::vector<_SDBMail> mails;
    for (uint32_t id = kOldestMail; id <= kNewestMail; ++id) {
      mails.push_back(mail(id));
    }
    receiveAll(mails);
  }
  static engine::Point middleOf(const std::string& name) {
    const engine::Node* node = find(name);
    return node ? engine::middleOf(*node) : engine::Point{};
  }
  // Moves the finger upwards and lifts it. The finger must already touch the screen at `from`.
  static void scrollDownAndLift(engine::Point from, float distance) {
    for (float moved = 0; moved <= distance; moved += 20) {
      touches().moved(0, from + engine::Point{0, moved});
      run(0.02f);
    }
    touches().ended(0, from + engine::Point{0, distance});
  }
  static void scrollDown() {
    const engine::Point start = middleOf("row3");
    touches().began(0, start);
    scrollDownAndLift(start, /*distance=*/300);
    run(2);  // until the list stops
  }
};

TEST_F(FullMailbox, ListScrollsToANewMail) {
  scrollDown();
  EXPECT_FALSE(find("row0")) << "the first row must be out of sight";
  receiveNew(mail(200));
  run(0.3f);
  EXPECT_THAT(shownMails(), testing::Contains("200"));
}

// At first, the mailbox contains the mails 120 to 101, 9 and 5. The few that remain must not scroll out of sight.
TEST_F(FullMailbox, RemainingMailsAreShownIfOthersAreDeletedWhileThePlayerScrolls) {
  constexpr float kHalfOfTheScreen = 400;
  const engine::Point start = middleOf("row3");
  touches().began(0, start);
  for (uint32_t id = 101; id <= 117; ++id) {
    receiveDeletion(id);
  }
  scrollDownAndLift(start, kHalfOfTheScreen);
  run(1);
  EXPECT_THAT(shownMails(), ElementsAre("120", "119", "118", "9", "5"));
}

TEST_F(FullMailbox, NoMailOpensIfTheTappedOneIsReplacedDuringTheTap) {
  tapDuringReplacement(openButton(kNewestMail), {.oldMail = kNewestMail, .newMail = kNewMail});
  EXPECT_FALSE(isWaitingForReply()) << "the client must send no request";
  EXPECT_FALSE(isMailOpen());
}

TEST_F(FullMailbox, NothingIsDeletedIfAMailIsReplacedWhileThePlayerTapsItsDeleteButton) {
  constexpr uint32_t kReplacedMail = 121;
  receiveNew(claimedMail(kReplacedMail));  // only such a mail can be deleted
  run(0.3f);
  tapDuringReplacement(deleteButton(kReplacedMail), {.oldMail = kReplacedMail, .newMail = kNewMail});
  EXPECT_FALSE(isWaitingForReply()) << "the client must send no request";
  EXPECT_THAT(shownMails(), testing::Contains(std::to_string(kNewMail))) << "the new mail must stay";
}

TEST_F(Mail, NothingIsClaimedIfTheOpenMailIsReplacedDuringTheTap) {
  openMail(kUnclaimedMail);
  tapDuringReplacement(kClaimButton, {.oldMail = kUnclaimedMail, .newMail = kNewMail});
  EXPECT_FALSE(isWaitingForReply()) << "the client must send no request";
  EXPECT_FALSE(isMailOpen()) << "the replaced mail must close";
}

TEST_F(Mail, OpenMailClosesIfItIsDeleted) {
  openMail(kUnclaimedMail);
  receiveDeletion(kUnclaimedMail);
  run(0.1f);
  EXPECT_FALSE(isMailOpen());
}

TEST_F(Mail, ClaimedAttachmentsGetIntoTheBag) {
  openMail(kUnclaimedMail);
  saveGalleryPicture("mail.png");
  tap(kClaimButton);
  receiveAttachedWine();
  EXPECT_TRUE(wasTipShown(kClaimed));
  EXPECT_EQ(Data::g_player.CountOf(kWine), kAttachedBottles);
}

TEST_F(Mail, ReplyBelongsToTheClaimedMailEvenIfAnotherOneIsOpen) {
  constexpr uint32_t kFirstMail = 11, kSecondMail = 12;
  receiveNew(mail(kFirstMail));
  openMail(kFirstMail);
  claimAndCloseBeforeReply();
  receiveNew(mail(kSecondMail));
  openMail(kSecondMail);

  receiveAttachedWine();  // the reply to the claim
  EXPECT_TRUE(isClaimed(kFirstMail));
  EXPECT_FALSE(isClaimed(kSecondMail));
  EXPECT_TRUE(canClaimFromOpenMail());
}

}  // namespace
}  // namespace Halvorn
