#include "engine/Audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <map>
#include <memory>

#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"

namespace engine::audio {
namespace {

constexpr int kChannels = 24;

struct FreeChunk {
  void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
};
struct FreeMusic {
  void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};
struct Music {
  Bytes bytes;  // read while it plays, so they stay as long as it does
  std::unique_ptr<Mix_Music, FreeMusic> handle;
};

std::map<std::string, std::unique_ptr<Mix_Chunk, FreeChunk>> effects;
std::map<std::string, Music> songs;

bool open() {
  static const bool opened = [] {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) != 0) {
      log("No sound device: %s", SDL_GetError());
      return false;
    }
    Mix_AllocateChannels(kChannels);
    return true;
  }();
  return opened;
}

SDL_RWops* stream(const Bytes& bytes) { return SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())); }

// Looks up a sound, or loads it: a file that fails is remembered as null, and logged once.
Mix_Chunk* effect(const std::string& file) {
  if (!open()) return nullptr;
  const auto [entry, isNew] = effects.try_emplace(file);
  if (isNew) {
    const std::optional<Bytes> bytes = files::read(file);
    if (bytes) entry->second.reset(Mix_LoadWAV_RW(stream(*bytes), 1));
    if (!entry->second) {
      log("%s: %s", file.c_str(), bytes ? Mix_GetError() : "sound cannot be read");
      if (files::replaceDamaged(file)) {
        effects.erase(entry);
        return effect(file);
      }
    }
  }
  return entry->second.get();
}

Mix_Music* music(const std::string& file) {
  if (!open()) return nullptr;
  const auto [entry, isNew] = songs.try_emplace(file);
  Music& song = entry->second;
  if (isNew) {
    std::optional<Bytes> bytes = files::read(file);
    if (bytes) {
      song.bytes = std::move(*bytes);
      song.handle.reset(Mix_LoadMUS_RW(stream(song.bytes), 1));
    }
    if (!song.handle) {
      log("%s: %s", file.c_str(), bytes ? Mix_GetError() : "music cannot be read");
      if (files::replaceDamaged(file)) {
        songs.erase(entry);
        return music(file);
      }
    }
  }
  return song.handle.get();
}

int loudness(float volume) { return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME); }

}  // namespace

void preloadMusic(const std::string& file) { music(file); }
void playMusic(const std::string& file, bool loops) {
  if (Mix_Music* song = music(file)) Mix_PlayMusic(song, loops ? -1 : 1);
}
void stopMusic() {
  if (open()) Mix_HaltMusic();
}
void pauseMusic() {
  if (open()) Mix_PauseMusic();
}
void resumeMusic() {
  if (open()) Mix_ResumeMusic();
}
bool isMusicPlaying() { return open() && Mix_PlayingMusic() && !Mix_PausedMusic(); }

void preloadEffect(const std::string& file) { effect(file); }
void playEffect(const std::string& file) {
  if (Mix_Chunk* sound = effect(file)) Mix_PlayChannel(-1, sound, 0);
}

void stopEffect(const std::string& file) {
  const auto sound = effects.find(file);
  for (int channel = 0; sound != effects.end() && sound->second && channel < kChannels; ++channel) {
    if (Mix_Playing(channel) && Mix_GetChunk(channel) == sound->second.get()) Mix_HaltChannel(channel);
  }
}

float musicVolume() { return open() ? Mix_VolumeMusic(-1) / float{MIX_MAX_VOLUME} : 0; }
void setMusicVolume(float volume) {
  if (open()) Mix_VolumeMusic(loudness(volume));
}
float effectsVolume() { return open() ? Mix_Volume(-1, -1) / float{MIX_MAX_VOLUME} : 0; }
void setEffectsVolume(float volume) {
  if (open()) Mix_Volume(-1, loudness(volume));
}

void close() {
  if (!open()) return;
  Mix_HaltMusic();
  Mix_HaltChannel(-1);
  songs.clear();
  effects.clear();
}

}  // namespace engine::audio
