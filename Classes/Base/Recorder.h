#pragma once

#include <string>

#include "Classes/Base/Chat.h"
#include "sdk/Voice.h"

namespace Halvorn {

// Says things aloud in the chat. One recording at a time; the music waits.
class Recorder {
 public:
  // False while a message is played, or the last recording is still on its way.
  bool begin(ChatChannel& channel);
  void end(bool send);  // in the channel in which it began
  bool isRecording() const { return state_ == State::Recording; }
  float seconds() const { return sinceState_; }  // of the recording

  // False for a name that leads out of the folder for recordings, or while another one plays.
  bool play(const ChatMessage& message);
  bool isPlaying() const { return isPlaying_; }
  void stopPlaying();

  void update(float dt);
  void report(uint32_t command, const voice::Parameters& in);  // what the SDK tells of voices

 private:
  void uploaded(float seconds, const std::string& url);

  enum class State { Idle, Recording, Uploading } state_ = State::Idle;
  ChatChannel* channel_ = nullptr;
  std::string file_;
  float sinceState_ = 0;
  bool wanted_ = false, isPlaying_ = false;
};
inline Recorder g_recorder;

}  // namespace Halvorn
