#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Files.h"
#include "engine/Geometry.h"

namespace Halvorn {

// A run of the announcement's text.
struct _NoticeItem {
  int32_t size;
  engine::Color color;
  std::string text;
};

// The server's announcement. Its file begins with the mark of UTF-8 and a few settings; everything from "Content" on is
// shown, with sizes and colours in brackets:
//
//   Enable = true
//   DefSize = 18
//   DefColor = 255-255-255
//   Content=[size=24,color=255-0-0]Tonight[/][] the arena opens.[/]
//   Bring friends.
class NoticeParser {
 public:
  static NoticeParser& inst();

  // Takes the place of what was read before. What is no announcement, or far too long, leaves none.
  void parser(const engine::Bytes& file);

  std::vector<std::vector<_NoticeItem>> lines;
  bool enabled = true;  // the board opens by itself when the player has logged in
};

}  // namespace Halvorn
