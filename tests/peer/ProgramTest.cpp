/*
 * Runs the program with various options, and checks what its web server answers and how it reports
 * mistakes. Tests of the web server write the files they need into folder_, start the program, and
 * then request pages from the port that peer_ reports. The test of wrong options starts further
 * processes beside the running one, and looks at their first line of output and their exit code.
 */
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
    // The port is known only from the running program, so it must be started before a page is
    // requested.
    return webPage(peer_->webPort(), path, form);
  }
  // Requests a page, and returns its content without the headers.
  std::string contentOf(const std::string& path) {
    // The first empty line ends the headers. Later ones belong to the content and stay in it.
    const std::string endOfHeaders = "\r\n\r\n", response = page(path);
    return response.substr(response.find(endOfHeaders) + endOfHeaders.size());
  }

  // Starts the program with an update of version 7. Its file `res` lists a picture, but not the other file.
  void startWithUpdate() {
    const auto update = folder_.path / "update";
    // Creates both folders, since an ofstream creates a file but not the folder around it.
    std::filesystem::create_directories(update / "ui");
    // Each of these streams is a temporary object that closes its file at the end of its line, so
    // the files are complete when the program starts.
    std::ofstream(update / "res") << "Ver:7\nui/a b.png,2\n";  // the list's version, and each file with its own one
    std::ofstream(update / "ui/a b.png") << "picture";
    // This file exists but is not in the list, so a refusal to send it must come from the list and
    // not from a missing file.
    std::ofstream(update / "secret") << "secret";
    start({"--update", update});
  }
};

TEST_F(Program, WebServerHasTheUpdateConfigurationAndTheNotice) {
  const std::string versionAndNoUpdate = "[1.0.0][]", byteOrderMark = "\xEF\xBB\xBF", firstLine = "Enable=true\n";
  const std::string query = "?ally=unknown";  // sent by clients, and ignored by the server
  start();
  EXPECT_THAT(contentOf("/update_cfg" + query), StartsWith(versionAndNoUpdate));
  EXPECT_THAT(contentOf("/notice/5"), StartsWith(byteOrderMark + firstLine)) << "Clients reject other notices.";
}

TEST_F(Program, WebServerHasNoFilesWithoutAnUpdate) {
  start();
  EXPECT_THAT(page("/res.zip"), StartsWith(kNotFound));
}

TEST_F(Program, WebServerStoresFeedbackOfPlayers) {
  start();
  EXPECT_THAT(page("/feedback"), HasSubstr("<textarea")) << "The page must have a field for the text.";

  // In a form, both + and %20 mean a space. The & must be written as %26, because a plain one
  // would start another field.
  page("/feedback", "text=%E5%89%91+%26%20%E9%85%92");  // 剑 & 酒
  // The program ends before its file is read, so the test doesn't depend on when the feedback is
  // written.
  stop();
  std::ifstream feedback(folder_.path / "shared/feedback.json");
  EXPECT_THAT(std::string(std::istreambuf_iterator<char>(feedback), {}), HasSubstr("剑 & 酒"));
}

TEST_F(Program, UpdateConfigurationHasTheVersionAndTheAddressOfTheUpdate) {
  startWithUpdate();
  const std::string address = "http://127.0.0.1:" + std::to_string(peer_->webPort()) + "/res/";
  EXPECT_THAT(page("/update_cfg"), HasSubstr("[7][" + address + "]"));
}

TEST_F(Program, WebServerHasOnlyTheFilesThatTheUpdateLists) {
  startWithUpdate();
  // The list is called `res` in the folder, but clients request it as res.zip.
  EXPECT_THAT(page("/res/res.zip"), StartsWith(kFound)) << "This is the list itself, in compressed form.";
  EXPECT_THAT(contentOf("/res/ui/a%20b.png"), StartsWith("picture")) << "The list has the picture \"ui/a b.png\".";
  // The first path is a file missing from the list, the second leaves the folder of the update,
  // and the third is the folder itself.
  for (const char* path : {"/res/secret", "/res/../accounts.json", "/res/"}) {
    EXPECT_THAT(page(path), StartsWith(kNotFound)) << "The list doesn't have " << path;
  }
}

TEST_F(Program, WrongOptionsAndFilesAreReported) {
  // This program keeps running during the whole test, so that its ports are taken in the first
  // case.
  start();
  const std::string usedPortBase = std::to_string(peer_->portBase());
  const std::string emptyFolder = folder_.path / "empty", damagedFolder = folder_.path / "damaged";
  std::filesystem::create_directories(emptyFolder);
  std::filesystem::create_directories(damagedFolder + "/roles");
  std::ofstream(damagedFolder + "/accounts.json") << "{";
  const std::string misspeltChanges = folder_.path / "changes.json";
  // The real field is "ingots". The level is correct, so only the second field can cause the
  // error.
  std::ofstream(misspeltChanges) << R"({"level": 40, "ingot": 9})";
  struct Case {
    const char* mistake;
    std::vector<std::string> options;
    const char* error;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"ports in use", {"--port-base", usedPortBase}, "is taken"},
           {"port 0", {"--port-base", "0"}, "no port 0"},
           {"ports above 65535", {"--port-base", "65535"}, "does not exist"},
           {"key neither given nor in the content", {"--key", "", "--content", emptyFolder}, "no handshake key"},
           {"content without tables", {"--content", emptyFolder}, "no tables"},
           {"damaged file", {"--data", damagedFolder}, "accounts.json is damaged"},
           {"misspelt field", {"--prepare", misspeltChanges}, "a role has no \"ingot\""},
           {"update without the list that contains its version", {"--update", emptyFolder}, "has no version"},
           {"unknown misbehaviour", {"--misbehave", "sing"}, "unknown misbehaviour \"sing\""},
           {"misbehaviour without the number of frames before it", {"--misbehave", "close"}, "not a number"},
           {"unknown option", {"--sing"}, "unknown option --sing"},
           {"option without its value", {"--seed"}, "--seed wants a value"}}) {
    SCOPED_TRACE(c.mistake);
    // If an option is given twice, the second value counts. So each case has only its own mistake.
    std::vector<std::string> options{"--key", "1", "--content", kContentFolder, "--data", emptyFolder};
    options.insert(options.end(), c.options.begin(), c.options.end());
    // The options of the case come after the valid ones and override them. With "--port-base 0",
    // for example, key, content and data are still fine.
    PeerProcess process(options);
    EXPECT_THAT(process.firstLine, HasSubstr(c.error));
    EXPECT_EQ(process.end(), 1);
  }
}

TEST_F(Program, HandshakeKeyIsReadFromTheContent) {
  const auto localization = folder_.path / "localization";
  std::filesystem::create_directories(localization);
  std::ofstream(localization / "config.xml") << "<plist><dict><key>Language</key><string>chs</string>"
                                                "<key>handshakeKey</key><string>1A2B3C4</string></dict></plist>";
  // folder_ serves as the content folder here, so it needs the tables as well. Without them, the
  // program would stop as in the case "content without tables".
  std::filesystem::create_symlink(kContentFolder + "/data", folder_.path / "data");
  const std::string noKeyAsOption = "";  // otherwise, start() gives one
  start({"--content", folder_.path, "--key", noKeyAsOption});
  EXPECT_TRUE(logIn().accepted) << "The client's key is the one in the file, so the program must use it, too.";
}

}  // namespace
