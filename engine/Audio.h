#pragma once

#include <string>

// Plays one piece of music, and several sound effects at the same time. Without a sound device, the functions do
// nothing. A missing or damaged file is logged once.
namespace engine::audio {

void preloadMusic(const std::string& file);
void playMusic(const std::string& file, bool loops = true);
void stopMusic();
void pauseMusic();
void resumeMusic();
bool isMusicPlaying();

void preloadEffect(const std::string& file);
void playEffect(const std::string& file);
void stopEffect(const std::string& file);  // also if it plays several times at once

// The volumes are between 0 and 1.
float musicVolume();
void setMusicVolume(float volume);
float effectsVolume();
void setEffectsVolume(float volume);

// Stops all sounds and releases their files. Sounds can still be played afterwards: their files are loaded again.
void releaseAll();

}  // namespace engine::audio
