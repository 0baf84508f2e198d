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

// --- Lists of resources ---

// Returns the first line of a list.
std::string version(int number) { return "Ver:" + std::to_string(number) + "\n"; }

// Returns the lines of files with this revision.
std::string inRevision(int revision, const std::vector<std::string>& paths) {
  std::string lines;
  for (const std::string& path : paths) {
    lines += path + "," + std::to_string(revision) + "\n";
  }
  return lines;
}

// Returns the line of a downloaded file. It also contains the size, so that the next start notices an incomplete file.
struct Download {
  int revision;
  size_t size;
};
std::string downloaded(const std::string& path, const Download& file) {
  return path + "," + std::to_string(file.revision) + "," + std::to_string(file.size) + "\n";
}

// --- Updates ---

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

// The updater compares the server's list of resources with its own one, which is the file "res".
class ResUpdateTest : public test::ResourceTest {
 protected:
  ResUpdateTest() {
    VM::Util::enableLog(false);
    update.setInterface(&recorder);
    update.setResPath(resources);
  }

  struct Expected {
    size_t downloads;
  };
  // Starts an update, and waits until it has requested as many downloads as expected.
  void startUpdate(const std::string& serverList, Expected expected) {
    update.doResUpdate(compressed(serverList), "http://host/r");
    EXPECT_TRUE(test::runMainUntil([&] { return recorder.downloadPaths().size() == expected.downloads; }));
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
  constexpr bool kUnpacks = true, kKeepsFolder = false;
  const std::string noList;
  const struct {
    const char* description;
    std::string folderList;
    std::string packageList;
    int version;  // -1 if there is no list
    bool unpacks;
  } cases[] = {
      {"newer package", version(4), version(5) + inRevision(1, {"a"}), 5, kUnpacks},
      {"same version", version(5), version(5) + inRevision(1, {"a"}), 5, kKeepsFolder},
      {"no list in the folder", noList, version(0), 0, kUnpacks},
      {"no lists", noList, noList, -1, kKeepsFolder},
      {"folder's list without a valid version", "ver:9\n", version(1), 1, kUnpacks},
      {"no list in the package", version(7), noList, 7, kKeepsFolder},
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
  const std::string scrambledFile = "{vm#ef01}x";  // begins with the mark of scrambled files
  const std::string list =
      version(3) + inRevision(1, {"ui/a", "b"}) + "/\n" + inRevision(1, {"../outside", "missing", "empty"});
  folder.write("package/res", list);
  folder.write("package/ui/a", scrambledFile);
  folder.write("package/b", "B");
  folder.write("package/empty", "");
  folder.write("outside", "x");

  EXPECT_EQ(update.getResVersion(), 3);
  EXPECT_TRUE(test::runMainUntil([&] { return recorder.notifications().size() == 3; }));
  EXPECT_TRUE(update.unpackFinished());

  EXPECT_EQ(folder.read("Res/ui/a"), scrambledFile);
  EXPECT_EQ(folder.read("Res/b"), "B");
  EXPECT_EQ(folder.read("Res/res"), list);
  EXPECT_FALSE(std::filesystem::exists(resources + "empty")) << "A file without contents must not be copied.";

  EXPECT_EQ(update.unpackedCount(), 3) << "Two files could be copied, and the list counts as a file, too.";
  EXPECT_EQ(update.unpackTotal(), 8)
      << "The total is the number of lines, with an empty one after the last line break.";
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyUnpackedFile, NotifyUnpackedFile, NotifyUnpackEnded));
}

TEST_F(ResUpdateTest, UnpackingStopsIfTheDiskIsFull) {
  folder.write("package/res", version(3) + inRevision(1, {"a"}));
  folder.write("package/a", "A");
  recorder.simulatedFreeBytes = kReservedBytes;
  update.getResVersion();  // starts the unpacking
  EXPECT_TRUE(test::runMainUntil([&] { return recorder.notifications().size() == 2; }));

  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyNoSpace, NotifyUnpackEnded));
  EXPECT_FALSE(update.unpackFinished());
  EXPECT_TRUE(update.unpackFailed());
  EXPECT_FALSE(std::filesystem::exists(resources + "res")) << "Without the list, the next start must unpack again.";
}

TEST_F(ResUpdateTest, NewAndChangedFilesAreDownloaded) {
  folder.write("Res/res", version(1) + inRevision(5, {"same"}) + inRevision(1, {"changed", "gone"}));
  const std::string ignoredLines = inRevision(9, {"changed"}) + "no revision\n";  // the first line of a file counts
  startUpdate(
      version(2) + inRevision(1, {"ui/new one"}) + inRevision(5, {"same"}) + inRevision(2, {"changed"}) + ignoredLines,
      {.downloads = 2});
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

  EXPECT_EQ(folder.read("Res/res"), version(2) + inRevision(5, {"same"}) +
                                        downloaded("ui/new one", {.revision = 1, .size = 3}) +
                                        downloaded("changed", {.revision = 2, .size = 7}));
  EXPECT_EQ(folder.read("Res/ui/new one"), "new");
  EXPECT_EQ(folder.read("Res/changed"), "changed");
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress, NotifyProgress, NotifyProgress))
      << "One for each file, and one for the end of the update.";
}

TEST_F(ResUpdateTest, VersionIsUpdatedEvenIfNoFileHasChanged) {
  const std::string file = inRevision(1, {"a"});
  folder.write("package/res", version(1) + file);
  startUpdate(version(2) + file, {.downloads = 0});
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_EQ(folder.read("Res/res"), version(2) + file);
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress));
}

TEST_F(ResUpdateTest, MissingAndIncompleteFilesAreDownloadedAgain) {
  constexpr Download kFile{.revision = 1, .size = 4};
  const std::string ownList =
      version(2) + downloaded("complete", kFile) + downloaded("incomplete", kFile) + downloaded("missing", kFile);
  folder.write("Res/res", ownList);
  folder.write("Res/complete", "full");
  folder.write("Res/incomplete", "fu");
  startUpdate(version(2) + inRevision(1, {"complete", "incomplete", "missing"}), {.downloads = 2});
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("incomplete", "missing"));
  update.completeDownload("incomplete", bytes("full"));
  update.completeDownload("missing", bytes("full"));
  waitForEnd();
  EXPECT_EQ(folder.read("Res/res"), ownList);
}

TEST_F(ResUpdateTest, DamagedFilesLowerTheVersionSoThatAnUpdateStarts) {
  constexpr size_t kLargestPropertyList = 1 << 20;
  const auto propertyList = [](const std::string& text) {
    return "<plist><dict><key>a</key><string>" + text + "</string></dict></plist>";
  };
  folder.write("package/list.xml", propertyList("installed"));
  const std::string tooLarge = propertyList(std::string(kLargestPropertyList, 'a'));
  for (const std::string& damaged : {std::string("<pl>"), tooLarge}) {
    folder.write("Res/res", version(2) + downloaded("list.xml", {.revision = 1, .size = damaged.size()}));
    folder.write("Res/list.xml", damaged);
    EXPECT_EQ(update.getResVersion(), 2) << "Only reading the file shows that it is damaged.";
    EXPECT_EQ(engine::PropertyList::load("list.xml")["a"].text(), "installed")
        << "The installed file must replace the damaged one.";
    EXPECT_EQ(update.getResVersion(), 1) << "Now an update must start.";
  }
}

TEST_F(ResUpdateTest, OldVersionIsKeptIfSomeDownloadsFail) {
  folder.write("Res/res", version(1) + inRevision(1, {"failed", "loaded", "empty", "unchanged"}));
  startUpdate(version(2) + inRevision(2, {"failed", "loaded", "empty"}) + inRevision(1, {"unchanged"}),
              {.downloads = 3});
  update.failDownload("failed");
  update.completeDownload("loaded", bytes("B"));
  update.completeDownload("empty", {});  // counts as failed, because there is no data
  update.completeDownload("empty", bytes("completed twice"));
  waitForEnd();
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(update.processedCount(), 1);
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_EQ(folder.read("Res/res"),
            version(1) + inRevision(1, {"unchanged"}) + downloaded("loaded", {.revision = 2, .size = 1}))
      << "The next update must download the failed files again.";
}

TEST_F(ResUpdateTest, OldListIsKeptIfAllDownloadsFail) {
  const std::string oldList = version(1) + inRevision(1, {"unchanged", "changed"});
  folder.write("Res/res", oldList);
  startUpdate(version(2) + inRevision(1, {"unchanged"}) + inRevision(2, {"changed", "new"}), {.downloads = 2});
  update.failDownload("changed");
  update.failDownload("new");
  waitForEnd();
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_EQ(folder.read("Res/res"), oldList);
}

TEST_F(ResUpdateTest, OldVersionIsKeptIfAFileCannotBeWritten) {
  folder.write("Res/res", version(1));
  folder.write("Res/a/file", "x");  // the folder "a" has the name of a file in the list
  startUpdate(version(2) + inRevision(1, {"a", "b"}), {.downloads = 2});
  update.completeDownload("a", bytes("A"));
  update.completeDownload("b", bytes("B"));
  waitForEnd();
  EXPECT_EQ(update.failedCount(), 0) << "Both downloads have succeeded.";
  EXPECT_EQ(update.processedCount(), 2);
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(folder.read("Res/res"), version(1) + downloaded("b", {.revision = 1, .size = 1}))
      << "The next update must download \"a\" again.";
}

TEST_F(ResUpdateTest, DownloadsEndIfTheDiskIsFull) {
  startUpdate(version(2) + inRevision(1, {"fits", "too large", "later"}), {.downloads = 3});
  constexpr size_t kLargestFile = 10;
  recorder.simulatedFreeBytes = kLargestFile + kReservedBytes;
  update.completeDownload("fits", Bytes(kLargestFile));
  EXPECT_TRUE(test::runMainUntil([&] { return update.processedCount() == 1; }));
  update.completeDownload("too large", Bytes(kLargestFile + 1));
  waitForEnd();
  update.completeDownload("later", Bytes(1));  // ignored, because the update has ended

  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress, NotifyNoSpace, NotifyProgress));
  EXPECT_EQ(update.processedCount(), 1);
  EXPECT_EQ(update.failedCount(), 2) << "The last file counts as failed, too.";
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_FALSE(std::filesystem::exists(resources + "too large"));
}

TEST_F(ResUpdateTest, InvalidListsEndTheUpdateWithoutChanges) {
  constexpr const char* kNoUrl = "";
  const std::string oldList = version(1) + inRevision(1, {"a"});
  folder.write("Res/res", oldList);

  update.doResUpdate({}, kNoUrl);
  EXPECT_TRUE(update.updateFinished());
  EXPECT_TRUE(update.updateSucceeded()) << "Without a list, there is nothing to update.";

  update.doResUpdate(compressed(version(2) + inRevision(2, {"a"})), kNoUrl);
  EXPECT_TRUE(update.updateFinished());
  EXPECT_FALSE(update.updateSucceeded()) << "The updater can't download files without a URL.";

  const std::string errorPage = "<html>Not found</html>";
  const Bytes tooLarge = compressed(std::string(64 << 20, 'a'));
  for (const Bytes& invalidList : {bytes(errorPage), compressed(errorPage), tooLarge}) {
    update.doResUpdate(invalidList, "http://host/r/");
    waitForEnd();
    EXPECT_FALSE(update.updateSucceeded());
  }

  constexpr size_t kUpdates = 2 + 3;
  EXPECT_EQ(recorder.notifications(), std::vector<int>(kUpdates, NotifyProgress)) << "Each update must report its end.";
  EXPECT_EQ(folder.read("Res/res"), oldList);
  EXPECT_THAT(recorder.downloadPaths(), IsEmpty());
}

TEST_F(ResUpdateTest, PathsOutsideTheResourceFolderAreIgnored) {
  const std::string invalidFiles = inRevision(1, {"../a", "/etc/a", "ui/../../a", "ui//a", ".", "ui/", "a\tb", "",
                                                  "res", "res/a"});  // "res" is the list itself
  startUpdate(version(2) + invalidFiles + inRevision(1, {"..a"}), {.downloads = 1});
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("..a")) << "This is an ordinary name.";
  update.completeDownload("../a", bytes("not requested"));
  update.completeDownload("..a", bytes("requested"));
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_FALSE(std::filesystem::exists(root + "a"));
}

TEST_F(ResUpdateTest, InterruptedUpdatesContinueWithTheRemainingFiles) {
  const std::string list = version(2) + inRevision(1, {"a", "b", "c", "d"});
  startUpdate(list, {.downloads = 4});
  update.completeDownload("b", bytes("B"));
  update.completeDownload("d", bytes("D"));
  EXPECT_TRUE(test::runMainUntil([&] { return update.processedCount() == 2; }));
  update.setInterface(nullptr);  // ends the update

  UpdateRecorder nextRecorder;
  update.setInterface(&nextRecorder);
  update.doResUpdate(compressed(list));
  EXPECT_TRUE(test::runMainUntil([&] { return nextRecorder.downloadPaths().size() == 2; }));
  EXPECT_THAT(nextRecorder.downloadPaths(), ElementsAre("a", "c"));
  update.setInterface(nullptr);
}

TEST_F(ResUpdateTest, UpdatesEndForAnyOrderOfSuccessesAndFailures) {
  std::vector<std::string> paths;
  for (char name = 'a'; name < 'a' + 12; ++name) {
    paths.emplace_back(1, name);
  }
  const int fileCount = static_cast<int>(paths.size());
  std::mt19937 random(7);
  for (int run = 0; run < 1000; ++run) {
    UpdateRecorder eachRecorder;
    ResUpdate updater;
    updater.setInterface(&eachRecorder);
    updater.setResPath(resources + std::to_string(run) + "/");
    std::ranges::sort(paths);
    updater.doResUpdate(compressed(version(run) + inRevision(run, paths)), "http://host/");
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
    ASSERT_EQ(updater.processedCount(), fileCount - failures);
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
    std::string list = version(1);
    for (int file = 0; file < kFiles; ++file) {
      if (!isUnchanged(file) && !isChanged(file)) continue;
      list += inRevision(isUnchanged(file) ? 2 : 1, {pathOf(file)});
      folder.write("package/" + pathOf(file), "packaged");
    }
    folder.write("package/res", list);
  }
  ~ResUpdateOverHttpTest() override { VM::ResDownload::release(); }

  // Returns the server's list of resources. It also contains a path outside the resource folder.
  static std::string serverList() {
    std::string list = version(2) + inRevision(1, {"../outside"});
    for (int file = 0; file < kFiles; ++file) {
      list += inRevision(2, {pathOf(file)});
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
  EXPECT_TRUE(folder.read("Res/res").starts_with(version(1)));

  areAllDownloadsPossible = true;
  ResUpdate second;
  EXPECT_EQ(startGame(second), secondDownloads);
  EXPECT_TRUE(second.updateSucceeded());
  EXPECT_TRUE(folder.read("Res/res").starts_with(version(2)));
  for (int file = 0; file < kFiles; ++file) {
    EXPECT_EQ(engine::files::readText(pathOf(file)), isUnchanged(file) ? "packaged" : newContents(file));
  }

  ResUpdate third;
  EXPECT_THAT(startGame(third), IsEmpty());
  EXPECT_EQ(filesOutsideResources(), filesBefore) << "Updates must not write outside the resource folder.";
}

}  // namespace
