#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Files.h"
#include "engine/Geometry.h"

namespace Halvorn {

// A piece of a notice's text, with its size and colour. A line has one or more of them.
struct _NoticeItem {
  int32_t size;
  engine::Color color;
  std::string text;
};

// Reads the notice of a game server and keeps it for the announcement board. The file is UTF-8 text with a byte order
// mark. It begins with settings, and everything after "Content=" is the text of the notice:
//
//   Enable = true
//   DefSize = 18
//   DefColor = 255-255-255
//   Content=[size=24,color=255-0-0]Tonight[/][] the arena opens.[/]
//   Bring friends.
//
// Brackets set the size and the colour of a piece of text. In a line with brackets, the other pieces need brackets,
// too, even if these are empty: text outside of them isn't shown.
class NoticeParser {
 public:
  static NoticeParser& inst();

  // Replaces the notice by that of the file. If the file has another encoding or is too long, only removes the current
  // notice. An empty file changes nothing.
  void parser(const engine::Bytes& file);

  std::vector<std::vector<_NoticeItem>> lines;

  // Whether the announcement board opens by itself after the login.
  bool enabled = true;
};

}  // namespace Halvorn
