#pragma once

#include <string>

#include "engine/Geometry.h"

struct SDL_Window;
struct SDL_Renderer;
struct SDL_Texture;

namespace engine {

// Sides of the design area on which bars of the screen stay empty.
enum class BorderForm { None = 0, AboveAndBelow = 1, LeftAndRight = 2 };

// The window in which the game is drawn, or an invisible picture if there is no display.
//
// The *design area* is the part of the screen that shows the design space. It has the design space's proportions, is as
// large as possible, and lies in the middle.
class View {
 public:
  struct Options {
    std::string title = "Halvorn";
    Size design = {480, 800};   // size of the design space in points
    int width = 0, height = 0;  // of the window in pixels; 0 to choose a size that fits the display
    bool headless = false;      // without a display
  };

  ~View();
  bool open(const Options& options);  // returns false, after writing to the log, if drawing isn't possible
  void close();
  bool isOpen() const { return renderer_ != nullptr; }

  // Makes the graphics driver finish all frames. Without a display nothing else waits for the driver, so it would
  // collect the memory of more and more frames.
  void settle();

  Size design() const { return options_.design; }
  Size screen() const { return screen_; }  // in pixels
  // Adapts the view to a new size of the window. Without a display, changes the size of the picture.
  void resize(int width, int height);

  BorderForm borderForm() const;
  float borderWidth() const;   // in pixels, of the left and right bar together
  float borderHeight() const;  // in pixels, of the upper and lower bar together

  float pixelsPerPoint() const { return scale_; }
  // The operating system gives the mouse position, and takes the place of an input field, in units of the window. On
  // some displays such a unit is larger than a pixel.
  float pixelsPerUnit() const;

  // Convert between pixels, counted from the top-left corner of the screen, and the design space.
  Point toDesign(Point pixel) const;
  Point toScreen(Point point) const;

  SDL_Renderer* renderer() const { return renderer_; }
  SDL_Window* window() const { return window_; }

 private:
  friend class Renderer;

  Options options_;
  SDL_Window* window_ = nullptr;
  SDL_Renderer* renderer_ = nullptr;
  // Render target if there is no display. It can be resized, unlike an invisible window.
  SDL_Texture* canvas_ = nullptr;

  Size screen_;
  float scale_ = 1;  // pixels per point
  Point offset_;     // pixel at the top-left corner of the design area
};

}  // namespace engine
