#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Data/Table.h"

// The player's levels, the creation of a role, the beginner's guide, and texts: names, forbidden words, help.
namespace Halvorn {

struct SPlayerBaseData {
  int32_t level;
  int32_t experience;  // to pass the level
  std::array<int32_t, 5> values2;
  int32_t energyLimit;
  std::array<int32_t, 7> values8;
};

class CPlayerBaseDataList : public Table<SPlayerBaseData> {
 public:
  CPlayerBaseDataList();
  const SPlayerBaseData* GetPlayerBaseByID(int32_t level) const;
};

struct _CreateRoleInfo {
  int32_t id;
  int32_t race;
  int32_t sex;
  char picture[24];
  int32_t petId;  // the hero that comes along
  char raceText[24];
  const char* description;

  uint16_t key;
};

class CCreateRoleData : public Table<_CreateRoleInfo> {
 public:
  CCreateRoleData();
  const _CreateRoleInfo* GetCreateRoleDataByID(int32_t key) const;  // race x 256 + sex
};

struct _SRoleName {
  int32_t kind;  // 1 surname, 2 male, 3 female
  char text[8];
};

class CRoleNameBaseData : public Table<_SRoleName> {
 public:
  CRoleNameBaseData();

  // A name by chance, for the sex that the role creation has chosen (1 male). Overwritten by the next call; null while
  // one of the three kinds is missing.
  const char* GetRoleNameBase(int32_t sex);

 private:
  char name_[24] = {};
};

// --- Guide ---

struct FunctionOpen {
  int32_t level;  // of the player
  int32_t function;
  const char* title;
  const char* description;
  int32_t page;  // 888 for none
};

class COpenFunctionData : public Table<FunctionOpen> {
 public:
  COpenFunctionData();
  const FunctionOpen* getFreshFunctionInfo(int32_t level) const;
  int32_t getOpenLevelofFunction(int32_t function) const;  // 0 when it has none
};

struct SFreshmanGuide {
  int32_t id;
  int32_t active;
  int32_t interface;  // to open when the player resumes here; 8 for none
  int32_t tutorHeight;
  int32_t fingerRotation;  // in quarter turns
  int32_t targetScale;
  const char* text;
  int32_t targetX, targetY;
  int32_t fingerX, fingerY;           // both 0: no finger
  int32_t targetKind;                 // 1: scaled by the next two
  int32_t targetWidth, targetHeight;  // tenths
  int32_t value14;
  int32_t points;  // 1: the step starts the pointing phase
  const char* secondText;
};

class CFreshmanGuideData : public Table<SFreshmanGuide> {
 public:
  CFreshmanGuideData();
  const SFreshmanGuide* getFreshmanGuideInfo(int32_t step) const;
};

// --- Texts ---

// The words that chat and names must not contain.
class GetRidOfSensenitiveWord : public CProperty {
 public:
  int InitSensitiveData(const std::string& path);  // 1 when the file was read
  const std::vector<std::string>& words() const { return words_; }

  bool LoadFromFile(const std::string& path) override { return InitSensitiveData(path) == 1; }
  int LoadFromFileBin(const std::string& path) override;

 private:
  std::vector<std::string> words_;
};

// The strategy texts, a line each.
class CGameHelpData : public CProperty {
 public:
  const std::vector<std::string>& lines() const { return lines_; }

  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;

 private:
  std::vector<std::string> lines_;
};

struct SHelpData {
  std::vector<std::string> titles;
  std::vector<std::string> pages;
  int32_t lineCount = 0;
};

class CHelpData : public CProperty {
 public:
  const SHelpData* GetHelpData(uint32_t type) const;

  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;

 private:
  std::vector<SHelpData> types_;
};
extern int32_t MAX_HELP_TYPE;

struct SGonggaoData {
  int32_t id;
  const char* text;
};

// Announcements. No file of the loading list fills them.
class CGonggaoData : public Table<SGonggaoData> {
 public:
  CGonggaoData();
  const SGonggaoData* GetGonggaoData(int32_t index) const;
};

}  // namespace Halvorn
