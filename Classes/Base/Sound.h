#pragma once

#include <cstdint>
#include <string>

#include "Classes/Core/LocalFiles.h"
#include "engine/Audio.h"

// The game's sounds by number, under the player's two switches. Effect 2 is the click of nearly every button.
namespace Halvorn::Sound {

void preloadMusic(int id);
// Plays it for ever, in place of any other music. What is playing, or was paused, goes on instead of starting again.
void playMusic(int id);
void stopMusic();

// Keeps the player's switches. All music pauses at once, or that of the hub begins or goes on.
void setSwitches(bool music, bool effects);

void preloadEffect(int id);
void preloadEffect(const std::string& file);  // whatever the switch says
void playEffect(int id);
void playEffect(const std::string& file);

// --- Nobody calls these yet

void stopMusic(int id);                                                           // if it is the one that plays
void stopEffect(int id);                                                          // as often as it plays
inline float getBackgroundMusicVolume() { return engine::audio::musicVolume(); }  // 0 to 1
inline void setBackgroundMusicVolume(float volume) { engine::audio::setMusicVolume(volume); }
inline float getEffectsVolume() { return engine::audio::effectsVolume(); }
inline void setEffectsVolume(float volume) { engine::audio::setEffectsVolume(volume); }

}  // namespace Halvorn::Sound
