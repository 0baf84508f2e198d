#include "host/ChatServer.h"

#include <algorithm>
#include <array>
#include <fstream>
#include <ranges>
#include <span>

namespace voice = Halvorn::voice;
using namespace std::chrono_literals;

namespace {

enum Type : uint32_t { Account = 1, Channel = 6, Voice = 9 };
enum Command : uint32_t {
  LoggedIn = 69633,
  LogIn = 69634,
  SayText = 90114,
  SendVoice = 90115,
  Heard = 90116,
  AskHistory = 90117,
  HistoryPage = 90118,
  StartRecording = 102400,
  StopRecording = 102401,
  Uploaded = 102402,
  Play = 102403,
  Played = 102404
};

constexpr uint32_t kPlayer = 1;  // the chat's own number for who plays here; the others follow
constexpr uint8_t kRecording = 1, kText = 2;
// These texts mean something to the game.
constexpr const char* kVipIsHere = "@0xffff";
constexpr const char* kEscortNeedsHelp = "@0xfffe";
struct Speaker {
  const char* name;
  uint32_t vip;
};
constexpr std::array kSpeakers = {Speaker{"云边鹤影", 2}, Speaker{"卖刀不卖鞘", 3}, Speaker{"青衫客", 4},
                                  Speaker{"晚晴未晚", 5}, Speaker{"醉卧沙场", 12},  Speaker{"铁匠老王", 0},
                                  Speaker{"江南雨", 1}};
constexpr size_t kGuestOfHonour = 4;
constexpr std::array kLines = {"有人一起打首领吗？",
                               "刚出了一把紫剑，手都在抖。",
                               "落霞镇的桂花酿涨价了。",
                               "帮派招人，十八级以上，来者不拒。",
                               "今天的签到别忘了领。",
                               "请问元神要练到几级才值得？",
                               "擂台第一那位，求放过。",
                               "收寒铁砂，价格好说。",
                               "刚入江湖，请各位前辈多多关照。",
                               "昨晚护送又被劫了，气煞我也。",
                               "心魔第三关怎么过？",
                               "多带两瓶金疮药，慢慢磨。"};
constexpr std::array kGuildLines = {"今天谁还没来聚义？帮主要点名了。", "护送的兄弟回来了没有？",
                                    "帮派首领还差一口气，快来补刀！",   "贡献攒够了，终于换到那把刀。",
                                    "新来的兄弟，有事尽管问。",         "后山的草药熟了，谁有空去采？",
                                    "帮派又升了一级，今晚喝两杯！",     "明天一起练功，别迟到。",
                                    "多谢昨天帮我护送的几位。",         "资金还差一点就能修营地了。"};

// Channels are named after their server, and those of guilds end with the guild's number: host_port_107.
bool isGuild(const std::string& channel) { return std::ranges::count(channel, '_') >= 2; }

std::span<const char* const> linesOf(const std::string& channel) {
  return isGuild(channel) ? std::span<const char* const>(kGuildLines) : kLines;
}

}  // namespace

voice::Parameters ChatServer::message(uint32_t first, const Line& line, const std::string& channel) {
  const bool own = line.speaker == kPlayer;  // whose name the game knows
  const Speaker speaker = own ? Speaker{"", 0} : kSpeakers.at(line.speaker - kPlayer - 1);
  return {{first, line.speaker},
          {first + 1, line.text},
          {first + 2, std::string(speaker.name)},
          {first + 3, own ? line.more : std::to_string(speaker.vip) + ",0," + line.more},
          {first + 5, line.milliseconds ? kRecording : kText},
          {first + 6, channel},
          {first + 8, line.milliseconds},
          {first + 9, std::to_string(line.index) + ".amr"}};
}

// Now and then a recording, and a guest of honour. In a guild somebody needs help for an escort instead: its number and
// its road stand behind the usual values.
ChatServer::Line ChatServer::lineSaidBefore(uint32_t index, const std::string& channel) {
  const auto said = linesOf(channel);
  Line line{index, kPlayer + 1 + index % static_cast<uint32_t>(kSpeakers.size()), said[index % said.size()]};
  if (index % 20 == 17) {
    line.text = "http://127.0.0.1/voice/1.amr";
    line.milliseconds = 4200;
  } else if (index % 20 == 19) {
    line.text = isGuild(channel) ? kEscortNeedsHelp : kVipIsHere;
    if (isGuild(channel)) {
      line.more = std::to_string(1 + index / 20 % 100) + ",2";  // another one each time
    } else {
      line.speaker = kPlayer + 1 + kGuestOfHonour;
    }
  }
  return line;
}

ChatServer::ChatServer(std::filesystem::path file) : file_(std::move(file)) {
  try {
    if (std::ifstream kept(file_); kept) nlohmann::json::parse(kept).get_to(said_);
  } catch (const nlohmann::json::exception&) {  // damaged: as if nobody had said a word
    said_.clear();
  }
  thread_ = std::thread([this] { run(); });
}

ChatServer::~ChatServer() {
  {
    const std::lock_guard held(lock_);
    ends_ = true;
  }
  changed_.notify_one();
  thread_.join();
}

void ChatServer::start(const std::string&, const std::string&) {}

void ChatServer::send(uint32_t type, uint32_t command, const voice::Parameters& parameters) {
  const std::lock_guard held(lock_);
  if (type == Account && command == LogIn) {
    logIn(parameters);
  } else if (type == Channel && command == AskHistory) {
    const auto count = static_cast<int32_t>(voice::number(parameters, 2));
    after(100ms, [this, channel = voice::text(parameters, 3), before = voice::number(parameters, 1), count] {
      sendHistory(channel, before, static_cast<uint32_t>(std::abs(count)));
    });
  } else if (type == Channel && (command == SayText || command == SendVoice)) {
    const bool isText = command == SayText;
    const Words words{voice::text(parameters, isText ? 2 : 3), voice::text(parameters, 1),
                      isText ? 0 : voice::number(parameters, 2), voice::text(parameters, isText ? 3 : 5)};
    hear(words);
    said_[player_].push_back(words);
    std::ofstream(file_) << nlohmann::json(said_);
    after(1500ms, [this, channel = words.channel] { speak(channel); });
  } else if (type == Voice && command == StartRecording) {
    recordingSince_ = Clock::now();
  } else if (type == Voice && command == StopRecording) {
    const auto duration = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - recordingSince_);
    after(400ms, [milliseconds = static_cast<uint32_t>(duration.count())] {
      voice::report(Voice, Uploaded, {{1, milliseconds}, {2, std::string("http://127.0.0.1/voice/1.amr")}});
    });
  } else if (type == Voice && command == Play) {
    after(2s, [] { voice::report(Voice, Played, {{1, 0u}, {2, std::string("end")}}); });
  }
}

void ChatServer::after(std::chrono::milliseconds wait, std::function<void()> task) {
  tasks_.emplace(Clock::now() + wait, std::move(task));
  changed_.notify_one();
}

void ChatServer::logIn(const voice::Parameters& parameters) {
  const auto who = nlohmann::json::parse(voice::text(parameters, 1), nullptr, false);
  const std::string player = who.is_object() ? who.value("uid", "") : "";
  if (std::exchange(player_, player) != player) channels_.clear();  // the words of another one are not his
  after(50ms, [] { voice::report(Account, LoggedIn, {{5, kPlayer}}); });
  for (const voice::Parameter& parameter : parameters) {
    const auto* id = std::get_if<std::string>(&parameter.value);
    if (parameter.tag == 3 && id) open(*id);
  }
}

void ChatServer::hear(const Words& words) {
  std::vector<Line>& lines = channels_[words.channel];
  lines.push_back({lines.empty() ? 1 : lines.back().index + 1, kPlayer, words.text, words.milliseconds, words.more});
}

void ChatServer::open(const std::string& channel) {
  constexpr uint32_t kSaidBefore = 100;
  std::vector<Line>& lines = channels_[channel];
  if (!lines.empty()) return;
  for (uint32_t i = 1; i <= kSaidBefore; ++i) {
    lines.push_back(lineSaidBefore(i, channel));
  }
  for (const Words& words : said_[player_]) {
    if (words.channel == channel) hear(words);
  }
  if (chatters_.insert(channel).second) after(8s, [this, channel] { chatter(channel); });
}

void ChatServer::chatter(const std::string& channel) {
  speak(channel);
  const uint32_t least = isGuild(channel) ? 180 : 10;  // whatever the guild says lights up the player's chat
  after(std::chrono::seconds(least + random_() % (2 * least)), [this, channel] { chatter(channel); });
}

void ChatServer::speak(const std::string& channel) {
  std::vector<Line>& lines = channels_[channel];
  const auto any = [this](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random_); };
  Line line{lines.empty() ? 1 : lines.back().index + 1, kPlayer + 1 + static_cast<uint32_t>(any(kSpeakers.size())), ""};
  // Nobody repeats what has just been said, nor himself.
  constexpr size_t kJustSaid = 5;
  const auto isStale = [&] {
    const auto own = std::ranges::find(lines.rbegin(), lines.rend(), line.speaker, &Line::speaker);
    const auto justSaid = lines | std::views::reverse | std::views::take(kJustSaid);
    return (own != lines.rend() && own->text == line.text) || std::ranges::count(justSaid, line.text, &Line::text) > 0;
  };
  const auto sayings = linesOf(channel);
  do {
    line.text = sayings[any(sayings.size())];
  } while (isStale());
  lines.push_back(line);
  voice::report(Channel, Heard, message(1, line, channel));
}

// The newest first, from the one before that index on; 0 for the latest.
void ChatServer::sendHistory(const std::string& channel, uint32_t before, uint32_t count) {
  const std::vector<Line>& lines = channels_[channel];
  voice::Parameters page;
  for (auto line = lines.rbegin(); line != lines.rend() && page.size() < count; ++line) {
    if (before != 0 && line->index >= before) continue;
    voice::Parameters object = message(3, *line, channel);
    object.push_back({1, line->index});
    page.push_back({1, std::move(object)});
  }
  voice::report(Channel, HistoryPage, std::move(page));
}

void ChatServer::run() {
  std::unique_lock held(lock_);
  while (!ends_) {
    if (tasks_.empty()) {
      changed_.wait(held);
    } else if (const auto due = tasks_.begin()->first; due > Clock::now()) {
      changed_.wait_until(held, due);
    } else {
      const auto task = std::move(tasks_.extract(tasks_.begin()).mapped());
      task();
    }
  }
}
