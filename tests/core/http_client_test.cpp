#include "Classes/Core/HttpClient.h"

#include <curl/curl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "tests/core/Fixture.h"
#include "tests/support/HttpServer.h"

using namespace Halvorn;

namespace {

TEST(HttpClientTest, RepliesAreAppendedToTheGivenText) {
  test::HttpServer server([](const test::HttpServer::Request& request) -> test::HttpServer::Reply {
    if (request.path == "/empty") return {};
    return {.body = request.method + " " + request.path + " " + request.body};
  });
  setenv("http_proxy", "http://127.0.0.1:1", 1);  // nothing listens there, so local requests must not use the proxy
  CHttpClient client;
  std::string reply = "earlier text; ";
  EXPECT_EQ(client.Get(server.url("/empty"), reply), 0);
  EXPECT_EQ(reply, "earlier text; ");
  EXPECT_EQ(client.Get(server.url("/order?id=5"), reply), 0);
  EXPECT_EQ(reply, "earlier text; GET /order?id=5 ");
  reply.clear();
  EXPECT_EQ(client.Post(server.url("/order"), "a=1&b=2", reply), 0);
  EXPECT_EQ(reply, "POST /order a=1&b=2");

  client.SetDebug(true);
  testing::internal::CaptureStdout();
  client.Post(server.url("/order"), "a=1", reply);
  const std::string debugOutput = testing::internal::GetCapturedStdout();
  for (const char* part : {"[HEADER_OUT]POST /order", "[DATA_OUT]a=1\n", "[HEADER_IN]HTTP/1.1 200", "[DATA_IN]POST"}) {
    EXPECT_THAT(debugOutput, testing::HasSubstr(part));
  }
  unsetenv("http_proxy");
}

TEST(HttpClientTest, TimeoutsAndRefusedConnectionsAreReported) {
  std::string reply;
  test::HttpServer silent([](const auto&) { return test::HttpServer::Reply{.silent = true}; });
  EXPECT_EQ(CHttpClient().Get(silent.url(), reply), CURLE_OPERATION_TIMEDOUT);
  EXPECT_EQ(CHttpClient().Get("http://127.0.0.1:1/", reply), CURLE_COULDNT_CONNECT);
  EXPECT_EQ(reply, "");
}

// HTTPS server for "localhost" with a self-signed certificate. Its port is empty if it could not be started.
class TlsServer {
 public:
  explicit TlsServer(const std::string& folder) : certificate(folder + "certificate.pem") {
    const std::string key = folder + "key.pem";
    const std::string createCertificate =
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=localhost "
        "-addext subjectAltName=DNS:localhost -keyout " +
        key + " -out " + certificate + " 2>/dev/null";
    int output[2];
    if (std::system(createCertificate.c_str()) != 0 || pipe(output) != 0) return;
    process_ = fork();
    if (process_ == 0) {
      dup2(output[1], STDOUT_FILENO);
      dup2(output[1], STDERR_FILENO);
      execlp("openssl", "openssl", "s_server", "-accept", "0", "-www", "-cert", certificate.c_str(), "-key",
             key.c_str(), nullptr);
      _exit(1);
    }
    close(output[1]);
    FILE* lines = fdopen(output[0], "r");
    char line[256];
    while (port.empty() && std::fgets(line, sizeof line, lines)) {
      // When the server is ready, it prints a line such as "ACCEPT [::]:4433".
      const std::string text = line;
      const size_t portStart = text.rfind(':') + 1;
      if (text.starts_with("ACCEPT ")) port = text.substr(portStart, text.find('\n') - portStart);
    }
    output_ = lines;
  }
  ~TlsServer() {
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    std::fclose(output_);
  }

  const std::string certificate;
  std::string port;

 private:
  pid_t process_ = -1;
  FILE* output_ = nullptr;
};

TEST(HttpClientTest, UntrustedCertificatesAreRejected) {
  const TemporaryFolder folder;
  const TlsServer server(folder.path / "");
  ASSERT_FALSE(server.port.empty());
  std::string reply;
  CHttpClient client;
  EXPECT_EQ(client.Gets("https://localhost:" + server.port, reply, server.certificate), 0);
  EXPECT_NE(reply, "");
  EXPECT_EQ(client.Gets("https://localhost:" + server.port, reply), CURLE_PEER_FAILED_VERIFICATION)
      << "No known authority has signed the certificate.";
  EXPECT_EQ(client.Posts("https://127.0.0.1:" + server.port, "a=1", reply, server.certificate),
            CURLE_PEER_FAILED_VERIFICATION)
      << "The certificate is for another host.";
}

}  // namespace
