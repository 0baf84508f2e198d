#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace engine {

using Bytes = std::vector<uint8_t>;

// The game's files: relative names are looked up over an ordered list of root folders, so that a downloaded copy can
// win over the packaged one. Everything here may be called from any thread.
namespace files {

// The folder the game may write to; always ends in '/'.
std::string writablePath();
void setWritablePath(const std::string& folder);

// Folders searched for a relative name, first match wins.
void setRoots(std::vector<std::string> folders);

// Asked before the roots: gives the path of a relative name, or "" to pass. Empty for none.
using PathHook = std::function<std::string(const std::string& name)>;
void setPathHook(PathHook hook);

// The path under which the name can be opened, or "" when no root has it. An absolute name stays as it is.
std::string fullPath(const std::string& name);
bool exists(const std::string& name);

// Every whole-file read passes the hook, which may replace the bytes; "none" makes the file read as missing.
using ReadHook = std::function<std::optional<Bytes>(Bytes)>;
void setReadHook(ReadHook hook);

enum class Form { Restored, Raw };  // Raw leaves the hook out

// The whole file, or none when it is missing or unreadable (the caller logs if that matters).
std::optional<Bytes> read(const std::string& name, Form form = Form::Restored);
std::optional<std::string> readText(const std::string& name);

enum class Readers { Everybody, Owner };

// Writes the whole file through a temporary neighbour, so that a crash leaves the old or the new contents, never half.
// When it fails, errno says why.
bool write(const std::string& path, const void* data, size_t size, Readers readers = Readers::Everybody);
bool write(const std::string& path, const std::string& text);

}  // namespace files
}  // namespace engine
