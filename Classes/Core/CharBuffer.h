#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace Halvorn {

// Memory for texts that are kept until the program ends, such as the texts of the configuration tables. Many texts
// share one large allocation, a *pool*. The returned pointers stay valid until clearBuffer().
class CCharBuffer {
 public:
  // Allocates the first pool in advance. Without this call, the first text allocates it.
  void initialize();

  // Returns a copy of the text, or null if the text is empty.
  const char* copyContent(std::string_view text);
  const char* copyContent(const char* text) { return text ? copyContent(std::string_view(text)) : nullptr; }

  // --- Nobody calls these yet

  // Returns `size` bytes of zeros, followed by two more zeros. Returns null if `size` is below 1.
  char* newContent(int32_t size);
  // Frees all texts.
  void clearBuffer();

 private:
  struct CMemoryPool {
    std::unique_ptr<char[]> buffer;
    size_t size;      // in bytes
    size_t used = 0;  // in bytes
  };

  CMemoryPool& addPool(size_t size);
  char* allocateText(size_t length);

  std::vector<CMemoryPool> pools_;
  bool initialized_ = false;
};
extern CCharBuffer g_CharBufer;

}  // namespace Halvorn
