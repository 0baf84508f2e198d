#include "peer/Web.h"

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
    "[size=14]祝武运昌隆！[/]\n";

constexpr size_t kLongestRequest = 16384;

}  // namespace

size_t WebRequest::received(std::string_view bytes) {
  if (bytes.find("\r\n\r\n") == bytes.npos) {
    if (bytes.size() > kLongestRequest) close();
    return 0;
  }
  std::string_view status = "200 OK";
  std::string_view body;
  if (bytes.starts_with("GET /update")) {
    body = updateConfiguration_;
  } else if (bytes.starts_with("GET /notice")) {
    body = kNotice;
  } else {
    status = "404 Not Found";
  }
  write("HTTP/1.1 " + std::string(status) + "\r\nContent-Type: text/plain; charset=utf-8\r\nContent-Length: " +
        std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" + std::string(body));
  close();
  return bytes.size();
}

}  // namespace peer
