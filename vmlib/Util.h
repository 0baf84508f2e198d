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

// The utility library is kept whole: some of its functions are called only by its tests.
namespace VM::Util {

// --- Resources -------------------------------------------------------------------------------------------------------

// The folder of downloaded and unpacked resources, which wins over the app package; empty while only the package
// counts.
extern Shared<std::string> RES_PATH;
void setResPath(const std::string& path);

// The path, with a '/' at its end unless it is empty.
std::string folderName(std::string path);

// From now on the engine looks into RES_PATH first, and restores protected files as it reads them.
void connectToEngine();

// The whole file as the game reads it: looked up, and restored when it is protected.
std::optional<engine::Bytes> getFileData(const std::string& name);

// --- Directories -----------------------------------------------------------------------------------------------------

// Creates the directories of a path; what follows its last '/' is taken for a file name.
void mkMultiDir(const std::string& path);
int is_dir(const std::string& path);      // 0 for a directory (!), 1 for anything else, -1 when there is nothing to see
int delete_dir(const std::string& path);  // with all it holds; follows no links. 0, or -1 when something would not go

// --- Texts -----------------------------------------------------------------------------------------------------------

// The pieces between the separators, empty ones included, so that there is always at least one.
std::vector<std::string> splitString(std::string_view text, std::string_view separator);
void string_replace(std::string& text, std::string_view from, std::string_view to);
void toUpper(char* text);  // ASCII letters only
void toLower(char* text);

// --- Time, geometry, bytes -------------------------------------------------------------------------------------------

void gettimeofday(timeval* time);
double timesub(const timeval* later, const timeval* earlier);  // milliseconds; 0 when one is missing

float distance(float x1, float y1, float x2, float y2);
float getRadian(float x1, float y1, float x2, float y2);  // direction from the first to the second point, -pi to pi

void xorBytes(std::span<uint8_t> buffer, uint8_t value);

// --- The debug log ---------------------------------------------------------------------------------------------------

void enableLog(bool on);
void log(const char* format, ...) __attribute__((format(printf, 1, 2)));

}  // namespace VM::Util
