#include <fstream>

#include "tests/peer/PeerTest.h"

namespace {

using testing::HasSubstr;
using testing::StartsWith;

TEST_F(PeerTest, ServesUpdateConfigurationAndNotice) {
  start();
  EXPECT_THAT(webPage(peer_->webPort(), "/update_cfg?ally=unknown"), HasSubstr("\r\n\r\n[1.0.0]["));
  EXPECT_THAT(webPage(peer_->webPort(), "/notice/5"), HasSubstr("\r\n\r\n\xEF\xBB\xBF"
                                                                "Enable=true\n"));
  EXPECT_THAT(webPage(peer_->webPort(), "/res.zip"), StartsWith("HTTP/1.1 404"));
}

TEST_F(PeerTest, KeepsWhatPlayersWriteOnItsPage) {
  start();
  EXPECT_THAT(webPage(peer_->webPort(), "/feedback"), HasSubstr("<textarea"));
  webPage(peer_->webPort(), "/feedback", "text=%E5%89%91+%26%20%E9%85%92");
  stop();
  std::ifstream kept(folder_.path / "shared/feedback.json");
  EXPECT_THAT(std::string(std::istreambuf_iterator<char>(kept), {}), HasSubstr("剑 & 酒"));
}

TEST_F(PeerTest, ServesAnUpdate) {
  const auto update = folder_.path / "update";
  std::filesystem::create_directories(update / "ui");
  std::ofstream(update / "res") << "Ver:7\nui/a b.png,2\n";
  std::ofstream(update / "ui/a b.png") << "picture";
  std::ofstream(update / "secret") << "secret";
  start("", 0, {"--update", update});
  const std::string web = "127.0.0.1:" + std::to_string(peer_->webPort());
  EXPECT_THAT(webPage(peer_->webPort(), "/update_cfg"), HasSubstr("[7][http://" + web + "/res/]"));
  EXPECT_THAT(webPage(peer_->webPort(), "/res/res.zip"), StartsWith("HTTP/1.1 200"));
  EXPECT_THAT(webPage(peer_->webPort(), "/res/ui/a%20b.png"), HasSubstr("\r\n\r\npicture"));
  for (const char* path : {"/res/secret", "/res/../accounts.json", "/res/"}) {
    EXPECT_THAT(webPage(peer_->webPort(), path), StartsWith("HTTP/1.1 404")) << path;
  }
}

TEST_F(PeerTest, SaysWhyItDoesNotStart) {
  start();
  const std::string port = std::to_string(peer_->loginPort() - 1);
  const std::string data = folder_.path / "other";
  std::filesystem::create_directories(folder_.path / "damaged/roles");
  std::ofstream(folder_.path / "damaged/accounts.json") << "{";
  const std::string changes = folder_.path / "changes.json";
  std::ofstream(changes) << R"({"level": 40, "ingot": 9})";
  struct Case {
    std::vector<std::string> options;
    const char* complaint;
  };
  for (const Case& expected :
       std::initializer_list<Case>{{{"--key", "1", "--data", data, "--port-base", port}, "is taken"},
                                   {{"--key", "1", "--data", data, "--port-base", "0"}, "no port 0"},
                                   {{"--key", "1", "--data", data, "--port-base", "65500"}, "does not exist"},
                                   {{"--data", data, "--content", data}, "no handshake key"},
                                   {{"--key", "1", "--data", data, "--content", data}, "no tables"},
                                   {{"--key", "1", "--data", folder_.path / "damaged"}, "accounts.json is damaged"},
                                   {{"--key", "1", "--data", data, "--prepare", changes}, "a role has no \"ingot\""},
                                   {{"--key", "1", "--data", data, "--update", data}, "has no version"},
                                   {{"--misbehave", "sing"}, "unknown misbehaviour \"sing\""},
                                   {{"--misbehave", "close"}, "not a number"},
                                   {{"--sing"}, "unknown option --sing"},
                                   {{"--seed"}, "--seed wants a value"}}) {
    std::vector<std::string> options = expected.options;
    options.insert(options.begin(), {"--content", kContentFolder});
    PeerProcess process(options);
    EXPECT_THAT(process.firstLine, HasSubstr(expected.complaint));
    EXPECT_EQ(process.end(), 1) << expected.complaint;
  }
}

TEST_F(PeerTest, FindsTheHandshakeKeyInTheContent) {
  const auto localization = folder_.path / "localization";
  std::filesystem::create_directories(localization);
  std::ofstream(localization / "config.xml") << "<plist><dict><key>Language</key><string>chs</string>"
                                                "<key>handshakeKey</key><string>1A2B3C4</string></dict></plist>";
  std::filesystem::create_symlink(kContentFolder + "/data", folder_.path / "data");
  start("", 0, {"--content", folder_.path, "--key", ""});
  EXPECT_TRUE(logIn().accepted);
}

}  // namespace
