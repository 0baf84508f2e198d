#include "engine/Http.h"

#include <gmock/gmock.h>

#include <algorithm>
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

constexpr size_t kMaxTransfers = 6;  // transfers that can run at the same time

std::string text(const engine::Bytes& bytes) { return {bytes.begin(), bytes.end()}; }

Response sendAndWait(Request request, std::chrono::seconds timeLimit = std::chrono::seconds(60)) {
  const auto received = std::make_shared<std::optional<Response>>();  // can outlive this function
  request.done = [received](const Response& response) { *received = response; };
  engine::http::send(std::move(request));
  EXPECT_TRUE(test::runMainUntil([&] { return received->has_value(); }, timeLimit));
  return received->value_or(Response{});
}

TEST(Http, RequestsReturnTheServersReply) {
  const std::string zero(1, '\0');  // a reply can contain any bytes
  const HttpServer server([&](const HttpServer::Request& request) -> HttpServer::Reply {
    if (request.path == "/moved") return {.status = 302, .headers = "Location: /here\r\n"};
    if (request.path == "/missing") return {.status = 404, .body = "no such file"};
    return {.body = request.method + " " + request.path + " " + request.body + zero};
  });

  const Response plain = sendAndWait({.url = server.url("/here"), .tag = "first"});
  EXPECT_TRUE(plain.ok);
  EXPECT_EQ(plain.status, 200);
  EXPECT_EQ(plain.tag, "first") << "A response must have the tag of its request.";
  EXPECT_EQ(text(plain.body), "GET /here " + zero);

  EXPECT_EQ(text(sendAndWait({.url = server.url("/moved")}).body), "GET /here " + zero)
      << "The client must follow the redirection.";
  EXPECT_EQ(text(sendAndWait({.url = server.url("/form"), .post = "a=1"}).body), "POST /form a=1" + zero);

  const Response missing = sendAndWait({.url = server.url("/missing")});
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
  std::string urlOfStoppedServer;
  {
    const HttpServer stoppedServer([](const auto&) { return HttpServer::Reply{}; });
    urlOfStoppedServer = stoppedServer.url();
  }
  constexpr size_t kBodySize = 1000;
  const HttpServer server([](const HttpServer::Request& request) -> HttpServer::Reply {
    const std::string body(kBodySize, 'x');
    if (request.path == "/interrupted") return {.body = body, .cutAfter = kBodySize / 2};
    if (request.path == "/silent") return {.silent = true};
    if (request.path == "/redirected-to-file") return {.status = 302, .headers = "Location: file:///etc/hostname\r\n"};
    return {.body = body};
  });

  const Request cases[] = {
      {.url = urlOfStoppedServer},
      {.url = server.url("/interrupted")},
      {.url = server.url("/silent"), .timeout = 0.05},
      {.url = server.url("/long"), .maxBodySize = kBodySize - 1},
      {.url = "file:///etc/hostname"},
      {.url = server.url("/redirected-to-file")},
      {.url = ""},
  };
  for (const Request& request : cases) {
    const Response response = sendAndWait(request);
    EXPECT_FALSE(response.ok) << request.url;
    EXPECT_EQ(response.status, 0) << request.url;
    EXPECT_TRUE(response.body.empty()) << request.url;
    EXPECT_NE(response.error, "") << request.url;
  }
  EXPECT_TRUE(sendAndWait({.url = server.url("/long"), .maxBodySize = kBodySize}).ok) << "This body just fits.";
}

TEST(Http, NumberOfSimultaneousTransfersIsLimited) {
  std::mutex mutex;
  int transfers = 0, mostTransfers = 0;
  const HttpServer server([&](const auto&) {
    {
      const std::scoped_lock lock(mutex);
      ++transfers;
      mostTransfers = std::max(mostTransfers, transfers);
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    const std::scoped_lock lock(mutex);
    --transfers;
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
  const std::scoped_lock lock(mutex);
  EXPECT_GT(mostTransfers, 1) << "Several transfers must run at the same time.";
  EXPECT_LE(mostTransfers, int{kMaxTransfers});
}

TEST(Http, CancelledRequestsCallNoHandler) {
  const HttpServer server(
      [](const HttpServer::Request& request) { return HttpServer::Reply{.silent = request.path == "/silent"}; });
  const auto capturedObject = std::make_shared<int>();
  bool isHandlerCalled = false;
  const auto send = [&](const std::string& path) {
    engine::http::send({.url = server.url(path),
                        .done = [capturedObject, &isHandlerCalled](const Response&) { isHandlerCalled = true; }});
  };
  send("/answered");  // the main loop would call the handler, but doesn't run yet
  for (size_t i = 0; i < kMaxTransfers; ++i) {
    send("/silent");  // no reply, so that the transfer continues
  }
  send("/queued");  // can't begin before a silent transfer ends

  constexpr size_t kRequestsThatBegin = 1 + kMaxTransfers;  // all except the queued one
  while (server.requestedPaths().size() < kRequestsThatBegin) {
    std::this_thread::yield();
  }
  engine::http::cancelAll();
  EXPECT_EQ(capturedObject.use_count(), 1) << "The handlers must be destroyed.";

  // If the silent transfers continued, this request would have to wait for their end, which comes after 30 seconds.
  constexpr std::chrono::seconds kTimeLimit{20};
  EXPECT_TRUE(sendAndWait({.url = server.url("/next")}, kTimeLimit).ok);
  EXPECT_FALSE(isHandlerCalled);
}

TEST(Http, ProgramCanEndDuringTransfers) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(
      {
        static const HttpServer server([](const auto&) { return HttpServer::Reply{.silent = true}; });
        for (int i = 0; i < 20; ++i) {
          engine::http::send({.url = server.url()});
        }
        while (server.requestedPaths().empty()) {
          std::this_thread::yield();
        }
        std::exit(0);  // must neither crash nor wait for the replies
      },
      testing::ExitedWithCode(0), "");
}

}  // namespace
