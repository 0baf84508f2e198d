#include "Classes/UI/Battle/BattleLog.h"

#include <string_view>

#include "Classes/Core/Charset.h"

namespace Halvorn {
namespace {

constexpr size_t kMostLines = 12;
constexpr float kFontSize = 18;
constexpr float kRowHeight = 24;

// Arranges the texts of a line in rows. A new row begins when the next text doesn't fit into the current row.
class LineLayout {
 public:
  explicit LineLayout(float width) : width_(width) {}

  // Adds a text, and continues it in further rows if necessary. White texts can be broken anywhere. Coloured texts are
  // names and numbers, which remain whole unless they are longer than a row.
  void add(const ColouredText& text) {
    const bool isBreakable = text.color == colours::white;
    std::string rest = text.text;
    while (!rest.empty()) {
      const size_t fittingBytes = countFittingBytes(rest);
      const bool fits = fittingBytes == rest.size();
      const bool needsNewRow = !fits && !isBreakable && !isRowEmpty();
      if (needsNewRow) {
        beginRow();
        continue;
      }

      if (fittingBytes > 0) addLabel(rest.substr(0, fittingBytes), text.color);
      rest.erase(0, fittingBytes);
      if (!rest.empty()) beginRow();
    }
  }

  // Creates a node that contains all labels. The node is as high as all rows together.
  engine::Ref<engine::Node> createNode() const {
    const auto node = engine::Node::create();
    for (const auto& [label, row] : labels_) {
      const int rowsBelow = row_ - row;
      label->setY(static_cast<float>(rowsBelow) * kRowHeight);
      node->addChild(label);
    }
    node->setSize(width_, static_cast<float>(row_ + 1) * kRowHeight);
    return node;
  }

 private:
  bool isRowEmpty() const { return x_ <= 0; }

  // Returns how many bytes of the text fit into the rest of the current row. An empty row takes at least one character,
  // and no row begins with a comma or a full stop.
  size_t countFittingBytes(const std::string& text) const {
    constexpr float kChineseWidth = kFontSize;
    constexpr float kLatinWidth = kFontSize * 0.56f;  // width of letters and digits
    const char* const begin = text.c_str();
    const char* position = begin;
    float endX = x_;
    while (*position) {
      const char* const next = utf8_next_char(position);
      const std::string_view character(position, static_cast<size_t>(next - position));
      const bool isChinese = character.size() > 1;  // Latin letters have one byte
      endX += isChinese ? kChineseWidth : kLatinWidth;

      const bool isPunctuation = character == "，" || character == "。";
      const bool isFirstInRow = isRowEmpty() && position == begin;
      const bool mayExceedRow = isPunctuation || isFirstInRow;
      if (endX > width_ && !mayExceedRow) break;
      position = next;
    }
    return static_cast<size_t>(position - begin);
  }

  void addLabel(const std::string& text, engine::Color color) {
    const auto label = engine::Label::create(text, "Helvetica", kFontSize);
    label->setAnchor(0, 0);
    label->setColor(color);
    label->setX(x_);
    x_ += label->size().width;
    labels_.push_back({label, row_});
  }

  void beginRow() {
    x_ = 0;
    ++row_;
  }

  struct PlacedLabel {
    engine::Ref<engine::Label> label;
    int row;
  };

  const float width_;
  std::vector<PlacedLabel> labels_;
  float x_ = 0;  // x position at which the current row ends
  int row_ = 0;  // index of the current row, from the top
};

}  // namespace

engine::Ref<engine::Node> createLogLine(const LogLine& line, float width) {
  LineLayout layout(width);
  for (const ColouredText& text : line) {
    layout.add(text);
  }
  return layout.createNode();
}

BattleLog::BattleLog(engine::Size size) { setSize(size); }

void BattleLog::add(const LogLine& line) {
  if (lines_.size() == kMostLines) {
    lines_.front()->removeFromParent();
    lines_.erase(lines_.begin());
  }
  lines_.push_back(createLogLine(line, size().width));
  addChild(lines_.back());
  stackLines();
}

void BattleLog::replaceLast(const LogLine& line) {
  if (!lines_.empty()) {
    lines_.back()->removeFromParent();
    lines_.pop_back();
  }
  add(line);
}

// Stacks the lines from the bottom. Lines above the log's upper edge are hidden.
void BattleLog::stackLines() {
  float y = 0;
  for (auto line = lines_.rbegin(); line != lines_.rend(); ++line) {
    (*line)->setPosition(0, y);
    y += (*line)->size().height;
    (*line)->setVisible(y <= size().height);
  }
}

}  // namespace Halvorn
