#include <optional>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Recorder.h"
#include "Classes/GameLogic/United.h"
#include "sdk/Voice.h"
#include "tests/game/HubTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

// Commands to the voice SDK, and its reports.
enum ChannelCommand : uint32_t { SendText = 90114, SendVoice = 90115, RequestHistory = 90117 };
enum ChannelReport : uint32_t { MessageReceived = 90116, HistoryReceived = 90118 };
enum RecorderCommand : uint32_t { StopRecording = 102401, StartPlaying = 102403 };
enum RecorderReport : uint32_t { Uploaded = 102402, PlayingEnded = 102404 };
// Type of the commands and reports about channels. Those about recordings have the type Recorder::kSdkType.
constexpr uint32_t kChannelType = 6;

// Tags of the parameters of SendText, SendVoice and RequestHistory.
constexpr uint32_t kText = 1, kTextChannel = 2;
constexpr uint32_t kVoiceUrl = 1, kVoiceChannel = 3;
constexpr uint32_t kHistoryEnd = 1, kHistoryCount = 2, kHistoryChannel = 3;

// A message has several parameters with consecutive tags. The first tag differs between the two reports: new messages
// come with MessageReceived, and old ones with HistoryReceived.
constexpr uint32_t kFirstTagOfNewMessage = 1, kFirstTagOfOldMessage = 3;

struct SentCommand {
  uint32_t command;
  voice::Parameters parameters;
};

// A voice SDK that does nothing but store the commands of the game.
class StoringSdk : public voice::Sdk {
 public:
  void start(const std::string&, const std::string&) override {}
  void send(uint32_t, uint32_t command, const voice::Parameters& parameters) override {
    sent.push_back({command, parameters});
  }
  std::vector<SentCommand> sent;
};

// A player in the channels "world" and "guild".
class Chat : public HubTest {
 protected:
  static constexpr const char *kWorldTab = "m_BtnWordChat", *kGuildTab = "m_BtnTeamChat";
  static constexpr const char *kInput = "m_pInput", *kSendButton = "m_BtnSend", *kMicrophone = "m_BtnVoice";
  static constexpr const char* kMessageList = "m_ContentLayer";
  static constexpr const char *kSender = "云边鹤", *kVipLevelOfSender = "3";  // sender of all received messages
  static constexpr const char* kLengthOfRecording = "2.0s";                   // length of all received recordings
  static constexpr bool kSend = true, kDiscard = false;                       // arguments of Recorder::end

  void SetUp() override {
    HubTest::SetUp();
    voice::setSdk(sdk_);
    Data::g_united.id = 3;
    Data::g_SWildCard = "world";
    Data::g_UWildCard = "guild";
    enterChats();
    openHub(20);
  }
  void TearDown() override {
    Data::g_united.clean();
    Data::g_SWildCard = Data::g_UWildCard = "";
    enterChats();
    HubTest::TearDown();
    voice::setSdk(std::make_shared<StoringSdk>());
  }

  // Returns how often the game has sent this command.
  int count(uint32_t command) const {
    return static_cast<int>(std::ranges::count(sdk_->sent, command, &SentCommand::command));
  }
  // Returns the parameters of the last command of this kind. Returns none if there was no such command.
  const voice::Parameters& last(uint32_t command) const {
    const auto found = std::ranges::find(sdk_->sent.rbegin(), sdk_->sent.rend(), command, &SentCommand::command);
    static const voice::Parameters none;
    return found == sdk_->sent.rend() ? none : found->parameters;
  }

  std::string lastSentText() const { return voice::text(last(SendText), kText); }
  std::string channelOfLastText() const { return voice::text(last(SendText), kTextChannel); }
  std::string channelOfLastRecording() const { return voice::text(last(SendVoice), kVoiceChannel); }

  // Returns the channel of the latest request for old messages, their number, and the number of the newest one.
  std::string channelOfRequestedHistory() const { return voice::text(last(RequestHistory), kHistoryChannel); }
  int sizeOfRequestedHistory() const {
    return -static_cast<int>(voice::number(last(RequestHistory), kHistoryCount));  // the SDK counts backwards
  }
  uint32_t newestRequestedMessage() const { return voice::number(last(RequestHistory), kHistoryEnd) - 1; }
  // Returns the URLs of the recordings that the game has sent.
  std::vector<std::string> sentRecordings() const {
    std::vector<std::string> urls;
    for (const auto& [command, parameters] : sdk_->sent) {
      if (command == SendVoice) urls.push_back(voice::text(parameters, kVoiceUrl));
    }
    return urls;
  }

  // Returns the parameters of a message from another player. `firstTag` is kFirstTagOfNewMessage or
  // kFirstTagOfOldMessage.
  static voice::Parameters chatMessage(uint32_t firstTag, const std::string& text, const std::string& channel = "world",
                                       uint8_t kind = ChatMessage::Text, const std::string& sender = kSender) {
    constexpr uint32_t kSenderId = 7;
    constexpr uint32_t kMilliseconds = 2000 + 450;  // the client subtracts 450
    return {{firstTag, kSenderId},         {firstTag + 1, text},
            {firstTag + 2, sender},        {firstTag + 3, std::string(kVipLevelOfSender) + ",0,"},  // without a title
            {firstTag + 5, kind},          {firstTag + 6, channel},
            {firstTag + 8, kMilliseconds}, {firstTag + 9, std::string("a.amr")}};
  }
  static void receiveMessage(const std::string& text, const std::string& channel = "world",
                             uint8_t kind = ChatMessage::Text, const std::string& sender = kSender) {
    voice::report(kChannelType, MessageReceived, chatMessage(kFirstTagOfNewMessage, text, channel, kind, sender));
    run(0.05f);
  }
  static void receiveMessageFrom(const std::string& sender, const std::string& text) {
    receiveMessage(text, "world", ChatMessage::Text, sender);
  }
  static void receiveMessages(size_t count, const std::string& text) {
    for (size_t i = 0; i < count; ++i) {
      receiveMessage(text);
    }
  }
  static void receiveRecording() { receiveMessage("http://voice/1", "world", ChatMessage::Voice); }

  // Receives a page of the history of the world's channel. The text of each message is its number.
  struct Numbers {
    uint32_t newest, oldest;
  };
  static constexpr Numbers kFirstPage{.newest = 30, .oldest = 11}, kSecondPage{.newest = 10, .oldest = 1};
  static constexpr size_t kMessagesOnBothPages = 30;
  static void receiveHistoryOfWorldChat(Numbers numbers) {
    constexpr uint32_t kMessageTag = 1, kIndexTag = 1;
    voice::Parameters page;
    for (uint32_t number = numbers.newest; number >= numbers.oldest; --number) {
      voice::Parameters message = chatMessage(kFirstTagOfOldMessage, std::to_string(number));
      message.push_back({kIndexTag, number});
      page.push_back({kMessageTag, message});
    }
    voice::report(kChannelType, HistoryReceived, page);
    run(0.1f);
  }

  // An empty page doesn't name its channel, so it belongs to the one that has waited longest. This is the guild's
  // channel once the first page for the world's channel has arrived.
  static void receiveEmptyHistoryOfGuildChat() { voice::report(kChannelType, HistoryReceived, {}); }

  static bool isAnyMessageShown() { return find("name") != nullptr; }  // the name of a sender
  // Records a message for the shown channel.
  static void record() { hold(kMicrophone, 2); }
  // Reports to the game that the oldest recording was uploaded.
  static void reportUpload(const std::string& url) {
    constexpr uint32_t kMilliseconds = 2000;
    voice::report(Recorder::kSdkType, Uploaded, {{1, kMilliseconds}, {2, url}});
    run(0.1f);
  }
  static bool isRecordingPlaying() { return g_recorder.isPlaying(); }
  static void endPlayback() {
    voice::report(Recorder::kSdkType, PlayingEnded, {});
    run(0.1f);
  }
  // Types the text and taps the button that sends it.
  static void say(const char* text) {
    type(kInput, text);
    tap(kSendButton);
  }
  static void receiveExpulsionFromGuild() {
    receive(message::Membership, peer::Body().zeros(sizeof(GameNet::_t_SSociatyPlayerInfo)));
  }

  // Holds a button for this time. Lifts the finger at `releasePoint`, or on the button if there is none.
  static void hold(const char* button, float seconds, std::optional<engine::Point> releasePoint = {}) {
    const engine::Node* node = find(button);
    ASSERT_TRUE(node) << button;
    const engine::Point middle = engine::middleOf(*node);
    engine::director().touches().began(0, middle);
    run(seconds);
    engine::director().touches().ended(0, releasePoint.value_or(middle));
  }

  const std::shared_ptr<StoringSdk> sdk_ = std::make_shared<StoringSdk>();
};

TEST_F(Chat, HistoryOfTheWorldChatIsRequestedAgainIfNoMessagesArrive) {
  constexpr float kSecondsBetweenRequests = 2;
  constexpr int kPageSize = 20;  // messages
  sdk_->sent.clear();            // forgets the first request, which the game has sent before the test
  run(kSecondsBetweenRequests);
  EXPECT_EQ(channelOfRequestedHistory(), "world");
  EXPECT_EQ(sizeOfRequestedHistory(), kPageSize);
}

// The text of each message is its number.
TEST_F(Chat, HistoryIsRequestedPageByPageThenSortedAndShown) {
  receiveHistoryOfWorldChat({.newest = 30, .oldest = 11});
  EXPECT_EQ(newestRequestedMessage(), 10u) << "the second page must continue with the next older message";
  receiveHistoryOfWorldChat({.newest = 10, .oldest = 1});
  ASSERT_EQ(g_worldChat.messages().size(), 30u);
  EXPECT_EQ(g_worldChat.messages().front().text, "1") << "the oldest message must come first";
  tap("chat");
  run(1);
  EXPECT_TRUE(isAnyMessageShown()) << "the chat must show the history";
}

// The client requests only two pages, so a repeated one must not count as the second one.
TEST_F(Chat, RepeatedPageOfTheHistoryIsIgnored) {
  receiveHistoryOfWorldChat(kFirstPage);
  receiveHistoryOfWorldChat(kFirstPage);
  receiveHistoryOfWorldChat(kSecondPage);
  EXPECT_EQ(g_worldChat.messages().size(), kMessagesOnBothPages);
}

// An empty page means that a channel has no older messages, but it doesn't name the channel. So the client could take
// the guild's empty page for one of the world chat, and then ignore the second page of the world chat.
TEST_F(Chat, WorldChatGetsItsWholeHistoryAlthoughTheGuildChatHasNone) {
  receiveHistoryOfWorldChat(kFirstPage);
  receiveEmptyHistoryOfGuildChat();
  receiveHistoryOfWorldChat(kSecondPage);
  EXPECT_EQ(g_worldChat.messages().size(), kMessagesOnBothPages);
}

TEST_F(Chat, OnlyTheLatestMessagesAreKept) {
  constexpr size_t kLimit = ChatChannel::kMostMessages;
  constexpr const char* kOldText = "旧话";
  constexpr const char* kNewText =
      "江湖路远，侠客慢行，前面的茶馆里可以歇脚。";  // long, so that chat.png shows a full window
  tap("chat");
  receiveMessages(kLimit, kOldText);
  receiveMessages(kLimit, kNewText);
  EXPECT_EQ(g_worldChat.messages().size(), kLimit);
  run(1);
  saveGalleryPicture("chat.png");
  EXPECT_THAT(text(kMessageList), HasSubstr(kNewText));
  EXPECT_THAT(text(kMessageList), testing::Not(HasSubstr(kOldText)));
}

TEST_F(Chat, LongNamesAndTextsAreCut) {
  constexpr size_t kMostBytesOfName = 24, kMostBytesOfText = 256;
  const std::string longText(60000, 'a');
  receiveMessageFrom(longText, longText);
  ASSERT_FALSE(g_worldChat.messages().empty());
  const ChatMessage& received = g_worldChat.messages().back();
  EXPECT_EQ(received.name.size(), kMostBytesOfName);
  EXPECT_EQ(received.text.size(), kMostBytesOfText);
}

TEST_F(Chat, CutTextEndsWithACompleteCharacter) {
  constexpr size_t kMostBytesOfText = 256;
  const std::string textWithRoomForOneByte(kMostBytesOfText - 1, 'a');
  receiveMessage(textWithRoomForOneByte + "侠");
  EXPECT_EQ(g_worldChat.messages().back().text, textWithRoomForOneByte) << "the last character has three bytes";
}

// Line breaks could push other messages out of the window.
TEST_F(Chat, SpacesReplaceReceivedLineBreaks) {
  receiveMessage("前\n\n后");
  EXPECT_EQ(g_worldChat.messages().back().text, "前  后");
}

// The codes kVipIsHere and kEscortNeedsHelp have a meaning for the game, so players can't send them.
TEST_F(Chat, BlankTextsAndCodesAreNotSent) {
  tap("chat");
  for (const char* text : {"", "   ", kVipIsHere, kEscortNeedsHelp}) {
    say(text);
    EXPECT_EQ(count(SendText), 0) << '"' << text << "\" must not be sent";
  }
}

TEST_F(Chat, TextWithAForbiddenWordIsNotSent) {
  constexpr uint32_t kForbiddenWordTip = 276;
  tap("chat");
  say("GM");  // stands for the game master
  EXPECT_TRUE(wasTipShown(kForbiddenWordTip));
  EXPECT_EQ(count(SendText), 0);
}

TEST_F(Chat, SentTextAppearsAtOnce) {
  tap("chat");
  say("大家好");
  EXPECT_EQ(lastSentText(), "大家好");
  EXPECT_EQ(channelOfLastText(), "world");
  run(0.2f);
  EXPECT_THAT(text(kMessageList), HasSubstr("大家好"));
}

TEST_F(Chat, RedPointMarksUnreadGuildMessages) {
  receiveMessage("帮主说话", "guild");
  EXPECT_TRUE(isMarked("chat", Marker::RedPoint));

  tap("chat");
  run(0.1f);
  EXPECT_TRUE(isMarked(kGuildTab, Marker::RedPoint));
  tap(kGuildTab);
  run(0.1f);
  EXPECT_FALSE(isMarked("chat", Marker::RedPoint)) << "the player has read the message";
}

TEST_F(Chat, RecordingForTheGuildStaysInTheGuildIfThePlayerOpensAnotherChannel) {
  tap("chat");
  tap(kGuildTab);
  run(0.1f);
  record();
  tap(kWorldTab);
  run(0.2f);
  reportUpload("http://voice/1");
  EXPECT_EQ(channelOfLastRecording(), "guild");
  EXPECT_TRUE(g_worldChat.messages().empty());
  EXPECT_EQ(g_guildChat.messages().size(), 1u);
}

TEST_F(Chat, RecordingIsSentOnlyOnceIfItsUploadIsReportedTwice) {
  tap("chat");
  record();
  reportUpload("http://voice/1");
  reportUpload("http://voice/1");
  EXPECT_EQ(count(SendVoice), 1);
}

TEST_F(Chat, EachChannelKeepsItsDraft) {
  const auto typedText = [] { return dynamic_cast<engine::EditBox*>(find(kInput))->text(); };
  tap("chat");
  type(kInput, "大家");
  tap(kGuildTab);
  EXPECT_EQ(typedText(), "");
  type(kInput, "帮主不公");
  tap("btnClose");
  tap("chat");  // always opens the channel of the world
  EXPECT_EQ(typedText(), "大家");
  tap(kGuildTab);
  EXPECT_EQ(typedText(), "帮主不公");
}

// After the expulsion, the chat shows the channel of the world. The player doesn't expect this, and may be about to tap
// the button that sends his text. So the client deletes this text, and his older draft for the world, too.
TEST_F(Chat, NothingIsSentToTheWorldIfThePlayerIsExpelledWhileHeWritesToHisGuild) {
  tap("chat");
  type(kInput, "大家");  // the draft for the world
  tap(kGuildTab);
  typeAndKeepKeyboardOpen(kInput, "帮主不公");
  receiveExpulsionFromGuild();
  engine::keyboard::insertText("，我走");  // the player goes on, but the expulsion has closed the input
  tap(kSendButton);
  EXPECT_EQ(count(SendText), 0) << "not even the draft for the world must be sent";
}

TEST_F(Chat, DraftForTheFormerGuildIsGoneInANewGuild) {
  tap("chat");
  tap(kGuildTab);
  type(kInput, "帮主不公");
  g_guildChat.enter("another guild");
  EXPECT_EQ(g_guildChat.draft, "");
}

TEST_F(Chat, ReturnKeySendsUnlessAPopupIsAbove) {
  tap("chat");
  tap(kInput);
  engine::keyboard::insertText("大家好");
  engine::keyboard::pressReturn();
  EXPECT_EQ(lastSentText(), "大家好");

  engine::keyboard::insertText("有人");
  showConfirmationBox({.text = "?"});
  engine::keyboard::pressReturn();
  EXPECT_EQ(count(SendText), 1) << "the second text must wait until the box has closed";
  EXPECT_EQ(g_worldChat.draft, "有人") << "the player must not lose his text";
}

TEST_F(Chat, CallForHelpHasAHelpButtonOnlyInTheGuildChannel) {
  receiveMessage(kEscortNeedsHelp, "world");
  receiveMessage(kEscortNeedsHelp, "guild");
  tap("chat");
  run(0.3f);
  EXPECT_FALSE(find("help")) << "the chat first shows the world channel, where the message must have no button";
  tap(kGuildTab);
  run(0.3f);
  EXPECT_TRUE(find("help"));
}

// When an important player (VIP) arrives, his game sends the code kVipIsHere as a message to the world channel. The
// chat shows a greeting in its place.
TEST_F(Chat, CodeForTheArrivalOfAVipBecomesAGreetingOnlyInTheWorldChannel) {
  constexpr uint32_t kGreeting = 1318;
  receiveMessage(kVipIsHere, "world");
  receiveMessage(kVipIsHere, "guild");
  tap("chat");
  run(0.3f);
  EXPECT_THAT(text(kMessageList), HasSubstr(gameText(kGreeting, kSender, kVipLevelOfSender)));
  EXPECT_THAT(text(kMessageList), testing::Not(HasSubstr(kVipIsHere)));
  tap(kGuildTab);
  run(0.3f);
  EXPECT_THAT(text(kMessageList), HasSubstr(kVipIsHere)) << "the code only has a meaning in the channel of the world";
}

// The button opens a popup about the transport of goods that needs help. This is useful for the caller, too.
TEST_F(Chat, OwnCallForHelpHasTheHelpButton) {
  constexpr uint32_t kEscortTeam = 7;
  constexpr int kMap = 1;
  g_guildChat.askForHelp(kEscortTeam, kMap);
  tap("chat");
  tap(kGuildTab);
  run(0.3f);
  EXPECT_TRUE(find("help"));
}

// The SDK also uploads discarded recordings, but the game must not send them.
TEST_F(Chat, ShortAndCancelledRecordingsAreDiscarded) {
  constexpr float kTooShort = 0.1f, kLongEnough = 2;    // seconds
  constexpr engine::Point kOutsideButton = {240, 400};  // lifting the finger there cancels the recording
  tap("chat");
  hold(kMicrophone, kTooShort);
  reportUpload("http://voice/1");
  hold(kMicrophone, kLongEnough, kOutsideButton);
  reportUpload("http://voice/2");
  EXPECT_EQ(count(StopRecording), 2) << "the game must end both recordings";
  EXPECT_EQ(count(SendVoice), 0);
  EXPECT_TRUE(g_worldChat.messages().empty());
}

TEST_F(Chat, OtherFingersDoNotEndARecording) {
  constexpr int kRecordingFinger = 0, kOtherFinger = 1;
  constexpr engine::Point kMiddleOfScreen{240, 400};
  tap("chat");
  auto& touches = engine::director().touches();
  const engine::Point microphone = engine::middleOf(*find(kMicrophone));
  touches.began(kRecordingFinger, microphone);
  for (const engine::Point tappedPoint : {kMiddleOfScreen, microphone}) {
    run(0.5f);
    touches.began(kOtherFinger, tappedPoint);
    touches.ended(kOtherFinger, tappedPoint);
    EXPECT_TRUE(g_recorder.isRecording()) << "only the finger that began the recording may end it";
  }
  touches.ended(kRecordingFinger, microphone);
  reportUpload("http://voice/1");
  EXPECT_EQ(count(SendVoice), 1);
}

TEST_F(Chat, OtherFilesAreNotPlayedAsRecordings) {
  ChatMessage message{.kind = ChatMessage::Voice, .text = "http://voice/1", .file = "../../Music.bin"};
  EXPECT_FALSE(g_recorder.play(message)) << "the file is in another folder";
  message.file = "Music.bin";
  EXPECT_FALSE(g_recorder.play(message)) << "the file isn't a recording";
  EXPECT_EQ(count(StartPlaying), 0);
}

TEST_F(Chat, ReceivedRecordingIsShownWithItsLength) {
  tap("chat");
  receiveRecording();
  run(0.2f);
  EXPECT_THAT(text(kMessageList), HasSubstr(kLengthOfRecording));
  saveGalleryPicture("chat_voice.png");
}

TEST_F(Chat, RecordingPlaysToItsEndAlthoughThePlayerTapsItAgain) {
  tap("chat");
  receiveRecording();
  run(0.2f);
  tap("bubble");
  tap("bubble");
  EXPECT_EQ(count(StartPlaying), 1) << "the second tap must not start the recording again";
  EXPECT_TRUE(isRecordingPlaying());
  endPlayback();
  EXPECT_FALSE(isRecordingPlaying());
}

// The SDK also uploads discarded recordings. Its reports come in the order of the recordings, but don't name them.
TEST_F(Chat, SlowUploadsDoNotMixUpSentAndDiscardedRecordings) {
  constexpr float kSlowUpload = 15;  // seconds
  for (const bool isSent : {kSend, kDiscard, kSend}) {
    ASSERT_TRUE(g_recorder.begin(g_worldChat)) << "the earlier uploads must not keep the player from recording";
    g_recorder.end(isSent);
  }
  run(kSlowUpload);
  reportUpload("http://voice/first");
  reportUpload("http://voice/discarded");
  reportUpload("http://voice/last");
  EXPECT_THAT(sentRecordings(), testing::ElementsAre("http://voice/first", "http://voice/last"));
}

TEST_F(Chat, NewGuildDoesntHearWhatThePlayerHasSaidInTheFormerOne) {
  ASSERT_TRUE(g_recorder.begin(g_guildChat));
  g_recorder.end(kSend);
  g_guildChat.enter("another guild");
  reportUpload("http://voice/1");
  EXPECT_EQ(count(SendVoice), 0) << "the player has changed his guild during the upload";
}

TEST_F(Chat, ExpelledPlayerGetsATipIfHeReturnsToTheTabOfTheGuild) {
  constexpr uint32_t kNoGuildTip = 878;
  tap("chat");
  tap(kGuildTab);
  receiveExpulsionFromGuild();  // the chat changes to the channel of the world
  tap(kGuildTab);
  EXPECT_TRUE(wasTipShown(kNoGuildTip));
}

TEST_F(Chat, MessagesOfUnknownChannelsAreIgnored) {
  receiveMessage("没有人听", "elsewhere");
  EXPECT_TRUE(g_worldChat.messages().empty());
}

}  // namespace
}  // namespace Halvorn
