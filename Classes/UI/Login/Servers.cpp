#include "Classes/UI/Login/Servers.h"

#include <string_view>

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Strings.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t zone = 504, mergedZone = 1466;
}

constexpr const char* kNormal = "texture/picture/server_liuchang.png";
constexpr const char* kMaintenance = "texture/picture/server_weihuzhong.png";
constexpr const char* kFull = "texture/picture/server_baoman.png";
constexpr const char* kNew = "texture/picture/server_xingqu.png";

// Pictures of the server statuses 0 to 8 (see _SGameServerInfo::status).
constexpr NumberedPictures g_ServerStatusPicFile = {kNormal, kMaintenance, kNormal, kNormal, kNormal,
                                                    kNormal, kFull,        kNew,    kNormal};

}  // namespace

std::string serverNumber(const GameNet::_SGameServerInfo& server) {
  return formatText("%d%s", server.number, GameString(texts::zone));
}

std::string serverName(const GameNet::_SGameServerInfo& server) {
  if (server.merged) return formatText("%d-%d%s", server.number, server.number + 1, GameString(texts::mergedZone));

  // Some names end in a long word for "merged zone", with which they wouldn't fit on the screens. So the word is
  // shortened.
  constexpr std::string_view kLongEnd = "合服区", kShortEnd = "合区";
  std::string name = server.name;
  if (name.ends_with(kLongEnd)) name.replace(name.size() - kLongEnd.size(), kLongEnd.size(), kShortEnd);
  return name;
}

const char* serverStatusPicture(const GameNet::_SGameServerInfo& server) {
  return g_ServerStatusPicFile[static_cast<int>(server.status)];
}

}  // namespace Halvorn
