#pragma once

#include <SDL.h>

#include <map>
#include <memory>
#include <vector>

namespace engine {

// A texture of the device. Small pictures lie side by side on shared atlases, since what is on one atlas can be drawn
// in one call; a large one has an atlas of its own.
class Atlas {
 public:
  // Where a picture lies, in pixels. The place is free again when this is gone.
  class Place {
   public:
    Place() = default;
    Place(std::shared_ptr<Atlas> atlas, SDL_Rect box) : atlas_(std::move(atlas)), box_(box) {}
    Place(Place&& other) noexcept { *this = std::move(other); }
    Place& operator=(Place&& other) noexcept;
    ~Place();

    const std::shared_ptr<Atlas>& atlas() const { return atlas_; }
    const SDL_Rect& box() const { return box_; }

   private:
    std::shared_ptr<Atlas> atlas_;
    SDL_Rect box_{};
  };

  // Of 32 bits a pixel: red, green, blue, alpha. One that is to lie alone can change without touching others. Without a
  // atlas when the device refuses.
  static Place put(const SDL_Surface* picture, bool alone);
  static void leaveAll();  // after the device lost its pictures: new ones go to new atlases

  // Colours come multiplied by their alpha, so the source is added whole.
  static SDL_BlendMode blendMode();

  Atlas(int width, int height, bool isShared);
  ~Atlas();
  Atlas(const Atlas&) = delete;
  Atlas& operator=(const Atlas&) = delete;

  SDL_Texture* handle() const { return handle_; }
  int width() const { return width_; }
  int height() const { return height_; }
  bool isShared() const { return !shelves_.empty(); }  // then the pixel at (1, 1) is white, for plain colours

 private:
  // Pictures of about the same height stand side by side.
  struct Shelf {
    int top, height;
    std::map<int, int> gaps;  // left edge and width
  };
  bool isEmpty(const Shelf& shelf) const;
  bool take(SDL_Rect& box);  // finds a place of the box's size
  void release(const SDL_Rect& box);

  SDL_Texture* handle_ = nullptr;
  int width_, height_;
  std::vector<Shelf> shelves_;  // from top to bottom, without space between them
};

}  // namespace engine
