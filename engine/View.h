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
    Size design = {480, 800};   // size of the design space in points
    int width = 0, height = 0;  // window size in pixels; 0 for a size that fits the display
    bool headless = false;      // draws without a display
  };

  ~View();
  bool open(const Options& options);  // returns false, after writing to the log, if drawing isn't possible
  void close();
  bool isOpen() const { return renderer_ != nullptr; }

  // Waits until the graphics driver has drawn everything. Without a display nothing else waits for the driver, and its
  // memory would fill with unfinished work.
  void finishFrames();

  Size design() const { return options_.design; }
  Size screen() const { return screen_; }  // in pixels
  // Adapts the view to a new size of the window. Without a display, this function changes the size of the picture.
  void resize(int width, int height);

  BorderSides borderSides() const;
  float borderWidth() const;   // in pixels, left and right together
  float borderHeight() const;  // in pixels, above and below together

  float pixelsPerPoint() const { return scale_; }
  // Returns the size of a window unit in pixels, which isn't 1 on every display. SDL uses window units for the mouse
  // position and for the place of the input field.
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
  Point offset_;     // top-left corner of the design area, in pixels
};

}  // namespace engine
