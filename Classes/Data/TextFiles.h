#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "Classes/Data/Property.h"

// Configuration files that contain texts instead of rows with columns. They have no binary form, so LoadFromFileBin
// always fails.
namespace Halvorn {

struct TextTable;

// Words that names, signatures and chat messages must not contain.
class GetRidOfSensenitiveWord : public CProperty {
 public:
  const std::vector<std::string>& words() const { return words_; }

  // Reads the file. Returns 1 on success, else 0.
  int InitSensitiveData(const std::string& path);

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

// The help about one topic. A topic usually has one title and one page. If it has several pages, each page begins with
// the text of the page before.
struct SHelpData {
  std::vector<std::string> titles;
  std::vector<std::string> pages;
  int32_t lineCount = 0;  // lines from the last title on; unused
};

// The help texts that players open with a button on some screens. In the file, a line "*<topic>*<title>" comes before
// each text. Topics are numbered from 0.
class CHelpData : public CProperty {
 public:
  const SHelpData* GetHelpData(uint32_t topic) const;  // returns null for an unknown topic

  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;

 private:
  std::optional<size_t> readTopics(const TextTable& table);

  std::vector<SHelpData> topics_;
};
extern int32_t MAX_HELP_TYPE;  // number of topics

}  // namespace Halvorn
