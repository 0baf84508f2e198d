#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace peer {

// The web server's part of the update check, which clients make at every start: the update configuration, and the files
// that clients download if it offers newer resources.
class Update {
 public:
  // Offers no files, and gives clients this configuration.
  explicit Update(std::string configuration) : configuration_(std::move(configuration)) {}
  // Offers the files of this folder that are in the list `res`, which is also there. Creates a configuration with their
  // version and their URL. Throws, with a text for the user, if the first line of the list has no version.
  Update(const std::filesystem::path& folder, int webPort);

  const std::string& configuration() const { return configuration_; }
  // Returns the contents of the file that clients download from this path. Returns nothing if there is none. Clients
  // download the list itself from "/res/res.zip", compressed.
  std::optional<std::string> file(std::string_view path) const;

 private:
  std::filesystem::path folder_;  // empty if no files are offered
  std::string configuration_;
};

}  // namespace peer
