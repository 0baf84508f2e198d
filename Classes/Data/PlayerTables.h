#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Table.h"

// The player's level, the creation of a role, new functions and the beginner's guide.
namespace Halvorn {

// Level of the player.
struct SPlayerBaseData {
  int32_t level;
  int32_t experience;  // needed for the next level
  std::array<int32_t, 5> values2;
  int32_t staminaLimit;  // used only by the server
  std::array<int32_t, 7> values8;
};

class CPlayerBaseDataList : public Table<SPlayerBaseData> {
 public:
  CPlayerBaseDataList();
  const SPlayerBaseData* GetPlayerBaseByID(int32_t level) const;
};

// --- Creation of a role ---

// Choice that the player has when he creates a role: a character class and a sex.
struct _CreateRoleInfo {
  int32_t id;
  int32_t race;       // character class
  int32_t sex;        // 0 female, 1 male
  char picture[24];   // file name
  int32_t petId;      // id of the first partner
  char raceText[24];  // motto of the character class
  const char* description;

  uint16_t key;  // see GetCreateRoleDataByID
};

class CCreateRoleData : public Table<_CreateRoleInfo> {
 public:
  CCreateRoleData();
  const _CreateRoleInfo* GetCreateRoleDataByID(int32_t key) const;  // key: 256 * race + sex
};

// Name that the game can propose for a role.
struct _SRoleName {
  int32_t kind;  // 1 surname, 2 male name, 3 female name
  char text[8];
};

class CRoleNameBaseData : public Table<_SRoleName> {
 public:
  CRoleNameBaseData();

  // Returns a random male name for sex 1, else a female one. Returns null if the table lacks names of any kind. The
  // next call overwrites the text.
  const char* GetRoleNameBase(int32_t sex);

 private:
  char name_[24] = {};
};

// --- New functions ---

// Function of the game that a player level opens. A popup announces it, and its button leads to the function.
struct FunctionOpen {
  int32_t level;
  int32_t function;  // id of the page
  const char* title;
  const char* description;
  int32_t page;  // index of the tab on that page, or 888
};

class COpenFunctionData : public Table<FunctionOpen> {
 public:
  COpenFunctionData();

  // Returns the function that opens at exactly this level, or null.
  const FunctionOpen* getFreshFunctionInfo(int32_t level) const;

  // Returns the lowest level that opens the function, or 0 if there is none.
  int32_t getOpenLevelofFunction(int32_t function) const;
};

// --- The beginner's guide ---

// Step of the beginner's guide. In its first phase, the tutor speaks. In the second phase, a finger points at the
// target that the player should tap. Positions are points on the screen.
struct SFreshmanGuide {
  int32_t id;
  int32_t active;     // 0 for a step at which the guide doesn't resume
  int32_t interface;  // id of the page to open when the player resumes here; 8, the hub, opens none

  // Indices of layout values, which the mask of the guide contains.
  int32_t tutorHeight;     // 0 to 3
  int32_t fingerRotation;  // quarter turns
  int32_t targetScale;     // for target kind 0: 0 small, 1 full size

  const char* text;  // of the tutor
  int32_t targetX, targetY;
  int32_t fingerX, fingerY;           // both 0 if there is no finger
  int32_t targetKind;                 // 0 or 1, two pictures that mark the target
  int32_t targetWidth, targetHeight;  // for target kind 1: scale in tenths
  int32_t value14;
  int32_t points;          // 1 if the step begins with its second phase
  const char* secondText;  // replaces the line that asks for a tap
};

class CFreshmanGuideData : public Table<SFreshmanGuide> {
 public:
  CFreshmanGuideData();
  const SFreshmanGuide* getFreshmanGuideInfo(int32_t step) const;
};

// --- Announcements ---

// Announcement. Nobody reads this table yet, and CGameDataManager loads no file for it.
struct SGonggaoData {
  int32_t id;
  const char* text;
};

class CGonggaoData : public Table<SGonggaoData> {
 public:
  CGonggaoData();
  const SGonggaoData* GetGonggaoData(int32_t index) const;
};

}  // namespace Halvorn
