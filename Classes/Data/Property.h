#pragma once

#include <cstdint>
#include <string>

namespace Halvorn {

// Interface of all configuration tables. CGameDataManager loads them through it.
class CProperty {
 public:
  // Results of the last binary load.
  enum LoadState : int32_t { NotLoaded = 0, Loaded = 1, FileMissing = 2 };

  CProperty() = default;
  virtual ~CProperty() = default;
  CProperty(const CProperty&) = delete;
  CProperty& operator=(const CProperty&) = delete;

  // Loads the text form of the table. Returns whether the whole file was read.
  virtual bool LoadFromFile(const std::string& path) = 0;

  // Loads the binary form of the table. Returns 1 on success, else 0.
  virtual int LoadFromFileBin(const std::string& path) = 0;

  // Returns a LoadState. Text loads don't change it, nor does a damaged binary file.
  int32_t loadState() const { return loadState_; }

 protected:
  int32_t loadState_ = NotLoaded;
};

}  // namespace Halvorn
