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
inline const int kMorningIsSet =
    setenv("TZ", ("Test" + std::to_string(std::time(nullptr) / 3600 % 24 - 9)).c_str(), true);

// A run of halvorn-peer with exactly these options. The destructor ends the program. If the test has failed, it also
// prints the program's error output.
class PeerProcess {
 public:
  explicit PeerProcess(std::vector<std::string> options) {
    int ends[2];
    if (!words_ || pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
    options.insert(options.begin(), kPeerProgram);
    std::vector<char*> arguments;
    for (std::string& option : options) {
      arguments.push_back(option.data());
    }
    arguments.push_back(nullptr);
    process_ = fork();
    if (process_ == 0) {
      dup2(ends[1], STDOUT_FILENO);
      dup2(fileno(words_.get()), STDERR_FILENO);
      execv(kPeerProgram.c_str(), arguments.data());
      _exit(127);
    }
    close(ends[1]);
    for (char letter; read(ends[0], &letter, 1) == 1 && letter != '\n';) {
      firstLine += letter;
    }
    close(ends[0]);
    if (firstLine.empty()) firstLine = words().substr(0, words().find('\n'));
  }
  ~PeerProcess() {
    end();
    if (testing::Test::HasFailure() && !words().empty()) std::cerr << "halvorn-peer said:\n" << words();
  }
  PeerProcess(const PeerProcess&) = delete;
  PeerProcess& operator=(const PeerProcess&) = delete;

  // Returns the exit status, or -1 after a crash.
  int end() {
    if (process_ > 0) {
      int status = 0;
      kill(process_, SIGTERM);
      waitpid(process_, &status, 0);
      status_ = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
      process_ = 0;
    }
    return status_;
  }

  // Returns the program's error output until now. It contains, for example, each message that has no handler.
  std::string words() const {
    std::string all;
    char part[4096];
    for (ssize_t count; (count = pread(fileno(words_.get()), part, sizeof part, static_cast<off_t>(all.size()))) > 0;) {
      all.append(part, count);
    }
    return all;
  }

  // The first line of the program's output. If there is none, the program hasn't started, and this is the first line of
  // its error output.
  std::string firstLine;

 private:
  struct Close {
    void operator()(FILE* file) const { fclose(file); }
  };

  pid_t process_ = 0;
  std::unique_ptr<FILE, Close> words_{tmpfile()};
  int status_ = -1;
};

// A run of halvorn-peer on free ports. Its random numbers are the same in every run.
class Peer {
 public:
  static constexpr const char* kKey = "1A2B3C4";

  // Starts the program. `data` is the folder of its saved files, `misbehaviour` the value of --misbehave, `interval`
  // the seconds between battles, and `more` are further options.
  //
  // Several tests run at the same time. If another one uses the ports, the program tries the next ones. Runs whose port
  // bases differ by four have no port in common. All ports are below those that the system gives to outgoing
  // connections. Otherwise, such a connection could take the port of a program that a test wants to start again.
  explicit Peer(const std::filesystem::path& data, const std::string& misbehaviour = "", int interval = 0,
                const std::vector<std::string>& more = {}, int firstPort = 20000 + getpid() % 3000 * 4) {
    for (int base = firstPort; base < 32600 && (!process_ || isTaken()); base += 4) {
      portBase_ = base;
      std::vector<std::string> options = more;
      options.insert(options.begin(), {"--port-base", std::to_string(base), "--data", data, "--content", kContentFolder,
                                       "--key", kKey, "--interval", std::to_string(interval), "--seed", "1",
                                       "--with-parent", "--misbehave", misbehaviour});
      process_ = std::make_unique<PeerProcess>(std::move(options));
    }
    if (!isListening()) throw std::runtime_error(process_->firstLine);
  }

  int loginPort() const { return portBase_ + 1; }
  int gamePort() const { return portBase_ + 2; }
  int webPort() const { return portBase_ + 80; }
  int end() { return process_->end(); }
  std::string words() const { return process_->words(); }

 private:
  bool isListening() const { return process_->firstLine.starts_with("listening on"); }
  bool isTaken() const { return process_->firstLine.ends_with("is taken by another program"); }

  int portBase_ = 0;
  std::unique_ptr<PeerProcess> process_;
};
