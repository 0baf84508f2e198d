#pragma once

#include <deque>
#include <string>

#include "Classes/Base/Chat.h"
#include "sdk/Voice.h"

namespace Halvorn {

// Says things aloud in the chat. One recording at a time; the music waits. The SDK uploads them in their order.
class Recorder {
 public:
  // False while a message is played, or another one recorded.
  bool begin(ChatChannel& channel);
  void end(bool send);  // in the channel in which it began
  bool isRecording() const { return isRecording_; }
  float seconds() const { return seconds_; }  // of the recording

  // False for a file that is no recording, or lies elsewhere, and while another one plays.
  bool play(const ChatMessage& message);
  bool isPlaying() const { return isPlaying_; }
  void stopPlaying();

  void update(float dt);
  void report(uint32_t command, const voice::Parameters& in);  // what the SDK tells of voices

 private:
  void uploaded(float seconds, const std::string& url);

  struct Recording {
    ChatChannel* channel = nullptr;
    std::string channelId;  // where it leads to another one by now, nobody there has to hear it
    std::string file;
    bool wanted = false;  // or else its upload is for nothing
    float age = 0;        // since it has ended
  };
  Recording current_;
  std::deque<Recording> uploads_;
  float seconds_ = 0;
  long long lastName_ = 0;
  bool isRecording_ = false, isPlaying_ = false;
};
inline Recorder g_recorder;

}  // namespace Halvorn
