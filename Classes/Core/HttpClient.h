#pragma once

#include <string>

namespace Halvorn {

// One web request at a time, which blocks its caller for at most three seconds. For anything that can wait there is
// engine::http.
//
// Every call appends the body of the answer to `reply` and returns curl's result code, 0 for success.
class CHttpClient {
 public:
  int Post(const std::string& url, const std::string& form, std::string& reply) { return Posts(url, form, reply); }
  int Get(const std::string& url, std::string& reply) { return Gets(url, reply); }

  // The same, trusting only the authorities of a certificate bundle; without one those of the platform.
  int Posts(const std::string& url, const std::string& form, std::string& reply, const std::string& bundle = "");
  int Gets(const std::string& url, std::string& reply, const std::string& bundle = "");

  // Copies the whole traffic to the standard output.
  void SetDebug(bool debug) { debug_ = debug; }

 private:
  int Perform(const std::string& url, const std::string* form, std::string& reply, const std::string& bundle);

  bool debug_ = false;
};

}  // namespace Halvorn
