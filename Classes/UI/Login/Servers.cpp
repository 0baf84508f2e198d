#include "Classes/UI/Login/Servers.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Strings.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t zone = 504, mergedZone = 1466;
}

constexpr const char* kOpen = "texture/picture/server_liuchang.png";
constexpr const char* kMaintenance = "texture/picture/server_weihuzhong.png";
constexpr const char* kFull = "texture/picture/server_baoman.png";
constexpr const char* kNew = "texture/picture/server_xingqu.png";
constexpr NumberedPictures g_ServerStatusPicFile = {kOpen, kMaintenance, kOpen, kOpen, kOpen,
                                                    kOpen, kFull,        kNew,  kOpen};

}  // namespace

std::string serverNumber(const GameNet::_SGameServerInfo& server) {
  return formatText("%d%s", server.number, GameString(texts::zone));
}

std::string serverName(const GameNet::_SGameServerInfo& server) {
  if (server.merged) return formatText("%d-%d%s", server.number, server.number + 1, GameString(texts::mergedZone));
  // Some names end in a longer word for the same than there is room for.
  constexpr std::string_view kLong = "合服区", kShort = "合区";
  std::string name = server.name;
  if (name.ends_with(kLong)) name.replace(name.size() - kLong.size(), kLong.size(), kShort);
  return name;
}

const char* serverStatusPicture(const GameNet::_SGameServerInfo& server) {
  return g_ServerStatusPicFile[static_cast<int>(server.status)];
}

}  // namespace Halvorn
