#include "Classes/Core/Exception.h"

#include <typeinfo>

namespace Halvorn {

const char* Exception::className() const noexcept {
  const char* name = typeid(*this).name();
  return *name == '*' ? name + 1 : name;  // marks types that are compared by address
}

std::string Exception::displayText() const { return message_.empty() ? name() : std::string(name()) + ": " + message_; }

void Exception::extendedMessage(const std::string& text) {
  if (text.empty()) return;
  if (!message_.empty()) message_ += ": ";
  message_ += text;
}

}  // namespace Halvorn
