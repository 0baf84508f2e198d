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

const std::string kOwnList = "Res/res", kPackagedList = "package/res";  // paths in the folder of a test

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

struct Download {
  int revision = 1;
  size_t size;
};
// Returns the line of a downloaded file. It also contains the size, so that the next start notices an incomplete file.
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
  void clearDownloads() { paths_.clear(); }                          // only while no update is running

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

  struct Expectation {
    size_t expectedDownloads;
  };
  // Starts an update, and waits until it has requested as many downloads as expected.
  void startUpdate(const std::string& serverList, Expectation expectation) {
    update.doResUpdate(compressed(serverList), kServerUrl);
    EXPECT_TRUE(test::runMainUntil([&] { return recorder.downloadPaths().size() == expectation.expectedDownloads; }));
  }
  void waitForEnd() {
    EXPECT_TRUE(test::runMainUntil([&] { return update.updateFinished(); }));
    update.setInterface(&recorder);  // waits until the updater's thread has reported its last event
  }
  // Copies the resources from the app package to the resource folder if the package is newer, as the game does when it
  // starts. Returns the version of the resources.
  int unpackResources() {
    const int resultingVersion = update.getResVersion();
    EXPECT_TRUE(test::runMainUntil([&] { return update.unpackFinished(); }));
    update.setInterface(&recorder);  // waits until the updater's thread has reported its last event
    return resultingVersion;
  }
  struct Lists {
    std::string ownList, packagedList;
  };
  // Starts the game with these lists in the resource folder and in the app package. Returns the result, such as
  // "version 5 was unpacked".
  std::string startGame(const Lists& lists) {
    folder.write(kOwnList, lists.ownList);
    folder.write("Res/old", "x");
    folder.write(kPackagedList, lists.packagedList);
    const int resultingVersion = unpackResources();                       // only if necessary
    const bool isUnpacked = !std::filesystem::exists(resources + "old");  // only unpacking deletes old files
    EXPECT_EQ(folder.read(kOwnList), isUnpacked ? lists.packagedList : lists.ownList);
    return "version " + std::to_string(resultingVersion) + (isUnpacked ? " was unpacked" : " was kept");
  }
  // Simulates a disk that accepts any number of files up to this size.
  void setLargestFileThatFits(int64_t bytes) { recorder.simulatedFreeBytes = bytes + kReservedBytes; }

  const std::string kServerUrl = "http://host/r";
  UpdateRecorder recorder;
  ResUpdate update;
};

// The app package contains resources and their list. The updater unpacks them into the resource folder.
TEST_F(ResUpdateTest, ResourcesAreUnpackedIfThePackageHasANewerVersion) {
  EXPECT_EQ(startGame({.ownList = version(4), .packagedList = version(5)}), "version 5 was unpacked");
  EXPECT_EQ(startGame({.ownList = version(5), .packagedList = version(5)}), "version 5 was kept");
}

TEST_F(ResUpdateTest, ListWithoutAValidVersionIsOlderThanAnyVersion) {
  const std::string empty, misspelled = "ver:9\n";  // the right spelling is "Ver:9"
  EXPECT_EQ(startGame({.ownList = empty, .packagedList = version(0)}), "version 0 was unpacked");
  EXPECT_EQ(startGame({.ownList = misspelled, .packagedList = version(1)}), "version 1 was unpacked");
  EXPECT_EQ(startGame({.ownList = version(7), .packagedList = empty}), "version 7 was kept");
  EXPECT_EQ(startGame({.ownList = empty, .packagedList = empty}), "version -1 was kept") << "-1 stands for no version.";
}

TEST_F(ResUpdateTest, GameUsesTheResourceFolderAgainAfterUnpacking) {
  folder.write(kPackagedList, version(1));
  unpackResources();  // meanwhile, the game reads everything from the app package
  EXPECT_EQ(VM::Util::RES_PATH.get(), resources);
}

TEST_F(ResUpdateTest, UnpackingCopiesFilesWithoutDecodingThem) {
  const std::string scrambledFile = "{vm#ef01}x";  // begins with the mark of scrambled files
  folder.write(kPackagedList, version(3) + inRevision(1, {"ui/a"}));
  folder.write("package/ui/a", scrambledFile);
  unpackResources();
  EXPECT_EQ(folder.read("Res/ui/a"), scrambledFile);
}

TEST_F(ResUpdateTest, UnpackingSkipsLinesWithoutAUsableFile) {
  const std::string onlyASlash = "/\n";
  const std::string list = version(3) + onlyASlash + inRevision(1, {"../outside", "missing", "empty", "usable"});
  folder.write(kPackagedList, list);
  folder.write("package/empty", "");
  folder.write("package/usable", "x");
  folder.write("outside", "x");
  unpackResources();
  EXPECT_EQ(folder.read("Res/usable"), "x");
  EXPECT_FALSE(std::filesystem::exists(resources + "empty")) << "A file without contents must not be copied.";
  EXPECT_EQ(folder.read(kOwnList), list) << "The list itself must be copied completely.";
  EXPECT_EQ(update.unpackedCount(), 2)
      << "Only the usable file and the list itself must be copied, but not \"../outside\".";
}

TEST_F(ResUpdateTest, UnpackingReportsItsProgress) {
  folder.write(kPackagedList, version(3) + inRevision(1, {"a", "b"}));
  folder.write("package/a", "A");
  folder.write("package/b", "B");
  unpackResources();
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyUnpackedFile, NotifyUnpackedFile, NotifyUnpackEnded));
  EXPECT_EQ(update.unpackedCount(), 3) << "Both files and the list itself were unpacked.";
  EXPECT_EQ(update.unpackTotal(), 4) << "The total is approximate, because it also counts the list's empty last line.";
}

TEST_F(ResUpdateTest, UnpackingStopsIfTheDiskIsFull) {
  folder.write(kPackagedList, version(3) + inRevision(1, {"a"}));
  folder.write("package/a", "A");
  setLargestFileThatFits(0);
  update.getResVersion();  // starts the unpacking
  EXPECT_TRUE(test::runMainUntil([&] { return recorder.notifications().size() == 2; }));

  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyNoSpace, NotifyUnpackEnded));
  EXPECT_FALSE(update.unpackFinished()) << "Only a successful end counts as finished.";
  EXPECT_TRUE(update.unpackFailed());
  EXPECT_FALSE(std::filesystem::exists(root + kOwnList)) << "Without the list, the next start must unpack again.";
}

TEST_F(ResUpdateTest, NewAndChangedFilesAreDownloaded) {
  folder.write(kOwnList, version(1) + inRevision(1, {"changed", "same"}));
  startUpdate(version(2) + inRevision(2, {"changed"}) + inRevision(1, {"new", "same"}), {.expectedDownloads = 2});
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("changed", "new"));

  update.completeDownload("new", bytes("new contents"));
  update.completeDownload("changed", bytes("changed contents"));
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_EQ(folder.read("Res/new"), "new contents");
  EXPECT_EQ(folder.read("Res/changed"), "changed contents");
}

TEST_F(ResUpdateTest, PathsOfDownloadedFilesCanContainFoldersAndSpaces) {
  startUpdate(version(2) + inRevision(1, {"ui/new one"}), {.expectedDownloads = 1});
  EXPECT_THAT(recorder.downloadUrls(), ElementsAre(kServerUrl + "/ui/new%20one"));
  update.completeDownload("ui/new one", bytes("new"));
  waitForEnd();
  EXPECT_EQ(folder.read("Res/ui/new one"), "new");
}

// A list has a version. Independently of it, each file has a revision.
TEST_F(ResUpdateTest, NewListContainsTheUnchangedAndTheDownloadedFiles) {
  folder.write(kOwnList, version(1) + inRevision(1, {"same", "not on the server"}));
  startUpdate(version(2) + inRevision(1, {"same", "new"}), {.expectedDownloads = 1});
  update.completeDownload("new", Bytes(300));
  waitForEnd();
  EXPECT_EQ(folder.read(kOwnList),
            version(2) + inRevision(1, {"same"}) + downloaded("new", {.revision = 1, .size = 300}));
}

TEST_F(ResUpdateTest, RepeatedAndIncompleteLinesOfAListAreIgnored) {
  folder.write(kOwnList, version(1) + inRevision(1, {"same"}));
  const std::string repeatedFile = inRevision(9, {"same"}), fileWithoutRevision = "new\n";
  startUpdate(version(2) + inRevision(1, {"same"}) + repeatedFile + fileWithoutRevision, {.expectedDownloads = 0});
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_THAT(recorder.downloadPaths(), IsEmpty());
}

TEST_F(ResUpdateTest, UpdateReportsItsProgress) {
  startUpdate(version(2) + inRevision(1, {"a", "b"}), {.expectedDownloads = 2});
  EXPECT_EQ(update.downloadCount(), 2);
  EXPECT_FALSE(update.updateFinished());

  update.completeDownload("a", bytes("A"));
  update.completeDownload("b", bytes("B"));
  waitForEnd();
  EXPECT_EQ(update.processedCount(), 2);
  EXPECT_EQ(update.failedCount(), 0);
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress, NotifyProgress, NotifyProgress))
      << "One for each file, and one for the end of the update.";
}

TEST_F(ResUpdateTest, UpdateWithoutChangedFilesStoresTheNewVersionAndReportsItsEnd) {
  const std::string file = inRevision(1, {"a"});
  folder.write(kPackagedList, version(1) + file);  // used because the resource folder has no list yet
  startUpdate(version(2) + file, {.expectedDownloads = 0});
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_EQ(folder.read(kOwnList), version(2) + file);
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress)) << "The end of the update counts as progress.";
}

TEST_F(ResUpdateTest, MissingAndIncompleteFilesAreDownloadedAgain) {
  const std::string contents = "contents", firstHalf = "cont";
  const Download file{.revision = 1, .size = contents.size()};
  const std::string list =
      version(2) + downloaded("complete", file) + downloaded("incomplete", file) + downloaded("missing", file);
  folder.write(kOwnList, list);
  folder.write("Res/complete", contents);
  folder.write("Res/incomplete", firstHalf);
  startUpdate(version(2) + inRevision(1, {"complete", "incomplete", "missing"}), {.expectedDownloads = 2});
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("incomplete", "missing"));
  update.completeDownload("incomplete", bytes(contents));
  update.completeDownload("missing", bytes(contents));
  waitForEnd();
  EXPECT_EQ(folder.read(kOwnList), list);
}

// When the game starts, it updates the resources if the server has a higher version.
TEST_F(ResUpdateTest, DamagedFilesLowerTheVersionSoThatAnUpdateStarts) {
  constexpr int kVersion = 8;
  constexpr size_t kLargestPropertyList = 1 << 20;
  const auto propertyList = [](const std::string& text) {
    return "<plist><dict><key>a</key><string>" + text + "</string></dict></plist>";
  };
  const std::string installedFile = "package/list.xml", downloadedFile = "Res/list.xml";
  folder.write(installedFile, propertyList("installed"));
  const std::string invalidXml = "<pl>";
  const std::string tooLarge = propertyList(std::string(kLargestPropertyList, 'a'));  // the game refuses to read it
  for (const std::string& damaged : {invalidXml, tooLarge}) {
    folder.write(kOwnList, version(kVersion) + downloaded("list.xml", {.size = damaged.size()}));
    folder.write(downloadedFile, damaged);
    EXPECT_EQ(update.getResVersion(), kVersion) << "The damage is still unknown, because nothing has read the file.";
    EXPECT_EQ(engine::PropertyList::load("list.xml")["a"].text(), "installed")
        << "The installed file must replace the damaged one.";
    EXPECT_EQ(update.getResVersion(), kVersion - 1) << "The lower version must cause an update.";
  }
}

// If downloads fail, the updater's own list keeps its version, so that the next start of the game updates again. The
// list then lacks the failed files, so that the next update downloads only them. Each file also has its own revision.
TEST_F(ResUpdateTest, FailedDownloadsAreLeftForTheNextUpdate) {
  folder.write(kOwnList, version(1) + inRevision(1, {"failed", "loaded", "unchanged"}));
  startUpdate(version(2) + inRevision(2, {"failed", "loaded"}) + inRevision(1, {"unchanged"}),
              {.expectedDownloads = 2});
  update.failDownload("failed");
  update.completeDownload("loaded", bytes("B"));
  waitForEnd();
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(update.processedCount(), 1) << "Failed downloads don't count as processed.";
  EXPECT_EQ(update.failedCount(), 1);
  EXPECT_EQ(folder.read(kOwnList),
            version(1) + inRevision(1, {"unchanged"}) + downloaded("loaded", {.revision = 2, .size = 1}));
}

TEST_F(ResUpdateTest, DownloadWithoutDataHasFailedForGood) {
  startUpdate(version(2) + inRevision(1, {"a"}), {.expectedDownloads = 1});
  update.completeDownload("a", {});
  update.completeDownload("a", bytes("too late"));
  waitForEnd();
  EXPECT_EQ(update.processedCount(), 0);
  EXPECT_EQ(update.failedCount(), 1);
}

TEST_F(ResUpdateTest, OldListIsKeptIfAllDownloadsFail) {
  const std::string oldList = version(1) + inRevision(1, {"unchanged", "changed"});
  folder.write(kOwnList, oldList);
  startUpdate(version(2) + inRevision(1, {"unchanged"}) + inRevision(2, {"changed", "new"}), {.expectedDownloads = 2});
  update.failDownload("changed");
  update.failDownload("new");
  waitForEnd();
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_EQ(folder.read(kOwnList), oldList);
}

TEST_F(ResUpdateTest, OldVersionIsKeptIfAFileCannotBeWritten) {
  folder.write(kOwnList, version(1));
  folder.write("Res/a/file", "x");  // the folder "a" has the name of a file in the list
  startUpdate(version(2) + inRevision(1, {"a", "b"}), {.expectedDownloads = 2});
  update.completeDownload("a", bytes("A"));
  update.completeDownload("b", bytes("B"));
  waitForEnd();
  EXPECT_EQ(update.failedCount(), 0) << "Both downloads have succeeded.";
  EXPECT_EQ(update.processedCount(), 2);
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(folder.read(kOwnList), version(1) + downloaded("b", {.revision = 1, .size = 1}))
      << "The next update must download \"a\" again.";
}

TEST_F(ResUpdateTest, UpdateEndsIfTheDiskIsFull) {
  startUpdate(version(2) + inRevision(1, {"fits", "too large", "later"}), {.expectedDownloads = 3});
  constexpr size_t kLargestFile = 10;
  setLargestFileThatFits(kLargestFile);
  update.completeDownload("fits", Bytes(kLargestFile));
  EXPECT_TRUE(test::runMainUntil([&] { return update.processedCount() == 1; }));
  update.completeDownload("too large", Bytes(kLargestFile + 1));
  waitForEnd();
  update.completeDownload("later", Bytes(1));  // counts as failed, because the update has ended

  EXPECT_EQ(update.processedCount(), 1);
  EXPECT_EQ(update.failedCount(), 2) << "Both \"too large\" and \"later\" must count as failed.";
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_FALSE(std::filesystem::exists(resources + "too large"));
  EXPECT_THAT(recorder.notifications(), ElementsAre(NotifyProgress, NotifyNoSpace, NotifyProgress))
      << "They are for the file that fits, for the full disk, and for the end of the update.";
}

TEST_F(ResUpdateTest, UpdateWithoutAUsableListOrUrlChangesNothing) {
  const std::string noUrl, url = "http://host/r/";
  const std::string oldList = version(1) + inRevision(1, {"a"}), newList = version(2) + inRevision(2, {"a"});
  const std::string errorPage = "<html>Not found</html>";
  const struct {
    const char* description;
    Bytes serverList;
    std::string url;
    bool succeeds;
  } cases[] = {
      {"no list, so there is nothing to update", {}, noUrl, true},
      {"no URL for the downloads", compressed(newList), noUrl, false},
      {"error page in place of the list", bytes(errorPage), url, false},
      {"compressed error page", compressed(errorPage), url, false},
      {"list of 64 megabytes", compressed(std::string(64 << 20, 'a')), url, false},
  };
  folder.write(kOwnList, oldList);
  for (const auto& c : cases) {
    update.doResUpdate(c.serverList, c.url);
    waitForEnd();
    EXPECT_EQ(update.updateSucceeded(), c.succeeds) << c.description;
  }
  EXPECT_EQ(folder.read(kOwnList), oldList);
  EXPECT_THAT(recorder.downloadPaths(), IsEmpty());
  EXPECT_EQ(recorder.notifications(), std::vector<int>(std::size(cases), NotifyProgress))
      << "Each update must report its end.";
}

TEST_F(ResUpdateTest, FilesWithForbiddenPathsAreNotRequestedAndAreIgnoredIfTheyArrive) {
  const std::string outsideTheFolder = inRevision(1, {"../a", "/etc/a", "ui/../../a"});
  const std::string emptyNames = inRevision(1, {"", "ui/", "ui//a"});  // at the end of a path or inside it
  const std::string invalidNames = inRevision(1, {".", "a\tb"});
  // The updater's own list is the file "res". It must not be replaced, not even by a folder.
  const std::string replacingTheList = inRevision(1, {"res", "res/a"});
  startUpdate(version(2) + outsideTheFolder + emptyNames + invalidNames + replacingTheList + inRevision(1, {"..a"}),
              {.expectedDownloads = 1});
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("..a")) << "This is an ordinary name.";
  update.completeDownload("../a", bytes("not requested"));
  update.completeDownload("..a", bytes("requested"));
  waitForEnd();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_FALSE(std::filesystem::exists(resources + "../a"));
}

TEST_F(ResUpdateTest, InterruptedUpdatesContinueWithTheRemainingFiles) {
  const std::string list = version(2) + inRevision(1, {"a", "b", "c", "d"});
  startUpdate(list, {.expectedDownloads = 4});
  update.completeDownload("b", bytes("B"));
  update.completeDownload("d", bytes("D"));
  EXPECT_TRUE(test::runMainUntil([&] { return update.processedCount() == 2; }));
  update.setInterface(&recorder);  // interrupts the update, because it stops the updater's thread
  recorder.clearDownloads();

  startUpdate(list, {.expectedDownloads = 2});
  EXPECT_THAT(recorder.downloadPaths(), ElementsAre("a", "c"));
}

TEST_F(ResUpdateTest, UpdatesEndForAnyOrderOfSuccessesAndFailures) {
  std::mt19937 random(7);
  for (int run = 0; run < 1000; ++run) {
    constexpr int kFiles = 12;
    const int failures = run % (kFiles + 1);
    std::vector<std::string> paths;
    for (int i = 0; i < kFiles; ++i) {
      paths.push_back((i < failures ? "fails" : "succeeds") + std::to_string(i));
    }
    recorder.clearDownloads();
    update.setResPath(resources + std::to_string(run));  // a new folder, so that all files are missing
    startUpdate(version(1) + inRevision(1, paths), {.expectedDownloads = kFiles});

    std::ranges::shuffle(paths, random);
    SCOPED_TRACE(testing::PrintToString(paths));
    for (const std::string& path : paths) {
      if (path.starts_with("fails")) {
        update.failDownload(path);
      } else {
        update.completeDownload(path, bytes("x"));
      }
    }
    waitForEnd();
    ASSERT_FALSE(HasFailure()) << "waitForEnd() has failed, because the update doesn't end.";
    ASSERT_EQ(update.failedCount(), failures);
    ASSERT_EQ(update.processedCount(), kFiles - failures);
    ASSERT_EQ(update.updateSucceeded(), failures == 0);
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
  // While `serverHasFaults` is set, the server refuses some downloads, and closes the connection too early for others.
  static bool isRefused(int file) { return file % 20 == 1; }
  static bool isInterrupted(int file) { return file % 20 == 2; }

  static bool isMissingOrOutdated(int file) { return !isUnchanged(file); }
  static bool isRefusedOrInterrupted(int file) { return isRefused(file) || isInterrupted(file); }

  static std::string pathOf(int file) {
    return "pictures/" + std::to_string(file % 7) + "/" + std::to_string(file) + ".png";
  }
  static std::string urlPathOf(int file) { return "/r/" + pathOf(file); }
  // Returns the URL paths of all files that pass a test, sorted.
  static std::vector<std::string> urlPathsOf(bool (*passes)(int file)) {
    std::vector<std::string> paths;
    for (int file = 0; file < kFiles; ++file) {
      if (passes(file)) paths.push_back(urlPathOf(file));
    }
    std::ranges::sort(paths);
    return paths;
  }
  static std::string newContents(int file) { return pathOf(file) + std::string(5000, '.'); }

  // Fills the app package. On the server, all files have the revision 2.
  ResUpdateOverHttpTest() {
    std::string list = version(1);
    for (int file = 0; file < kFiles; ++file) {
      if (!isUnchanged(file) && !isChanged(file)) continue;
      list += inRevision(isUnchanged(file) ? 2 : 1, {pathOf(file)});
      folder.write("package/" + pathOf(file), "packaged");
    }
    folder.write(kPackagedList, list);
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
    if (!serverHasFaults) return {.body = body};
    if (isRefused(file)) return {.status = 403, .body = "refused"};
    return {.body = body, .cutAfter = isInterrupted(file) ? 1000 : body.size()};
  }

  // Updates the resources as the game does when it starts. Returns the URL paths of the downloaded files, sorted.
  std::vector<std::string> startGameAndListDownloads(ResUpdate& update) {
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

  std::atomic<bool> serverHasFaults = false;
  const HttpServer server{[this](const HttpServer::Request& request) { return reply(request.path); }};
};

// The server has version 2 of the resources, which are 200 pictures. The app package has version 1, in which some of
// them are missing or outdated. During the first start, some of their downloads fail.
TEST_F(ResUpdateOverHttpTest, EachStartDownloadsOnlyMissingAndOutdatedFiles) {
  const auto missingAndOutdatedFiles = urlPathsOf(isMissingOrOutdated);
  const auto failedFiles = urlPathsOf(isRefusedOrInterrupted);
  const auto filesBefore = filesOutsideResources();

  serverHasFaults = true;
  ResUpdate first;
  EXPECT_EQ(startGameAndListDownloads(first), missingAndOutdatedFiles);
  EXPECT_EQ(first.failedCount(), static_cast<int>(failedFiles.size()));
  EXPECT_FALSE(first.updateSucceeded());
  EXPECT_TRUE(folder.read(kOwnList).starts_with(version(1)))
      << "Because of the old version, the next start must continue the update.";

  serverHasFaults = false;
  ResUpdate second;
  EXPECT_EQ(startGameAndListDownloads(second), failedFiles);
  EXPECT_TRUE(second.updateSucceeded());
  EXPECT_TRUE(folder.read(kOwnList).starts_with(version(2)));
  for (int file = 0; file < kFiles; ++file) {
    EXPECT_EQ(engine::files::readText(pathOf(file)), isUnchanged(file) ? "packaged" : newContents(file));
  }

  ResUpdate third;
  EXPECT_THAT(startGameAndListDownloads(third), IsEmpty());
  EXPECT_EQ(filesOutsideResources(), filesBefore) << "Updates must not write outside the resource folder.";
}

}  // namespace
