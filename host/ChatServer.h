#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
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

// Takes the place of the voice SDK and its servers, so that the chat works on the desktop. Bots write messages in the
// chat's channels and answer the player. Voice messages have no sound: recording, uploading and playing one only takes
// time.
//
// The player's own messages are saved in a file, separately for each role. The messages of the bots aren't saved.
class ChatServer : public Halvorn::voice::Sdk {
 public:
  explicit ChatServer(std::filesystem::path file);
  ~ChatServer() override;

  void start(const std::string& applicationId, const std::string& folder) override;
  void send(uint32_t type, uint32_t command, const Halvorn::voice::Parameters& parameters) override;

 private:
  using Clock = std::chrono::steady_clock;

  // A message in a channel.
  struct Message {
    uint32_t index;  // grows with each message of the channel
    uint32_t senderId;
    std::string text;           // text, or URL of a voice message's recording
    uint32_t milliseconds = 0;  // length of the recording; 0 for a text message
    // Numbers between commas: see "The extra text" in Classes/Base/Chat.cpp. In messages of bots, the first two numbers
    // are missing. toParameters adds them.
    std::string extra;
  };

  // A message of the player, as the game sends it and as the file contains it.
  struct PlayerMessage {
    std::string channelId;
    std::string text;
    uint32_t milliseconds = 0;
    std::string extra;

    // The keys must stay the same, because the saved files of players contain them.
    friend void to_json(nlohmann::json& json, const PlayerMessage& message) {
      json = {{"channel", message.channelId},
              {"text", message.text},
              {"milliseconds", message.milliseconds},
              {"more", message.extra}};
    }
    friend void from_json(const nlohmann::json& json, PlayerMessage& message) {
      json.at("channel").get_to(message.channelId);
      json.at("text").get_to(message.text);
      json.at("milliseconds").get_to(message.milliseconds);
      json.at("more").get_to(message.extra);
    }
  };

  void runThread();

  // --- Functions that need the mutex: their callers have locked it ---

  void runLater(std::chrono::milliseconds delay, std::function<void()> task);

  // Handle the commands of the game.
  void handleLogin(const Halvorn::voice::Parameters& parameters);
  void handleHistoryRequest(const Halvorn::voice::Parameters& parameters);
  void handleText(const Halvorn::voice::Parameters& parameters);
  void handleVoiceMessage(const Halvorn::voice::Parameters& parameters);
  void handleRecordingEnd();

  void openChannel(const std::string& channelId);
  void sendHistory(const std::string& channelId, uint32_t endIndex, size_t maxCount);

  void receiveMessage(const PlayerMessage& message);
  void addToChannel(const PlayerMessage& message);
  void sendBotMessage(const std::string& channelId);
  void sendBotMessagesForever(const std::string& channelId);

  // --- Functions without side effects ---

  static uint32_t nextIndex(const std::vector<Message>& messages);
  static Message oldBotMessage(uint32_t index, const std::string& channelId);
  static bool isRepetition(const Message& message, const std::vector<Message>& messages);
  static Halvorn::voice::Parameters toParameters(const Message& message, const std::string& channelId,
                                                 uint32_t firstTag);

  const std::filesystem::path file_;

  std::mutex mutex_;  // protects all following members

  std::map<std::string, std::vector<PlayerMessage>> savedMessages_;  // messages by role id
  std::string roleId_;                                               // role id of the logged-in player
  std::map<std::string, std::vector<Message>> channels_;             // messages by channel id, oldest first
  std::set<std::string> channelsWithBots_;  // ids of channels in which bots write by themselves
  std::mt19937 random_;
  Clock::time_point recordingBegin_;

  // Tasks for the thread, by the time at which each task is due.
  std::multimap<Clock::time_point, std::function<void()>> tasks_;
  bool isEnding_ = false;
  std::condition_variable wakeThread_;  // signalled when a task is added, and when the thread must end
  std::thread thread_;
};
