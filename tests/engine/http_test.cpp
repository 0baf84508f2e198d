/*
 * Runs the engine's HTTP client against a small server in the same process, which answers with
 * whatever reply a test composes. Requests go out through engine::http::send, and their handlers
 * run while the main loop turns, so a test must call runMainUntil, often through sendAndWait,
 * before it can see a response. The last tests cancel requests or end the program while replies
 * are still outstanding.
 */
#include "engine/Http.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <memory>
#include <mutex>

#include "tests/support/HttpServer.h"
#include "tests/support/MainLoop.h"

namespace {

using engine::http::Request;
using engine::http::Response;
using test::HttpServer;
using testing::ElementsAre;

// Must agree with the limit in the engine. With a lower limit there, awaitRequests would wait
// forever for the sixth silent request in CancelledTransfersMakeRoomForNewOnes.
constexpr size_t kMaxTransfers = 6;  // transfers that can run at the same time

std::string text(const engine::Bytes& bytes) { return {bytes.begin(), bytes.end()}; }

// Replaces the handler of the request by its own. If the time limit passes, the test fails but
// goes on with an empty Response, and a late reply then writes to the shared object instead of a
// dead local variable.
Response sendAndWait(Request request, std::chrono::seconds timeLimit = std::chrono::seconds(60)) {
  const auto received = std::make_shared<std::optional<Response>>();  // can outlive this function
  request.done = [received](const Response& response) { *received = response; };
  engine::http::send(std::move(request));
  EXPECT_TRUE(test::runMainUntil([&] { return received->has_value(); }, timeLimit));
  return received->value_or(Response{});
}

HttpServer::Reply reply(const HttpServer::Request& request) { return {.silent = request.path == "/silent"}; }

// Waits until the server has received so many requests.
void awaitRequests(const HttpServer& server, size_t count) {
  // There is no time limit here, so the server must surely reach the count. Silent requests keep
  // their places, so only kMaxTransfers of them can arrive.
  while (server.requestedPaths().size() < count) {
    std::this_thread::yield();
  }
}

TEST(Http, ResponseHasTheServersBytesAndTheTagOfItsRequest) {
  // The length is given because the text contains a zero byte: 3 + 1 + 5 = 9. Otherwise the string
  // would end after "any".
  const std::string bytes("any\0bytes", 9);
  const HttpServer server([&](const auto&) { return HttpServer::Reply{.body = bytes}; });
  const Response response = sendAndWait({.url = server.url(), .tag = "first"});
  EXPECT_TRUE(response.ok);
  EXPECT_EQ(response.status, 200);
  EXPECT_EQ(response.tag, "first");
  EXPECT_EQ(text(response.body), bytes);
}

TEST(Http, RequestsCanBePostedAndRedirected) {
  const HttpServer server([](const HttpServer::Request& request) -> HttpServer::Reply {
    if (request.path == "/moved") return {.status = 302, .headers = "Location: /here\r\n"};
    return {.body = request.method + " " + request.path + " " + request.body};
  });
  EXPECT_EQ(text(sendAndWait({.url = server.url("/form"), .post = "a=1"}).body), "POST /form a=1");
  EXPECT_EQ(text(sendAndWait({.url = server.url("/moved")}).body), "GET /here ");
}

TEST(Http, ErrorPageIsReturnedWithItsStatus) {
  const HttpServer server([](const auto&) { return HttpServer::Reply{.status = 404, .body = "no such file"}; });
  const Response missing = sendAndWait({.url = server.url()});
  EXPECT_FALSE(missing.ok);
  EXPECT_EQ(missing.status, 404);
  EXPECT_EQ(text(missing.body), "no such file");
  EXPECT_EQ(missing.error, "") << "The server has replied, so the transfer itself has succeeded.";
}

TEST(Http, RequestsToLocalServersUseNoProxy) {
  const HttpServer server([](const auto&) { return HttpServer::Reply{}; });
  setenv("http_proxy", "http://127.0.0.1:1", 1);  // nothing listens there
  EXPECT_TRUE(sendAndWait({.url = server.url()}).ok);
  unsetenv("http_proxy");
}

TEST(Http, FailedRequestsReportAnError) {
  constexpr size_t kBodySize = 1000;
  const HttpServer server([](const HttpServer::Request& request) -> HttpServer::Reply {
    const std::string body(kBodySize, 'x');
    if (request.path == "/interrupted") return {.body = body, .cutAfter = kBodySize / 2};
    if (request.path == "/silent") return {.silent = true};
    if (request.path == "/redirected-to-file") return {.status = 302, .headers = "Location: file:///etc/hostname\r\n"};
    return {.body = body};
  });

  const std::pair<const char*, Request> cases[] = {
      {"port without a server", {.url = "http://127.0.0.1:1"}},
      {"interrupted reply", {.url = server.url("/interrupted")}},
      {"no reply", {.url = server.url("/silent"), .timeout = 0.05}},
      {"body above the limit", {.url = server.url(), .maxBodySize = kBodySize - 1}},
      {"local file", {.url = "file:///etc/hostname"}},
      {"redirection to a local file", {.url = server.url("/redirected-to-file")}},
      {"no URL", {.url = ""}},
  };
  for (const auto& [description, request] : cases) {
    SCOPED_TRACE(description);
    const Response response = sendAndWait(request);
    EXPECT_FALSE(response.ok);
    // This must hold even if a part of the reply has arrived: the interrupted one is cut after 500
    // of its 1000 bytes, and the redirection comes with status 302.
    EXPECT_EQ(response.status, 0);
    EXPECT_TRUE(response.body.empty());
    EXPECT_NE(response.error, "");
  }
  EXPECT_TRUE(sendAndWait({.url = server.url(), .maxBodySize = kBodySize}).ok) << "This body just fits.";
}

TEST(Http, NumberOfSimultaneousTransfersIsLimited) {
  std::mutex mutex;
  int transfers = 0;
  std::atomic<int> mostTransfers = 0;
  // The lock makes the change and the comparison one step, since several replies can be composed
  // at once. The maximum is atomic because the test reads it without the lock.
  const auto changeTransfers = [&](int change) {
    const std::scoped_lock lock(mutex);
    transfers += change;
    mostTransfers = std::max<int>(mostTransfers, transfers);
  };
  // The count falls before the reply is returned, so a transfer that starts after a reply is never
  // counted together with the finished one. The pause lets transfers overlap; without it, each
  // could end before the next begins.
  const HttpServer server([&](const auto&) {
    changeTransfers(+1);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    changeTransfers(-1);
    return HttpServer::Reply{};
  });
  int successes = 0;
  const auto countSuccess = [&](const Response& response) {
    if (response.ok) ++successes;
  };
  for (int i = 0; i < 100; ++i) {
    engine::http::send({.url = server.url(), .done = countSuccess});
  }
  EXPECT_TRUE(test::runMainUntil([&] { return successes == 100; }));
  EXPECT_GT(mostTransfers, 1) << "Several transfers must run at the same time.";
  EXPECT_LE(mostTransfers, int{kMaxTransfers});
}

TEST(Http, HandlersOfCancelledRequestsAreDestroyedAndNotCalled) {
  const HttpServer server(reply);
  // Each handler holds a copy of this pointer, so the count returns to 1 only when both handlers
  // are destroyed.
  const auto capturedObject = std::make_shared<int>();
  for (const char* path : {"/answered", "/silent"}) {
    const auto handler = [capturedObject](const Response&) { ADD_FAILURE() << "This handler must not be called."; };
    engine::http::send({.url = server.url(path), .done = handler});
  }
  awaitRequests(server, 2);
  engine::http::cancelAll();
  EXPECT_EQ(capturedObject.use_count(), 1) << "The handlers must be destroyed.";
  sendAndWait({.url = server.url("/next")});  // runs the main loop, which calls the handlers of replies
}

TEST(Http, CancelledTransfersMakeRoomForNewOnes) {
  const HttpServer server(reply);
  for (size_t i = 0; i < kMaxTransfers; ++i) {
    engine::http::send({.url = server.url("/silent")});
  }
  const auto failIfCalled = [](const Response&) { ADD_FAILURE() << "The queued request must be cancelled, too."; };
  engine::http::send({.url = server.url("/queued"), .done = failIfCalled});
  // The six silent requests take all places, so the seventh stays in the queue and the server sees
  // only six.
  awaitRequests(server, kMaxTransfers);
  engine::http::cancelAll();

  // If cancelled transfers kept their places, the next request would have to wait longer than this
  // limit.
  constexpr std::chrono::seconds kTimeLimit{20};  // the silent transfers would end after 30 seconds
  EXPECT_TRUE(sendAndWait({.url = server.url("/next")}, kTimeLimit).ok);
}

TEST(Http, ProgramCanEndDuringTransfers) {
  // In this style, the child process starts the test program afresh instead of going on from a
  // copy of a process that may have other threads.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(
      {
        // The server is static, so that std::exit also ends its thread.
        static const HttpServer server([](const auto&) { return HttpServer::Reply{.silent = true}; });
        for (int i = 0; i < 20; ++i) {
          engine::http::send({.url = server.url()});
        }
        awaitRequests(server, 1);  // transfers are running now, and other requests may still be queued
        std::exit(0);              // must neither crash nor wait for the replies
      },
      testing::ExitedWithCode(0), "");
}

}  // namespace
