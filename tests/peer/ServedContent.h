#pragma once

#include <fstream>
#include <iterator>
#include <memory>
#include <string>

#include "tests/peer/PeerProgram.h"
#include "tests/support/Places.h"

// Creates a folder with links to the game's content, but without its configuration. Does nothing if the folder exists.
inline void linkContent(const std::filesystem::path& folder) {
  namespace fs = std::filesystem;
  const bool isNew = fs::create_directories(folder / "localization");
  if (!isNew) return;

  const fs::path source = kContentFolder;
  for (const fs::directory_entry& entry : fs::directory_iterator(source)) {
    if (entry.path().filename() != "localization") fs::create_symlink(entry, folder / entry.path().filename());
  }
  fs::create_symlink(source / "localization/chs", folder / "localization/chs");
}

// Returns the game's configuration, with the addresses and the key of these test servers.
inline std::string configurationFor(const Peer& peer) {
  std::ifstream in(std::filesystem::path(kContentFolder) / "localization/config.xml");
  std::string configuration(std::istreambuf_iterator<char>(in), {});
  // Replaces the text between `prefix` and the next "<" or "/".
  const auto replaceValue = [&](const std::string& prefix, const std::string& value) {
    const size_t begin = configuration.find(prefix) + prefix.size();
    configuration.replace(begin, configuration.find_first_of("</", begin) - begin, value);
  };
  replaceValue("<key>handshakeKey</key><string>", Peer::kKey);
  // The first address for the distribution channel "unknown" is that of the login server.
  replaceValue("<key>unknown</key><string>", "127.0.0.1:" + std::to_string(peer.loginPort()));

  constexpr std::string_view kUsualWebAddress = "127.0.0.1:7080";
  const std::string webAddress = "127.0.0.1:" + std::to_string(peer.webPort());
  size_t place = configuration.find(kUsualWebAddress);
  while (place != configuration.npos) {
    configuration.replace(place, kUsualWebAddress.size(), webAddress);
    place = configuration.find(kUsualWebAddress, place + webAddress.size());
  }
  return configuration;
}

// Starts test servers and returns them. Also creates the game's content in `folder`/content, unless it exists already,
// and writes the addresses of the servers into its configuration. The ports can be different at each call.
inline std::unique_ptr<Peer> serveContent(const std::filesystem::path& folder, const std::string& misbehaviour = "",
                                          const std::vector<std::string>& more = {}) {
  constexpr int kNoInterval = 0;  // between battles
  const std::filesystem::path content = folder / "content";
  linkContent(content);
  auto peer = std::make_unique<Peer>(folder, misbehaviour, kNoInterval, more);
  std::ofstream(content / "localization/config.xml") << configurationFor(*peer);
  return peer;
}
