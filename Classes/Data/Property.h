#pragma once

#include <cstdint>
#include <string>

namespace Halvorn {

// Base class of all configuration tables, and of the texts in TextFiles.h. CGameDataManager loads the files through it.
class CProperty {
 public:
  // Result of binary loads. Text loads don't change it. Neither does a binary file that is damaged or has no rows.
  enum LoadState : int32_t {
    NotLoaded = 0,
    Loaded = 1,
    FileMissing = 2,  // missing or empty file
  };

  CProperty() = default;
  virtual ~CProperty() = default;
  CProperty(const CProperty&) = delete;
  CProperty& operator=(const CProperty&) = delete;

  // Loads a text file. Returns whether this succeeded.
  virtual bool LoadFromFile(const std::string& path) = 0;

  // Loads a binary file. Returns 1 on success, else 0.
  virtual int LoadFromFileBin(const std::string& path) = 0;

  LoadState loadState() const { return loadState_; }

 protected:
  LoadState loadState_ = NotLoaded;
};

}  // namespace Halvorn
