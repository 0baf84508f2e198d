#include <fstream>

#include "tests/peer/PeerTest.h"

namespace {

using testing::HasSubstr;
using testing::StartsWith;

// Fixture for tests of the program halvorn-peer: of its options and its web server.
class Program : public PeerTest {
 protected:
  static constexpr const char* kFound = "HTTP/1.1 200";
  static constexpr const char* kNotFound = "HTTP/1.1 404";

  // Requests a page of the web server, and returns the whole response.
  std::string page(const std::string& path, const std::string& form = "") {
    return webPage(peer_->webPort(), path, form);
  }
  // Requests a page, and returns its content without the headers.
  std::string contentOf(const std::string& path) {
    const std::string endOfHeaders = "\r\n\r\n", response = page(path);
    return response.substr(response.find(endOfHeaders) + endOfHeaders.size());
  }
};

TEST_F(Program, WebServerHasTheUpdateConfigurationAndTheNotice) {
  const std::string byteOrderMark = "\xEF\xBB\xBF";
  start();
  EXPECT_THAT(contentOf("/update_cfg?ally=unknown"), StartsWith("[1.0.0]["));
  EXPECT_THAT(contentOf("/notice/5"), StartsWith(byteOrderMark + "Enable=true\n"));
  EXPECT_THAT(page("/res.zip"), StartsWith(kNotFound)) << "Without the option --update, there are no files.";
}

TEST_F(Program, WebServerStoresFeedbackOfPlayers) {
  start();
  EXPECT_THAT(page("/feedback"), HasSubstr("<textarea")) << "The page must have a field for the text.";

  page("/feedback", "text=%E5%89%91+%26%20%E9%85%92");  // 剑 & 酒
  stop();
  std::ifstream feedback(folder_.path / "shared/feedback.json");
  EXPECT_THAT(std::string(std::istreambuf_iterator<char>(feedback), {}), HasSubstr("剑 & 酒"));
}

TEST_F(Program, WebServerHasOnlyTheFilesThatTheUpdateLists) {
  const auto update = folder_.path / "update";
  std::filesystem::create_directories(update / "ui");
  std::ofstream(update / "res") << "Ver:7\nui/a b.png,2\n";  // the list: its version, and each file with its own one
  std::ofstream(update / "ui/a b.png") << "picture";
  std::ofstream(update / "secret") << "secret";
  start({"--update", update});

  const std::string web = "127.0.0.1:" + std::to_string(peer_->webPort());
  EXPECT_THAT(page("/update_cfg"), HasSubstr("[7][http://" + web + "/res/]"));
  EXPECT_THAT(page("/res/res.zip"), StartsWith(kFound)) << "Clients can download the list.";
  EXPECT_THAT(contentOf("/res/ui/a%20b.png"), StartsWith("picture"));
  for (const char* path : {"/res/secret", "/res/../accounts.json", "/res/"}) {
    EXPECT_THAT(page(path), StartsWith(kNotFound)) << "The list doesn't have " << path;
  }
}

TEST_F(Program, WrongOptionsAndFilesAreReported) {
  start();
  const std::string usedPortBase = std::to_string(peer_->loginPort() - 1);
  const std::string emptyFolder = folder_.path / "empty";
  std::filesystem::create_directories(folder_.path / "damaged/roles");
  std::ofstream(folder_.path / "damaged/accounts.json") << "{";
  const std::string misspeltChanges = folder_.path / "changes.json";
  std::ofstream(misspeltChanges) << R"({"level": 40, "ingot": 9})";
  struct Case {
    std::vector<std::string> options;
    const char* error;
  };
  for (const Case& expected : std::initializer_list<Case>{
           {{"--key", "1", "--data", emptyFolder, "--port-base", usedPortBase}, "is taken"},
           {{"--key", "1", "--data", emptyFolder, "--port-base", "0"}, "no port 0"},
           {{"--key", "1", "--data", emptyFolder, "--port-base", "65500"}, "does not exist"},
           {{"--data", emptyFolder, "--content", emptyFolder}, "no handshake key"},
           {{"--key", "1", "--data", emptyFolder, "--content", emptyFolder}, "no tables"},
           {{"--key", "1", "--data", folder_.path / "damaged"}, "accounts.json is damaged"},
           {{"--key", "1", "--data", emptyFolder, "--prepare", misspeltChanges}, "a role has no \"ingot\""},
           {{"--key", "1", "--data", emptyFolder, "--update", emptyFolder}, "has no version"},
           {{"--misbehave", "sing"}, "unknown misbehaviour \"sing\""},
           {{"--misbehave", "close"}, "not a number"},
           {{"--sing"}, "unknown option --sing"},
           {{"--seed"}, "--seed wants a value"}}) {
    std::vector<std::string> options = expected.options;
    options.insert(options.begin(), {"--content", kContentFolder});
    PeerProcess process(options);
    EXPECT_THAT(process.firstLine, HasSubstr(expected.error));
    EXPECT_EQ(process.end(), 1) << expected.error;
  }
}

// The program gets no key as an option.
TEST_F(Program, HandshakeKeyIsReadFromTheContent) {
  const auto localization = folder_.path / "localization";
  std::filesystem::create_directories(localization);
  std::ofstream(localization / "config.xml") << "<plist><dict><key>Language</key><string>chs</string>"
                                                "<key>handshakeKey</key><string>1A2B3C4</string></dict></plist>";
  std::filesystem::create_symlink(kContentFolder + "/data", folder_.path / "data");
  start({"--content", folder_.path, "--key", ""});
  EXPECT_TRUE(logIn().accepted) << "The client's key is the one in the file, so the program must use it, too.";
}

}  // namespace
