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

// Characters that have a special meaning for the servers.
constexpr std::string_view kForbiddenCharacters = "/\\ `'-=%;()+><[]";

// Words that only game masters use in their names. The last three were once "GM", "gm" and again "GM" in full-width
// letters, but a conversion with the wrong character set has damaged them.
constexpr std::string_view kGameMasterWords[] = {"GM", "gm", "\xC2\xA3\xC2\xAB\xC2\xA3\xC3\x95",
                                                 "\xC2\xA3\xC3\x81\xC2\xA3\xC3\x8C",
                                                 "\xC3\x94\xC2\xBA\xC3\x9F\xC3\x94\xC2\xBA\xE2\x89\xA0"};

namespace texts {
constexpr uint32_t typeName = 3, nameForbidden = 276, nameTooShort = 448, nameTooLong = 122;
}

}  // namespace

bool isTextForbidden(const std::string& text) {
  if (text.empty()) return true;
  if (text.find_first_of(kForbiddenCharacters) != text.npos) return true;

  const auto isInText = [&](std::string_view word) { return text.find(word) != text.npos; };
  return std::ranges::any_of(kGameMasterWords, isInText) ||
         std::ranges::any_of(tables().getRidOfSensenitiveWord.words(), isInText);
}

bool requireValidRoleName(const std::string& name) {
  if (isTextForbidden(name)) {
    showTip(name.empty() ? texts::typeName : texts::nameForbidden);
    return false;
  }
  return requireValidNameLength(name);
}

bool requireValidNameLength(const std::string& name) {
  constexpr size_t kMinBytes = 4, kMaxBytes = 18;  // two to six Chinese characters
  if (name.size() < kMinBytes) {
    showTip(texts::nameTooShort);
    return false;
  }
  if (name.size() > kMaxBytes) {
    showTip(texts::nameTooLong);
    return false;
  }
  return true;
}

const _CreateRoleInfo* findRoleChoice(int characterClass, uint8_t sex) {
  const int key = characterClass * 256 + sex;
  return tables().createRoleData.GetCreateRoleDataByID(key);
}

bool requestNewRole(const std::string& name, int characterClass) {
  if (!requireValidRoleName(name)) return false;

  // Every new role is male, even if the player has chosen a woman on the page CCreateLayer.
  constexpr uint8_t kSex = Sex::Male;
  const _CreateRoleInfo* choice = findRoleChoice(characterClass, kSex);
  appStrcpy(GameNet::g_szCreateName, name.c_str());
  GameNet::g_CreateSex = kSex;
  GameNet::g_CreateRace = static_cast<uint8_t>(characterClass);
  GameNet::g_PetId = choice ? static_cast<uint32_t>(choice->partnerId) : 0;

  if (!GameNet::requireGameServer()) return false;
  analytics::reportEvent("完成创建角色", {{"accountId", GameNet::g_TDAccountId}});
  GameNet::createRole();
  return true;
}

}  // namespace Halvorn
