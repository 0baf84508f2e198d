/*
 * Checks CHttpClient with real connections to servers on this machine. For plain HTTP,
 * test::HttpServer answers with the reply that a function returns; for HTTPS, TlsServer runs the
 * openssl program as a child process. The client's methods return a curl code and append the body
 * to the caller's text, so a test that uses the text again has to clear it or to expect the
 * earlier part.
 */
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

// Returns the request itself as the body of the reply, for example "POST /order a=1".
test::HttpServer::Reply repeatRequest(const test::HttpServer::Request& request) {
  // A request without a body gets no final space, so a GET gives just the method and the path.
  const std::string form = request.body.empty() ? "" : " " + request.body;
  return {.body = request.method + " " + request.path + form};
}

TEST(HttpClientTest, GetAndPostSendTheRequestToTheServer) {
  const test::HttpServer server(repeatRequest);  // so the reply shows what the server has received
  std::string reply;
  EXPECT_EQ(CHttpClient().Get(server.url("/order?id=5"), reply), CURLE_OK);
  EXPECT_EQ(reply, "GET /order?id=5");

  // Without this, the second reply would follow the first one in the same text.
  reply.clear();
  EXPECT_EQ(CHttpClient().Post(server.url("/order"), "a=1&b=2", reply), CURLE_OK);
  EXPECT_EQ(reply, "POST /order a=1&b=2");
}

TEST(HttpClientTest, RepliesAreAppendedToTheGivenText) {
  std::string text = "earlier text";
  const test::HttpServer emptyReplies([](const auto&) { return test::HttpServer::Reply{.body = ""}; });
  EXPECT_EQ(CHttpClient().Get(emptyReplies.url(), text), CURLE_OK);
  EXPECT_EQ(text, "earlier text");

  const test::HttpServer server([](const auto&) { return test::HttpServer::Reply{.body = ", reply"}; });
  EXPECT_EQ(CHttpClient().Get(server.url(), text), CURLE_OK);
  EXPECT_EQ(text, "earlier text, reply");
}

TEST(HttpClientTest, RequestsToThisMachineBypassTheProxy) {
  // Nothing is expected to listen on port 1, so a request that went through this proxy would fail.
  constexpr const char* kUnreachableProxy = "http://127.0.0.1:1";
  const test::HttpServer server(repeatRequest);
  std::string reply;
  // The variable applies to the whole process, so it must be removed below. EXPECT lets the test
  // go on after a failure and reach that line; ASSERT would leave the test before it.
  setenv("http_proxy", kUnreachableProxy, 1);
  EXPECT_EQ(CHttpClient().Get(server.url(), reply), CURLE_OK);
  EXPECT_EQ(CHttpClient().Post(server.url(), "a=1", reply), CURLE_OK);
  unsetenv("http_proxy");
}

TEST(HttpClientTest, DebugModePrintsRequestsAndReplies) {
  const test::HttpServer server([](const auto&) { return test::HttpServer::Reply{.body = "accepted"}; });
  std::string reply;
  CHttpClient client;
  client.SetDebug(true);
  // The client prints to the standard output, which is collected from here until
  // GetCapturedStdout().
  testing::internal::CaptureStdout();
  client.Post(server.url("/order"), "a=1", reply);
  const std::string output = testing::internal::GetCapturedStdout();
  // Only parts are compared, because the output also contains headers that may vary.
  for (const char* part :
       {"[HEADER_OUT]POST /order", "[DATA_OUT]a=1\n", "[HEADER_IN]HTTP/1.1 200", "[DATA_IN]accepted"}) {
    EXPECT_THAT(output, testing::HasSubstr(part));
  }
}

TEST(HttpClientTest, TimeoutsAndRefusedConnectionsAreReported) {
  constexpr const char* kUrlOfClosedPort = "http://127.0.0.1:1/";
  std::string reply;
  // This server accepts the request but sends no reply, so the client's own time limit has to end
  // the call. The test takes at least that long.
  test::HttpServer silent([](const auto&) { return test::HttpServer::Reply{.silent = true}; });
  EXPECT_EQ(CHttpClient().Get(silent.url(), reply), CURLE_OPERATION_TIMEDOUT);
  EXPECT_EQ(CHttpClient().Get(kUrlOfClosedPort, reply), CURLE_COULDNT_CONNECT);
  EXPECT_EQ(reply, "");
}

// HTTPS server with a self-signed certificate for "localhost".
class TlsServer {
  // Must stay the first member: the paths of the certificate and the key are built from it, and
  // members are initialized in the order of their declaration. It is also destroyed last.
  const TemporaryFolder folder_;  // contains the certificate and its key

 public:
  // If a step fails, the port stays empty, and hasStarted() returns false. The constructor waits
  // until the server has printed its port, so a test can connect at once.
  TlsServer() {
    if (!createCertificate()) return;
    startProgram();
    if (output_) port_ = waitForPort();
  }
  ~TlsServer() {
    // No child process was started. kill() with -1 would send the signal to every process that it
    // may reach.
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    // Collects the ended child, which would otherwise remain as a zombie process.
    waitpid(process_, nullptr, 0);
    std::fclose(output_);
  }

  bool hasStarted() const { return !port_.empty(); }
  std::string url(const std::string& host) const { return "https://" + host + ":" + port_; }

  const std::string certificate = folder_.path / "certificate.pem";

 private:
  // Writes the certificate and its key to their files. Returns whether this has succeeded.
  bool createCertificate() const {
    // The key isn't encrypted (-nodes), so the server can start without asking for a password. The
    // certificate is valid for the name localhost, but not for an IP address.
    const std::string command =
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=localhost "
        "-addext subjectAltName=DNS:localhost -keyout " +
        key_ + " -out " + certificate + " 2>/dev/null";
    return std::system(command.c_str()) == 0;
  }

  void startProgram() {
    // The child writes to the second end, and this process reads from the first.
    int ends[2];
    if (pipe(ends) != 0) return;
    process_ = fork();
    if (process_ == 0) {
      constexpr const char* kAnyFreePort = "0";
      dup2(ends[1], STDOUT_FILENO);
      dup2(ends[1], STDERR_FILENO);
      // With port 0 the system chooses a free port, which is why the output has to be read. With
      // -www the server answers a request with a status page, so the reply isn't empty.
      execlp("openssl", "openssl", "s_server", "-accept", kAnyFreePort, "-www", "-cert", certificate.c_str(), "-key",
             key_.c_str(), nullptr);
      // Reached only if the program could not be started. _exit() ends the child at once;
      // otherwise it would go on running the tests as a second process.
      _exit(1);
    }
    // As long as this process kept its copy of the writing end open, the pipe would never end, and
    // waitForPort() would wait forever if the program failed.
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
      // The address can contain colons itself, so the last one counts. In "ACCEPT [::]:4433" it is
      // at index 11, the port starts at 12, and the line break at 16 ends it after four
      // characters.
      const size_t portStart = line.rfind(':') + 1;
      return line.substr(portStart, line.find('\n') - portStart);
    }
    return "";
  }

  const std::string key_ = folder_.path / "key.pem";
  std::string port_;  // empty if the server could not be started
  pid_t process_ = -1;
  FILE* output_ = nullptr;
};

// Gets and Posts do the same as Get and Post, but trust the certificate in their last argument.
TEST(HttpClientTest, UntrustedCertificatesAreRejected) {
  const TlsServer server;
  ASSERT_TRUE(server.hasStarted());
  const std::string urlWithName = server.url("localhost"), urlWithIpAddress = server.url("127.0.0.1");
  const std::string& trustedCertificate = server.certificate;
  std::string reply;
  CHttpClient client;
  // The counter-check for the failures below: with the right name and a trusted certificate, the
  // same server can be reached.
  EXPECT_EQ(client.Gets(urlWithName, reply, trustedCertificate), CURLE_OK);
  EXPECT_NE(reply, "");

  EXPECT_EQ(client.Get(urlWithName, reply), CURLE_PEER_FAILED_VERIFICATION)
      << "No known authority has signed the certificate.";
  EXPECT_EQ(client.Posts(urlWithIpAddress, "a=1", reply, trustedCertificate), CURLE_PEER_FAILED_VERIFICATION)
      << "The certificate is only for the name localhost.";
}

}  // namespace
