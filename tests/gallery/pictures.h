#pragma once

#include <string>

// Writes the pictures, atlases and skeletons of the exhibits. `folder` ends with a slash.
void drawPictures(const std::string& folder);
