#include "engine/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/MainQueue.h"

namespace engine::http {
namespace {

constexpr size_t transfersAtOnce = 6;
constexpr int redirectsAtMost = 5;
constexpr long longestSilence = 30;  // seconds
constexpr int untilWoken = 1 << 30;  // milliseconds

using Callback = std::function<void(const Response&)>;

// One exchange on the wire; it leaves the wire when it is destroyed.
class Transfer {
 public:
  Transfer(CURLM* multi, uint64_t id, Request request)
      : id(id), request_(std::move(request)), multi_(multi), handle_(curl_easy_init()) {
    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_URL, request_.url.c_str());
    if (request_.url.starts_with("http://127.0.0.1")) set(CURLOPT_NOPROXY, "127.0.0.1");  // a proxy would ask itself
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    // Who asks in private is led nowhere where others listen.
    set(CURLOPT_REDIR_PROTOCOLS_STR, request_.url.starts_with("http:") ? "http,https" : "https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, static_cast<long>(redirectsAtMost));
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(std::ceil(request_.timeout * 1000)));
    set(CURLOPT_CONNECTTIMEOUT, longestSilence);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);  // byte a second
    set(CURLOPT_LOW_SPEED_TIME, longestSilence);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // waits for no name that is still being looked up
    set(CURLOPT_ERRORBUFFER, error_);
    set(CURLOPT_WRITEFUNCTION, &Transfer::receive);
    set(CURLOPT_WRITEDATA, this);
    if (!request_.post.empty()) {
      set(CURLOPT_POSTFIELDS, request_.post.c_str());
      set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request_.post.size()));
    }
    curl_multi_add_handle(multi_, handle_);
  }
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;
  ~Transfer() {
    curl_multi_remove_handle(multi_, handle_);
    curl_easy_cleanup(handle_);
  }

  static Transfer* of(CURL* handle) {
    Transfer* transfer = nullptr;
    curl_easy_getinfo(handle, CURLINFO_PRIVATE, &transfer);
    return transfer;
  }

  Response answer(CURLcode result) {
    Response response;
    response.tag = std::move(request_.tag);
    if (result == CURLE_OK) {
      curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &response.status);
      response.ok = response.status >= 200 && response.status < 300;
      response.body = std::move(body_);
    } else if (tooLong_) {
      response.error = "The answer is longer than " + std::to_string(request_.largest) + " bytes";
    } else {
      response.error = *error_ ? error_ : curl_easy_strerror(result);
    }
    return response;
  }

  const uint64_t id;

 private:
  template <class Value>
  void set(CURLoption option, Value value) {
    curl_easy_setopt(handle_, option, value);
  }

  static size_t receive(const char* data, size_t size, size_t count, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    transfer.tooLong_ = transfer.body_.size() + size * count > transfer.request_.largest;
    if (transfer.tooLong_) return 0;  // ends the transfer
    transfer.body_.insert(transfer.body_.end(), data, data + size * count);
    return size * count;
  }

  Request request_;
  Bytes body_;
  bool tooLong_ = false;
  char error_[CURL_ERROR_SIZE] = "";
  CURLM* multi_;
  CURL* handle_;
};

class Client {
 public:
  Client() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi_ = curl_multi_init();
    thread_ = std::thread([this] { run(); });
  }

  void send(Request request) {
    {
      const std::scoped_lock lock(mutex_);
      ++lastId_;
      callbacks_[lastId_] = std::exchange(request.done, {});
      queue_.emplace_back(lastId_, std::move(request));
    }
    curl_multi_wakeup(multi_);
  }

  void cancelAll() {
    std::map<uint64_t, Callback> dropped;  // destroyed outside the lock: what they hold may have something to say
    {
      const std::scoped_lock lock(mutex_);
      queue_.clear();
      dropped.swap(callbacks_);
      cancelledUpTo_ = lastId_;
    }
    curl_multi_wakeup(multi_);
  }

  void end() {
    {
      const std::scoped_lock lock(mutex_);
      ending_ = true;
    }
    curl_multi_wakeup(multi_);
    thread_.join();
  }

 private:
  void run() {
    std::vector<std::unique_ptr<Transfer>> transfers;
    while (refill(transfers)) {
      int running = 0;
      curl_multi_perform(multi_, &running);
      if (!finish(transfers)) curl_multi_poll(multi_, nullptr, 0, untilWoken, nullptr);
    }
  }

  // Drops what was cancelled and puts the next requests on the wire; false at the end of the program.
  bool refill(std::vector<std::unique_ptr<Transfer>>& transfers) {
    const std::scoped_lock lock(mutex_);
    std::erase_if(transfers, [this](const auto& transfer) { return transfer->id <= cancelledUpTo_; });
    while (transfers.size() < transfersAtOnce && !queue_.empty()) {
      auto& [id, request] = queue_.front();
      transfers.push_back(std::make_unique<Transfer>(multi_, id, std::move(request)));
      queue_.pop_front();
    }
    return !ending_;
  }

  // Hands the finished answers to the main thread; true when there was one.
  bool finish(std::vector<std::unique_ptr<Transfer>>& transfers) {
    bool any = false;
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
      Transfer* transfer = Transfer::of(message->easy_handle);
      runOnMain([this, id = transfer->id, response = transfer->answer(message->data.result)] { call(id, response); });
      std::erase_if(transfers, [transfer](const auto& other) { return other.get() == transfer; });
      any = true;
    }
    return any;
  }

  void call(uint64_t id, const Response& response) {
    Callback done;
    {
      const std::scoped_lock lock(mutex_);
      if (const auto entry = callbacks_.extract(id)) done = std::move(entry.mapped());
    }
    if (done) done(response);
  }

  CURLM* multi_;
  std::thread thread_;

  std::mutex mutex_;  // guards everything below
  std::deque<std::pair<uint64_t, Request>> queue_;
  // The callbacks stay here and never travel to the other thread: what they hold is counted on the main thread.
  std::map<uint64_t, Callback> callbacks_;
  uint64_t lastId_ = 0;
  uint64_t cancelledUpTo_ = 0;
  bool ending_ = false;
};

Client& client() {
  // Never destroyed, so that a thread which still sends while the program ends finds a client that does nothing.
  static Client* const client = new Client;
  static const struct End {
    ~End() { client->end(); }
  } end;
  return *client;
}

}  // namespace

void send(Request request) { client().send(std::move(request)); }

void cancelAll() { client().cancelAll(); }

}  // namespace engine::http
