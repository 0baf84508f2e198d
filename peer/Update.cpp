#include "peer/Update.h"

#include <zlib.h>

#include <fstream>
#include <iterator>
#include <sstream>
#include <stdexcept>

#include "peer/Text.h"

namespace peer {
namespace {

constexpr std::string_view kUrlFolder = "/res/";  // in the URLs of all downloads
constexpr const char* kListFile = "res";          // in the folder of the files

std::string readFile(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Compresses a text with zlib. Clients expect "res.zip" in this format, although it isn't the one of ZIP files.
std::string compressed(const std::string& text) {
  uLongf size = compressBound(text.size());
  std::string result(size, '\0');
  compress(reinterpret_cast<Bytef*>(result.data()), &size, reinterpret_cast<const Bytef*>(text.data()), text.size());
  result.resize(size);
  return result;
}

}  // namespace

Update::Update(const std::filesystem::path& folder, int webPort) : folder_(folder) {
  constexpr std::string_view kVersionLabel = "Ver:";
  const std::filesystem::path listPath = folder / kListFile;
  const std::string list = readFile(listPath);
  if (!list.starts_with(kVersionLabel)) throw std::runtime_error(listPath.string() + " has no version");
  const std::string firstLine = list.substr(0, list.find('\n'));
  const std::string resourceVersion = firstLine.substr(kVersionLabel.size());

  // The configuration also has fields for updates of the client program. They offer none, because all clients have
  // version 1.0.0 already.
  const std::string noProgramUpdate = "[1.0.0][][][]";
  const std::string resourceUrl = "http://127.0.0.1:" + std::to_string(webPort) + std::string(kUrlFolder);
  configuration_ = noProgramUpdate + "[" + resourceVersion + "][" + resourceUrl + "]";
}

std::optional<std::string> Update::file(std::string_view path) const {
  if (folder_.empty() || !path.starts_with(kUrlFolder)) return std::nullopt;
  const std::string name = decodeUrl(path.substr(kUrlFolder.size()));
  const std::string list = readFile(folder_ / kListFile);
  const bool isListRequested = name == "res.zip";
  if (isListRequested) return compressed(list);

  // Only files from the list are served. Otherwise "../" in a path could reach any file of this machine.
  std::istringstream lines(list);
  for (std::string line; std::getline(lines, line);) {
    const std::string listedName = line.substr(0, line.find(','));
    if (listedName == name) return readFile(folder_ / name);
  }
  return std::nullopt;
}

}  // namespace peer
