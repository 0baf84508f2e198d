#pragma once

#include <condition_variable>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <random>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "sdk/Voice.h"

// Plays the chat's servers, so that the desktop has somebody to talk to: channels with a history, players who say
// something now and then, and answer when spoken to. Recordings are "uploaded" and "played" by waiting a moment. What
// each player has said is kept in the file.
class ChatServer : public Halvorn::voice::Sdk {
 public:
  explicit ChatServer(std::filesystem::path file);
  ~ChatServer() override;

  void start(const std::string& applicationId, const std::string& folder) override;
  void send(uint32_t type, uint32_t command, const Halvorn::voice::Parameters& parameters) override;

 private:
  using Clock = std::chrono::steady_clock;
  struct Line {
    uint32_t index, speaker;
    std::string text;
    uint32_t milliseconds = 0;  // of a recording
    std::string more;           // for the game
  };
  struct Words {
    std::string channel, text;
    uint32_t milliseconds = 0;
    std::string more;
    NLOHMANN_DEFINE_TYPE_INTRUSIVE(Words, channel, text, milliseconds, more)
  };
  static Halvorn::voice::Parameters message(uint32_t first, const Line& line, const std::string& channel);
  static Line lineSaidBefore(uint32_t index, const std::string& channel);

  // All of them with the lock held.
  void after(std::chrono::milliseconds wait, std::function<void()> task);
  void logIn(const Halvorn::voice::Parameters& parameters);
  void open(const std::string& channel);
  void hear(const Words& words);             // from who plays here
  void chatter(const std::string& channel);  // now and then, for ever
  void speak(const std::string& channel);
  void sendHistory(const std::string& channel, uint32_t before, uint32_t count);

  void run();  // in the thread

  const std::filesystem::path file_;
  std::map<std::string, std::vector<Words>> said_;  // by the player's id
  std::string player_;
  std::mutex lock_;
  std::condition_variable changed_;
  std::multimap<Clock::time_point, std::function<void()>> tasks_;
  std::map<std::string, std::vector<Line>> channels_;  // by id, oldest line first
  std::set<std::string> chatters_;                     // where people speak by themselves
  std::mt19937 random_;
  Clock::time_point recordingSince_;
  bool ends_ = false;
  std::thread thread_;
};
