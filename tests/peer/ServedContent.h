#pragma once

#include <fstream>
#include <iterator>
#include <memory>
#include <string>

#include "tests/peer/PeerProgram.h"
#include "tests/support/Places.h"

// Puts the game's content into `folder`/content, unless it is there, and lets its configuration lead to a new peer,
// which may have other ports than the last one.
inline std::unique_ptr<Peer> serveContent(const std::filesystem::path& folder, const std::string& misbehaviour = "",
                                          const std::vector<std::string>& more = {}) {
  namespace fs = std::filesystem;
  const fs::path source = kContentFolder, content = folder / "content";
  if (fs::create_directories(content / "localization")) {
    for (const fs::directory_entry& entry : fs::directory_iterator(source)) {
      if (entry.path().filename() != "localization") fs::create_symlink(entry, content / entry.path().filename());
    }
    fs::create_symlink(source / "localization/chs", content / "localization/chs");
  }

  auto peer = std::make_unique<Peer>(folder, misbehaviour, 0, more);
  std::ifstream in(source / "localization/config.xml");
  std::string configuration(std::istreambuf_iterator<char>(in), {});
  // Replaces what stands behind the mark, up to the next tag.
  const auto set = [&](const std::string& mark, const std::string& value) {
    const size_t begin = configuration.find(mark) + mark.size();
    configuration.replace(begin, configuration.find_first_of("</", begin) - begin, value);
  };
  set("<key>handshakeKey</key><string>", Peer::kKey);
  set("<key>unknown</key><string>", "127.0.0.1:" + std::to_string(peer->loginPort()));
  constexpr std::string_view kWeb = "127.0.0.1:7080";
  const std::string web = "127.0.0.1:" + std::to_string(peer->webPort());
  for (size_t at = configuration.find(kWeb); at != configuration.npos; at = configuration.find(kWeb, at + web.size())) {
    configuration.replace(at, kWeb.size(), web);
  }
  std::ofstream(content / "localization/config.xml") << configuration;
  return peer;
}
