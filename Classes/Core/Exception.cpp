#include "Classes/Core/Exception.h"

#include <typeinfo>

namespace Halvorn {

const char* Exception::className() const noexcept {
  // A '*' at the beginning isn't part of the name: it marks types that the compiler compares by address.
  const char* name = typeid(*this).name();
  return *name == '*' ? name + 1 : name;
}

std::string Exception::displayText() const {
  if (message_.empty()) return name();
  return std::string(name()) + ": " + message_;
}

void Exception::extendedMessage(const std::string& text) {
  if (text.empty()) return;
  if (!message_.empty()) message_ += ": ";
  message_ += text;
}

}  // namespace Halvorn
