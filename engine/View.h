#pragma once

#include <string>

#include "engine/Geometry.h"

struct SDL_Window;
struct SDL_Renderer;
struct SDL_Texture;

namespace engine {

// Where empty space is left beside the design area.
enum class BorderForm { None = 0, AboveAndBelow = 1, LeftAndRight = 2 };

// The picture on the device: a window, or an offscreen target without a display. The design area is shown whole and as
// large as it fits.
class View {
 public:
  struct Options {
    std::string title = "Halvorn";
    Size design = {480, 800};
    int width = 0, height = 0;  // in pixels, at first; by default as the display has room
    bool headless = false;
  };

  ~View();
  bool open(const Options& options);  // false, and a log line, when there is no way to draw
  void close();
  // Without a display nothing ever waits for the device, and its driver hoards what frames have left. Lets go of it.
  void settle();
  bool isOpen() const { return renderer_ != nullptr; }

  Size design() const { return options_.design; }
  Size screen() const { return screen_; }  // in pixels
  void resize(int width, int height);      // after the window changed, or to look at another screen

  BorderForm borderForm() const;
  float borderWidth() const;   // of both side bars together, in pixels
  float borderHeight() const;  // of both bars above and below together, in pixels
  float pixelsPerPoint() const { return scale_; }
  float pixelsPerUnit() const;  // of the window, in which mouse and input methods have their places

  // From the screen, whose origin is the top-left corner, and back.
  Point toDesign(Point pixel) const;
  Point toScreen(Point place) const;

  SDL_Renderer* renderer() const { return renderer_; }
  SDL_Window* window() const { return window_; }

 private:
  friend class Renderer;

  Options options_;
  SDL_Window* window_ = nullptr;
  SDL_Renderer* renderer_ = nullptr;
  SDL_Texture* canvas_ = nullptr;  // drawn on without a display: offscreen windows keep their first size
  Size screen_;
  float scale_ = 1;
  Point offset_;  // of the design area's top-left corner, in pixels
};

}  // namespace engine
