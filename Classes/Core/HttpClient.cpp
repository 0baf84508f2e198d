#include "Classes/Core/HttpClient.h"

#include <curl/curl.h>

#include <cstdio>
#include <memory>

namespace Halvorn {
namespace {

constexpr long kTimeoutSeconds = 3;

// Called by curl with each part of the reply's body. Returns the size of this part, or 0 if the body is too long. Curl
// then ends the transfer.
size_t appendToReply(char* data, size_t itemSize, size_t itemCount, void* reply) {
  constexpr size_t kMaxReplySize = 1 << 20;
  auto& text = *static_cast<std::string*>(reply);
  const size_t size = itemSize * itemCount;
  if (text.size() + size > kMaxReplySize) return 0;

  text.append(data, size);
  return size;
}

// Called by curl with all sent and received data.
int printTraffic(CURL*, curl_infotype kind, char* data, size_t size, void*) {
  const char* label = nullptr;
  switch (kind) {
    case CURLINFO_HEADER_IN:
      label = "[HEADER_IN]";
      break;
    case CURLINFO_HEADER_OUT:
      label = "[HEADER_OUT]";
      break;
    case CURLINFO_DATA_IN:
      label = "[DATA_IN]";
      break;
    case CURLINFO_DATA_OUT:
      label = "[DATA_OUT]";
      break;
    default:
      return 0;
  }
  std::fputs(label, stdout);
  std::fwrite(data, 1, size, stdout);
  std::fputc('\n', stdout);
  return 0;
}

}  // namespace

int CHttpClient::Posts(const std::string& url, const std::string& form, std::string& reply, const std::string& bundle) {
  return Perform(url, &form, reply, bundle);
}

int CHttpClient::Gets(const std::string& url, std::string& reply, const std::string& bundle) {
  return Perform(url, nullptr, reply, bundle);
}

// Sends a POST request with the form, or a GET request if the form is null.
int CHttpClient::Perform(const std::string& url, const std::string* form, std::string& reply,
                         const std::string& bundle) {
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), curl_easy_cleanup);
  if (!curl) return CURLE_FAILED_INIT;
  const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };

  if (debug_) {
    set(CURLOPT_VERBOSE, 1L);
    set(CURLOPT_DEBUGFUNCTION, printTraffic);
  }

  set(CURLOPT_URL, url.c_str());
  // Requests to this machine bypass the proxy, which would look for 127.0.0.1 on its own machine.
  if (url.starts_with("http://127.0.0.1")) set(CURLOPT_NOPROXY, "127.0.0.1");
  if (form) {
    set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(form->size()));
    set(CURLOPT_POSTFIELDS, form->data());
  }
  if (!bundle.empty()) set(CURLOPT_CAINFO, bundle.c_str());

  set(CURLOPT_WRITEFUNCTION, appendToReply);
  set(CURLOPT_WRITEDATA, &reply);

  set(CURLOPT_CONNECTTIMEOUT, kTimeoutSeconds);
  set(CURLOPT_TIMEOUT, kTimeoutSeconds);
  // Keeps curl from using signals for timeouts, which isn't safe in a program with several threads.
  set(CURLOPT_NOSIGNAL, 1L);
  return curl_easy_perform(curl.get());
}

}  // namespace Halvorn
