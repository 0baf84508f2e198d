#include "Classes/UI/Battle/BattleLog.h"

#include "Classes/Core/Strings.h"

namespace Halvorn {
namespace {

constexpr size_t kMostLines = 12;
constexpr float kFontSize = 18, kRowHeight = 24;

}  // namespace

// Texts follow each other, and what does not fit any more goes on in the next row.
engine::Ref<engine::Node> writeLine(const LogLine& line, float width) {
  const auto result = engine::Node::create();
  std::vector<engine::Ref<engine::Label>> labels;
  float x = 0;
  int row = 0;
  const auto put = [&](const std::string& text, engine::Color color) {
    const auto label = engine::Label::create(text, "Helvetica", kFontSize);
    label->setAnchor(0, 0);
    label->setColor(color);
    label->setPosition(x, static_cast<float>(row));
    x += label->size().width;
    labels.push_back(label);
  };
  for (const ColouredText& part : line) {
    std::string rest = part.text;
    while (!rest.empty()) {
      // As many characters as fit. Names and numbers stay whole, and no row begins with a comma.
      const char* cut = rest.c_str();
      float end = x;
      while (*cut) {
        const char* next = utf8_next_char(cut);
        end += next - cut > 1 ? kFontSize : kFontSize * 0.56f;
        const std::string_view character(cut, static_cast<size_t>(next - cut));
        const bool closes = character == "，" || character == "。";
        if (end > width && !closes && (x > 0 || cut != rest.c_str())) break;
        cut = next;
      }
      if (*cut && x > 0 && !(part.color == colours::white)) cut = rest.c_str();
      const size_t fits = static_cast<size_t>(cut - rest.c_str());
      if (fits > 0) put(rest.substr(0, fits), part.color);
      rest.erase(0, fits);
      if (rest.empty()) break;
      x = 0;
      ++row;
    }
  }
  for (const auto& label : labels) {
    label->setY((static_cast<float>(row) - label->y()) * kRowHeight);
    result->addChild(label);
  }
  result->setSize(width, static_cast<float>(row + 1) * kRowHeight);
  return result;
}

BattleLog::BattleLog(engine::Size space) { setSize(space); }

void BattleLog::add(const LogLine& line) {
  if (lines_.size() == kMostLines) {
    lines_.front()->removeFromParent();
    lines_.erase(lines_.begin());
  }
  lines_.push_back(writeLine(line, size().width));
  addChild(lines_.back());
  layOut();
}

void BattleLog::replaceLast(const LogLine& line) {
  if (!lines_.empty()) {
    lines_.back()->removeFromParent();
    lines_.pop_back();
  }
  add(line);
}

void BattleLog::layOut() {
  float y = 0;
  for (auto line = lines_.rbegin(); line != lines_.rend(); ++line) {
    (*line)->setPosition(0, y);
    y += (*line)->size().height;
    (*line)->setVisible(y <= size().height);
  }
}

}  // namespace Halvorn
