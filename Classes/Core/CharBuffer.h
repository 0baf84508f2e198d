#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace Halvorn {

// The permanent home of texts that are read once and kept for the whole run, such as the cells of tables. What it hands
// out stays valid until clearBuffer.
class CCharBuffer {
 public:
  void initialize();
  const char* copyContent(std::string_view text);  // null for an empty text
  const char* copyContent(const char* text) { return text ? copyContent(std::string_view(text)) : nullptr; }

  // --- Nobody calls these yet
  char* newContent(int32_t size);  // zeroed area, null for a size below 1
  void clearBuffer();

 private:
  struct CMemoryPool {
    std::unique_ptr<char[]> buffer;
    size_t size, used = 0;
  };
  CMemoryPool& addPool(size_t size);
  char* take(size_t length);  // a zeroed area with two zeros behind it

  std::vector<CMemoryPool> pools_;  // in the order of their creation
  bool initialized_ = false;
};
extern CCharBuffer g_CharBufer;

}  // namespace Halvorn
