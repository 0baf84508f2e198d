#include "engine/Audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <utility>

#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"

namespace engine::audio {
namespace {

// Each sound effect that plays occupies a channel.
constexpr int kChannels = 24;

// Special arguments of SDL_mixer.
constexpr int kAnyChannel = -1;
constexpr int kAllChannels = -1;
constexpr int kKeepVolume = -1;  // argument for only reading the volume
constexpr int kFreeStream = 1;

// Loop counts of SDL_mixer. For music, this is the number of times it plays. For an effect, it is the number of
// repetitions after the first time.
constexpr int kPlayMusicForever = -1;
constexpr int kPlayMusicOnce = 1;
constexpr int kPlayEffectOnce = 0;

struct FreeChunk {
  void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
};
using Effect = std::unique_ptr<Mix_Chunk, FreeChunk>;

struct FreeMusic {
  void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};
struct Music {
  Bytes bytes;  // SDL_mixer reads them while playing
  std::unique_ptr<Mix_Music, FreeMusic> handle;
};

// The files that were loaded, by name. A file that can't be played has a null pointer here, so that it is loaded and
// logged only once.
std::map<std::string, Effect> effectByFile;
std::map<std::string, Music> musicByFile;

// Opens the sound device in the first call. Returns false if there is no device.
bool ensureDevice() {
  constexpr int kSamplesPerSecond = 44100;
  constexpr int kStereo = 2;
  constexpr int kBufferSize = 1024;  // samples
  static const bool isOpen = [] {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 ||
        Mix_OpenAudio(kSamplesPerSecond, AUDIO_S16SYS, kStereo, kBufferSize) != 0) {
      log("No sound device: %s", SDL_GetError());
      return false;
    }
    Mix_AllocateChannels(kChannels);
    return true;
  }();
  return isOpen;
}

SDL_RWops* makeStream(const Bytes& bytes) { return SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())); }

// Loads a sound effect. If the file is a damaged download, loads the installed file in its place. Returns null if
// neither can be played.
Effect loadEffect(const std::string& file) {
  const std::optional<Bytes> bytes = files::read(file);
  Effect effect(bytes ? Mix_LoadWAV_RW(makeStream(*bytes), kFreeStream) : nullptr);
  if (effect) return effect;

  log("%s: %s", file.c_str(), bytes ? Mix_GetError() : "sound cannot be read");
  const bool isReplaced = files::replaceDamagedDownload(file).has_value();
  return isReplaced ? loadEffect(file) : nullptr;  // loads the installed file now
}

// Loads a piece of music. If the file is a damaged download, loads the installed file in its place. Returns music
// without a handle if neither can be played.
Music loadMusic(const std::string& file) {
  std::optional<Bytes> bytes = files::read(file);
  Music music;
  if (bytes) {
    music.bytes = std::move(*bytes);
    music.handle.reset(Mix_LoadMUS_RW(makeStream(music.bytes), kFreeStream));
  }
  if (music.handle) return music;

  log("%s: %s", file.c_str(), bytes ? Mix_GetError() : "music cannot be read");
  const bool isReplaced = files::replaceDamagedDownload(file).has_value();
  return isReplaced ? loadMusic(file) : Music();  // loads the installed file now
}

// Returns a sound effect, and loads it first if it is new. Returns null if it can't be played.
Mix_Chunk* loadEffectOnce(const std::string& file) {
  if (!ensureDevice()) return nullptr;
  auto entry = effectByFile.find(file);
  if (entry == effectByFile.end()) entry = effectByFile.emplace(file, loadEffect(file)).first;
  return entry->second.get();
}

// Returns a piece of music, and loads it first if it is new. Returns null if it can't be played.
Mix_Music* loadMusicOnce(const std::string& file) {
  if (!ensureDevice()) return nullptr;
  auto entry = musicByFile.find(file);
  if (entry == musicByFile.end()) entry = musicByFile.emplace(file, loadMusic(file)).first;
  return entry->second.handle.get();
}

// Convert between our volumes (0 to 1) and those of SDL_mixer (0 to MIX_MAX_VOLUME).
int toMixerVolume(float volume) { return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME); }
float fromMixerVolume(int volume) { return static_cast<float>(volume) / float{MIX_MAX_VOLUME}; }

}  // namespace

// --- Music ---

void preloadMusic(const std::string& file) { loadMusicOnce(file); }
void playMusic(const std::string& file, bool loops) {
  if (Mix_Music* music = loadMusicOnce(file)) Mix_PlayMusic(music, loops ? kPlayMusicForever : kPlayMusicOnce);
}
void stopMusic() {
  if (ensureDevice()) Mix_HaltMusic();
}
void pauseMusic() {
  if (ensureDevice()) Mix_PauseMusic();
}
void resumeMusic() {
  if (ensureDevice()) Mix_ResumeMusic();
}
bool isMusicPlaying() { return ensureDevice() && Mix_PlayingMusic() && !Mix_PausedMusic(); }

// --- Sound effects ---

void preloadEffect(const std::string& file) { loadEffectOnce(file); }
void playEffect(const std::string& file) {
  if (Mix_Chunk* effect = loadEffectOnce(file)) Mix_PlayChannel(kAnyChannel, effect, kPlayEffectOnce);
}

void stopEffect(const std::string& file) {
  const auto entry = effectByFile.find(file);
  if (entry == effectByFile.end() || !entry->second) return;
  const Mix_Chunk* effect = entry->second.get();
  for (int channel = 0; channel < kChannels; ++channel) {
    const bool playsEffect = Mix_Playing(channel) && Mix_GetChunk(channel) == effect;
    if (playsEffect) Mix_HaltChannel(channel);
  }
}

// --- Volumes ---

float musicVolume() { return ensureDevice() ? fromMixerVolume(Mix_VolumeMusic(kKeepVolume)) : 0; }
void setMusicVolume(float volume) {
  if (ensureDevice()) Mix_VolumeMusic(toMixerVolume(volume));
}
float effectsVolume() { return ensureDevice() ? fromMixerVolume(Mix_Volume(kAllChannels, kKeepVolume)) : 0; }
void setEffectsVolume(float volume) {
  if (ensureDevice()) Mix_Volume(kAllChannels, toMixerVolume(volume));
}

void releaseAll() {
  if (!ensureDevice()) return;
  Mix_HaltMusic();
  Mix_HaltChannel(kAllChannels);
  musicByFile.clear();
  effectByFile.clear();
}

}  // namespace engine::audio
