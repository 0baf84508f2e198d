#include "Classes/Base/Sound.h"

#include "Classes/Core/Assert.h"
#include "engine/Audio.h"

namespace Halvorn::Sound {
namespace {

// Files of the sounds, by id.
constexpr const char* g_SoundFile[] = {
    "sound/bg_idle.mp3",          // 0, music of the hub and most other pages
    "sound/bg_battle.mp3",        // 1, unused
    "sound/s_ui_button.mp3",      // 2, click of a button
    "sound/skill_attack.mp3",     // 3, unused
    "sound/skill_hurt.mp3",       // 4, unused
    "sound/juqi.mp3",             // 5, unused
    "sound/texie.mp3",            // 6, unused
    "sound/bgm_arena.mp3",        // 7, unused
    "sound/begin_game.mp3",       // 8, music before a role's creation
    "sound/roler_xianglong.mp3",  // 9, unused
    "sound/roler_wuji.mp3",       // 10, unused
    "sound/roler_xiaoyao.mp3",    // 11, unused
    "sound/open_union.mp3",       // 12, music of the guild hall
};

// File of the music that is playing or paused, or null.
const char* currentMusic = nullptr;

// Returns the file of a sound, or null for an unknown id.
const char* findFile(int id) {
  const bool isKnown = HALVORN_CHECK(id >= 0 && id < static_cast<int>(std::size(g_SoundFile)), "Error-Sound");
  return isKnown ? g_SoundFile[id] : nullptr;
}

// Returns the file of a piece of music, or null while music is off.
const char* findMusic(int id) { return g_bMusicVolumeValid ? findFile(id) : nullptr; }

// Returns the file of an effect, or null while effects are off.
const char* findEffect(int id) { return g_bEffectsVolumeValid ? findFile(id) : nullptr; }

}  // namespace

// --- Music ---

void preloadMusic(int id) {
  if (const char* file = findMusic(id)) engine::audio::preloadMusic(file);
}

void playMusic(int id) {
  const char* file = findMusic(id);
  if (!file) return;
  if (file == currentMusic) return engine::audio::resumeMusic();
  stopMusic();
  engine::audio::playMusic(file);
  currentMusic = file;
}

void stopMusic() {
  engine::audio::stopMusic();
  currentMusic = nullptr;
}

void stopMusic(int id) {
  if (currentMusic && findFile(id) == currentMusic) stopMusic();
}

// --- Effects ---

void preloadEffect(int id) {
  if (const char* file = findEffect(id)) preloadEffect(file);
}
void preloadEffect(const std::string& file) { engine::audio::preloadEffect(file); }

void playEffect(int id) {
  if (const char* file = findEffect(id)) playEffect(file);
}
void playEffect(const std::string& file) {
  if (g_bEffectsVolumeValid) engine::audio::playEffect(file);
}

void stopEffect(int id) {
  if (const char* file = findEffect(id)) engine::audio::stopEffect(file);
}

// --- Settings ---

void setSwitches(bool music, bool effects) {
  g_bMusicVolumeValid = music;
  g_bEffectsVolumeValid = effects;
  writeSwitches();
  if (music) {
    playMusic(kHubMusic);
  } else {
    engine::audio::pauseMusic();
  }
}

}  // namespace Halvorn::Sound
