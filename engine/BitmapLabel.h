#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/SpriteFrame.h"

namespace engine {

// A text whose characters are small pictures, such as the numbers in a battle. Characters without a picture are left
// out.
class BitmapLabel : public Node {
 public:
  // Uses a sheet whose frames have the characters as names. Returns null if the sheet can't be read.
  static Ref<BitmapLabel> create(const std::string& text, const std::string& sheet);
  // Uses a strip: a picture file that contains successive characters side by side, in cells of equal size. Returns null
  // if the file can't be read or the cells have no width.
  static Ref<BitmapLabel> createWithStrip(const std::string& text, const std::string& picture, Size cellSize,
                                          char firstCharacter);
  BitmapLabel() { setAnchor(0.5f, 0.5f); }

  const std::string& text() const { return text_; }
  void setText(const std::string& text);

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  static Ref<BitmapLabel> create(const std::string& text, std::shared_ptr<const Sheet> font);

  std::shared_ptr<const Sheet> font_ = std::make_shared<Sheet>();  // frames by character
  std::string text_;
  std::vector<Ref<SpriteFrame>> glyphs_;  // pictures of the text's characters
};

}  // namespace engine
