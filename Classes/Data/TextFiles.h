#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Data/Property.h"

// Configuration files that contain texts instead of columns. They have no binary form.
namespace Halvorn {

// Words that names, signatures and chat messages must not contain.
class GetRidOfSensenitiveWord : public CProperty {
 public:
  const std::vector<std::string>& words() const { return words_; }

  int InitSensitiveData(const std::string& path);  // returns 1 if the file was read, else 0
  bool LoadFromFile(const std::string& path) override { return InitSensitiveData(path) == 1; }
  int LoadFromFileBin(const std::string& path) override;

 private:
  std::vector<std::string> words_;
};

// The help text about the whole game.
class CGameHelpData : public CProperty {
 public:
  const std::vector<std::string>& lines() const { return lines_; }

  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;

 private:
  std::vector<std::string> lines_;
};

// Help about one topic.
struct SHelpData {
  std::vector<std::string> titles;
  std::vector<std::string> pages;
  int32_t lineCount = 0;  // lines of the last text, with its title
};

// The help texts that a button on some screens opens. The file contains a line "*<topic>*<title>" before each text.
class CHelpData : public CProperty {
 public:
  const SHelpData* GetHelpData(uint32_t type) const;  // topic, from 0

  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;

 private:
  std::vector<SHelpData> topics_;
};
extern int32_t MAX_HELP_TYPE;  // number of topics

}  // namespace Halvorn
