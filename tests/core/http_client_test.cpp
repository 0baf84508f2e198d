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

// Returns the request itself as the body of the reply, except for the path "/empty".
test::HttpServer::Reply repeatRequest(const test::HttpServer::Request& request) {
  if (request.path == "/empty") return {};
  return {.body = request.method + " " + request.path + " " + request.body};
}

TEST(HttpClientTest, RepliesAreAppendedToTheGivenText) {
  const test::HttpServer server(repeatRequest);
  setenv("http_proxy", "http://127.0.0.1:1", 1);  // nothing listens there, so local requests must not use the proxy
  CHttpClient client;
  std::string reply = "earlier text; ";

  EXPECT_EQ(client.Get(server.url("/empty"), reply), CURLE_OK);
  EXPECT_EQ(reply, "earlier text; ") << "An empty reply appends nothing.";
  EXPECT_EQ(client.Get(server.url("/order?id=5"), reply), CURLE_OK);
  EXPECT_EQ(reply, "earlier text; GET /order?id=5 ");

  reply.clear();
  EXPECT_EQ(client.Post(server.url("/order"), "a=1&b=2", reply), CURLE_OK);
  EXPECT_EQ(reply, "POST /order a=1&b=2");
  unsetenv("http_proxy");
}

TEST(HttpClientTest, DebugModePrintsRequestsAndReplies) {
  const test::HttpServer server(repeatRequest);
  std::string reply;
  CHttpClient client;
  client.SetDebug(true);
  testing::internal::CaptureStdout();
  client.Post(server.url("/order"), "a=1", reply);
  const std::string debugOutput = testing::internal::GetCapturedStdout();
  for (const char* part : {"[HEADER_OUT]POST /order", "[DATA_OUT]a=1\n", "[HEADER_IN]HTTP/1.1 200", "[DATA_IN]POST"}) {
    EXPECT_THAT(debugOutput, testing::HasSubstr(part));
  }
}

TEST(HttpClientTest, TimeoutsAndRefusedConnectionsAreReported) {
  constexpr const char* kUrlOfClosedPort = "http://127.0.0.1:1/";
  std::string reply;
  test::HttpServer silent([](const auto&) { return test::HttpServer::Reply{.silent = true}; });
  EXPECT_EQ(CHttpClient().Get(silent.url(), reply), CURLE_OPERATION_TIMEDOUT);
  EXPECT_EQ(CHttpClient().Get(kUrlOfClosedPort, reply), CURLE_COULDNT_CONNECT);
  EXPECT_EQ(reply, "");
}

// HTTPS server for "localhost" with a self-signed certificate. Its port is empty if it could not be started.
class TlsServer {
 public:
  explicit TlsServer(const std::string& folder) : certificate(folder + "certificate.pem"), key_(folder + "key.pem") {
    if (!createCertificate()) return;
    startProgram();
    if (output_) port = waitForPort();
  }
  ~TlsServer() {
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    std::fclose(output_);
  }

  const std::string certificate;  // path of the certificate
  std::string port;

 private:
  // Writes the certificate and its key to their files. Returns whether this has succeeded.
  bool createCertificate() const {
    const std::string command =
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=localhost "
        "-addext subjectAltName=DNS:localhost -keyout " +
        key_ + " -out " + certificate + " 2>/dev/null";
    return std::system(command.c_str()) == 0;
  }

  void startProgram() {
    int ends[2];
    if (pipe(ends) != 0) return;
    process_ = fork();
    if (process_ == 0) {
      constexpr const char* kAnyFreePort = "0";
      dup2(ends[1], STDOUT_FILENO);
      dup2(ends[1], STDERR_FILENO);
      execlp("openssl", "openssl", "s_server", "-accept", kAnyFreePort, "-www", "-cert", certificate.c_str(), "-key",
             key_.c_str(), nullptr);
      _exit(1);
    }
    close(ends[1]);
    output_ = fdopen(ends[0], "r");
  }

  // When the server is ready, it prints a line such as "ACCEPT [::]:4433". Returns the port in this line, or "" if the
  // program ends before that.
  std::string waitForPort() const {
    char buffer[256];
    while (std::fgets(buffer, sizeof buffer, output_)) {
      const std::string line = buffer;
      if (!line.starts_with("ACCEPT ")) continue;
      const size_t portStart = line.rfind(':') + 1;
      return line.substr(portStart, line.find('\n') - portStart);
    }
    return "";
  }

  const std::string key_;  // path of the certificate's key
  pid_t process_ = -1;
  FILE* output_ = nullptr;
};

TEST(HttpClientTest, UntrustedCertificatesAreRejected) {
  const TemporaryFolder folder;
  const TlsServer server(folder.path / "");
  ASSERT_FALSE(server.port.empty());
  std::string reply;
  CHttpClient client;
  EXPECT_EQ(client.Gets("https://localhost:" + server.port, reply, server.certificate), CURLE_OK);
  EXPECT_NE(reply, "");

  EXPECT_EQ(client.Gets("https://localhost:" + server.port, reply), CURLE_PEER_FAILED_VERIFICATION)
      << "No known authority has signed the certificate.";
  EXPECT_EQ(client.Posts("https://127.0.0.1:" + server.port, "a=1", reply, server.certificate),
            CURLE_PEER_FAILED_VERIFICATION)
      << "The certificate is for another host.";
}

}  // namespace
