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

enum SdkCommand : uint32_t {
  StartRecording = 102400,
  StopRecording = 102401,
  Uploaded = 102402,
  StartPlaying = 102403,
  PlayingEnded = 102404,
  StopPlaying = 102405
};

constexpr const char* kExtension = ".amr";

std::string recordingPath(const std::string& file) { return formatText("%s/%s", Config::VoPath, file); }

// Returns whether the name can only mean a recording in the folder for recordings. The name comes from the sender of
// the message, so it could lead to any other file.
bool isRecordingName(const std::string& file) {
  const bool hasFolder = file.find_first_of("/\\") != file.npos;
  return !hasFolder && file.ends_with(kExtension);
}

void resumeMusicSoon() {
  constexpr float kDelay = 0.3f;
  Game::g_RootScene->scheduleOnce("music after voice", kDelay, [](float) {
    const bool isRecorderBusy = g_recorder.isRecording() || g_recorder.isPlaying();
    if (Sound::g_bMusicVolumeValid && !isRecorderBusy) engine::audio::resumeMusic();
  });
}

}  // namespace

// --- Recording ---

bool Recorder::begin(ChatChannel& channel) {
  if (isPlaying_ || isRecording_) return false;
  isRecording_ = true;
  secondsSinceBegin_ = 0;

  // The time makes the file's name unique. For a second recording within the same second, the next second is used.
  timeOfLastFile_ = std::max<long long>(std::time(nullptr), timeOfLastFile_ + 1);
  const std::string file = formatText("%d%d%d%lld%s", Config::g_iPlatfromID, GameNet::g_ServerIndex,
                                      Data::g_player.roleId, timeOfLastFile_, kExtension);
  current_ = {.channel = &channel, .channelId = channel.id(), .file = file};

  engine::audio::pauseMusic();
  voice::send(kSdkType, StartRecording, {{1, recordingPath(file)}});
  return true;
}

void Recorder::end(bool send) {
  if (!isRecording_) return;
  isRecording_ = false;
  voice::send(kSdkType, StopRecording);
  resumeMusicSoon();
  if (send) current_.channel->showRecording(secondsSinceBegin_, current_.file);

  // The SDK uploads discarded recordings, too.
  current_.isDiscarded = !send;
  uploads_.push_back(std::move(current_));
}

void Recorder::onUploaded(float seconds, const std::string& url) {
  if (uploads_.empty()) return;
  const Recording recording = std::move(uploads_.front());
  uploads_.pop_front();

  // If the player has changed the guild meanwhile, the members of the new guild must not hear the recording.
  const bool isSameChannel = recording.channel->id() == recording.channelId;
  if (isSameChannel && !recording.isDiscarded) recording.channel->sendRecording(seconds, recording.file, url);
}

void Recorder::update(float dt) {
  constexpr float kMostSecondsOfUpload = 120;
  secondsSinceBegin_ += dt;
  for (Recording& upload : uploads_) {
    upload.secondsSinceEnd += dt;
  }

  // Some uploads never end. The recorder stops waiting for them.
  std::erase_if(uploads_, [](const Recording& upload) { return upload.secondsSinceEnd > kMostSecondsOfUpload; });
}

// --- Playing ---

bool Recorder::play(const ChatMessage& message) {
  if (isPlaying_ || isRecording_) return false;
  if (!isRecordingName(message.file)) {
    Logger::LogWarn("a voice message wants the file %s", message.file.c_str());
    return false;
  }
  isPlaying_ = true;
  engine::audio::pauseMusic();

  const std::string& url = message.text;
  voice::send(kSdkType, StartPlaying, {{1, recordingPath(message.file)}, {2, url}});
  return true;
}

void Recorder::stopPlaying() {
  if (!isPlaying_) return;
  isPlaying_ = false;
  voice::send(kSdkType, StopPlaying);
  resumeMusicSoon();
  Game::g_RootScene->updateScreens();  // the symbol of the message stops blinking
}

void Recorder::onSdkReport(uint32_t command, const voice::Parameters& in) {
  if (command == Uploaded) {
    const float seconds = static_cast<float>(voice::number(in, 1)) / 1000;
    onUploaded(seconds, voice::text(in, 2));
  }
  if (command == PlayingEnded) stopPlaying();
}

}  // namespace Halvorn
