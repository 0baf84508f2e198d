#pragma once

#include <deque>
#include <string>

#include "Classes/Base/Chat.h"
#include "sdk/Voice.h"

namespace Halvorn {

// Records and plays the voice messages of the chat. Only one message is recorded or played at a time, and the music
// pauses meanwhile. The SDK does the work and uploads each recording when it has ended.
class Recorder {
 public:
  // Starts a recording for the channel. Returns false while a message is being played or recorded.
  bool begin(ChatChannel& channel);

  // Ends the recording. If `send` is true, the message appears in the channel, and is sent once it is uploaded.
  void end(bool send);
  bool isRecording() const { return isRecording_; }
  float seconds() const { return seconds_; }  // since the recording began

  // Plays a voice message. Returns false if its file isn't a recording, or while a message is being played or recorded.
  bool play(const ChatMessage& message);
  void stopPlaying();
  bool isPlaying() const { return isPlaying_; }

  // Call this in every frame.
  void update(float dt);

  // The SDK's type for the commands and reports of recordings.
  static constexpr uint32_t kSdkType = 9;
  void onSdkReport(uint32_t command, const voice::Parameters& in);

 private:
  struct Recording {
    ChatChannel* channel = nullptr;
    std::string channelId;  // of the channel when the recording began
    std::string file;
    bool isSent = false;  // false: the player has discarded it
    float secondsSinceEnd = 0;
  };
  void onUploaded(float seconds, const std::string& url);

  Recording current_;
  float seconds_ = 0;
  long long timeOfLastFile_ = 0;
  bool isRecording_ = false;
  bool isPlaying_ = false;

  // Recordings that the SDK is uploading. It reports them in this order.
  std::deque<Recording> uploads_;
};
inline Recorder g_recorder;

}  // namespace Halvorn
