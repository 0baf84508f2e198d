#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace peer {

// The web server's part of the update check, which clients make at every start. It consists of the update
// configuration, and of the files that clients download if the configuration offers newer resources.
class Update {
 public:
  // Offers no files, and gives clients this configuration.
  explicit Update(std::string configuration) : configuration_(std::move(configuration)) {}
  // Offers files from this folder: those that the file `res` in the same folder lists. Creates a configuration with the
  // version and the URL of these files. Throws, with a text for the user, if the first line of `res` has no version.
  Update(const std::filesystem::path& folder, int webPort);

  const std::string& configuration() const { return configuration_; }
  // Returns the contents of the file that clients download from this path, or nothing if there is none. From
  // "/res/res.zip", they download the list `res` in compressed form.
  std::optional<std::string> file(std::string_view path) const;

 private:
  std::filesystem::path folder_;  // empty if no files are offered
  std::string configuration_;
};

}  // namespace peer
