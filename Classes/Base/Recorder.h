#pragma once

#include <deque>
#include <string>

#include "Classes/Base/Chat.h"
#include "sdk/Voice.h"

namespace Halvorn {

// Records and plays the voice messages of the chat by means of the voice SDK. Only one message is recorded or played at
// a time, and the music pauses meanwhile. At the end of each recording, the SDK begins to upload it.
class Recorder {
 public:
  // Starts a recording for the channel. Returns false while a message is being played or recorded.
  bool begin(ChatChannel& channel);

  // Ends the recording. If `send` is true, the player sees the message at once, and the others see it after the upload.
  // Otherwise the recording is discarded.
  void end(bool send);
  bool isRecording() const { return isRecording_; }
  // Returns the length of the running recording.
  float seconds() const { return secondsSinceBegin_; }

  // Plays a voice message. Returns false if its file isn't a recording, or while a message is being played or recorded.
  bool play(const ChatMessage& message);
  void stopPlaying();
  bool isPlaying() const { return isPlaying_; }

  // Call this in every frame.
  void update(float dt);

  // Handles a report of the SDK about recordings. Such reports have the type kSdkType.
  static constexpr uint32_t kSdkType = 9;
  void onSdkReport(uint32_t command, const voice::Parameters& in);

 private:
  struct Recording {
    ChatChannel* channel = nullptr;
    std::string channelId;  // channel's id when the recording began
    std::string file;
    bool isDiscarded = false;
    float secondsSinceEnd = 0;
  };
  void onUploaded(float seconds, const std::string& url);

  bool isPlaying_ = false;
  bool isRecording_ = false;
  Recording current_;
  float secondsSinceBegin_ = 0;
  long long timeOfLastFile_ = 0;  // Unix time in the last file's name

  // Recordings whose upload hasn't ended, oldest first. The SDK reports the ends in the same order.
  std::deque<Recording> uploads_;
};
inline Recorder g_recorder;

}  // namespace Halvorn
