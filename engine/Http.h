#pragma once

#include <functional>
#include <string>

#include "engine/Files.h"

// HTTP requests that don't block. The responses arrive on the main thread, at the start of a frame.
namespace engine::http {

struct Response {
  bool ok = false;  // whether the status is 200 to 299
  // HTTP status. 0 if no complete response has arrived: then `error` contains the reason.
  long status = 0;
  Bytes body;
  std::string error;
  std::string tag;  // copied from the request
};

struct Request {
  std::string url;
  // Any text by which the caller recognises the response.
  std::string tag = {};
  // Called once, with the response or after a failure.
  std::function<void(const Response&)> done = {};
  // The body of a POST request. If it is empty, a GET request is sent.
  std::string post = {};
  // Seconds after which the request fails, even if data still arrives; 0 for no limit. The request also fails if the
  // server is silent for 30 seconds.
  double timeout = 60;
  // Limit of the response's body in bytes. The request fails if the body is longer.
  size_t maxBodySize = 64 * 1024;
};

// Queues a request. The requests are sent in the order of the calls, and only a few at the same time.
void send(Request request);

// Cancels all requests. Their `done` isn't called.
void cancelAll();

}  // namespace engine::http
