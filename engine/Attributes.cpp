#include "engine/Attributes.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace engine {
namespace {

// Far beyond what any layout needs; what is larger is damaged.
constexpr size_t kLargestFile = 256 << 10;
constexpr float kLargestNumber = 1e5f;

// Numbers with spaces between them; without any when there is anything else.
std::vector<float> parseNumbers(const std::string& text) {
  std::vector<float> numbers;
  const char *next = text.data(), *const end = next + text.size();
  while (true) {
    while (next != end && *next == ' ')
      ++next;
    if (next == end) return numbers;
    float number = 0;
    const auto [after, error] = std::from_chars(next, end, number);
    if (error != std::errc() || !(std::abs(number) <= kLargestNumber) || (after != end && *after != ' ')) return {};
    numbers.push_back(number);
    next = after;
  }
}

}  // namespace

bool XmlFile::load(const std::string& name) {
  std::optional<std::string> text = files::readText(name);
  if (!text) log("%s: cannot be read", name.c_str());
  return text && parse(std::move(*text), name);
}

bool XmlFile::parse(std::string text, const std::string& name) {
  name_ = name;
  text_ = std::move(text);
  if (text_.size() > kLargestFile) {
    log("%s: refused, %zu bytes are too many for a layout", name.c_str(), text_.size());
    return false;
  }
  const pugi::xml_parse_result result = document_.load_buffer(text_.data(), text_.size());
  if (!result) log("%s: %s", place(result.offset).c_str(), result.description());
  return static_cast<bool>(result);
}

std::string XmlFile::place(ptrdiff_t offset) const {
  const auto end = text_.begin() + std::clamp<ptrdiff_t>(offset, 0, std::ssize(text_));
  return name_ + ':' + std::to_string(1 + std::count(text_.begin(), end, '\n'));
}

void XmlFile::complain(const pugi::xml_node& element, const std::string& reason) const {
  const std::string line = place(element.offset_debug()) + ": " + reason;
  if (said_.insert(line).second) log("%s", line.c_str());
}

pugi::xml_node Looks::find(const std::string& name, const XmlFile& asker, const pugi::xml_node& element) {
  if (!loaded_) loaded_ = file_.load("layout/looks.xml");
  const pugi::xml_node look = file_.root().find_child_by_attribute("name", name.c_str());
  if (!look && *loaded_) asker.complain(element, "there is no look \"" + name + '"');
  return look;
}

Attributes::Attributes(const XmlFile& file, const pugi::xml_node& element, Looks& looks, LayoutOwner* owner)
    : kind_(element.name()), owner_(owner) {
  const XmlFile* from = &file;
  std::vector<pugi::xml_node> taken;
  // What is nearer to the element wins.
  for (pugi::xml_node next = element; next;) {
    if (std::ranges::find(taken, next) != taken.end()) {
      from->complain(next, "a look cannot be like itself");
      return;
    }
    taken.push_back(next);
    std::string like;
    for (const pugi::xml_attribute attribute : next.attributes()) {
      const std::string_view name = attribute.name();
      if (name == "like") {
        like = attribute.value();
      } else if (std::ranges::find(values_, name, &Value::name) == values_.end() &&
                 (name != "name" || next == element)) {
        values_.push_back({std::string(name), attribute.value(), from, next});
      }
    }
    if (like.empty()) return;
    next = looks.find(like, *from, next);
    from = &looks.file();
  }
}

const Attributes::Value* Attributes::find(std::string_view name) {
  const auto found = std::ranges::find(values_, name, &Value::name);
  if (found == values_.end()) return nullptr;
  found->asked = true;
  return &*found;
}

void Attributes::complain(const Value& value, const std::string& wanted) const {
  value.file->complain(value.element, value.name + "=\"" + value.text + "\" should be " + wanted);
}

void Attributes::complainAboutRest() const {
  for (const Value& value : values_) {
    if (value.asked) continue;
    value.file->complain(value.element, '<' + std::string(kind_) + "> has no attribute \"" + value.name + '"');
  }
}

std::optional<std::string> Attributes::text(const char* name) {
  const Value* value = find(name);
  return value ? std::optional(value->text) : std::nullopt;
}

std::optional<std::string> Attributes::caption(const char* name) {
  const Value* value = find(name);
  return value ? std::optional(layoutText(value->text)) : std::nullopt;
}

std::vector<float> Attributes::numbers(const char* name, size_t count, const char* wanted) {
  const Value* value = find(name);
  if (!value) return {};
  std::vector<float> numbers = parseNumbers(value->text);
  if (numbers.size() == count) return numbers;
  complain(*value, wanted);
  return {};
}

std::optional<float> Attributes::number(const char* name) {
  const auto n = numbers(name, 1, "a number");
  return n.empty() ? std::nullopt : std::optional(n[0]);
}

std::optional<int> Attributes::whole(const char* name) {
  const Value* value = find(name);
  if (!value) return std::nullopt;
  const char* const end = value->text.data() + value->text.size();
  int number = 0;
  const auto [after, error] = std::from_chars(value->text.data(), end, number);
  if (error == std::errc() && after == end) return number;
  complain(*value, "a whole number");
  return std::nullopt;
}

std::optional<bool> Attributes::flag(const char* name) { return choice<bool>(name, {{"yes", true}, {"no", false}}); }

std::optional<Point> Attributes::point(const char* name) {
  const auto n = numbers(name, 2, "two numbers");
  return n.empty() ? std::nullopt : std::optional(Point{n[0], n[1]});
}

std::optional<Size> Attributes::size(const char* name) {
  const auto n = numbers(name, 2, "width and height");
  return n.empty() ? std::nullopt : std::optional(Size{n[0], n[1]});
}

std::optional<Color> Attributes::color(const char* name) {
  const auto n = numbers(name, 3, "red, green and blue from 0 to 255");
  if (n.empty()) return std::nullopt;
  const auto part = [](float value) { return static_cast<uint8_t>(std::clamp(value, 0.0f, 255.0f)); };
  return Color{part(n[0]), part(n[1]), part(n[2])};
}

Ref<SpriteFrame> Attributes::picture(const char* name) {
  const Value *sheet = find("sheet"), *value = find(name);
  if (!value) return nullptr;
  if (!sheet) {
    const Ref<Texture> texture = director().textures().load(value->text);
    return texture ? make<SpriteFrame>(texture) : nullptr;
  }
  if (!director().frames().addSheet(sheet->text)) return nullptr;
  Ref<SpriteFrame> frame = director().frames().frame(value->text);
  if (!frame) complain(*value, "a picture of " + sheet->text);
  return frame;
}

Ref<NineSlice> Attributes::slice(const char* name) {
  const auto sides = numbers("insets", 4, "four numbers: left, bottom, right, top");
  const Ref<SpriteFrame> frame = picture(name);
  if (!frame) return nullptr;
  return NineSlice::create(frame, sides.empty() ? Insets() : Insets{sides[0], sides[1], sides[2], sides[3]});
}

ClickHandler Attributes::handler(const char* name) {
  const Value* value = find(name);
  if (!value) return {};
  ClickHandler handler = owner_ ? owner_->resolveHandler(value->text) : nullptr;
  if (!handler) complain(*value, "a handler of the screen");
  return handler;
}

}  // namespace engine
