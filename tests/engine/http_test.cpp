#include "engine/Http.h"

#include <gmock/gmock.h>

#include <atomic>
#include <cstdlib>
#include <memory>

#include "tests/support/HttpServer.h"
#include "tests/support/MainLoop.h"

namespace {

using engine::http::Request;
using engine::http::Response;
using test::HttpServer;
using testing::ElementsAre;

std::string text(const engine::Bytes& bytes) { return {bytes.begin(), bytes.end()}; }

Response findRequestHandler(Request request) {
  std::optional<Response> answer;
  request.done = [&](const Response& response) { answer = response; };
  engine::http::send(std::move(request));
  EXPECT_TRUE(test::runMainUntil([&] { return answer.has_value(); }));
  return answer.value_or(Response{});
}

TEST(Http, HandsOverWhatTheServerSays) {
  const HttpServer server([](const HttpServer::Request& request) -> HttpServer::Reply {
    if (request.path == "/moved") return {.status = 302, .headers = "Location: /here\r\n"};
    if (request.path == "/missing") return {.status = 404, .body = "no such file"};
    return {.body = request.method + " " + request.path + " " + request.body + std::string(1, '\0')};
  });

  const Response plain = findRequestHandler({.url = server.url("/here"), .tag = "first"});
  EXPECT_TRUE(plain.ok);
  EXPECT_EQ(plain.status, 200);
  EXPECT_EQ(plain.tag, "first");
  EXPECT_EQ(text(plain.body), std::string("GET /here \0", 11));

  EXPECT_EQ(text(findRequestHandler({.url = server.url("/moved")}).body), std::string("GET /here \0", 11));
  EXPECT_EQ(text(findRequestHandler({.url = server.url("/form"), .post = "a=1"}).body),
            std::string("POST /form a=1\0", 15));

  const Response missing = findRequestHandler({.url = server.url("/missing")});
  EXPECT_FALSE(missing.ok);
  EXPECT_EQ(missing.status, 404);
  EXPECT_EQ(text(missing.body), "no such file");
  EXPECT_EQ(missing.error, "");
}

TEST(Http, AsksNoProxyForThisMachine) {
  const HttpServer server([](const auto&) { return HttpServer::Reply{}; });
  setenv("http_proxy", "http://127.0.0.1:1", 1);
  EXPECT_TRUE(findRequestHandler({.url = server.url()}).ok);
  unsetenv("http_proxy");
}

TEST(Http, SaysWhyThereIsNoAnswer) {
  std::string closed;
  {
    const HttpServer gone([](const auto&) { return HttpServer::Reply{}; });
    closed = gone.url();
  }
  const HttpServer server([](const HttpServer::Request& request) -> HttpServer::Reply {
    if (request.path == "/cut") return {.body = std::string(1000, 'x'), .cutAfter = 500};
    if (request.path == "/silent") return {.silent = true};
    if (request.path == "/file") return {.status = 302, .headers = "Location: file:///etc/hostname\r\n"};
    return {.body = std::string(1000, 'x')};
  });

  const Request cases[] = {
      {.url = closed},
      {.url = server.url("/cut")},
      {.url = server.url("/silent"), .timeout = 0.05},
      {.url = server.url("/long"), .maxBodySize = 999},
      {.url = "file:///etc/hostname"},
      {.url = server.url("/file")},
      {.url = ""},
  };
  for (const Request& request : cases) {
    const Response response = findRequestHandler(request);
    EXPECT_FALSE(response.ok) << request.url;
    EXPECT_EQ(response.status, 0) << request.url;
    EXPECT_TRUE(response.body.empty()) << request.url;
    EXPECT_NE(response.error, "") << request.url;
  }
  EXPECT_TRUE(findRequestHandler({.url = server.url("/long"), .maxBodySize = 1000}).ok);
}

TEST(Http, KeepsFewOnTheWireAndAnswersAll) {
  std::atomic<int> now = 0, most = 0;
  const HttpServer server([&](const auto&) {
    const int count = ++now;
    for (int known = most; count > known && !most.compare_exchange_weak(known, count);) {
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    --now;
    return HttpServer::Reply{};
  });
  int answered = 0;
  for (int i = 0; i < 100; ++i) {
    engine::http::send({.url = server.url(), .done = [&](const Response& response) { answered += response.ok; }});
  }
  EXPECT_TRUE(test::runMainUntil([&] { return answered == 100; }));
  EXPECT_GT(most, 1);
  EXPECT_LE(most, 8);
}

TEST(Http, CancelledRequestsStaySilent) {
  const HttpServer server(
      [](const HttpServer::Request& request) { return HttpServer::Reply{.silent = request.path == "/silent"}; });
  const auto held = std::make_shared<int>();
  bool called = false;
  for (const char* path : {"/quick", "/silent", "/silent", "/silent", "/silent", "/silent", "/silent", "/silent"}) {
    engine::http::send({.url = server.url(path), .done = [held, &called](const Response&) { called = true; }});
  }
  while (server.asked().size() < 6) {
    std::this_thread::yield();
  }
  engine::http::cancelAll();
  EXPECT_EQ(held.use_count(), 1);

  // The silent ones would hold the wire for a minute.
  EXPECT_TRUE(findRequestHandler({.url = server.url("/next")}).ok);
  EXPECT_FALSE(called);
}

TEST(Http, ProgramEndsWhileTransfersAreUnderWay) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(
      {
        static const HttpServer server([](const auto&) { return HttpServer::Reply{.silent = true}; });
        for (int i = 0; i < 20; ++i) {
          engine::http::send({.url = server.url()});
        }
        while (server.asked().empty()) {
          std::this_thread::yield();
        }
        std::exit(0);
      },
      testing::ExitedWithCode(0), "");
}

}  // namespace
