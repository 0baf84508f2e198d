#pragma once

#include <fstream>
#include <iterator>
#include <memory>
#include <string>

#include "tests/peer/PeerProgram.h"
#include "tests/support/Places.h"

// Starts test servers and returns them. Also creates the game's content in `folder`/content, unless it exists already,
// and writes the addresses of the servers into its configuration. The ports can be different at each call.
inline std::unique_ptr<Peer> serveContent(const std::filesystem::path& folder, const std::string& misbehaviour = "",
                                          const std::vector<std::string>& more = {}) {
  namespace fs = std::filesystem;
  const fs::path source = kContentFolder, content = folder / "content";
  const bool isNew = fs::create_directories(content / "localization");
  if (isNew) {
    // Only the configuration is a copy. Everything else is linked.
    for (const fs::directory_entry& entry : fs::directory_iterator(source)) {
      if (entry.path().filename() != "localization") fs::create_symlink(entry, content / entry.path().filename());
    }
    fs::create_symlink(source / "localization/chs", content / "localization/chs");
  }

  auto peer = std::make_unique<Peer>(folder, misbehaviour, 0, more);
  std::ifstream in(source / "localization/config.xml");
  std::string configuration(std::istreambuf_iterator<char>(in), {});
  // Replaces the text between `prefix` and the next "<" or "/".
  const auto replaceValue = [&](const std::string& prefix, const std::string& value) {
    const size_t begin = configuration.find(prefix) + prefix.size();
    configuration.replace(begin, configuration.find_first_of("</", begin) - begin, value);
  };
  replaceValue("<key>handshakeKey</key><string>", Peer::kKey);
  // The first address for the distribution channel "unknown" is that of the login server.
  replaceValue("<key>unknown</key><string>", "127.0.0.1:" + std::to_string(peer->loginPort()));

  constexpr std::string_view kUsualWebAddress = "127.0.0.1:7080";
  const std::string webAddress = "127.0.0.1:" + std::to_string(peer->webPort());
  size_t place = configuration.find(kUsualWebAddress);
  while (place != configuration.npos) {
    configuration.replace(place, kUsualWebAddress.size(), webAddress);
    place = configuration.find(kUsualWebAddress, place + webAddress.size());
  }
  std::ofstream(content / "localization/config.xml") << configuration;
  return peer;
}
