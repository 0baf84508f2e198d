#pragma once

#include <string>

// Draws the pictures that the exhibits use into a folder.
void drawPictures(const std::string& folder);
