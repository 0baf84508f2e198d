#include "Classes/UI/Login/Servers.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Strings.h"

namespace Halvorn {
namespace {

constexpr uint32_t kZone = 504, kMergedZone = 1466;

constexpr const char* kOpen = "texture/picture/server_liuchang.png";
// By status. Which of the open ones is recommended, the list does not tell.
constexpr NumberedPictures g_ServerStatusPicFile = {kOpen,
                                                    "texture/picture/server_weihuzhong.png",
                                                    kOpen,
                                                    kOpen,
                                                    kOpen,
                                                    kOpen,
                                                    "texture/picture/server_baoman.png",
                                                    "texture/picture/server_xingqu.png",
                                                    kOpen};

}  // namespace

std::string serverCaption(const GameNet::_SGameServerInfo& server) {
  if (server.merged) return formatText("%d-%d%s", +server.number, server.number + 1, GameString(kMergedZone));
  std::string name = server.name;
  // Names of merged servers end in a longer word than there is room for.
  constexpr std::string_view merged = "合服区";
  if (name.ends_with(merged)) name.replace(name.size() - merged.size(), merged.size(), "合区");
  return name;
}

std::string serverNumber(const GameNet::_SGameServerInfo& server) {
  return formatText("%d%s", +server.number, GameString(kZone));
}

const char* serverStatusPicture(const GameNet::_SGameServerInfo& server) {
  return g_ServerStatusPicFile[static_cast<int>(server.status)];
}

}  // namespace Halvorn
