#pragma once

#include <string>

namespace Halvorn {

// Sends web requests and waits for the replies, which blocks the caller for at most three seconds. Nobody uses this
// class yet. The game uses engine::http, which doesn't block.
//
// The functions append the body of the reply to `reply`. They return curl's result code, which is 0 for success.
class CHttpClient {
 public:
  // These functions send a POST or a GET request. For https, they trust the certificate authorities of the platform.
  int Post(const std::string& url, const std::string& form, std::string& reply) { return Posts(url, form, reply); }
  int Get(const std::string& url, std::string& reply) { return Gets(url, reply); }

  // These functions do the same as Post and Get, but trust only the certificate authorities in the file `bundle`. If
  // `bundle` is "", they trust those of the platform.
  int Posts(const std::string& url, const std::string& form, std::string& reply, const std::string& bundle = "");
  int Gets(const std::string& url, std::string& reply, const std::string& bundle = "");

  // Writes all sent and received data to the standard output.
  void SetDebug(bool debug) { debug_ = debug; }

 private:
  int Perform(const std::string& url, const std::string* form, std::string& reply, const std::string& bundle);

  bool debug_ = false;
};

}  // namespace Halvorn
