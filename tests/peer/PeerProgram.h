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

// Days end by the time zone, and meals begin: it is one where the morning has begun, so that tests see neither.
inline const int kMorningIsSet =
    setenv("TZ", ("Test" + std::to_string(std::time(nullptr) / 3600 % 24 - 9)).c_str(), true);

// A run of halvorn-peer with exactly these options. Ends with this object, which tells what the program said when the
// test has failed.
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

  // All that came on its error output so far: each message that it has no answer to, for one.
  std::string words() const {
    std::string all;
    char part[4096];
    for (ssize_t count; (count = pread(fileno(words_.get()), part, sizeof part, static_cast<off_t>(all.size()))) > 0;) {
      all.append(part, count);
    }
    return all;
  }

  std::string firstLine;  // that it wrote, or why it did not start

 private:
  struct Close {
    void operator()(FILE* file) const { fclose(file); }
  };

  pid_t process_ = 0;
  std::unique_ptr<FILE, Close> words_{tmpfile()};
  int status_ = -1;
};

// A peer on ports that nobody else uses, with the same luck every time.
class Peer {
 public:
  static constexpr const char* kKey = "1A2B3C4";

  // Tests run side by side: whose ports are taken goes on to the next ones. Bases that lie four apart share none. All
  // are below the ports that the system gives to connections, of which one could hold what a test comes back to.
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
