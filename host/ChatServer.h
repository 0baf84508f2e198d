#pragma once

#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "sdk/Voice.h"

// Plays the chat's servers, so that the desktop has somebody to talk to: channels with a history, players who say
// something now and then, and answer when spoken to. In a guild's, somebody needs help with an escort. Recordings are
// "uploaded" and "played" by waiting a moment.
class ChatServer : public Halvorn::voice::Sdk {
 public:
  ChatServer();
  ~ChatServer() override;

  void start(const std::string& applicationId, const std::string& folder) override;
  void send(uint32_t type, uint32_t command, const Halvorn::voice::Parameters& parameters) override;

 private:
  using Clock = std::chrono::steady_clock;
  struct Line {
    uint32_t index, speaker;
    std::string text, extra;
  };
  static Halvorn::voice::Parameters message(uint32_t first, const Line& line, const std::string& channel);

  // All of them with the lock held.
  void after(std::chrono::milliseconds wait, std::function<void()> task);
  void open(const std::string& channel, bool isGuild);
  void chatter(const std::string& channel);  // now and then, for ever
  void speak(const std::string& channel);
  void sendHistory(const std::string& channel, uint32_t before, uint32_t count);

  void run();  // in the thread

  std::mutex lock_;
  std::condition_variable changed_;
  std::multimap<Clock::time_point, std::function<void()>> tasks_;
  std::map<std::string, std::vector<Line>> channels_;  // by id, oldest line first
  std::mt19937 random_;
  Clock::time_point recordingSince_;
  bool ends_ = false;
  std::thread thread_;
};
