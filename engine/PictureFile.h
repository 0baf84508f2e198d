#pragma once

#include <SDL.h>

#include <memory>
#include <string>

namespace engine {

struct FreeSurface {
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

// The decoded contents of a picture file.
struct Picture {
  Surface surface;           // 32 bits per pixel: red, green, blue, alpha
  float pixelsPerPoint = 1;  // 2 for a picture that is shown at half its size
};

// Decodes a PNG or JPEG file. If the file is a damaged download, deletes it and decodes the installed file in its
// place. If the file is missing, damaged or too large, logs one line and returns a picture without a surface.
Picture loadPicture(const std::string& file);

}  // namespace engine
