#include <gmock/gmock.h>
#include <zlib.h>

#include <algorithm>
#include <map>
#include <random>

#include "engine/PropertyList.h"
#include "tests/support/HttpServer.h"
#include "tests/support/MainLoop.h"
#include "tests/vmlib/Fixture.h"
#include "vmlib/ResDownload.h"
#include "vmlib/ResUpdate.h"

namespace {

using engine::Bytes;
using test::HttpServer;
using testing::ElementsAre;
using testing::IsEmpty;
using VM::NotifyNoSpace;
using VM::NotifyProgress;
using VM::NotifyUnpackedFile;
using VM::NotifyUnpackEnded;
using VM::ResUpdate;

constexpr int64_t kReservedBytes = 1024;  // disk space that the updater leaves free

Bytes bytes(const std::string& text) { return {text.begin(), text.end()}; }

Bytes compressed(const std::string& text) {
  uLongf length = compressBound(text.size());
  Bytes result(length);
  compress(result.data(), &length, reinterpret_cast<const Bytef*>(text.data()), text.size());
  result.resize(length);
  return result;
}

// Records the downloads that the updater requests, and the events that it reports. The tests complete the downloads
// themselves.
class UpdateRecorder : public VM::IResUpdate {
 public:
  void startDownload(const std::string& path, const std::string& url) override {
    const std::scoped_lock lock(mutex_);
    paths_.push_back(path);
    urls_.push_back(url);
  }
  void notify(int code) override {
    const std::scoped_lock lock(mutex_);
    notifications_.push_back(code);
  }
  std::string fullPathFromRelativePath(const std::string& name) override { return engine::files::fullPath(name); }
  std::optional<Bytes> getFileData(const std::string& path, engine::files::Form form) override {
    return engine::files::read(path, form);
  }
  int64_t freeSpace(const std::string& folder) override {
    const int64_t simulatedBytes = simulatedFreeBytes;
    return simulatedBytes < 0 ? IResUpdate::freeSpace(folder) : simulatedBytes;
  }

  std::vector<std::string> downloadPaths() { return copy(paths_); }
  std::vector<std::string> downloadUrls() { return copy(urls_); }
  std::vector<int> notifications() { return copy(notifications_); }  // NotifyCode

  std::atomic<int64_t> simulatedFreeBytes = -1;  // free disk space, or -1 for that of the real disk

 private:
  template <class T>
  T copy(const T& list) {
    const std::scoped_lock lock(mutex_);
    return list;
  }
  std::mutex mutex_;
  std::vector<std::string> paths_, urls_;
  std::vector<int> notifications_;
};

// Tests of the updater with lists of resources. Such a list begins with the version, "Ver:5". Each further line has a
// file and its revision, "ui/a,1". If the file was downloaded, its size comes last, "ui/a,1,300".
class ResUpdateTest : public test::ResourceTest {
 protected:
  ResUpdateTest() {
    VM::Util::enableLog(false);
    update.setInterface(&recorder);
    update.setResPath(resources);
  }

  // Starts an update, and waits until it has requested as many downloads as expected.
  void startUpdate(const std::string& serverList, size_t expectedDownloads) {
    update.doResUpdate(compressed(serverList), "http://host/r");
    EXPECT_TRUE(test::runMainUntil([&] { return recorder.downloadPaths().size() == expectedDownloads; }));
  }
  void waitForEnd() {
    EXPECT_TRUE(test::runMainUntil([&] { return update.updateFinished(); }));
    update.setInterface(&recorder);  // waits until the updater's thread has reported its last event
  }

  UpdateRecorder recorder;
  ResUpdate update;
};

// The app package contains resources and their list. The updater unpacks them into the resource folder.
TEST_F(ResUpdateTest, ResourcesAreUnpackedIfThePackageHasANewerVersion) {
  const struct {
    const char* description;
    const char* folderList;
    const char* packageList;
    int version;
    bool unpacks;
  } cases[] = {
      {"newer package", "Ver:4\n", "Ver:5\na,1\n", 5, true},
      {"same version", "Ver:5\n", "Ver:5\na,1\n", 5, false},
      {"no list in the folder", "", "Ver:0\n", 0, true},
      {"no lists", "", "", -1, false},
      {"folder's list without a valid version", "ver:9\n", "Ver:1\n", 1, true},
      {"no list in the package", "Ver:7\n", "", 7, false},
  };
  folder.write("package/a", "A");
  for (const auto& c : cases) {
    SCOPED_TRACE(c.description);
    folder.write("Res/res", c.folderList);
    folder.write("Res/old", "x");
    folder.write("package/res", c.packageList);
    EXPECT_EQ(update.getResVersion(), c.version);
    EXPECT_TRUE(test::runMainUntil([&] { return update.unpackFinished(); }));
    EXPECT_EQ(VM::Util::RES_PATH.get(), resources);
    EXPECT_EQ(!std::filesystem::exists(resources + "old"), c.unpacks) << "Unpacking must delete old files.";
    EXPECT_EQ(folder.read("Res/res"), c.unpacks ? c.packageList : c.folderList);
  }
}

TEST_F(ResUpdateTest, UnpackingCopiesFilesWithoutDecodingThem) {
  const std::string list = "Ver:3\nui/a,1\nb,1\n/\n../c,1\nmissing,1\nempty,1\n";  // only the first two can be copied
  folder.write("package/res", list);
  folder.write("package/ui/a", "{vm#ef01}protected");
  folder.write("package/b", "B");
  folder.write("package/empty", "");
  folder.write("c", "C");
  EXPECT_EQ(update.getResVersion(), 3);
  EXPECT_TRUE(test::runMainUntil([&] { return recorder.notifications().size() == 3; }));
  EXPECT_TRUE(update.unpackFinished());
  EXPECT_EQ(folder.read("Res/ui/a"), "{vm#ef01}protected");
  EXPECT_EQ(folder.read("Res/b"), "B");
  EXPECT_EQ(folder.read("Res/res"), list);
  EXPECT_FALSE(std::filesystem::exists(resources + "empty"));
  EXPECT_EQ(update.unpackedCount(), 3) << "The list counts as a file, too.";
  EXPECT_EQ(update.unpackTotal(), 8)
      << "The total is the number of lines, with an empty one after the last line break.";
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyUnpackedFile, NotifyUnpackedFile, NotifyUnpackEnded));
}

TEST_F(ResUpdateTest, UnpackingStopsIfTheDiskIsFull) {
  folder.write("package/res", "Ver:3\na,1\n");
  folder.write("package/a", "A");
  recorder.simulatedFreeBytes = kReservedBytes;
  update.getResVersion();
  EXPECT_TRUE(test::runMainUntil([&] { return recorder.notifications().size() == 2; }));
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyNoSpace, NotifyUnpackEnded));
  EXPECT_FALSE(update.unpackFinished());
  EXPECT_TRUE(update.unpackFailed());
  EXPECT_FALSE(std::filesystem::exists(resources + "res"));
}

TEST_F(ResUpdateTest, NewAndChangedFilesAreDownloaded) {
  folder.write("Res/res", "Ver:1\nsame,5\nchanged,1\ngone,1\n");
  // If a file has two lines, the first one counts. A line without a revision is ignored.
  startUpdate("Ver:2\nui/new one,1\nsame,5\nchanged,2\nchanged,9\nno revision\n", 2);
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("changed", "ui/new one"));
  EXPECT_THAT(recorder.downloadUrls(), ElementsAre("http://host/r/changed", "http://host/r/ui/new%20one"));
  EXPECT_FALSE(update.updateFinished());
  EXPECT_EQ(update.downloadCount(), 2);

  update.completeDownload("ui/new one", bytes("new"));
  update.completeDownload("changed", bytes("changed"));
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_EQ(update.processedCount(), 2);
  EXPECT_EQ(update.failedCount(), 0);
  EXPECT_EQ(folder.read("Res/res"), "Ver:2\nsame,5\nui/new one,1,3\nchanged,2,7\n")
      << "The lines of downloaded files also have their size.";
  EXPECT_EQ(folder.read("Res/ui/new one"), "new");
  EXPECT_EQ(folder.read("Res/changed"), "changed");
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress, NotifyProgress, NotifyProgress))
      << "One for each file, and one for the end of the update.";
}

TEST_F(ResUpdateTest, VersionIsUpdatedEvenIfNoFileHasChanged) {
  folder.write("package/res", "Ver:1\na,1\n");
  startUpdate("Ver:2\na,1\n", 0);
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_EQ(folder.read("Res/res"), "Ver:2\na,1\n");
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress));
}

TEST_F(ResUpdateTest, MissingAndIncompleteFilesAreDownloadedAgain) {
  folder.write("Res/res", "Ver:2\na,1,4\nb,1,4\nc,1,4\n");
  folder.write("Res/a", "full");
  folder.write("Res/b", "fu");
  startUpdate("Ver:2\na,1\nb,1\nc,1\n", 2);
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("b", "c"));
  update.completeDownload("b", bytes("full"));
  update.completeDownload("c", bytes("full"));
  waitForEnd();
  EXPECT_EQ(folder.read("Res/res"), "Ver:2\na,1,4\nb,1,4\nc,1,4\n");
}

TEST_F(ResUpdateTest, DamagedFilesLowerTheVersionSoThatAnUpdateStarts) {
  constexpr size_t kLargestPropertyList = 1 << 20;
  folder.write("package/list.xml", "<plist><dict><key>a</key><string>installed</string></dict></plist>");
  const std::string tooLarge =
      "<plist><dict><key>a</key><string>" + std::string(kLargestPropertyList, 'a') + "</string></dict></plist>";
  for (const std::string& damaged : {std::string("<pl>"), tooLarge}) {
    folder.write("Res/res", "Ver:2\nlist.xml,1," + std::to_string(damaged.size()) + "\n");
    folder.write("Res/list.xml", damaged);
    EXPECT_EQ(update.getResVersion(), 2) << "Only reading the file shows that it is damaged.";
    EXPECT_EQ(engine::PropertyList::load("list.xml")["a"].text(), "installed");
    EXPECT_EQ(update.getResVersion(), 1);
  }
}

TEST_F(ResUpdateTest, OldVersionIsKeptIfSomeDownloadsFail) {
  folder.write("Res/res", "Ver:1\na,1\nb,1\nc,1\nd,1\n");
  startUpdate("Ver:2\na,2\nb,2\nc,2\nd,1\n", 3);
  update.failDownload("a");
  update.completeDownload("b", bytes("B"));
  update.completeDownload("c", {});  // counts as failed, because there is no data
  update.completeDownload("c", bytes("completed twice"));
  waitForEnd();
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(update.processedCount(), 1);
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_EQ(folder.read("Res/res"), "Ver:1\nd,1\nb,2,1\n") << "The next update must download the failed files again.";
}

TEST_F(ResUpdateTest, OldListIsKeptIfAllDownloadsFail) {
  folder.write("Res/res", "Ver:1\na,1\nb,1\n");
  startUpdate("Ver:2\na,1\nb,2\nc,2\n", 2);
  update.failDownload("b");
  update.failDownload("c");
  waitForEnd();
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_EQ(folder.read("Res/res"), "Ver:1\na,1\nb,1\n");
}

TEST_F(ResUpdateTest, OldVersionIsKeptIfAFileCannotBeWritten) {
  folder.write("Res/res", "Ver:1\n");
  folder.write("Res/a/file", "x");  // the folder "a" has the name of a file in the list
  startUpdate("Ver:2\na,1\nb,1\n", 2);
  update.completeDownload("a", bytes("A"));
  update.completeDownload("b", bytes("B"));
  waitForEnd();
  EXPECT_EQ(update.failedCount(), 0) << "Both downloads have succeeded.";
  EXPECT_EQ(update.processedCount(), 2);
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(folder.read("Res/res"), "Ver:1\nb,1,1\n");
}

TEST_F(ResUpdateTest, DownloadsEndIfTheDiskIsFull) {
  startUpdate("Ver:2\na,1\nb,1\nc,1\n", 3);
  constexpr size_t kLargestFile = 10;
  recorder.simulatedFreeBytes = kLargestFile + kReservedBytes;
  update.completeDownload("a", Bytes(kLargestFile));
  EXPECT_TRUE(test::runMainUntil([&] { return update.processedCount() == 1; }));
  update.completeDownload("b", Bytes(kLargestFile + 1));
  waitForEnd();
  update.completeDownload("c", Bytes(1));
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress, NotifyNoSpace, NotifyProgress));
  EXPECT_EQ(update.processedCount(), 1);
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_FALSE(std::filesystem::exists(resources + "b"));
}

TEST_F(ResUpdateTest, InvalidListsEndTheUpdateWithoutChanges) {
  constexpr const char* kNoUrl = "";
  folder.write("Res/res", "Ver:1\na,1\n");
  update.doResUpdate({}, kNoUrl);
  EXPECT_TRUE(update.updateFinished());
  EXPECT_TRUE(update.updateSucceeded()) << "Without a list, there is nothing to update.";
  update.doResUpdate(compressed("Ver:2\na,2\n"), kNoUrl);
  EXPECT_TRUE(update.updateFinished());
  EXPECT_FALSE(update.updateSucceeded()) << "The updater can't download files without a URL.";

  const std::string errorPage = "<html>Not found</html>";
  const Bytes tooLarge = compressed(std::string(64 << 20, 'a'));
  for (const Bytes& invalidList : {bytes(errorPage), compressed(errorPage), tooLarge}) {
    update.doResUpdate(invalidList, "http://host/r/");
    waitForEnd();
    EXPECT_FALSE(update.updateSucceeded());
  }
  constexpr size_t kUpdates = 5;
  EXPECT_EQ(recorder.notifications(), std::vector<int>(kUpdates, NotifyProgress)) << "Each update must report its end.";
  EXPECT_EQ(folder.read("Res/res"), "Ver:1\na,1\n");
  EXPECT_THAT(recorder.downloadPaths(), IsEmpty());
}

TEST_F(ResUpdateTest, PathsOutsideTheResourceFolderAreIgnored) {
  std::string list = "Ver:2\n";  // the updater stores this list in the file "res"
  for (const char* path : {"../a", "/etc/a", "ui/../../a", "ui//a", ".", "res", "ui/", "res/a", "a\tb", "", "..a"}) {
    list += std::string(path) + ",1\n";
  }
  startUpdate(list, 1);
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("..a")) << "This is an ordinary name. All other paths are invalid.";
  update.completeDownload("../a", bytes("not requested"));
  update.completeDownload("..a", bytes("requested"));
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_FALSE(std::filesystem::exists(root + "a"));
}

TEST_F(ResUpdateTest, InterruptedUpdatesContinueWithTheRemainingFiles) {
  const std::string list = "Ver:2\na,1\nb,1\nc,1\nd,1\n";
  startUpdate(list, 4);
  update.completeDownload("b", bytes("B"));
  update.completeDownload("d", bytes("D"));
  EXPECT_TRUE(test::runMainUntil([&] { return update.processedCount() == 2; }));
  update.setInterface(nullptr);

  UpdateRecorder nextRecorder;
  update.setInterface(&nextRecorder);
  update.doResUpdate(compressed(list));
  EXPECT_TRUE(test::runMainUntil([&] { return nextRecorder.downloadPaths().size() == 2; }));
  EXPECT_THAT(nextRecorder.downloadPaths(), ElementsAre("a", "c"));
  update.setInterface(nullptr);
}

TEST_F(ResUpdateTest, UpdatesEndForAnyOrderOfSuccessesAndFailures) {
  constexpr int kFiles = 12;
  std::mt19937 random(7);
  for (int run = 0; run < 1000; ++run) {
    UpdateRecorder eachRecorder;
    ResUpdate updater;
    updater.setInterface(&eachRecorder);
    updater.setResPath(resources + std::to_string(run) + "/");
    std::string list = "Ver:" + std::to_string(run) + "\n";
    std::vector<std::string> paths;
    for (char name = 'a'; name < 'a' + kFiles; ++name) {
      paths.emplace_back(1, name);
      list += paths.back() + "," + std::to_string(run) + "\n";
    }
    updater.doResUpdate(compressed(list), "http://host/");
    ASSERT_TRUE(test::runMainUntil([&] { return eachRecorder.downloadPaths().size() == paths.size(); }));

    // The share of failures depends on the run. In some runs, all downloads fail or none does.
    const int failuresIn12 = run % 13;
    int failures = 0;
    std::shuffle(paths.begin(), paths.end(), random);
    for (const std::string& path : paths) {
      if (static_cast<int>(random() % 12) < failuresIn12) {
        ++failures;
        updater.failDownload(path);
      } else {
        updater.completeDownload(path, bytes(path));
      }
    }
    ASSERT_TRUE(test::runMainUntil([&] { return updater.updateFinished(); })) << "run " << run;
    ASSERT_EQ(updater.failedCount(), failures);
    ASSERT_EQ(updater.processedCount(), kFiles - failures);
    ASSERT_EQ(updater.updateSucceeded(), failures == 0);
  }
}

// Updates from a real web server, with the same steps as the root scene. The resources are 200 pictures. The first
// start of the game can't download all of them.
class ResUpdateOverHttpTest : public test::ResourceTest {
 protected:
  static constexpr int kFiles = 200;

  // Some files are the same in the app package and on the server. The others are changed, or only on the server.
  static bool isUnchanged(int file) { return file % 4 == 0; }
  static bool isChanged(int file) { return file % 4 == 1; }
  // During the first start, some downloads fail, because the server refuses them or closes the connection too early.
  static bool isRefused(int file) { return file % 20 == 1; }
  static bool isInterrupted(int file) { return file % 20 == 2; }

  static std::string pathOf(int file) {
    return "pictures/" + std::to_string(file % 7) + "/" + std::to_string(file) + ".png";
  }
  static std::string urlPathOf(int file) { return "/r/" + pathOf(file); }
  static std::string newContents(int file) { return pathOf(file) + std::string(5000, '.'); }

  // Fills the app package. On the server, all files have the revision 2.
  ResUpdateOverHttpTest() {
    std::string list = "Ver:1\n";
    for (int file = 0; file < kFiles; ++file) {
      if (!isUnchanged(file) && !isChanged(file)) continue;
      list += pathOf(file) + (isUnchanged(file) ? ",2\n" : ",1\n");
      folder.write("package/" + pathOf(file), "packaged");
    }
    folder.write("package/res", list);
  }
  ~ResUpdateOverHttpTest() override { VM::ResDownload::release(); }

  // Returns the server's list of resources. It also contains a path outside the resource folder.
  static std::string serverList() {
    std::string list = "Ver:2\n../outside,1\n";
    for (int file = 0; file < kFiles; ++file) {
      list += pathOf(file) + ",2\n";
    }
    return list;
  }

  HttpServer::Reply reply(const std::string& urlPath) const {
    if (urlPath == "/r/res.zip") {
      const Bytes list = compressed(serverList());
      return {.body = {list.begin(), list.end()}};
    }
    int file = 0;
    while (file < kFiles && urlPathOf(file) != urlPath) {
      ++file;
    }
    if (file == kFiles) return {.body = "outside"};

    const std::string body = newContents(file);
    if (areAllDownloadsPossible) return {.body = body};
    if (isRefused(file)) return {.status = 403, .body = "refused"};
    return {.body = body, .cutAfter = isInterrupted(file) ? 1000 : body.size()};
  }

  // Updates the resources as the game does when it starts. Returns the URL paths of the downloaded files, sorted.
  std::vector<std::string> startGame(ResUpdate& update) {
    const size_t earlierRequests = server.requestedPaths().size();
    VM::ResDownload::Inst()->setResUpdate(&update);
    update.setResPath(resources);
    update.getResVersion();
    EXPECT_TRUE(test::runMainUntil([&] { return update.unpackFinished(); }));
    update.setResUrl(server.url("/r"));
    engine::http::send({.url = server.url("/r/res.zip"),
                        .done = [&](const engine::http::Response& response) { update.doResUpdate(response.body); }});
    EXPECT_TRUE(test::runMainUntil([&] { return update.updateFinished(); }));
    VM::ResDownload::release();

    // The first request of this start was that for the list. The downloads follow it.
    const std::vector<std::string> requests = server.requestedPaths();
    std::vector<std::string> downloads(requests.begin() + earlierRequests + 1, requests.end());
    std::ranges::sort(downloads);
    return downloads;
  }

  // Returns the contents of all files in the test's folder, except those in the resource folder.
  std::map<std::string, std::string> filesOutsideResources() const {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
      const std::string path = entry.path();
      if (entry.is_regular_file() && !path.starts_with(resources)) files[path] = folder.read(path.substr(root.size()));
    }
    return files;
  }

  std::atomic<bool> areAllDownloadsPossible = false;
  const HttpServer server{[this](const HttpServer::Request& request) { return reply(request.path); }};
};

TEST_F(ResUpdateOverHttpTest, SecondStartDownloadsOnlyMissingFiles) {
  std::vector<std::string> firstDownloads, secondDownloads;
  for (int file = 0; file < kFiles; ++file) {
    if (!isUnchanged(file)) firstDownloads.push_back(urlPathOf(file));
    if (isRefused(file) || isInterrupted(file)) secondDownloads.push_back(urlPathOf(file));
  }
  std::ranges::sort(firstDownloads);
  std::ranges::sort(secondDownloads);
  const auto filesBefore = filesOutsideResources();

  ResUpdate first;
  EXPECT_EQ(startGame(first), firstDownloads);
  EXPECT_EQ(first.failedCount(), static_cast<int>(secondDownloads.size()));
  EXPECT_FALSE(first.updateSucceeded());
  EXPECT_TRUE(folder.read("Res/res").starts_with("Ver:1\n"));

  areAllDownloadsPossible = true;
  ResUpdate second;
  EXPECT_EQ(startGame(second), secondDownloads);
  EXPECT_TRUE(second.updateSucceeded());
  EXPECT_TRUE(folder.read("Res/res").starts_with("Ver:2\n"));
  for (int file = 0; file < kFiles; ++file) {
    EXPECT_EQ(engine::files::readText(pathOf(file)), isUnchanged(file) ? "packaged" : newContents(file));
  }

  ResUpdate third;
  EXPECT_THAT(startGame(third), IsEmpty());
  EXPECT_EQ(filesOutsideResources(), filesBefore) << "Updates must not write outside the resource folder.";
}

}  // namespace
