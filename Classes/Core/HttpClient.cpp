#include "Classes/Core/HttpClient.h"

#include <curl/curl.h>

#include <cstdio>
#include <memory>

namespace Halvorn {
namespace {

constexpr long kTimeout = 3;  // seconds

size_t takeReply(char* data, size_t size, size_t count, void* reply) {
  constexpr size_t kLargest = 1 << 20;
  auto& text = *static_cast<std::string*>(reply);
  if (text.size() + size * count > kLargest) return 0;  // ends the transfer
  text.append(data, size * count);
  return size * count;
}

int showTraffic(CURL*, curl_infotype kind, char* data, size_t size, void*) {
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

int CHttpClient::Perform(const std::string& url, const std::string* form, std::string& reply,
                         const std::string& bundle) {
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), curl_easy_cleanup);
  if (!curl) return CURLE_FAILED_INIT;
  const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };

  if (debug_) {
    set(CURLOPT_VERBOSE, 1L);
    set(CURLOPT_DEBUGFUNCTION, showTraffic);
  }
  set(CURLOPT_URL, url.c_str());
  if (url.starts_with("http://127.0.0.1")) set(CURLOPT_NOPROXY, "127.0.0.1");  // a proxy would ask itself
  if (form) {
    set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(form->size()));
    set(CURLOPT_POSTFIELDS, form->data());
  }
  set(CURLOPT_WRITEFUNCTION, takeReply);
  set(CURLOPT_WRITEDATA, &reply);
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_CONNECTTIMEOUT, kTimeout);
  set(CURLOPT_TIMEOUT, kTimeout);
  if (!bundle.empty()) set(CURLOPT_CAINFO, bundle.c_str());
  return curl_easy_perform(curl.get());
}

}  // namespace Halvorn
