#include "engine/Attributes.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <span>

#include "engine/Director.h"

namespace engine {
namespace {

constexpr float kMaxNumber = 1e5f;  // more than any layout needs

// Parses a text that consists of numbers with spaces between them. Returns false if the text contains anything else, or
// more or fewer numbers than the span.
bool parseNumbers(std::string_view text, std::span<float> numbers) {
  const char* position = text.data();
  const char* const end = position + text.size();
  const auto skipSpaces = [&] {
    while (position != end && *position == ' ') {
      ++position;
    }
  };

  for (float& number : numbers) {
    skipSpaces();
    const auto [numberEnd, error] = std::from_chars(position, end, number);
    if (error != std::errc()) return false;
    const bool isInRange = std::abs(number) <= kMaxNumber;  // false for "nan"
    const bool isSeparated = numberEnd == end || *numberEnd == ' ';
    if (!isInRange || !isSeparated) return false;
    position = numberEnd;
  }
  skipSpaces();
  return position == end;
}

const XmlFile& loadLooks() {
  return XmlFile::load("layout/looks.xml",
                       [](const pugi::xml_node& root) { return std::string_view(root.name()) == "looks"; });
}

}  // namespace

// Collects the attributes of the element and of its look. A look can be like another look, and so on.
Attributes::Attributes(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner)
    : element_(element), owner_(owner) {
  const XmlFile* sourceFile = &file;
  pugi::xml_node source = element;
  std::vector<pugi::xml_node> visited;
  while (source) {
    const bool wasVisited = std::ranges::find(visited, source) != visited.end();
    if (wasVisited) {
      sourceFile->reportMistake(source, "a look cannot be like itself");
      return;
    }
    visited.push_back(source);
    addFrom(*sourceFile, source);

    const std::string lookName = source.attribute("like").value();
    if (lookName.empty()) return;
    const XmlFile& looks = loadLooks();
    if (!looks.root()) return;  // missing or damaged, which was logged

    const pugi::xml_node look = looks.root().find_child_by_attribute("name", lookName.c_str());
    if (!look) sourceFile->reportMistake(source, "there is no look \"" + lookName + '"');
    source = look;
    sourceFile = &looks;
  }
}

// Adds the attributes of a source, which is the element or a look. Attributes that were added before stay as they are,
// because the element overrides its look.
void Attributes::addFrom(const XmlFile& file, const pugi::xml_node& source) {
  for (const pugi::xml_attribute added : source.attributes()) {
    const std::string_view name = added.name();
    const bool isNameOfLook = name == "name" && source != element_;
    if (name == "like" || isNameOfLook) continue;

    const bool isOverridden = std::ranges::find(attributes_, name, &Attribute::name) != attributes_.end();
    if (!isOverridden) attributes_.push_back({name, added.value(), &file, source});
  }
}

// Returns an attribute and marks it as read. Returns null if it is missing.
const Attributes::Attribute* Attributes::read(std::string_view name) {
  const auto found = std::ranges::find(attributes_, name, &Attribute::name);
  if (found == attributes_.end()) return nullptr;
  found->wasRead = true;
  return &*found;
}

void Attributes::reportMistake(const Attribute& attribute, const std::string& expected) const {
  const std::string written = std::string(attribute.name) + "=\"" + attribute.value + '"';
  attribute.file->reportMistake(attribute.source, written + " should be " + expected);
}

void Attributes::reportUnread() const {
  for (const Attribute& attribute : attributes_) {
    if (attribute.wasRead) continue;
    const std::string elementName = element_.name();
    attribute.file->reportMistake(attribute.source,
                                  '<' + elementName + "> has no attribute \"" + std::string(attribute.name) + '"');
  }
}

// --- Texts and numbers ---

std::optional<std::string> Attributes::text(const char* name) {
  const Attribute* attribute = read(name);
  if (!attribute) return std::nullopt;
  return attribute->value;
}

std::optional<std::string> Attributes::caption(const char* name) {
  const Attribute* attribute = read(name);
  if (!attribute) return std::nullopt;
  return layoutText(attribute->value);
}

// Reads an attribute that consists of `count` numbers. If the value is wrong, `expected` tells the reader of the log
// what the value should be.
template <size_t count>
std::optional<std::array<float, count>> Attributes::numbers(const char* name, const char* expected) {
  const Attribute* attribute = read(name);
  if (!attribute) return std::nullopt;

  std::array<float, count> numbers{};
  if (!parseNumbers(attribute->value, numbers)) {
    reportMistake(*attribute, expected);
    return std::nullopt;
  }
  return numbers;
}

std::optional<float> Attributes::number(const char* name) {
  const auto values = numbers<1>(name, "a number");
  if (!values) return std::nullopt;
  return (*values)[0];
}

std::optional<int> Attributes::integer(const char* name) {
  const Attribute* attribute = read(name);
  if (!attribute) return std::nullopt;

  const std::string_view text = attribute->value;
  const char* const end = text.data() + text.size();
  int number = 0;
  const auto [numberEnd, error] = std::from_chars(text.data(), end, number);
  const bool isNumber = error == std::errc() && numberEnd == end;
  if (!isNumber) {
    reportMistake(*attribute, "a whole number");
    return std::nullopt;
  }
  return number;
}

std::optional<bool> Attributes::flag(const char* name) { return choice<bool>(name, {{"yes", true}, {"no", false}}); }

std::optional<Point> Attributes::point(const char* name) {
  const auto values = numbers<2>(name, "two numbers");
  if (!values) return std::nullopt;
  const auto [x, y] = *values;
  return Point{x, y};
}

std::optional<Size> Attributes::size(const char* name) {
  const auto values = numbers<2>(name, "width and height");
  if (!values) return std::nullopt;
  const auto [width, height] = *values;
  return Size{width, height};
}

std::optional<Color> Attributes::color(const char* name) {
  const auto values = numbers<3>(name, "red, green and blue from 0 to 255");
  if (!values) return std::nullopt;
  const auto toByte = [](float value) { return static_cast<uint8_t>(std::clamp(value, 0.0f, 255.0f)); };
  const auto [red, green, blue] = *values;
  return Color{toByte(red), toByte(green), toByte(blue)};
}

// --- Pictures and handlers ---

Ref<SpriteFrame> Attributes::picture(const char* name) {
  // `sheet` is read even if the element has no picture, because reportUnread() would report it otherwise.
  const Attribute* sheet = read("sheet");
  const Attribute* picture = read(name);
  if (!picture) return nullptr;

  if (!sheet) {
    const Ref<Texture> texture = director().textures().load(picture->value);
    return texture ? make<SpriteFrame>(texture) : nullptr;
  }

  if (!director().frames().addSheet(sheet->value)) return nullptr;
  Ref<SpriteFrame> frame = director().frames().frame(picture->value);
  if (!frame) reportMistake(*picture, std::string("a picture of ") + sheet->value);
  return frame;
}

Ref<NineSlice> Attributes::slice(const char* name) {
  // `insets` is read even if the element has no picture, because reportUnread() would report it otherwise.
  const auto insets = numbers<4>("insets", "four numbers: left, bottom, right, top");
  const Ref<SpriteFrame> frame = picture(name);
  if (!frame) return nullptr;
  if (!insets) return NineSlice::create(frame);
  const auto [left, bottom, right, top] = *insets;
  return NineSlice::create(frame, Insets{left, bottom, right, top});
}

ClickHandler Attributes::handler(const char* name) {
  const Attribute* attribute = read(name);
  if (!attribute) return {};
  ClickHandler handler = owner_ ? owner_->resolveHandler(attribute->value) : nullptr;
  if (!handler) reportMistake(*attribute, "a handler of the screen");
  return handler;
}

}  // namespace engine
