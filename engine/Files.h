#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace engine {

using Bytes = std::vector<uint8_t>;

// Reads and writes the game's files. A file with a relative name is searched first among the downloaded files, then in
// the root folders, which contain the installed files. All functions can be called from any thread.
namespace files {

// --- Folders ---

// Returns the folder for files that the game writes. It ends with '/'.
std::string writablePath();
void setWritablePath(const std::string& folder);

// Sets the root folders. If several of them contain a file, the first one counts.
void setRoots(std::vector<std::string> folders);

// Sets the function that finds downloaded files. It receives a relative name and returns the path of the downloaded
// file, or "" if there is none.
using PathHook = std::function<std::string(const std::string& name)>;
void setPathHook(PathHook hook);

// Returns the path of a file, or "" if there is no file with this name. An absolute name is returned unchanged, even if
// there is no such file.
std::string fullPath(const std::string& name);
bool exists(const std::string& name);

// --- Reading ---

// Sets the function that decodes protected files. It receives the contents of every file that is read. It returns the
// decoded contents, the same contents if the file isn't protected, or null if the file can't be decoded.
using ReadHook = std::function<std::optional<Bytes>(Bytes)>;
void setReadHook(ReadHook hook);

// The form in which read() returns a file: decoded by the read hook, or as it is stored.
enum class Form { Decoded, Raw };

// Returns the contents of a file. If it is missing or unreadable, returns null without logging that.
std::optional<Bytes> read(const std::string& name, Form form = Form::Decoded);
std::optional<std::string> readText(const std::string& name);

// --- Writing ---

// The user accounts of the device that have permission to read a file. The owner is the account that runs the game.
enum class Readers { Everybody, Owner };

// Creates or replaces a file. The contents are written to a temporary file first, so that a crash can't leave a damaged
// file. If the file can't be written, logs one line, sets errno to the reason and returns false.
bool write(const std::string& path, const void* data, size_t size, Readers readers = Readers::Everybody);
bool write(const std::string& path, const std::string& text);

}  // namespace files
}  // namespace engine
