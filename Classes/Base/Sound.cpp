#include "Classes/Base/Sound.h"

#include "Classes/Core/Assert.h"
#include "engine/Audio.h"

namespace Halvorn::Sound {
namespace {

constexpr const char* g_SoundFile[] = {
    "sound/bg_idle.mp3",       // the hub, and all pages without a music of their own
    "sound/bg_battle.mp3",     //
    "sound/s_ui_button.mp3",   // a button
    "sound/skill_attack.mp3",  //
    "sound/skill_hurt.mp3",    //
    "sound/juqi.mp3",          //
    "sound/texie.mp3",         //
    "sound/bgm_arena.mp3",     //
    "sound/begin_game.mp3",    // the opening story, and its part for each role
    "sound/roler_xianglong.mp3",
    "sound/roler_wuji.mp3",
    "sound/roler_xiaoyao.mp3",
    "sound/open_union.mp3",  // the guild hall
};

// Of the music that plays or is paused; none for silence.
const char* music = nullptr;

const char* fileOf(int id) {
  const bool known = HALVORN_CHECK(id >= 0 && id < static_cast<int>(std::size(g_SoundFile)), "Error-Sound");
  return known ? g_SoundFile[id] : nullptr;
}

}  // namespace

void preloadMusic(int id) {
  const char* file = g_bMusicVolumeValid ? fileOf(id) : nullptr;
  if (file) engine::audio::preloadMusic(file);
}

void playMusic(int id) {
  const char* file = g_bMusicVolumeValid ? fileOf(id) : nullptr;
  if (!file) return;
  if (file == music) return engine::audio::resumeMusic();
  stopMusic();
  engine::audio::playMusic(file);
  music = file;
}

void stopMusic() {
  engine::audio::stopMusic();
  music = nullptr;
}

void setSwitches(bool music, bool effects) {
  g_bMusicVolumeValid = music;
  g_bEffectsVolumeValid = effects;
  writeSwitches();
  music ? playMusic(0) : engine::audio::pauseMusic();
}

void preloadEffect(int id) {
  const char* file = g_bEffectsVolumeValid ? fileOf(id) : nullptr;
  if (file) preloadEffect(file);
}
void preloadEffect(const std::string& file) { engine::audio::preloadEffect(file); }

void playEffect(int id) {
  const char* file = g_bEffectsVolumeValid ? fileOf(id) : nullptr;
  if (file) playEffect(file);
}
void playEffect(const std::string& file) {
  if (g_bEffectsVolumeValid) engine::audio::playEffect(file);
}

void stopMusic(int id) {
  if (music && fileOf(id) == music) stopMusic();
}
void stopEffect(int id) {
  const char* file = g_bEffectsVolumeValid ? fileOf(id) : nullptr;
  if (file) engine::audio::stopEffect(file);
}

}  // namespace Halvorn::Sound
