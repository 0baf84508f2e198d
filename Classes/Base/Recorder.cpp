#include "Classes/Base/Recorder.h"

#include <ctime>
#include <utility>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Report.h"
#include "Classes/NetWork/GameNet.h"
#include "engine/Audio.h"

namespace Halvorn {
namespace {

constexpr uint32_t kVoice = 9;  // the SDK's type for what is said aloud, and its commands
enum VoiceCommand { Record = 102400, StopRecording, Uploaded, Play, Played, StopPlaying };

std::string recordingPath(const std::string& file) { return formatText("%s/%s", Config::VoPath, file); }

// Others send names of files, too.
bool isPlainName(const std::string& file) {
  return !file.empty() && file.find_first_of("/\\") == file.npos && file != "." && file != "..";
}

void resumeMusicSoon() {
  Game::g_RootScene->scheduleOnce("music after voice", 0.3f, [](float) {
    if (Sound::g_bMusicVolumeValid && !g_recorder.isRecording() && !g_recorder.isPlaying())
      engine::audio::resumeMusic();
  });
}

}  // namespace

bool Recorder::begin(ChatChannel& channel) {
  if (isPlaying_ || state_ != State::Idle) return false;
  state_ = State::Recording;
  sinceState_ = 0;
  channel_ = &channel;
  file_ = formatText("%d%d%d%lld.amr", Config::g_iPlatfromID, GameNet::g_ServerIndex, Data::g_player.roleId,
                     static_cast<long long>(std::time(nullptr)));
  engine::audio::pauseMusic();
  voice::send(kVoice, Record, {{1, recordingPath(file_)}});
  return true;
}

void Recorder::end(bool send) {
  if (state_ != State::Recording) return;
  voice::send(kVoice, StopRecording);
  resumeMusicSoon();
  state_ = State::Uploading;
  wanted_ = send;
  if (send) channel_->showRecording(sinceState_, file_);
  sinceState_ = 0;
}

void Recorder::uploaded(float seconds, const std::string& url) {
  if (std::exchange(state_, State::Idle) != State::Uploading || !wanted_) return;
  channel_->sendRecording(seconds, file_, url);
}

bool Recorder::play(const ChatMessage& message) {
  if (isPlaying_ || state_ == State::Recording) return false;
  if (!isPlainName(message.file)) {
    Logger::LogWarn("a voice message wants the file %s", message.file.c_str());
    return false;
  }
  isPlaying_ = true;
  engine::audio::pauseMusic();
  voice::send(kVoice, Play, {{1, recordingPath(message.file)}, {2, message.text}});
  return true;
}

void Recorder::stopPlaying() {
  if (!std::exchange(isPlaying_, false)) return;
  voice::send(kVoice, StopPlaying);
  resumeMusicSoon();
  Game::g_RootScene->updateScreens();
}

void Recorder::update(float dt) {
  constexpr float kPatience = 10;  // for an upload that never comes
  sinceState_ += dt;
  if (state_ == State::Uploading && sinceState_ > kPatience) state_ = State::Idle;
}

void Recorder::report(uint32_t command, const voice::Parameters& in) {
  if (command == Uploaded) uploaded(static_cast<float>(voice::number(in, 1)) / 1000, voice::text(in, 2));
  if (command == Played) stopPlaying();
}

}  // namespace Halvorn
