#pragma once

#include <string>

// Writes the pictures, atlases and figures that the exhibits use to a folder. Its path ends with a slash.
void drawPictures(const std::string& folder);
