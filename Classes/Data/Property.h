#pragma once

#include <cstdint>
#include <string>

namespace Halvorn {

// What the loading list knows of every configuration table: it can be filled from a text file or from a binary one.
class CProperty {
 public:
  CProperty() = default;
  virtual ~CProperty() = default;
  CProperty(const CProperty&) = delete;
  CProperty& operator=(const CProperty&) = delete;

  virtual bool LoadFromFile(const std::string& path) = 0;
  virtual int LoadFromFileBin(const std::string& path) = 0;  // 1 when loaded, else 0

  // 0 at first, 1 after a binary load, 2 when the binary file was missing or empty.
  int32_t loadState() const { return loadState_; }

 protected:
  int32_t loadState_ = 0;
};

}  // namespace Halvorn
