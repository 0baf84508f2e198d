#include "engine/Attributes.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <span>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"
#include "engine/MainQueue.h"

namespace engine {
namespace {

// Far beyond what any layout needs; what is larger is damaged.
constexpr size_t kLargestFile = 256 << 10;
constexpr float kLargestNumber = 1e5f;

// As many numbers as there is room for, with spaces between them; false when there is anything else.
bool parseNumbers(std::string_view text, std::span<float> numbers) {
  const char *next = text.data(), *const end = next + text.size();
  const auto skipSpaces = [&] {
    while (next != end && *next == ' ') {
      ++next;
    }
  };
  for (float& number : numbers) {
    skipSpaces();
    const auto [after, error] = std::from_chars(next, end, number);
    if (error != std::errc() || !(std::abs(number) <= kLargestNumber) || (after != end && *after != ' ')) return false;
    next = after;
  }
  skipSpaces();
  return next == end;
}

}  // namespace

const XmlFile& XmlFile::find(const std::string& name, bool (*isFit)(const pugi::xml_node& root)) {
  static std::map<std::string, XmlFile> known;
  if (known.empty()) runOnMain([] { known.clear(); });
  const auto [file, isNew] = known.try_emplace(name);
  if (isNew) {
    const std::optional<std::string> text = files::readText(name);
    if (text) {
      file->second.parse(*text, name);
    } else {
      log("%s: cannot be read", name.c_str());
    }
    if (text && !isFit(file->second.root())) {  // a damaged download must not take the screen away
      if (const std::optional<std::string> installed = files::replaceDamaged(name)) {
        file->second.parse(*installed, name);
      }
    }
  }
  return file->second;
}

void XmlFile::parse(std::string text, const std::string& name) {
  name_ = name;
  text_ = std::move(text);
  if (text_.size() > kLargestFile) {
    return log("%s: refused, %zu bytes are too many for a layout", name.c_str(), text_.size());
  }
  const pugi::xml_parse_result result = document_.load_buffer(text_.data(), text_.size());
  if (result) return;
  log("%s: %s", place(result.offset).c_str(), result.description());
  document_.reset();
}

std::string XmlFile::place(ptrdiff_t offset) const {
  const auto end = text_.begin() + std::clamp<ptrdiff_t>(offset, 0, std::ssize(text_));
  return name_ + ':' + std::to_string(1 + std::count(text_.begin(), end, '\n'));
}

void XmlFile::complain(const pugi::xml_node& element, const std::string& reason) const {
  const std::string line = place(element.offset_debug()) + ": " + reason;
  if (said_.insert(line).second) log("%s", line.c_str());
}

Attributes::Attributes(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner)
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
        values_.push_back({name, attribute.value(), from, next});
      }
    }
    if (like.empty()) return;
    const XmlFile& looks = XmlFile::find(
        "layout/looks.xml", [](const pugi::xml_node& root) { return std::string_view(root.name()) == "looks"; });
    const pugi::xml_node look = looks.root().find_child_by_attribute("name", like.c_str());
    if (!look && looks.root()) from->complain(next, "there is no look \"" + like + '"');
    next = look;
    from = &looks;
  }
}

const Attributes::Value* Attributes::find(std::string_view name) {
  const auto found = std::ranges::find(values_, name, &Value::name);
  if (found == values_.end()) return nullptr;
  found->asked = true;
  return &*found;
}

void Attributes::complain(const Value& value, const std::string& wanted) const {
  value.file->complain(value.element, std::string(value.name) + "=\"" + value.text + "\" should be " + wanted);
}

void Attributes::complainAboutRest() const {
  for (const Value& value : values_) {
    if (value.asked) continue;
    value.file->complain(value.element,
                         '<' + std::string(kind_) + "> has no attribute \"" + std::string(value.name) + '"');
  }
}

std::optional<std::string> Attributes::text(const char* name) {
  const Value* value = find(name);
  return value ? std::optional<std::string>(value->text) : std::nullopt;
}

std::optional<std::string> Attributes::caption(const char* name) {
  const Value* value = find(name);
  return value ? std::optional(layoutText(value->text)) : std::nullopt;
}

template <size_t count>
std::optional<std::array<float, count>> Attributes::numbers(const char* name, const char* wanted) {
  const Value* value = find(name);
  std::array<float, count> numbers{};
  if (value && parseNumbers(value->text, numbers)) return numbers;
  if (value) complain(*value, wanted);
  return std::nullopt;
}

std::optional<float> Attributes::number(const char* name) {
  const auto n = numbers<1>(name, "a number");
  return n ? std::optional((*n)[0]) : std::nullopt;
}

std::optional<int> Attributes::whole(const char* name) {
  const Value* value = find(name);
  if (!value) return std::nullopt;
  const std::string_view text = value->text;
  int number = 0;
  const auto [after, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error == std::errc() && after == text.data() + text.size()) return number;
  complain(*value, "a whole number");
  return std::nullopt;
}

std::optional<bool> Attributes::flag(const char* name) { return choice<bool>(name, {{"yes", true}, {"no", false}}); }

std::optional<Point> Attributes::point(const char* name) {
  const auto n = numbers<2>(name, "two numbers");
  return n ? std::optional(Point{(*n)[0], (*n)[1]}) : std::nullopt;
}

std::optional<Size> Attributes::size(const char* name) {
  const auto n = numbers<2>(name, "width and height");
  return n ? std::optional(Size{(*n)[0], (*n)[1]}) : std::nullopt;
}

std::optional<Color> Attributes::color(const char* name) {
  const auto n = numbers<3>(name, "red, green and blue from 0 to 255");
  if (!n) return std::nullopt;
  const auto part = [](float value) { return static_cast<uint8_t>(std::clamp(value, 0.0f, 255.0f)); };
  return Color{part((*n)[0]), part((*n)[1]), part((*n)[2])};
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
  if (!frame) complain(*value, std::string("a picture of ") + sheet->text);
  return frame;
}

Ref<NineSlice> Attributes::slice(const char* name) {
  const auto sides = numbers<4>("insets", "four numbers: left, bottom, right, top");
  const Ref<SpriteFrame> frame = picture(name);
  if (!frame) return nullptr;
  return NineSlice::create(frame, sides ? Insets{(*sides)[0], (*sides)[1], (*sides)[2], (*sides)[3]} : Insets());
}

ClickHandler Attributes::handler(const char* name) {
  const Value* value = find(name);
  if (!value) return {};
  ClickHandler handler = owner_ ? owner_->resolveHandler(value->text) : nullptr;
  if (!handler) complain(*value, "a handler of the screen");
  return handler;
}

}  // namespace engine
