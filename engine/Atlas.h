#pragma once

#include <SDL.h>

#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace engine {

// A texture on the graphics device that contains one or more pictures. Small pictures share an atlas, because the
// renderer can draw all pictures of one atlas in a single call. Each large picture has an atlas of its own.
class Atlas {
 public:
  // The area of an atlas that a picture occupies. The destructor frees the area for other pictures.
  class Area {
   public:
    Area() = default;
    Area(std::shared_ptr<Atlas> atlas, SDL_Rect box) : atlas_(std::move(atlas)), box_(box) {}
    Area(Area&& other) noexcept { *this = std::move(other); }
    Area& operator=(Area&& other) noexcept;
    ~Area();

    const std::shared_ptr<Atlas>& atlas() const { return atlas_; }
    const SDL_Rect& box() const { return box_; }  // in pixels

   private:
    std::shared_ptr<Atlas> atlas_;
    SDL_Rect box_{};
  };

  // Copies a picture with 32 bits per pixel (red, green, blue, alpha) to an atlas. Returns an area without an atlas if
  // the device refuses the picture. A picture that is soon replaced should have an atlas of its own, so that the shared
  // atlases change less often.
  static Area add(const SDL_Surface* picture, bool needsOwnAtlas);
  // From now on, puts pictures only on new atlases. Needed when the device has lost its textures or is being closed.
  static void startNewAtlases();

  // Returns the blend mode of all atlases, which requires premultiplied alpha.
  static SDL_BlendMode blendMode();

  enum class Kind { OnePicture, Shared };
  Atlas(int width, int height, Kind kind);
  ~Atlas();
  Atlas(const Atlas&) = delete;
  Atlas& operator=(const Atlas&) = delete;

  SDL_Texture* handle() const { return handle_; }  // null if the device refused the texture
  int width() const { return width_; }
  int height() const { return height_; }
  // Returns whether the atlas is for several pictures. Such an atlas has a white pixel at (1, 1), with which the
  // renderer can draw plain colours in the same call as the pictures.
  bool isShared() const { return !shelves_.empty(); }

 private:
  // A horizontal strip of a shared atlas, on which pictures of similar height lie side by side.
  struct Shelf {
    int top;
    int height;
    std::map<int, int> gaps;  // widths of the free areas, by their left edges
  };
  using ShelfIterator = std::vector<Shelf>::iterator;

  static Area addToOwnAtlas(const SDL_Surface* picture);
  static Area addToSharedAtlas(const SDL_Surface* picture);
  static Area addIfRoom(const std::shared_ptr<Atlas>& atlas, const SDL_Surface* picture);
  void addWhiteCorner();

  std::optional<SDL_Rect> reserve(int width, int height);
  void release(const SDL_Rect& pictureBox);
  bool isEmpty(const Shelf& shelf) const;
  bool canHold(const Shelf& shelf, int height) const;
  ShelfIterator findShelf(int width, int height);
  ShelfIterator splitShelf(ShelfIterator shelf, int height);
  void mergeEmptyShelves(ShelfIterator shelf);

  SDL_Texture* handle_ = nullptr;
  int width_;
  int height_;
  // From top to bottom, without space between them. Empty if the atlas is for one picture.
  std::vector<Shelf> shelves_;
};

}  // namespace engine
