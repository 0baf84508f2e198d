#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Table.h"

// Tables of the player's levels, the creation of a role, new functions, and the beginner's guide.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- Levels ---

// A level of the player.
struct SPlayerBaseData {
  int32_t level;
  int32_t experience;    // experience needed for the next level
  int32_t staminaLimit;  // used only by the server

  std::array<int32_t, 5> unused2;
  std::array<int32_t, 7> unused8;
};

// The levels of players, from PlayerBaseData.txt.
class CPlayerBaseDataList : public Table<SPlayerBaseData> {
 public:
  CPlayerBaseDataList();
  const SPlayerBaseData* GetPlayerBaseByID(int32_t level) const;
};

// --- Creation of a role ---

// A choice that the player has when he creates a role: a character class and a sex.
struct _CreateRoleInfo {
  int32_t id;
  int32_t race;             // character class
  int32_t sex;              // 0 female, 1 male
  char picture[24];         // file name
  char raceText[24];        // motto of the character class
  const char* description;  // description of the character class
  int32_t partnerId;        // hero id of the first partner

  uint16_t key;  // see GetCreateRoleDataByID
};

// The choices for new roles, from CreateRoleData.txt.
class CCreateRoleData : public Table<_CreateRoleInfo> {
 public:
  CCreateRoleData();

  // Returns the choice with the key 256 * race + sex.
  const _CreateRoleInfo* GetCreateRoleDataByID(int32_t key) const;
};

// A name that the game can propose for a role.
struct _SRoleName {
  int32_t kind;  // 1 surname, 2 male name, 3 female name
  char text[8];
};

// The names for new roles, from PlayerName.txt.
class CRoleNameBaseData : public Table<_SRoleName> {
 public:
  CRoleNameBaseData();

  // Returns a random male name for the sex 1, else a random female name. The next call overwrites the text. Returns
  // null if one of the three kinds of names is missing.
  const char* GetRoleNameBase(int32_t sex);

 private:
  char name_[24] = {};
};

// --- New functions ---

// A function of the game that players can use from a certain level on. A popup announces it, and has a button that
// leads to the function.
struct FunctionOpen {
  int32_t level;   // player level
  int32_t pageId;  // page with the function
  int32_t tab;     // tab on the page, or 888 for none
  const char* title;
  const char* description;
};

// The functions by level, from OpenNewFunction.dat.
class COpenFunctionData : public Table<FunctionOpen> {
 public:
  COpenFunctionData();

  // Returns the function that becomes available at exactly this level, or null.
  const FunctionOpen* getFreshFunctionInfo(int32_t level) const;

  // Returns the lowest level with a function on this page, or 0 if there is none.
  int32_t getOpenLevelofFunction(int32_t pageId) const;
};

// --- Beginner's guide ---

// A step of the beginner's guide. It has two phases: first the tutor speaks, then a finger points at the target that
// the player should tap. Positions are points of the screen.
struct SFreshmanGuide {
  int32_t id;
  int32_t beginsPointing;  // 1 if the step begins with its second phase

  // The guide can resume at this step after a login, and after the report of a new level.
  int32_t canResume;     // 0 if the guide can't resume here
  int32_t resumePageId;  // page to open after the login

  // The first phase: the tutor and his words.
  const char* text;        // words of the tutor
  const char* secondText;  // words during boss battles
  int32_t tutorHeight;     // index of the tutor's height, 0 to 3

  // The second phase: the target and the finger.
  int32_t targetX, targetY;
  int32_t targetKind;                 // 0 circle, 1 box
  int32_t targetScale;                // size of a circle: 0 small, 1 large
  int32_t targetWidth, targetHeight;  // scale of a box, in tenths
  int32_t fingerX, fingerY;           // both 0 if there is no finger
  int32_t fingerRotation;             // quarter turns

  int32_t unused14;
};

// The steps of the beginner's guide, from fresh_player_Tips.txt.
class CFreshmanGuideData : public Table<SFreshmanGuide> {
 public:
  CFreshmanGuideData();
  const SFreshmanGuide* getFreshmanGuideInfo(int32_t step) const;
};

// --- Nobody reads this table yet; it is kept for code that builds on the client ---

// An announcement.
struct SGonggaoData {
  int32_t id;
  const char* text;
};

// The announcements. The game has no file for them.
class CGonggaoData : public Table<SGonggaoData> {
 public:
  CGonggaoData();
  const SGonggaoData* GetGonggaoData(int32_t index) const;  // index counts from 0
};

}  // namespace Halvorn
