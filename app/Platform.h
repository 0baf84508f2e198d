#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// The platform side of the app: what hosts the game and knows the device. On a phone it is a Java class, on the desktop
// the host program; both stand behind one interface.
namespace Halvorn::Platform {

// What goes to the platform side, and what comes back.
using Value = std::variant<int32_t, int64_t, std::string, std::vector<std::string>>;

// Calls a static method of a class. Without such a method the answer is an int 0.
class Bridge {
 public:
  virtual ~Bridge() = default;
  virtual Value call(const std::string& className, const std::string& method, const std::string& signature,
                     const std::vector<Value>& values) = 0;
};
void setBridge(std::shared_ptr<Bridge> bridge);  // null: no platform side, nothing is there

// The same, on the bridge class that the platform side named; an answer of another kind counts as none.
int32_t callInt(const std::string& method, const std::string& signature, const std::vector<Value>& values = {});
std::string callText(const std::string& method, const std::string& signature, const std::vector<Value>& values = {});
void call(const std::string& method, const std::string& signature, const std::vector<Value>& values = {});

// Where the game's files lie; set by initializeRootPath.
extern std::string g_RootWritePath;   // the app's private folder
extern std::string g_RootSdcardPath;  // the game folder on external storage, or the private folder
extern std::string g_RootFullPath;    // the resource folder

// --- What the game asks ---
void OpenAlterDialog(const std::string& title, const std::string& question);  // whether to quit
void OpenWebViewFullScreen(const std::string& url);
void downloadPackage(const std::string& url, const std::string& folder, const std::string& version);
void shareToSns(const std::string& text);

}  // namespace Halvorn::Platform
