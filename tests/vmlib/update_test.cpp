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
using testing::ElementsAre;
using testing::IsEmpty;
using VM::ResUpdate;

Bytes bytes(const std::string& text) { return {text.begin(), text.end()}; }

Bytes packed(const std::string& text) {
  uLongf length = compressBound(text.size());
  Bytes result(length);
  compress(result.data(), &length, reinterpret_cast<const Bytef*>(text.data()), text.size());
  result.resize(length);
  return result;
}

// Writes down what the updater asks for and leaves the answering to the test.
class Outside : public VM::IResUpdate {
 public:
  void startDownload(const std::string& path, const std::string& url) override {
    const std::scoped_lock lock(mutex_);
    paths_.push_back(path);
    urls_.push_back(url);
  }
  void notify(int code) override {
    const std::scoped_lock lock(mutex_);
    codes_.push_back(code);
  }
  std::string fullPathFromRelativePath(const std::string& name) override { return engine::files::fullPath(name); }
  std::optional<Bytes> getFileData(const std::string& path, engine::files::Form form) override {
    return engine::files::read(path, form);
  }
  int64_t freeSpace(const std::string& folder) override {
    const int64_t pretended = free;
    return pretended < 0 ? IResUpdate::freeSpace(folder) : pretended;
  }

  std::vector<std::string> paths() { return copy(paths_); }
  std::vector<std::string> urls() { return copy(urls_); }
  std::vector<int> codes() { return copy(codes_); }

  std::atomic<int64_t> free = -1;

 private:
  template <class T>
  T copy(const T& list) {
    const std::scoped_lock lock(mutex_);
    return list;
  }
  std::mutex mutex_;
  std::vector<std::string> paths_, urls_;
  std::vector<int> codes_;
};

class Update : public test::ResourceTest {
 protected:
  Update() {
    VM::Util::enableLog(false);
    update.setInterface(&outside);
    update.setResPath(resources);
  }

  void start(const std::string& serverList, size_t downloads) {
    update.doResUpdate(packed(serverList), "http://host/r");
    EXPECT_TRUE(test::runMainUntil([&] { return outside.paths().size() == downloads; }));
  }
  void finish() {
    EXPECT_TRUE(test::runMainUntil([&] { return update.updateFinished(); }));
    update.setInterface(&outside);  // lets the thread have its last word
  }

  Outside outside;
  ResUpdate update;
};

TEST_F(Update, UnpacksWhenThePackageIsNewer) {
  const struct {
    const char *folder, *package;
    int version;
    bool unpacks;
  } cases[] = {
      {"Ver:4\n", "Ver:5\na,1\n", 5, true},
      {"Ver:5\n", "Ver:5\na,1\n", 5, false},
      {"", "Ver:0\n", 0, true},
      {"", "", -1, false},
      {"ver:9\n", "Ver:1\n", 1, true},
      {"Ver:7\n", "", 7, false},
  };
  folder.write("package/a", "A");
  for (const auto& given : cases) {
    folder.write("Res/res", given.folder);
    folder.write("Res/old", "x");
    folder.write("package/res", given.package);
    EXPECT_EQ(update.getResVersion(), given.version) << given.folder << given.package;
    EXPECT_TRUE(test::runMainUntil([&] { return update.unpackFinished(); }));
    EXPECT_EQ(VM::Util::RES_PATH.get(), resources);
    EXPECT_EQ(!std::filesystem::exists(resources + "old"), given.unpacks) << given.folder << given.package;
    EXPECT_EQ(folder.read("Res/res"), given.unpacks ? given.package : given.folder);
  }
}

TEST_F(Update, UnpackingCopiesFilesAsTheyAre) {
  const std::string list = "Ver:3\nui/a,1\nb,1\n/\n../c,1\nmissing,1\nempty,1\n";
  folder.write("package/res", list);
  folder.write("package/ui/a", "{vm#ef01}protected");
  folder.write("package/b", "B");
  folder.write("package/empty", "");
  folder.write("c", "C");
  EXPECT_EQ(update.getResVersion(), 3);
  EXPECT_TRUE(test::runMainUntil([&] { return outside.codes().size() == 3; }));
  EXPECT_TRUE(update.unpackFinished());
  EXPECT_EQ(folder.read("Res/ui/a"), "{vm#ef01}protected");
  EXPECT_EQ(folder.read("Res/b"), "B");
  EXPECT_EQ(folder.read("Res/res"), list);
  EXPECT_FALSE(std::filesystem::exists(resources + "empty"));
  EXPECT_EQ(update.unpackedCount(), 3);
  EXPECT_EQ(update.unpackTotal(), 8);
  EXPECT_THAT(outside.codes(), ElementsAre(-7, -7, -6));
}

TEST_F(Update, UnpackingStopsOnAFullDisk) {
  folder.write("package/res", "Ver:3\na,1\n");
  folder.write("package/a", "A");
  outside.free = 1024;
  update.getResVersion();
  EXPECT_TRUE(test::runMainUntil([&] { return outside.codes().size() == 2; }));
  EXPECT_THAT(outside.codes(), ElementsAre(-5, -6));
  EXPECT_FALSE(update.unpackFinished());
  EXPECT_TRUE(update.unpackFailed());
  EXPECT_FALSE(std::filesystem::exists(resources + "res"));
}

TEST_F(Update, FetchesWhatChanged) {
  folder.write("Res/res", "Ver:1\nsame,5\nchanged,1\ngone,1\n");
  start("Ver:2\nui/new one,1\nsame,5\nchanged,2\nchanged,9\nno revision\n", 2);
  EXPECT_THAT(outside.paths(), ElementsAre("changed", "ui/new one"));
  EXPECT_THAT(outside.urls(), ElementsAre("http://host/r/changed", "http://host/r/ui/new%20one"));
  EXPECT_FALSE(update.updateFinished());
  EXPECT_EQ(update.downloadCount(), 2);

  update.completeDownload("ui/new one", bytes("new"));
  update.completeDownload("changed", bytes("changed"));
  finish();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_EQ(update.processedCount(), 2);
  EXPECT_EQ(update.failedCount(), 0);
  EXPECT_EQ(folder.read("Res/res"), "Ver:2\nsame,5\nui/new one,1,3\nchanged,2,7\n");
  EXPECT_EQ(folder.read("Res/ui/new one"), "new");
  EXPECT_EQ(folder.read("Res/changed"), "changed");
  EXPECT_THAT(outside.codes(), ElementsAre(-4, -4, -4));
}

TEST_F(Update, NothingToFetchStillBringsTheNewVersion) {
  folder.write("package/res", "Ver:1\na,1\n");
  start("Ver:2\na,1\n", 0);
  finish();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_EQ(folder.read("Res/res"), "Ver:2\na,1\n");
  EXPECT_THAT(outside.codes(), ElementsAre(-4));
}

TEST_F(Update, WhatACrashHasCutIsFetchedAgain) {
  folder.write("Res/res", "Ver:2\na,1,4\nb,1,4\nc,1,4\n");
  folder.write("Res/a", "full");
  folder.write("Res/b", "cu");
  start("Ver:2\na,1\nb,1\nc,1\n", 2);
  EXPECT_THAT(outside.paths(), ElementsAre("b", "c"));
  update.completeDownload("b", bytes("full"));
  update.completeDownload("c", bytes("full"));
  finish();
  EXPECT_EQ(folder.read("Res/res"), "Ver:2\na,1,4\nb,1,4\nc,1,4\n");
}

TEST_F(Update, TheNextStartAsksForWhatIsDamaged) {
  folder.write("package/list.xml", "<plist><dict><key>a</key><string>installed</string></dict></plist>");
  const std::string large =
      "<plist><dict><key>a</key><string>" + std::string(1 << 20, 'a') + "</string></dict></plist>";
  for (const std::string& damaged : {std::string("<pl>"), large}) {
    folder.write("Res/res", "Ver:2\nlist.xml,1," + std::to_string(damaged.size()) + "\n");
    folder.write("Res/list.xml", damaged);
    EXPECT_EQ(update.getResVersion(), 2);
    EXPECT_EQ(engine::PropertyList::load("list.xml")["a"].text(), "installed");
    EXPECT_EQ(update.getResVersion(), 1);
  }
}

TEST_F(Update, FailedDownloadsWaitForTheNextStart) {
  folder.write("Res/res", "Ver:1\na,1\nb,1\nc,1\nd,1\n");
  start("Ver:2\na,2\nb,2\nc,2\nd,1\n", 3);
  update.failDownload("a");
  update.completeDownload("b", bytes("B"));
  update.completeDownload("c", {});
  update.completeDownload("c", bytes("answered twice"));
  finish();
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(update.processedCount(), 1);
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_EQ(folder.read("Res/res"), "Ver:1\nd,1\nb,2,1\n");
}

TEST_F(Update, WhenAllFailsTheListStays) {
  folder.write("Res/res", "Ver:1\na,1\nb,1\n");
  start("Ver:2\na,1\nb,2\nc,2\n", 2);
  update.failDownload("b");
  update.failDownload("c");
  finish();
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_EQ(folder.read("Res/res"), "Ver:1\na,1\nb,1\n");
}

TEST_F(Update, AFileThatCannotBeWrittenIsFetchedAgain) {
  folder.write("Res/res", "Ver:1\n");
  folder.write("Res/a/in the way", "x");
  start("Ver:2\na,1\nb,1\n", 2);
  update.completeDownload("a", bytes("A"));
  update.completeDownload("b", bytes("B"));
  finish();
  EXPECT_EQ(update.failedCount(), 0);
  EXPECT_EQ(update.processedCount(), 2);
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(folder.read("Res/res"), "Ver:1\nb,1,1\n");
}

TEST_F(Update, StopsOnAFullDisk) {
  start("Ver:2\na,1\nb,1\nc,1\n", 3);
  outside.free = 10 + 1024;
  update.completeDownload("a", Bytes(10));
  EXPECT_TRUE(test::runMainUntil([&] { return update.processedCount() == 1; }));
  update.completeDownload("b", Bytes(11));
  finish();
  update.completeDownload("c", Bytes(1));
  EXPECT_THAT(outside.codes(), ElementsAre(-4, -5, -4));
  EXPECT_EQ(update.processedCount(), 1);
  EXPECT_EQ(update.failedCount(), 2);
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_FALSE(std::filesystem::exists(resources + "b"));
}

TEST_F(Update, AnUnusableListEndsTheUpdateAndChangesNothing) {
  folder.write("Res/res", "Ver:1\na,1\n");
  update.doResUpdate({}, "");
  EXPECT_TRUE(update.updateFinished());
  EXPECT_TRUE(update.updateSucceeded());
  update.doResUpdate(packed("Ver:2\na,2\n"), "");
  EXPECT_TRUE(update.updateFinished());
  EXPECT_FALSE(update.updateSucceeded());
  for (const auto& list : {bytes("<html>Not found</html>"), packed(std::string(64 << 20, 'a'))}) {
    update.doResUpdate(list, "http://host/r/");
    finish();
    EXPECT_FALSE(update.updateSucceeded());
  }
  EXPECT_THAT(outside.codes(), ElementsAre(-4, -4, -4, -4));
  update.doResUpdate(packed("<html>Not found</html>"));
  finish();
  EXPECT_FALSE(update.updateSucceeded());
  EXPECT_EQ(folder.read("Res/res"), "Ver:1\na,1\n");
  EXPECT_THAT(outside.paths(), IsEmpty());
}

TEST_F(Update, PathsThatLeadOutsideAreIgnored) {
  start("Ver:2\n../a,1\n/etc/a,1\nui/../../a,1\nui//a,1\n.,1\nres,1\nui/,1\nres/a,1\na\tb,1\n,1\n..a,1\n", 1);
  EXPECT_THAT(outside.paths(), ElementsAre("..a"));
  update.completeDownload("../a", bytes("never asked for"));
  update.completeDownload("..a", bytes("fine"));
  finish();
  EXPECT_TRUE(update.updateSucceeded());
  EXPECT_FALSE(std::filesystem::exists(root + "a"));
}

TEST_F(Update, AnInterruptedUpdateGoesOnWhereItStopped) {
  const std::string list = "Ver:2\na,1\nb,1\nc,1\nd,1\n";
  start(list, 4);
  update.completeDownload("b", bytes("B"));
  update.completeDownload("d", bytes("D"));
  EXPECT_TRUE(test::runMainUntil([&] { return update.processedCount() == 2; }));
  update.setInterface(nullptr);

  Outside later;
  update.setInterface(&later);
  update.doResUpdate(packed(list));
  EXPECT_TRUE(test::runMainUntil([&] { return later.paths().size() == 2; }));
  EXPECT_THAT(later.paths(), ElementsAre("a", "c"));
  update.setInterface(nullptr);
}

TEST_F(Update, EndsWhateverTheOrderOfTheAnswers) {
  std::mt19937 random(7);
  for (int run = 0; run < 1000; ++run) {
    Outside server;
    ResUpdate updater;
    updater.setInterface(&server);
    updater.setResPath(resources + std::to_string(run) + "/");
    std::string list = "Ver:" + std::to_string(run) + "\n";
    std::vector<std::string> paths;
    for (char name = 'a'; name < 'a' + 12; ++name) {
      paths.emplace_back(1, name);
      list += paths.back() + "," + std::to_string(run) + "\n";
    }
    updater.doResUpdate(packed(list), "http://host/");
    ASSERT_TRUE(test::runMainUntil([&] { return server.paths().size() == paths.size(); }));

    // From none to all of them fail.
    const int chance = run % 13;
    int failures = 0;
    std::shuffle(paths.begin(), paths.end(), random);
    for (const std::string& path : paths) {
      if (static_cast<int>(random() % 12) < chance) {
        ++failures;
        updater.failDownload(path);
      } else {
        updater.completeDownload(path, bytes(path));
      }
    }
    ASSERT_TRUE(test::runMainUntil([&] { return updater.updateFinished(); })) << "run " << run;
    ASSERT_EQ(updater.failedCount(), failures);
    ASSERT_EQ(updater.processedCount(), 12 - failures);
    ASSERT_EQ(updater.updateSucceeded(), failures == 0);
  }
}

// The whole way, as the root scene goes it: package, web server, disk.
class UpdateOverTheWeb : public test::ResourceTest {
 protected:
  ~UpdateOverTheWeb() override { VM::ResDownload::release(); }

  // Everything below the test's folder except the resource folder.
  std::map<std::string, std::string> outsideFiles() const {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
      const std::string path = entry.path();
      if (entry.is_regular_file() && !path.starts_with(resources)) files[path] = folder.read(path.substr(root.size()));
    }
    return files;
  }
};

TEST_F(UpdateOverTheWeb, SecondStartFetchesOnlyWhatIsMissing) {
  constexpr int files = 200;
  const auto name = [](int i) { return "pictures/" + std::to_string(i % 7) + "/" + std::to_string(i) + ".png"; };
  const auto content = [](const std::string& path) { return path + std::string(5000, '.'); };
  const auto isUnchanged = [](int i) { return i % 4 == 0; };
  const auto isRefused = [](int i) { return i % 20 == 1; };
  const auto isCut = [](int i) { return i % 20 == 2; };

  std::string packageList = "Ver:1\n", serverList = "Ver:2\n../stolen,1\n";
  std::vector<std::string> expectedFirst, expectedSecond;
  std::map<std::string, int> numbers;
  for (int i = 0; i < files; ++i) {
    const std::string path = name(i);
    numbers["/r/" + path] = i;
    serverList += path + ",2\n";
    if (isUnchanged(i) || i % 4 == 1) {
      packageList += path + (isUnchanged(i) ? ",2\n" : ",1\n");
      folder.write("package/" + path, "packaged");
    }
    if (!isUnchanged(i)) expectedFirst.push_back("/r/" + path);
    if (isRefused(i) || isCut(i)) expectedSecond.push_back("/r/" + path);
  }
  folder.write("package/res", packageList);

  std::atomic<bool> isWell = false;
  const test::HttpServer server([&](const test::HttpServer::Request& request) -> test::HttpServer::Reply {
    if (request.path == "/r/res.zip") {
      const Bytes list = packed(serverList);
      return {.body = {list.begin(), list.end()}};
    }
    const auto number = numbers.find(request.path);
    if (number == numbers.end()) return {.body = "stolen"};
    if (!isWell && isRefused(number->second)) return {.status = 403, .body = "refused"};
    const std::string body = content(name(number->second));
    return {.body = body, .cutAfter = !isWell && isCut(number->second) ? 1000 : body.size()};
  });

  const auto before = outsideFiles();
  size_t asked = 0;
  // Starts the game anew; gives the paths that the server was asked for.
  const auto run = [&](ResUpdate& update) {
    VM::ResDownload::Inst()->setResUpdate(&update);
    update.setResPath(resources);
    update.getResVersion();
    EXPECT_TRUE(test::runMainUntil([&] { return update.unpackFinished(); }));
    update.setResUrl(server.url("/r"));
    engine::http::send({.url = server.url("/r/res.zip"),
                        .done = [&](const engine::http::Response& response) { update.doResUpdate(response.body); }});
    EXPECT_TRUE(test::runMainUntil([&] { return update.updateFinished(); }));
    VM::ResDownload::release();
    std::vector<std::string> paths = server.asked();
    paths.erase(paths.begin(), paths.begin() + asked + 1);
    asked += paths.size() + 1;
    std::sort(paths.begin(), paths.end());
    return paths;
  };

  std::sort(expectedFirst.begin(), expectedFirst.end());
  std::sort(expectedSecond.begin(), expectedSecond.end());
  ResUpdate first;
  EXPECT_EQ(run(first), expectedFirst);
  EXPECT_EQ(first.failedCount(), static_cast<int>(expectedSecond.size()));
  EXPECT_FALSE(first.updateSucceeded());
  EXPECT_TRUE(folder.read("Res/res").starts_with("Ver:1\n"));

  isWell = true;
  ResUpdate second;
  EXPECT_EQ(run(second), expectedSecond);
  EXPECT_TRUE(second.updateSucceeded());
  EXPECT_TRUE(folder.read("Res/res").starts_with("Ver:2\n"));
  for (int i = 0; i < files; ++i) {
    EXPECT_EQ(engine::files::readText(name(i)), isUnchanged(i) ? "packaged" : content(name(i)));
  }

  ResUpdate third;
  EXPECT_THAT(run(third), IsEmpty());
  EXPECT_EQ(outsideFiles(), before);
}

}  // namespace
