#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <memory>
#include <sstream>
#include <string>

#include "tests/peer/ServedContent.h"
#include "tests/support/Places.h"

// Each file <area>/<name>.tour in this folder is a test. The real program plays its steps (see host/Tour.h) with test
// servers of its own, and saves the screenshots in build/tours.
//
// If there is a file <name>.json beside the tour, the tour begins in the hub, with a prepared role: the JSON merge
// patch in the file changes a new role. Otherwise, the tour begins with the login, and there are no accounts yet.
//
// A tour can also contain this step:
//   restart [OPTION...]     ends the program and the servers, and starts both again. The options are for the servers,
//                           and can name files beside the tour. As the first step, `restart` only sets the options
//
// Some buttons have no names, so tours tap their places: for example, 40 676 is the back button of most pages. The
// numbers of pages are in Classes/Base/Pages.h, and those of texts in content/localization/chs/fonts/strings.xml.
//
// These environment variables change all tours:
//   TOUR_SIZE=1080x1800     size of the screen in pixels
//   TOUR_SEED=2             seed of the servers' random numbers, unless a tour sets its own
namespace {

namespace fs = std::filesystem;

// Part of a tour between two restarts.
struct Session {
  std::vector<std::string> serverOptions;
  std::string steps;
};

// Reads the options of a line `restart`, without this word. Names of files beside the tour become complete paths.
std::vector<std::string> readServerOptions(std::istringstream& words, const fs::path& tour) {
  std::vector<std::string> options{std::istream_iterator<std::string>(words), {}};
  for (std::string& option : options) {
    const fs::path file = tour.parent_path() / option;
    if (fs::exists(file)) option = file;
  }
  return options;
}

std::vector<Session> readSessions(const fs::path& tour) {
  std::vector<Session> sessions(1);
  std::ifstream file(tour);
  std::string emptyLines;  // a line break for each earlier line of the tour
  bool hasSteps = false;
  for (std::string line; std::getline(file, line); emptyLines += '\n') {
    std::istringstream words(line);
    std::string firstWord;
    words >> firstWord;
    if (firstWord == "restart") {
      if (hasSteps) sessions.emplace_back();
      // The empty lines let the program report a failed step with its line number in the tour.
      sessions.back() = {readServerOptions(words, tour), emptyLines + '\n'};
    } else {
      const bool isStep = !firstWord.empty() && firstWord[0] != '#';
      if (isStep) hasSteps = true;
      sessions.back().steps += line + '\n';
    }
  }
  return sessions;
}

class Tour : public testing::Test {
 public:
  explicit Tour(fs::path file) : file_(std::move(file)) {}

 private:
  void TestBody() override {
    std::vector<Session> sessions = readSessions(file_);

    const fs::path preparedRole = fs::path(file_).replace_extension(".json");
    const bool hasPreparedRole = fs::exists(preparedRole);
    if (hasPreparedRole) {
      std::vector<std::string>& options = sessions[0].serverOptions;
      options.insert(options.end(), {"--prepare", preparedRole});
    }
    const std::string loginOption = hasPreparedRole ? " --account tour:tour123" : "";

    for (Session& session : sessions) {
      // The option goes to the beginning. If the tour has its own --seed, that one counts, because it comes later.
      if (const char* seed = std::getenv("TOUR_SEED")) {
        session.serverOptions.insert(session.serverOptions.begin(), {"--seed", seed});
      }
      const std::unique_ptr<Peer> servers = serveContent(folder_.path, "", session.serverOptions);
      ASSERT_EQ(play(session.steps, loginOption), 0);
    }
  }

  // Lets the program play the steps. Returns 0 if all have succeeded.
  int play(const std::string& steps, const std::string& loginOption) const {
    const std::string folder = folder_.path;
    const std::string stepsFile = folder_.path / file_.filename();
    folder_.write(file_.filename(), steps);

    std::string command = "cd \"" + kSourceFolder + "\" && \"" + kGameProgram + "\" --headless --content " + folder +
                          "/content --data " + folder + "/player --tour " + stepsFile + loginOption;
    if (const char* size = std::getenv("TOUR_SIZE")) command += std::string(" --size ") + size;
    command += " >&2";  // the whole output goes to stderr
    return std::system(command.c_str());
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
    const std::string area = file.parent_path().filename();
    const std::string name = file.stem();
    testing::RegisterTest(area.c_str(), name.c_str(), nullptr, nullptr, file.c_str(), 1,
                          [file]() -> testing::Test* { return new Tour(file); });
  }
  return RUN_ALL_TESTS();
}
