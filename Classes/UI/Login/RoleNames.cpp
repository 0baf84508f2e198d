#include "Classes/UI/Login/RoleNames.h"

#include <algorithm>
#include <string_view>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Memory.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Login.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

// These mean something to the servers.
constexpr std::string_view kForbiddenSigns = "/\\ `'-=%;()+><[]";
// What game masters call themselves, and three words in an old character set.
constexpr std::string_view kForbiddenWords[] = {"GM", "gm", "\xC2\xA3\xC2\xAB\xC2\xA3\xC3\x95",
                                                "\xC2\xA3\xC3\x81\xC2\xA3\xC3\x8C",
                                                "\xC3\x94\xC2\xBA\xC3\x9F\xC3\x94\xC2\xBA\xE2\x89\xA0"};

constexpr size_t kShortestName = 4, kLongestName = 18;  // bytes

namespace texts {
constexpr uint32_t noName = 3, badName = 276, shortName = 448, longName = 122;
}

}  // namespace

bool g_IsIncludeForbidWords(const std::string& text) {
  const auto occurs = [&](std::string_view word) { return text.find(word) != text.npos; };
  return text.empty() || text.find_first_of(kForbiddenSigns) != text.npos ||
         std::ranges::any_of(kForbiddenWords, occurs) ||
         std::ranges::any_of(tables().getRidOfSensenitiveWord.words(), occurs);
}

bool checkRoleName(const std::string& name) {
  if (!g_IsIncludeForbidWords(name)) return checkNameLength(name);
  showTip(name.empty() ? texts::noName : texts::badName);
  return false;
}

bool checkNameLength(const std::string& name) {
  const uint32_t fault = name.size() < kShortestName  ? texts::shortName
                         : name.size() > kLongestName ? texts::longName
                                                      : 0;
  if (fault) showTip(fault);
  return fault == 0;
}

bool askForRole(const std::string& name, int race) {
  constexpr uint8_t kSex = 1;
  if (!checkRoleName(name)) return false;
  const auto* row = tables().createRoleData.GetCreateRoleDataByID(race * 256 + kSex);
  appStrcpy(GameNet::g_szCreateName, name.c_str());
  GameNet::g_CreateSex = kSex;
  GameNet::g_CreateRace = static_cast<uint8_t>(race);
  GameNet::g_PetId = row ? static_cast<uint32_t>(row->partnerId) : 0;
  if (!GameNet::requireGameServer()) return false;
  analytics::reportEvent("完成创建角色", {{"accountId", GameNet::g_TDAccountId}});
  GameNet::createRole();
  return true;
}

}  // namespace Halvorn
