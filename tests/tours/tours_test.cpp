#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <memory>
#include <sstream>
#include <string>

#include "tests/peer/ServedContent.h"
#include "tests/support/Places.h"

// Every <area>/<name>.tour of this folder is a test: the real program plays it (host/Tour.h lists the steps) against
// servers of its own, and leaves the pictures in build/tours.
//
// With <name>.json beside it, the tour begins in the hub, and with a role that differs from a new one by that JSON
// merge patch. Otherwise nobody has ever played here. A line "restart [OPTION...]" ends the program and the servers,
// and starts both anew, the servers with these options; what stands beside the tour can be named in them. Ahead of all
// steps it only says with which ones they start.
//
// TOUR_SIZE=1080x1800 in the environment plays on a screen of that many pixels, and TOUR_SEED=2 with another luck,
// unless the tour names its own.
namespace {

namespace fs = std::filesystem;

struct Sitting {
  std::vector<std::string> options;  // of the servers
  std::string steps;
};

std::vector<Sitting> readSittings(const fs::path& tour) {
  std::vector<Sitting> sittings(1);
  std::ifstream file(tour);
  std::string passed;  // keeps the numbers of the lines
  bool hasBegun = false;
  for (std::string line; std::getline(file, line); passed += '\n') {
    std::istringstream words(line);
    std::string first;
    words >> first;
    if (first == "restart") {
      if (hasBegun) sittings.emplace_back();
      sittings.back() = {{std::istream_iterator<std::string>(words), {}}, passed + '\n'};
      for (std::string& word : sittings.back().options) {
        if (const fs::path beside = tour.parent_path() / word; fs::exists(beside)) word = beside;
      }
    } else {
      hasBegun |= !first.empty() && first[0] != '#';
      sittings.back().steps += line + '\n';
    }
  }
  return sittings;
}

class Tour : public testing::Test {
 public:
  explicit Tour(fs::path file) : file_(std::move(file)) {}

 private:
  void TestBody() override {
    const fs::path role = fs::path(file_).replace_extension(".json");
    const bool hasRole = fs::exists(role);
    std::vector<Sitting> sittings = readSittings(file_);
    if (hasRole) sittings[0].options.insert(sittings[0].options.end(), {"--prepare", role});
    for (Sitting& sitting : sittings) {
      if (const char* seed = std::getenv("TOUR_SEED")) {
        sitting.options.insert(sitting.options.begin(), {"--seed", seed});
      }
      const std::unique_ptr<Peer> servers = serveContent(folder_.path, "", sitting.options);
      ASSERT_EQ(play(sitting.steps, hasRole ? " --account tour:tour123" : ""), 0);
    }
  }

  int play(const std::string& steps, const std::string& options) const {
    const std::string folder = folder_.path, file = folder_.path / file_.filename();
    const char* size = std::getenv("TOUR_SIZE");
    std::ofstream(file) << steps;
    return std::system(("cd \"" + kSourceFolder + "\" && \"" + kGameProgram + "\" --headless --content " + folder +
                        "/content --data " + folder + "/player --tour " + file + options +
                        (size ? std::string(" --size ") + size : "") + " >&2")
                           .c_str());
  }

  const fs::path file_;
  const TemporaryFolder folder_;
};

}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(kSourceFolder + "/tests/tours")) {
    const fs::path& file = entry.path();
    if (file.extension() != ".tour") continue;
    const std::string area = file.parent_path().filename(), name = file.stem();
    testing::RegisterTest(area.c_str(), name.c_str(), nullptr, nullptr, file.c_str(), 1,
                          [file]() -> testing::Test* { return new Tour(file); });
  }
  return RUN_ALL_TESTS();
}
