#pragma once

#include <string>

#include "engine/Geometry.h"

struct SDL_Window;
struct SDL_Renderer;
struct SDL_Texture;

namespace engine {

// Sides of the screen that have a border.
enum class BorderSides { None, AboveAndBelow, LeftAndRight };

// The window in which the game is drawn, or an invisible picture if there is no display.
//
// The *design area* is the part of the screen that shows the design space. It is as large as possible and lies in the
// middle. If the screen has other proportions than the design space, two *borders* remain beside the design area.
class View {
 public:
  struct Options {
    std::string title = "Halvorn";
    Size design = {480, 800};  // size of the design space
    // Size of the window in window units (see pixelsPerWindowUnit). If the width is 0, the window fits the display.
    int width = 0, height = 0;
    bool headless = false;  // draws without a display
  };

  ~View();
  // Logs one line and returns false if the game can't draw on this device.
  bool open(const Options& options);
  void close();
  bool isOpen() const { return renderer_ != nullptr; }

  // If there is no display, waits until the graphics driver has drawn everything. Without this wait, the game could run
  // ahead of the driver, whose memory would fill with unfinished frames.
  void finishFrames();

  Size designSize() const { return options_.design; }  // in points
  Size screenSize() const { return screen_; }          // in pixels
  // Adapts the view to the window's new size in pixels. If there is no display, resizes the invisible picture that
  // replaces the window.
  void resize(int width, int height);

  BorderSides borderSides() const;
  float borderWidth() const;   // in pixels, left and right together
  float borderHeight() const;  // in pixels, above and below together

  float pixelsPerPoint() const { return scale_; }
  // Returns the size of a *window unit* in pixels. SDL measures windows, mouse positions and the position of the input
  // field in window units, which can be larger than a pixel on displays with a high resolution.
  float pixelsPerWindowUnit() const;

  // Convert positions between the screen and the design space. Pixels are counted from the top-left corner of the
  // screen.
  Point toDesign(Point pixel) const;
  Point toScreen(Point point) const;

  SDL_Renderer* renderer() const { return renderer_; }
  SDL_Window* window() const { return window_; }

 private:
  Options options_;
  SDL_Window* window_ = nullptr;
  SDL_Renderer* renderer_ = nullptr;
  // The picture in which the game is drawn if there is no display. It can be resized, unlike an invisible window.
  SDL_Texture* canvas_ = nullptr;

  Size screen_;
  float scale_ = 1;  // pixels per point
  Point offset_;     // design area's top-left corner, in pixels
};

}  // namespace engine
