#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Files.h"
#include "engine/Geometry.h"

namespace Halvorn {

// A part of a notice's line that has one size and colour.
struct _NoticeItem {
  int32_t size;
  engine::Color color;
  std::string text;
};

// Reads the notice of a game server, which the announcement board shows. The file is UTF-8 text with a byte order mark.
// It begins with settings. Everything after "Content=" is shown, and brackets set the size and colour of a text:
//
//   Enable = true
//   DefSize = 18
//   DefColor = 255-255-255
//   Content=[size=24,color=255-0-0]Tonight[/][] the arena opens.[/]
//   Bring friends.
class NoticeParser {
 public:
  static NoticeParser& inst();

  // Replaces the lines by those of the file. A file with another encoding or with too many lines leaves no lines, and
  // an empty one changes nothing.
  void parser(const engine::Bytes& file);

  std::vector<std::vector<_NoticeItem>> lines;
  bool enabled = true;  // whether the board opens by itself after the login
};

}  // namespace Halvorn
