#pragma once

#include <string>

// One channel of music and any number of short effects. Without a sound device everything is silent and nothing fails.
// A missing or broken file gives one log line.
namespace engine::audio {

void preloadMusic(const std::string& file);
void playMusic(const std::string& file, bool loops = true);
void stopMusic();
void pauseMusic();
void resumeMusic();
bool isMusicPlaying();

void preloadEffect(const std::string& file);
void playEffect(const std::string& file);
void stopEffect(const std::string& file);  // as often as it plays

// From 0 to 1.
float musicVolume();
void setMusicVolume(float volume);
float effectsVolume();
void setEffectsVolume(float volume);

void close();

}  // namespace engine::audio
