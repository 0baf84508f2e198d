#pragma once

#include <sys/time.h>

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Files.h"
#include "vmlib/Shared.h"

// Utility functions for resource files, directories, texts and the debug log.
namespace VM::Util {

// --- Resources ---

// Path of the resource folder, with a final '/'. The folder contains files that were downloaded, or unpacked from the
// app package. The game reads them instead of the files in the package. While the path is empty, it reads only the
// package.
extern Shared<std::string> RES_PATH;
// Sets RES_PATH. Adds a final '/' if the path has none.
void setResPath(const std::string& path);

// Makes the engine search for each file in the resource folder first, and decode protected files when it reads them.
void installFileHooks();

// Returns the contents of a resource file, decoded if the file is protected. Returns null if it can't be read.
std::optional<engine::Bytes> getFileData(const std::string& name);

// --- Directories ---

// Adds a final '/' to a path or URL that has none. An empty text stays empty.
std::string withFinalSlash(std::string path);

// Creates all directories of a path. The part after the last '/' counts as a file name and isn't created.
void mkMultiDir(const std::string& path);

// Returns 0 if the path leads to a directory (not 1), 1 if it leads to anything else, and -1 if it doesn't exist or
// can't be examined.
int is_dir(const std::string& path);

// Deletes a directory with its contents. Symbolic links are deleted, but not the files to which they lead. Returns 0 if
// that succeeds. Returns -1 if the path isn't a directory, or if a part of it can't be deleted.
int delete_dir(const std::string& path);

// --- Texts and bytes ---

// Splits a text at each separator. The result includes empty pieces, so it always contains at least one piece.
std::vector<std::string> splitString(std::string_view text, std::string_view separator);

// Combines each byte with `value` by exclusive or.
void xorBytes(std::span<uint8_t> buffer, uint8_t value);

// --- Debug log ---

// Writes a line to the engine's debug log. Does nothing until enableLog(true) is called.
void log(const char* format, ...) __attribute__((format(printf, 1, 2)));
void enableLog(bool on);

// --- Nobody calls these yet ---

// Replaces each occurrence of `from`.
void string_replace(std::string& text, std::string_view from, std::string_view to);
// These functions convert the English letters of a text in place.
void toUpper(char* text);
void toLower(char* text);

// Stores the current time of day.
void gettimeofday(timeval* time);
// Returns the difference in milliseconds, or 0 if an argument is null.
double timesub(const timeval* later, const timeval* earlier);

float distance(float x1, float y1, float x2, float y2);
// Returns the direction from the first point to the second as an angle in radians, from -pi to pi.
float getRadian(float x1, float y1, float x2, float y2);

}  // namespace VM::Util
