#pragma once

#include <functional>
#include <string>

#include "engine/Files.h"

// HTTP requests that don't block. The responses arrive on the main thread, at the start of a frame.
namespace engine::http {

struct Response {
  bool ok = false;  // whether the server has responded with a status from 200 to 299
  long status = 0;  // 0 if there was no complete response
  Bytes body;
  std::string error;  // reason if there was no complete response
  std::string tag;    // copied from the request
};

struct Request {
  std::string url;
  std::string tag = {};                            // any text by which the caller recognises the response
  std::function<void(const Response&)> done = {};  // called with the response, or after a failure
  std::string post = {};                           // body of a POST request; empty for a GET request
  // Seconds until the request fails, even if data still arrives. With 0 there is no such limit. A request fails in any
  // case if the server is silent for 30 seconds.
  double timeout = 60;
  size_t largest = 64 << 10;  // maximum size of the response's body in bytes; a longer one counts as an error
};

// Sends a request after those that were passed before it. Only a few requests are under way at the same time.
void send(Request request);

// Cancels all requests without calling their `done`.
void cancelAll();

}  // namespace engine::http
