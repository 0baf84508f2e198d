#pragma once

#include <functional>
#include <string>

#include "engine/Files.h"

// Asynchronous web requests. The answer comes on the main thread, at the head of a frame.
namespace engine::http {

struct Response {
  bool ok = false;  // the server answered with a status from 200 to 299
  long status = 0;  // 0 when there was no answer
  Bytes body;
  std::string error;  // why there was no answer
  std::string tag;    // as given with the request
};

struct Request {
  std::string url;
  std::string tag = {};
  std::function<void(const Response&)> done = {};
  std::string post = {};      // not empty: a POST with this body
  double timeout = 60;        // seconds for the whole exchange; 0: as long as something comes
  size_t largest = 64 << 10;  // a longer body counts as an error
};

// However many are queued, only a few are on the wire at a time, in the order of their sending.
void send(Request request);

// Drops everything queued or under way; their callbacks are not called.
void cancelAll();

}  // namespace engine::http
