#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Recorder.h"
#include "Classes/GameLogic/United.h"
#include "sdk/Voice.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

enum Command : uint32_t {
  SayText = 90114,
  SendVoice = 90115,
  Heard = 90116,
  AskHistory = 90117,
  HistoryPage = 90118,
  Record = 102400,
  StopRecording = 102401,
  Uploaded = 102402,
  Play = 102403,
  Played = 102404
};

struct Sent {
  uint32_t command;
  voice::Parameters parameters;
};

class RecordingSdk : public voice::Sdk {
 public:
  void start(const std::string&, const std::string&) override {}
  void send(uint32_t, uint32_t command, const voice::Parameters& parameters) override {
    sent.push_back({command, parameters});
  }
  std::vector<Sent> sent;
};

// A player in the channels "world" and "guild".
class Chat : public HubTest {
 protected:
  void SetUp() override {
    HubTest::SetUp();
    voice::setSdk(sdk_);
    Data::g_united.id = 3;
    Data::g_SWildCard = "world";
    Data::g_UWildCard = "guild";
    enterChats();
    goHome(20);
  }
  void TearDown() override {
    Data::g_united.clean();
    Data::g_SWildCard = Data::g_UWildCard = "";
    enterChats();
    HubTest::TearDown();
    voice::setSdk(std::make_shared<RecordingSdk>());
  }

  int count(uint32_t command) const {
    return static_cast<int>(std::ranges::count(sdk_->sent, command, &Sent::command));
  }
  const voice::Parameters& last(uint32_t command) const {
    const auto found = std::ranges::find(sdk_->sent.rbegin(), sdk_->sent.rend(), command, &Sent::command);
    static const voice::Parameters none;
    return found == sdk_->sent.rend() ? none : found->parameters;
  }

  static voice::Parameters message(uint32_t first, const std::string& text, const std::string& channel = "world",
                                   uint8_t kind = ChatMessage::Text) {
    return {{first, 7u},
            {first + 1, text},
            {first + 2, std::string("云边鹤")},
            {first + 3, std::string("3,0,")},
            {first + 5, kind},
            {first + 6, channel},
            {first + 8, 2450u},
            {first + 9, std::string("a.amr")}};
  }
  static void hear(const std::string& text, const std::string& channel = "world", uint8_t kind = ChatMessage::Text) {
    voice::report(6, Heard, message(1, text, channel, kind));
    run(0.05f);
  }
  static void hold(const char* button, float seconds, engine::Point release = {}) {
    const engine::Node* node = find(button);
    ASSERT_TRUE(node) << button;
    const engine::Point middle = engine::middleOf(*node);
    engine::director().touches().began(0, middle);
    run(seconds);
    engine::director().touches().ended(0, release.x > 0 ? release : middle);
  }

  const std::shared_ptr<RecordingSdk> sdk_ = std::make_shared<RecordingSdk>();
};

TEST_F(Chat, AsksForWhatWasSaidBeforeAndKeepsTheLastMessages) {
  run(2);
  EXPECT_EQ(voice::text(last(AskHistory), 3), "world") << "again and again, until something comes";
  EXPECT_EQ(static_cast<int32_t>(voice::number(last(AskHistory), 2)), -20);
  tap("chat");
  // The slow service answers each question, and the guild is young.
  for (const int first : {30, 0, 30, 10}) {
    voice::Parameters page;
    for (int i = 0; i < 20 && first - i > 0; ++i) {
      voice::Parameters object = message(3, "旧话" + std::to_string(first - i));
      object.push_back({1, static_cast<uint32_t>(first - i)});
      page.push_back({1, object});
    }
    voice::report(6, HistoryPage, page);
    run(0.1f);
  }
  EXPECT_EQ(voice::number(last(AskHistory), 1), 11u) << "the page before";
  ASSERT_EQ(g_worldChat.messages().size(), 30u);
  EXPECT_EQ(g_worldChat.messages().front().text, "旧话1");
  run(1);
  EXPECT_TRUE(find("name"));

  for (int i = 0; i < 100; ++i) {
    hear("第" + std::to_string(i) + "句，江湖路远，侠客慢行，前面的茶馆里可以歇脚。");
  }
  EXPECT_EQ(g_worldChat.messages().size(), ChatChannel::kMostMessages);
  run(1);
  saveGalleryPicture("chat.png");
  EXPECT_THAT(text("m_ContentLayer"), HasSubstr("第99句"));
  EXPECT_THAT(text("m_ContentLayer"), testing::Not(HasSubstr("第55句")));
}

TEST_F(Chat, CutsWhatNobodyCouldHaveTyped) {
  std::string endless;
  for (int i = 0; i < 20000; ++i) {
    endless += "侠";
  }
  voice::Parameters said = message(1, endless);
  said[2].value = endless;
  voice::report(6, Heard, said);
  run(0.05f);
  ASSERT_FALSE(g_worldChat.messages().empty());
  const ChatMessage& heard = g_worldChat.messages().back();
  EXPECT_EQ(heard.name.size(), 24u);
  EXPECT_EQ(heard.text.size(), 255u) << "whole characters";
  hear("前\n\n后");
  EXPECT_EQ(g_worldChat.messages().back().text, "前  后") << "and nobody else out of the window";
}

TEST_F(Chat, WhatIsTypedIsCheckedAndShownAtOnce) {
  tap("chat");
  const auto say = [](const char* text) {
    type("m_pInput", text);
    tap("m_BtnSend");
  };
  for (const char* nothing : {"", "   ", kVipIsHere, kEscortNeedsHelp}) {
    say(nothing);
  }
  say("GM");
  EXPECT_TRUE(wasTipShown(276));
  EXPECT_EQ(count(SayText), 0);
  say("大家好");
  EXPECT_EQ(voice::text(last(SayText), 1), "大家好");
  EXPECT_EQ(voice::text(last(SayText), 2), "world");
  run(0.2f);
  EXPECT_THAT(text("m_ContentLayer"), HasSubstr("大家好"));
}

TEST_F(Chat, WordsForTheGuildStayInTheGuild) {
  hear("帮主说话", "guild");
  EXPECT_TRUE(isMarked("chat", Marker::RedPoint));
  tap("chat");
  run(0.1f);
  EXPECT_TRUE(hasMarker(*find("m_BtnTeamChat"), Marker::RedPoint));
  tap("m_BtnTeamChat");
  run(0.1f);
  EXPECT_FALSE(isMarked("chat", Marker::RedPoint));

  hold("m_BtnVoice", 2);
  tap("m_BtnWordChat");
  run(0.2f);
  voice::report(9, Uploaded, {{1, 2000u}, {2, std::string("http://voice/1")}});
  voice::report(9, Uploaded, {{1, 2000u}, {2, std::string("http://voice/1")}});
  run(0.1f);
  EXPECT_EQ(count(SendVoice), 1);
  EXPECT_EQ(voice::text(last(SendVoice), 3), "guild");
  EXPECT_TRUE(g_worldChat.messages().empty());
  EXPECT_EQ(g_guildChat.messages().size(), 2u);
}

TEST_F(Chat, EachChannelKeepsWhatIsBeingTypedThere) {
  const auto input = [] { return dynamic_cast<engine::EditBox*>(find("m_pInput")); };
  const auto typed = [&] { return input()->text(); };
  tap("chat");
  type("m_pInput", "大家");
  tap("m_BtnTeamChat");
  EXPECT_EQ(typed(), "");
  type("m_pInput", "帮主不公");
  tap("btnClose");
  tap("chat");
  EXPECT_EQ(typed(), "大家");
  tap("m_BtnTeamChat");
  EXPECT_EQ(typed(), "帮主不公");

  input()->attach();
  receive(21, 12, peer::Body().zeros(15));  // expelled, in the middle of a sentence
  engine::keyboard::insertText("，我走");
  tap("m_BtnSend");
  EXPECT_EQ(count(SayText), 0) << "nothing that he has not just typed there";
  g_guildChat.enter("another guild");
  EXPECT_EQ(g_guildChat.draft, "");
}

TEST_F(Chat, ReturnSendsUnlessSomethingHasOpenedAbove) {
  tap("chat");
  tap("m_pInput");
  engine::keyboard::insertText("大家好");
  engine::keyboard::pressReturn();
  EXPECT_EQ(voice::text(last(SayText), 1), "大家好");
  engine::keyboard::insertText("有人");
  showConfirmationBox({.text = "?"});
  engine::keyboard::pressReturn();
  EXPECT_EQ(count(SayText), 1);
  EXPECT_EQ(g_worldChat.draft, "有人");
}

TEST_F(Chat, CallsForHelpCountInTheGuildAndGuestsOfHonourInTheWorld) {
  for (const char* channel : {"world", "guild"}) {
    hear(kVipIsHere, channel);
    hear(kEscortNeedsHelp, channel);
  }
  tap("chat");
  run(0.3f);
  EXPECT_FALSE(find("help"));
  EXPECT_THAT(text("m_ContentLayer"), testing::Not(HasSubstr(kVipIsHere)));
  tap("m_BtnTeamChat");
  run(0.3f);
  EXPECT_TRUE(find("help"));
  EXPECT_THAT(text("m_ContentLayer"), HasSubstr(kVipIsHere));
}

TEST_F(Chat, OnesOwnCallForHelpCanBeAnsweredToo) {
  g_guildChat.askForHelp(7, 1);
  tap("chat");
  tap("m_BtnTeamChat");
  run(0.3f);
  EXPECT_TRUE(find("help"));
}

TEST_F(Chat, ASlipOfTheFingerIsNotSent) {
  tap("chat");
  hold("m_BtnVoice", 0.1f);
  voice::report(9, Uploaded, {{1, 100u}, {2, std::string("http://voice/1")}});
  run(0.1f);
  hold("m_BtnVoice", 2, {240, 400});
  voice::report(9, Uploaded, {{1, 2000u}, {2, std::string("http://voice/2")}});
  run(0.1f);
  EXPECT_EQ(count(StopRecording), 2);
  EXPECT_EQ(count(SendVoice), 0);
  EXPECT_TRUE(g_worldChat.messages().empty());
}

TEST_F(Chat, ARecordingGoesOnWhateverOtherFingersDo) {
  tap("chat");
  auto& touches = engine::director().touches();
  const engine::Point microphone = find("m_BtnVoice")->toWorldSpace({20, 20});
  touches.began(0, microphone);
  for (const engine::Point other : {engine::Point{20, 30}, microphone}) {
    run(0.5f);
    touches.began(1, other);
    touches.ended(1, other);
    EXPECT_TRUE(g_recorder.isRecording());
  }
  touches.ended(0, microphone);
  voice::report(9, Uploaded, {{1, 1000u}, {2, std::string("http://voice/1")}});
  run(0.1f);
  EXPECT_EQ(count(SendVoice), 1);
}

TEST_F(Chat, PlaysOneRecordingAtATimeAndOnlyFromItsFolder) {
  ChatMessage message{.kind = ChatMessage::Voice, .text = "http://voice/1", .file = "../../Music.bin"};
  EXPECT_FALSE(g_recorder.play(message));
  message.file = "Music.bin";
  EXPECT_FALSE(g_recorder.play(message));
  EXPECT_EQ(count(Play), 0);
  tap("chat");
  hear("http://voice/1", "world", ChatMessage::Voice);
  run(0.2f);
  EXPECT_THAT(text("m_ContentLayer"), HasSubstr("2.0s"));
  saveGalleryPicture("chat_voice.png");
  tap("bubble");
  tap("bubble");
  EXPECT_EQ(count(Play), 1);
  EXPECT_TRUE(g_recorder.isPlaying());
  voice::report(9, Played, {});
  run(0.1f);
  EXPECT_FALSE(g_recorder.isPlaying());
}

TEST_F(Chat, RecordingsAreSentInTheirOrderHoweverLongTheirUploadsTake) {
  for (int i = 0; i < 3; ++i) {
    ASSERT_TRUE(g_recorder.begin(g_worldChat)) << "while others are on their way";
    g_recorder.end(i != 1);  // the second one is thrown away
  }
  run(15);
  for (const char* url : {"http://voice/1", "http://voice/2", "http://voice/3"}) {
    voice::report(9, Uploaded, {{1, 2000u}, {2, std::string(url)}});
  }
  run(0.1f);
  std::vector<std::string> sent;
  for (const Sent& each : sdk_->sent) {
    if (each.command == SendVoice) sent.push_back(voice::text(each.parameters, 1));
  }
  EXPECT_THAT(sent, testing::ElementsAre("http://voice/1", "http://voice/3"));

  ASSERT_TRUE(g_recorder.begin(g_guildChat));
  g_recorder.end(true);
  g_guildChat.enter("another guild");
  voice::report(9, Uploaded, {{1, 2000u}, {2, std::string("http://voice/4")}});
  run(0.1f);
  EXPECT_EQ(count(SendVoice), 2) << "what was said in one guild is not for the next one";
}

TEST_F(Chat, AGuildIsNeededForItsChannel) {
  tap("chat");
  tap("m_BtnTeamChat");
  receive(21, 12, peer::Body().zeros(15));  // expelled
  tap("m_BtnTeamChat");
  EXPECT_TRUE(wasTipShown(878));
  hear("没有人听", "elsewhere");
  EXPECT_TRUE(g_worldChat.messages().empty());
}

}  // namespace
}  // namespace Halvorn
