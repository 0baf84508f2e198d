#include "peer/Web.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "peer/Area.h"
#include "peer/Text.h"

namespace peer {
namespace {

// --- The notice ---

// The notice that clients show after the login. It begins with the byte order mark of UTF-8, without which clients
// reject it.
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

// Returns the CSS for an attribute of the notice, such as "size=18" or "color=255-0-0".
std::string cssOf(std::string_view attribute) {
  const std::string_view name = takePart(attribute, '=');
  std::string value(attribute);
  if (name == "size") return "font-size:" + value + "px";
  if (name == "color") {
    std::ranges::replace(value, '-', ',');
    return "color:rgb(" + value + ")";
  }
  return "";
}

// Converts a tag of the notice to HTML. `tag` is the text between the brackets: attributes such as
// "size=18,color=255-0-0" for an opening tag, or "/" for a closing one.
std::string htmlTag(std::string_view tag) {
  if (tag == "/") return "</span>";

  std::string style;
  while (!tag.empty()) {
    if (!style.empty()) style += ";";
    style += cssOf(takePart(tag, ','));
  }
  return "<span style=\"" + style + "\">";
}

// Returns the notice as a page for browsers.
std::string noticePage() {
  constexpr std::string_view kContentSetting = "Content=";
  std::string_view rest = kNotice.substr(kNotice.find(kContentSetting) + kContentSetting.size());
  std::string html;

  // The content consists of texts, and of tags in brackets between them.
  while (!rest.empty()) {
    html += takePart(rest, '[');
    const bool isTagNext = !rest.empty();
    if (isTagNext) html += htmlTag(takePart(rest, ']'));
  }
  return htmlPage("官方公告", html);
}

// --- HTTP requests ---

// Returns the path from the head of a request, without the query: "/notice/5" for "GET /notice/5?ally=1 HTTP/1.1".
std::string_view pathOf(std::string_view head) {
  takePart(head, ' ');  // the method
  return head.substr(0, head.find_first_of(" ?\r"));
}

constexpr std::string_view kHeadEnd = "\r\n\r\n";

// Returns the size of the body that follows this head.
size_t bodySize(std::string_view head) {
  constexpr std::string_view kField = "\r\nContent-Length:";
  const size_t field = head.find(kField);
  if (field == head.npos) return 0;
  return std::strtoul(head.data() + field + kField.size(), nullptr, 10);
}

// Returns the size of the request that begins with these bytes, or nothing if its head isn't complete yet.
std::optional<size_t> findRequestSize(std::string_view bytes) {
  const size_t headSize = bytes.find(kHeadEnd);
  if (headSize == bytes.npos) return std::nullopt;
  return headSize + kHeadEnd.size() + bodySize(bytes.substr(0, headSize));
}

// Parses the fields of a submitted form, such as "serverId=1&name=Li%20Si".
WebPage::Form parseForm(std::string_view body) {
  WebPage::Form form;
  while (!body.empty()) {
    std::string_view field = takePart(body, '&');
    const std::string name(takePart(field, '='));
    std::string value(field);
    std::ranges::replace(value, '+', ' ');
    form[name] = decodeUrl(value);
  }
  return form;
}

// Returns the web page that an area has added for this path, or null if there is none.
const WebPage* findPage(std::string_view path) {
  for (const Area& area : areas()) {
    const auto page = std::ranges::find(area.pages, path, &WebPage::path);
    if (page != area.pages.end()) return &*page;
  }
  return nullptr;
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
  constexpr size_t kLongestRequest = 16384;
  const std::optional<size_t> requestSize = findRequestSize(bytes);  // known as soon as the head is complete
  const size_t minSize = std::max(bytes.size(), requestSize.value_or(0));
  if (minSize > kLongestRequest) {
    close();
    return bytes.size();
  }

  const bool isComplete = requestSize && bytes.size() >= *requestSize;
  if (!isComplete) return 0;

  const size_t headSize = bytes.find(kHeadEnd);
  handle(bytes.substr(0, headSize), bytes.substr(headSize + kHeadEnd.size()));
  return bytes.size();
}

void WebRequest::handle(std::string_view head, std::string_view body) {
  const std::string_view path = pathOf(head);
  if (path.starts_with("/update")) return respond("200 OK", update_.configuration());

  const std::optional<std::string> file = update_.file(path);
  if (file) return respond("200 OK", *file);

  if (path.starts_with("/notice")) {
    const bool isBrowser = head.find("text/html") != head.npos;
    if (isBrowser) return respond("200 OK", noticePage());
    return respond("200 OK", kNotice);
  }

  const WebPage* page = findPage(path);
  if (!page) return respond("404 Not Found", "");

  // Without a text, the client gets no response, see WebPage::handle.
  const std::optional<std::string> text = page->handle(world_, parseForm(body));
  if (text) respond("200 OK", *text);
}

void WebRequest::respond(std::string_view status, std::string_view text) {
  const bool isPage = text.starts_with("<!DOCTYPE");  // see htmlPage()
  const std::string type = isPage ? "text/html" : "text/plain";
  std::string response = "HTTP/1.1 " + std::string(status) + "\r\n";
  response += "Content-Type: " + type + "; charset=utf-8\r\n";
  response += "Content-Length: " + std::to_string(text.size()) + "\r\n";
  response += "Connection: close\r\n\r\n";
  response += text;
  write(std::move(response));
  close();
}

}  // namespace peer
