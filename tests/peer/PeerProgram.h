#pragma once

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "tests/support/Places.h"
#include "tests/support/TemporaryFolder.h"

// Sets a time zone in which it is between nine and ten in the morning. So no day ends and no free meal begins during a
// test.
inline const int kMorningIsSet = [] {
  const long hourInUtc = std::time(nullptr) / 3600 % 24;
  const long hoursBehindUtc = hourInUtc - 9;  // negative if the zone is ahead
  return setenv("TZ", ("Test" + std::to_string(hoursBehindUtc)).c_str(), true);
}();

// A run of halvorn-peer with exactly these options. The destructor ends the program. If the test has failed, it also
// prints the program's error output.
class PeerProcess {
 public:
  explicit PeerProcess(const std::vector<std::string>& options) {
    int pipeEnds[2];
    if (!errorFile_ || pipe2(pipeEnds, O_CLOEXEC) != 0) throw std::runtime_error("no file for the program's output");
    const auto [readingEnd, writingEnd] = pipeEnds;
    start(options, writingEnd);
    close(writingEnd);
    for (char letter; read(readingEnd, &letter, 1) == 1 && letter != '\n';) {
      firstLine += letter;
    }
    close(readingEnd);
    if (firstLine.empty()) firstLine = errorOutput().substr(0, errorOutput().find('\n'));
  }
  ~PeerProcess() {
    end();
    if (testing::Test::HasFailure() && !errorOutput().empty()) std::cerr << "halvorn-peer said:\n" << errorOutput();
  }
  PeerProcess(const PeerProcess&) = delete;
  PeerProcess& operator=(const PeerProcess&) = delete;

  // Ends the program if it is still running. Returns its exit status, or -1 after a crash.
  int end() {
    if (process_ > 0) {
      int status = 0;
      kill(process_, SIGTERM);
      waitpid(process_, &status, 0);
      exitStatus_ = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
      process_ = 0;
    }
    return exitStatus_;
  }

  // Returns the program's error output until now. It contains, for example, each message that has no handler.
  std::string errorOutput() const {
    std::string output;
    char part[4096];
    const int file = fileno(errorFile_.get());
    for (ssize_t count; (count = pread(file, part, sizeof part, static_cast<off_t>(output.size()))) > 0;) {
      output.append(part, static_cast<size_t>(count));
    }
    return output;
  }

  // The first line of the program's output. If there is none, the program hasn't started, and this is the first line of
  // its error output.
  std::string firstLine;

 private:
  struct Close {
    void operator()(FILE* file) const { fclose(file); }
  };

  // Starts the program. It writes its output to the file with the descriptor `output`.
  void start(std::vector<std::string> options, int output) {
    options.insert(options.begin(), kPeerProgram);
    std::vector<char*> arguments;
    for (std::string& option : options) {
      arguments.push_back(option.data());
    }
    arguments.push_back(nullptr);
    process_ = fork();
    const bool isNewProcess = process_ == 0;
    if (!isNewProcess) return;

    constexpr int kProgramNotFound = 127;
    dup2(output, STDOUT_FILENO);
    dup2(fileno(errorFile_.get()), STDERR_FILENO);
    execv(kPeerProgram.c_str(), arguments.data());
    _exit(kProgramNotFound);
  }

  pid_t process_ = 0;  // 0 after the end of the program
  std::unique_ptr<FILE, Close> errorFile_{tmpfile()};
  int exitStatus_ = -1;
};

// A run of halvorn-peer on free ports. Its random numbers are the same in every run.
class Peer {
 public:
  static constexpr const char* kKey = "1A2B3C4";  // handshake key

  // Starts the program. `data` is the folder of its saved files, `misbehaviour` the value of --misbehave, and
  // `interval` the number of seconds between battles. `more` are further options. They can also replace the usual ones.
  //
  // The program uses the ports `firstPort` + 1, + 2 and + 80. If they are taken, because several tests run at the same
  // time, the constructor raises all of them by kPortStep and tries again.
  explicit Peer(const std::filesystem::path& data, const std::string& misbehaviour = "", int interval = 0,
                const std::vector<std::string>& more = {}, int firstPort = firstPortOfThisProcess()) {
    for (int base = firstPort; base < kPortsEnd; base += kPortStep) {
      portBase_ = base;
      // With --with-parent, the program also ends if the test crashes.
      std::vector<std::string> options = more;
      options.insert(options.begin(), {"--port-base", std::to_string(base), "--data", data, "--content", kContentFolder,
                                       "--key", kKey, "--interval", std::to_string(interval), "--seed", "1",
                                       "--with-parent", "--misbehave", misbehaviour});
      process_ = std::make_unique<PeerProcess>(options);
      if (!arePortsTaken()) break;
    }
    if (!isListening()) throw std::runtime_error(process_->firstLine);
  }

  int portBase() const { return portBase_; }  // value of --port-base
  int loginPort() const { return portBase_ + 1; }
  int gamePort() const { return portBase_ + 2; }
  int webPort() const { return portBase_ + 80; }
  int end() { return process_->end(); }
  std::string errorOutput() const { return process_->errorOutput(); }

 private:
  static constexpr int kPortStep = 4;  // with this step, two runs share either all of their ports or none
  // The system gives higher ports to outgoing connections. Such a connection could take the port of a program that a
  // test wants to start again.
  static constexpr int kPortsEnd = 32600;

  static int firstPortOfThisProcess() {
    constexpr int kLowestPort = 20000, kRuns = 3000;
    return kLowestPort + kPortStep * (getpid() % kRuns);
  }

  bool isListening() const { return process_->firstLine.starts_with("listening on"); }
  bool arePortsTaken() const { return process_->firstLine.ends_with("is taken by another program"); }

  int portBase_ = 0;
  std::unique_ptr<PeerProcess> process_;
};
