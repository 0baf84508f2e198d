#pragma once

#include <cstdint>
#include <string>

// The game's sounds by number, under the player's two switches. Effect 2 is the click of nearly every button.
namespace Halvorn::Sound {

extern uint8_t g_bMusicVolumeValid, g_bEffectsVolumeValid;

void initializeSoundLibrary();

void preloadMusic(int id);
void playMusic(int id);
void stopMusic();

void preloadEffect(int id);
void preloadEffect(const std::string& file);
void playEffect(int id);
void playEffect(const std::string& file);

}  // namespace Halvorn::Sound
