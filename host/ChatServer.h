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

// Takes the place of the voice SDK and its servers, so that the chat works on the desktop. Bots talk in the channels
// and answer the player. Voice messages are silent: recording, uploading and playing them only takes some time.
//
// The player's own messages are saved in a file, but not those of the bots.
class ChatServer : public Halvorn::voice::Sdk {
 public:
  explicit ChatServer(std::filesystem::path file);
  ~ChatServer() override;

  void start(const std::string& applicationId, const std::string& folder) override;
  void send(uint32_t type, uint32_t command, const Halvorn::voice::Parameters& parameters) override;

 private:
  using Clock = std::chrono::steady_clock;

  struct Message {
    uint32_t index;  // grows with each message of the channel
    uint32_t senderId;
    std::string text;           // for a voice message, the URL of the recording
    uint32_t milliseconds = 0;  // length of the recording, or 0 for a text
    std::string extra;          // further numbers: see Classes/Base/Chat.cpp
  };

  // A message of the player, as it is saved.
  struct SavedMessage {
    std::string channelId;
    std::string text;
    uint32_t milliseconds = 0;
    std::string extra;

    friend void to_json(nlohmann::json& json, const SavedMessage& message) {
      json = {{"channel", message.channelId},
              {"text", message.text},
              {"milliseconds", message.milliseconds},
              {"more", message.extra}};
    }
    friend void from_json(const nlohmann::json& json, SavedMessage& message) {
      json.at("channel").get_to(message.channelId);
      json.at("text").get_to(message.text);
      json.at("milliseconds").get_to(message.milliseconds);
      json.at("more").get_to(message.extra);
    }
  };

  static Halvorn::voice::Parameters toParameters(const Message& message, const std::string& channelId,
                                                 uint32_t firstTag);
  static Message oldBotMessage(uint32_t index, const std::string& channelId);
  static uint32_t nextIndex(const std::vector<Message>& messages);
  static bool isRepetition(const Message& message, const std::vector<Message>& messages);

  void runThread();

  // --- Functions whose callers have locked the mutex ---

  void logIn(const Halvorn::voice::Parameters& parameters);
  void openChannel(const std::string& channelId);
  void requestHistory(const Halvorn::voice::Parameters& parameters);
  void sendHistory(const std::string& channelId, uint32_t endIndex, size_t count);

  void receiveMessage(const SavedMessage& message);
  void addPlayerMessage(const SavedMessage& message);
  void sendBotMessage(const std::string& channelId);
  void sendBotMessagesForever(const std::string& channelId);

  void stopRecording();
  void runLater(std::chrono::milliseconds delay, std::function<void()> task);

  const std::filesystem::path file_;

  std::mutex mutex_;                                                // protects all following members
  std::map<std::string, std::vector<SavedMessage>> savedMessages_;  // by the player's role id
  std::string roleId_;                                              // of the player who is logged in
  std::map<std::string, std::vector<Message>> channels_;            // by id, with the oldest message first
  std::set<std::string> channelsWithBots_;                          // in which sendBotMessagesForever runs
  std::mt19937 random_;
  Clock::time_point recordingBegin_;

  std::multimap<Clock::time_point, std::function<void()>> tasks_;  // for the thread, by the time when they are due
  std::condition_variable tasksChanged_;                           // also signals the end
  bool isEnding_ = false;
  std::thread thread_;
};
