#pragma once

#include <string>

// Plays one piece of music and any number of sound effects at the same time. Without a sound device, everything stays
// silent and nothing fails. A missing or damaged file is logged once.
namespace engine::audio {

void preloadMusic(const std::string& file);
void playMusic(const std::string& file, bool loops = true);
void stopMusic();
void pauseMusic();
void resumeMusic();
bool isMusicPlaying();

void preloadEffect(const std::string& file);
void playEffect(const std::string& file);
void stopEffect(const std::string& file);  // on all channels that play it

// Volumes are between 0 and 1.
float musicVolume();
void setMusicVolume(float volume);
float effectsVolume();
void setEffectsVolume(float volume);

// Stops all sounds and releases their files. Later calls load the files again.
void close();

}  // namespace engine::audio
