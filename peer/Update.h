#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace peer {

// "a%20b" is "a b".
std::string unescaped(std::string_view text);

// What clients hear when they ask for a newer version, and the files of the resource update that they are offered then.
class Update {
 public:
  explicit Update(std::string configuration) : configuration_(std::move(configuration)) {}
  // Offers the files that `folder`/res lists. Throws with a text for the user when the list has no version.
  Update(const std::filesystem::path& folder, int webPort);

  const std::string& configuration() const { return configuration_; }
  // The packed list and the files that it names have paths at the web server.
  std::optional<std::string> file(std::string_view path) const;

 private:
  std::filesystem::path folder_;
  std::string configuration_;
};

}  // namespace peer
