#include "Classes/Base/Recorder.h"

#include <algorithm>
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

constexpr const char* kRecording = ".amr";
// Others send names of files, too.
bool isRecordingName(const std::string& file) {
  return file.find_first_of("/\\") == file.npos && file.ends_with(kRecording);
}

void resumeMusicSoon() {
  Game::g_RootScene->scheduleOnce("music after voice", 0.3f, [](float) {
    if (Sound::g_bMusicVolumeValid && !g_recorder.isRecording() && !g_recorder.isPlaying()) {
      engine::audio::resumeMusic();
    }
  });
}

}  // namespace

bool Recorder::begin(ChatChannel& channel) {
  if (isPlaying_ || isRecording_) return false;
  isRecording_ = true;
  seconds_ = 0;
  lastName_ = std::max<long long>(std::time(nullptr), lastName_ + 1);
  current_ = {.channel = &channel,
              .channelId = channel.id(),
              .file = formatText("%d%d%d%lld%s", Config::g_iPlatfromID, GameNet::g_ServerIndex, Data::g_player.roleId,
                                 lastName_, kRecording)};
  engine::audio::pauseMusic();
  voice::send(kVoice, Record, {{1, recordingPath(current_.file)}});
  return true;
}

void Recorder::end(bool send) {
  if (!std::exchange(isRecording_, false)) return;
  voice::send(kVoice, StopRecording);
  resumeMusicSoon();
  current_.wanted = send;
  if (send) current_.channel->showRecording(seconds_, current_.file);
  uploads_.push_back(std::move(current_));
}

void Recorder::uploaded(float seconds, const std::string& url) {
  if (uploads_.empty()) return;
  const Recording oldest = std::move(uploads_.front());
  uploads_.pop_front();
  if (oldest.wanted && oldest.channel->id() == oldest.channelId) {
    oldest.channel->sendRecording(seconds, oldest.file, url);
  }
}

bool Recorder::play(const ChatMessage& message) {
  if (isPlaying_ || isRecording_) return false;
  if (!isRecordingName(message.file)) {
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
  constexpr float kPatience = 120;  // for an upload that never comes
  seconds_ += dt;
  for (Recording& upload : uploads_) {
    upload.age += dt;
  }
  std::erase_if(uploads_, [](const Recording& upload) { return upload.age > kPatience; });
}

void Recorder::report(uint32_t command, const voice::Parameters& in) {
  if (command == Uploaded) uploaded(static_cast<float>(voice::number(in, 1)) / 1000, voice::text(in, 2));
  if (command == Played) stopPlaying();
}

}  // namespace Halvorn
