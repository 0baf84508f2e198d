#pragma once

#include <cstdint>
#include <string>

#include "Classes/Core/LocalFiles.h"
#include "engine/Audio.h"

// The game's music and sound effects. The player can switch off the music, the effects or both. Each sound has an id,
// its index in g_SoundFile (Sound.cpp). Effects can also be played by their file.
namespace Halvorn::Sound {

// Ids of the sounds that several screens use.
inline constexpr int kHubMusic = 0;
inline constexpr int kButtonClick = 2;

// --- Music ---

void preloadMusic(int id);

// Plays the music in a loop, and ends any other music. If this music is playing or paused already, it continues.
void playMusic(int id);
void stopMusic();

// --- Effects ---

void preloadEffect(int id);
void preloadEffect(const std::string& file);  // loads the file even while effects are off
void playEffect(int id);
void playEffect(const std::string& file);

// --- Settings ---

// Switches the music and the effects on or off, and saves these settings. Also plays the hub's music, or pauses the
// current music.
void setSwitches(bool music, bool effects);

// --- Nobody calls these yet

// Stops the music only if it has this id.
void stopMusic(int id);

// Stops the effect, even if it plays several times at once. Does nothing while effects are off.
void stopEffect(int id);

// Volumes are from 0 to 1.
inline float getBackgroundMusicVolume() { return engine::audio::musicVolume(); }
inline void setBackgroundMusicVolume(float volume) { engine::audio::setMusicVolume(volume); }
inline float getEffectsVolume() { return engine::audio::effectsVolume(); }
inline void setEffectsVolume(float volume) { engine::audio::setEffectsVolume(volume); }

}  // namespace Halvorn::Sound
