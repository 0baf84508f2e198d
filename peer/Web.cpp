#include "peer/Web.h"

#include <algorithm>
#include <cstdlib>

#include "peer/Area.h"

namespace peer {
namespace {

// Begins with the mark of UTF-8, without which clients refuse it.
constexpr std::string_view kNotice =
    "\xEF\xBB\xBF"
    "Enable=true\n"
    "DefSize=18\n"
    "DefColor=237-237-195\n"
    "Content=[size=26,color=255-200-80]欢迎来到江湖[/]\n"
    "\n"
    "各位少侠，华山新区已经开启。\n"
    "[color=120-220-255]战斗会自动进行，[/][color=255-160-120]离开片刻也不会停下。[/]\n"
    "[size=14]祝诸位一路顺风！[/]\n";

constexpr size_t kLongestRequest = 16384;

// "size=18,color=255-0-0" begins a look, "/" ends it.
std::string spanOf(std::string_view look) {
  if (look == "/") return "</span>";
  std::string style;
  for (const char letter : look) {
    style += letter == ',' ? ';' : letter == '=' ? ':' : letter == '-' ? ',' : letter;
  }
  if (const size_t size = style.find("size:"); size != style.npos) {
    style.insert(std::min(style.find(';', size), style.size()), "px");
    style.insert(size, "font-");
  }
  if (const size_t color = style.find("color:"); color != style.npos) {
    style.insert(std::min(style.find(';', color), style.size()), ")");
    style.insert(color + 6, "rgb(");
  }
  return "<span style=\"" + style + "\">";
}

// Clients ask for the announcements as they are, browsers for something to look at.
std::string noticePage() {
  constexpr std::string_view kContent = "Content=";
  std::string_view rest = kNotice.substr(kNotice.find(kContent) + kContent.size());
  std::string text;
  for (size_t open = 0; (open = rest.find('[')) != rest.npos;) {
    const size_t close = std::min(rest.find(']', open), rest.size() - 1);
    text.append(rest.substr(0, open)).append(spanOf(rest.substr(open + 1, close - open - 1)));
    rest.remove_prefix(close + 1);
  }
  text.append(rest);
  return htmlPage("官方公告", text);
}

// "serverId=1&name=Li%20Si"
WebPage::Form parseForm(std::string_view text) {
  WebPage::Form form;
  while (!text.empty()) {
    const std::string_view field = text.substr(0, text.find('&'));
    text.remove_prefix(std::min(text.size(), field.size() + 1));
    const size_t equals = std::min(field.find('='), field.size());
    std::string value(field.substr(std::min(equals + 1, field.size())));
    std::ranges::replace(value, '+', ' ');
    form[std::string(field.substr(0, equals))] = unescaped(value);
  }
  return form;
}

size_t bodyLength(std::string_view head) {
  constexpr std::string_view kField = "\r\nContent-Length:";
  const size_t field = head.find(kField);
  return field == head.npos ? 0 : std::strtoul(head.data() + field + kField.size(), nullptr, 10);
}

}  // namespace

std::string htmlPage(std::string_view title, std::string_view body) {
  std::string page =
      "<!DOCTYPE html>\n"
      "<html lang=\"zh\"><meta charset=\"utf-8\"><meta name=\"viewport\" content=\"width=device-width\">\n"
      "<style>body { background: #2a1c10; color: #ededc3; font: 18px sans-serif; margin: 1em; white-space: pre-line }\n"
      "textarea, button { display: block; width: 100%; font: inherit; margin: 1em 0 }</style>\n";
  return page.append("<title>").append(title).append("</title>").append(body);
}

size_t WebRequest::received(std::string_view bytes) {
  constexpr std::string_view kEndOfHead = "\r\n\r\n";
  const size_t end = bytes.find(kEndOfHead);
  const size_t whole = end == bytes.npos ? 0 : end + kEndOfHead.size() + bodyLength(bytes.substr(0, end));
  if (bytes.size() > kLongestRequest || whole > kLongestRequest) return close(), bytes.size();
  if (end == bytes.npos || bytes.size() < whole) return 0;

  std::string_view path = bytes.substr(std::min(bytes.find(' '), end) + 1);
  path = path.substr(0, path.find_first_of(" ?\r"));
  if (path.starts_with("/update")) {
    answer("200 OK", update_.configuration());
  } else if (const auto file = update_.file(path)) {
    answer("200 OK", *file);
  } else if (path.starts_with("/notice")) {
    const bool isBrowser = bytes.substr(0, end).find("text/html") != bytes.npos;
    answer("200 OK", isBrowser ? noticePage() : kNotice);
  } else {
    for (const Area& area : areas()) {
      const auto page = std::ranges::find(area.pages, path, &WebPage::path);
      if (page == area.pages.end()) continue;
      const auto text = page->handle(world_, parseForm(bytes.substr(end + kEndOfHead.size())));
      if (text) answer("200 OK", *text);
      return bytes.size();
    }
    answer("404 Not Found", "");
  }
  return bytes.size();
}

void WebRequest::answer(std::string_view status, std::string_view body) {
  const std::string kind = body.starts_with("<!DOCTYPE") ? "html" : "plain";
  write("HTTP/1.1 " + std::string(status) + "\r\nContent-Type: text/" + kind + "; charset=utf-8\r\nContent-Length: " +
        std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" + std::string(body));
  close();
}

}  // namespace peer
