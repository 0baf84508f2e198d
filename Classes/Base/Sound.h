#pragma once

#include <cstdint>
#include <string>

#include "Classes/Core/LocalFiles.h"
#include "engine/Audio.h"

// The game's music and sound effects. Nothing plays while the player has switched music or effects off. Sounds are
// named by their file, or by an id, which is their index in g_SoundFile (Sound.cpp).
namespace Halvorn::Sound {

// Ids of the sounds that several screens use.
inline constexpr int kHubMusic = 0;
inline constexpr int kButtonClick = 2;

// --- Music ---

void preloadMusic(int id);

// Plays the music in a loop, and ends any other music. If the same music is playing or paused, it goes on.
void playMusic(int id);
void stopMusic();

// --- Effects ---

void preloadEffect(int id);
void preloadEffect(const std::string& file);  // even if effects are off
void playEffect(int id);
void playEffect(const std::string& file);

// --- Settings ---

// Saves whether music and effects are on. Then pauses the music, or plays that of the hub.
void setSwitches(bool music, bool effects);

// --- Nobody calls these yet

void stopMusic(int id);   // only if this music is playing
void stopEffect(int id);  // all its playbacks

// Volumes are from 0 to 1.
inline float getBackgroundMusicVolume() { return engine::audio::musicVolume(); }
inline void setBackgroundMusicVolume(float volume) { engine::audio::setMusicVolume(volume); }
inline float getEffectsVolume() { return engine::audio::effectsVolume(); }
inline void setEffectsVolume(float volume) { engine::audio::setEffectsVolume(volume); }

}  // namespace Halvorn::Sound
