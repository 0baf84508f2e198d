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

constexpr size_t kMaxTransfers = 6;  // transfers at the same time
constexpr long kMaxRedirects = 5;
constexpr long kMaxSilence = 30;  // seconds

using Callback = std::function<void(const Response&)>;

// A request that is under way. The destructor cancels a request that hasn't finished.
class Transfer {
 public:
  Transfer(CURLM* multi, uint64_t id, Request request)
      : id(id), request_(std::move(request)), multi_(multi), handle_(curl_easy_init()) {
    set(CURLOPT_PRIVATE, this);  // fromHandle reads this pointer
    setAddress();
    setLimits();
    set(CURLOPT_NOSIGNAL, 1L);    // required in a program with several threads
    set(CURLOPT_QUICK_EXIT, 1L);  // doesn't wait for a name look-up when the program ends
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

  // Returns the transfer to which a handle belongs.
  static Transfer* fromHandle(CURL* handle) {
    Transfer* transfer = nullptr;
    curl_easy_getinfo(handle, CURLINFO_PRIVATE, &transfer);
    return transfer;
  }

  // Returns the response after the transfer has finished. Moves the data into it, so call this only once.
  Response takeResponse(CURLcode result) {
    Response response;
    response.tag = std::move(request_.tag);
    if (result == CURLE_OK) {
      curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &response.status);
      response.ok = response.status >= 200 && response.status < 300;
      response.body = std::move(body_);
    } else if (isBodyTooLong_) {
      response.error = "The answer is longer than " + std::to_string(request_.maxBodySize) + " bytes";
    } else {
      const bool hasDetails = error_[0] != '\0';
      response.error = hasDetails ? error_ : curl_easy_strerror(result);
    }
    return response;
  }

  const uint64_t id;

 private:
  template <class Value>
  void set(CURLoption option, Value value) {
    curl_easy_setopt(handle_, option, value);
  }

  void setAddress() {
    set(CURLOPT_URL, request_.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");

    // Avoids a proxy, which would look for this address on its own machine.
    const bool isThisMachine = request_.url.starts_with("http://127.0.0.1");
    if (isThisMachine) set(CURLOPT_NOPROXY, "127.0.0.1");

    // An encrypted request must not be redirected to an address without encryption.
    const bool isUnencrypted = request_.url.starts_with("http:");
    set(CURLOPT_REDIR_PROTOCOLS_STR, isUnencrypted ? "http,https" : "https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, kMaxRedirects);
  }

  void setLimits() {
    const auto milliseconds = static_cast<long>(std::ceil(request_.timeout * 1000));
    set(CURLOPT_TIMEOUT_MS, milliseconds);
    set(CURLOPT_CONNECTTIMEOUT, kMaxSilence);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);  // bytes per second; fewer count as silence
    set(CURLOPT_LOW_SPEED_TIME, kMaxSilence);
  }

  // Receives a part of the body, which consists of `count` elements. Returns the number of received bytes. If the body
  // is too long, returns 0, which ends the transfer with an error.
  static size_t receive(const char* data, size_t elementSize, size_t count, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    const size_t length = elementSize * count;
    transfer.isBodyTooLong_ = transfer.body_.size() + length > transfer.request_.maxBodySize;
    if (transfer.isBodyTooLong_) return 0;
    transfer.body_.insert(transfer.body_.end(), data, data + length);
    return length;
  }

  Request request_;
  Bytes body_;
  bool isBodyTooLong_ = false;
  char error_[CURL_ERROR_SIZE] = "";
  CURLM* multi_;
  CURL* handle_;
};

using Transfers = std::vector<std::unique_ptr<Transfer>>;

// Sends the requests on a thread of its own.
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
      // Moves the callback out of the request, because the client's thread will destroy the request: see callbacks_.
      callbacks_[lastId_] = std::exchange(request.done, {});
      queue_.emplace_back(lastId_, std::move(request));
    }
    curl_multi_wakeup(multi_);
  }

  void cancelAll() {
    // The callbacks are destroyed at the end of this function, when the mutex is no longer locked: they can contain
    // objects whose destructors call this client.
    std::map<uint64_t, Callback> cancelledCallbacks;
    {
      const std::scoped_lock lock(mutex_);
      queue_.clear();
      cancelledCallbacks.swap(callbacks_);
      lastCancelledId_ = lastId_;
    }
    curl_multi_wakeup(multi_);
  }

  void end() {
    {
      const std::scoped_lock lock(mutex_);
      isEnding_ = true;
    }
    curl_multi_wakeup(multi_);
    thread_.join();
  }

 private:
  // --- On the client's own thread ---

  void run() {
    Transfers transfers;
    while (!isEnding()) {
      updateTransfers(transfers);
      int unusedCount = 0;
      curl_multi_perform(multi_, &unusedCount);

      // If a transfer has finished, the next request can start without waiting.
      const bool hasFinishedTransfer = removeFinished(transfers);
      if (!hasFinishedTransfer) waitForEvent();
    }
  }

  // Waits until data arrives or curl_multi_wakeup is called.
  void waitForEvent() {
    constexpr int kMaxMilliseconds = 1 << 30;  // twelve days, so practically without limit
    curl_multi_poll(multi_, /*extra_fds=*/nullptr, /*extra_nfds=*/0, kMaxMilliseconds, /*numfds=*/nullptr);
  }

  bool isEnding() {
    const std::scoped_lock lock(mutex_);
    return isEnding_;
  }

  // Ends the cancelled transfers and starts the next requests.
  void updateTransfers(Transfers& transfers) {
    const std::scoped_lock lock(mutex_);
    std::erase_if(transfers, [this](const auto& transfer) { return transfer->id <= lastCancelledId_; });
    while (transfers.size() < kMaxTransfers && !queue_.empty()) {
      auto& [id, request] = queue_.front();
      transfers.push_back(std::make_unique<Transfer>(multi_, id, std::move(request)));
      queue_.pop_front();
    }
  }

  // Removes the finished transfers and passes their responses to the main thread. Returns whether there were any.
  bool removeFinished(Transfers& transfers) {
    const size_t countBefore = transfers.size();
    int unusedCount = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi_, &unusedCount)) {
      Transfer* finished = Transfer::fromHandle(message->easy_handle);
      Response response = finished->takeResponse(message->data.result);
      runOnMain([this, id = finished->id, response = std::move(response)] { callBack(id, response); });
      std::erase_if(transfers, [finished](const auto& transfer) { return transfer.get() == finished; });
    }
    return transfers.size() < countBefore;
  }

  // --- On the main thread ---

  void callBack(uint64_t id, const Response& response) {
    Callback callback;
    {
      const std::scoped_lock lock(mutex_);
      const auto entry = callbacks_.extract(id);
      if (entry) callback = std::move(entry.mapped());
    }
    if (callback) callback(response);  // unlocked, because it may call send()
  }

  CURLM* multi_;
  std::thread thread_;

  std::mutex mutex_;  // guards everything below
  std::deque<std::pair<uint64_t, Request>> queue_;
  // The callbacks of all requests, by id. They are kept apart from the requests, because the client's thread must not
  // copy or destroy them: they can contain Refs, whose references are counted without a lock, on the main thread only.
  std::map<uint64_t, Callback> callbacks_;
  uint64_t lastId_ = 0;
  uint64_t lastCancelledId_ = 0;
  bool isEnding_ = false;
};

Client& client() {
  // The client is never destroyed, because other threads may still call it while the program ends. Only its thread
  // ends, so later requests have no effect.
  static Client* const client = new Client;
  static const struct EndAtExit {
    ~EndAtExit() { client->end(); }
  } endAtExit;
  return *client;
}

}  // namespace

void send(Request request) { client().send(std::move(request)); }

void cancelAll() { client().cancelAll(); }

}  // namespace engine::http
