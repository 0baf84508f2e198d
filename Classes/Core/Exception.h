#pragma once

#include <exception>
#include <memory>
#include <string>

namespace Halvorn {

// What the transport throws: a message, a numeric code of the thrower's choice, and possibly the exception behind it.
class Exception : public std::exception {
 public:
  static constexpr const char* kName = "Exception";

  explicit Exception(int code = 0) : code_(code) {}
  explicit Exception(std::string message, int code = 0) : message_(std::move(message)), code_(code) {}
  Exception(const std::string& message, const std::string& argument, int code = 0) : Exception(message, code) {
    extendedMessage(argument);
  }
  Exception(const std::string& message, const Exception& nested, int code = 0)
      : message_(message), nested_(nested.clone()), code_(code) {}

  const char* what() const noexcept override { return name(); }
  virtual const char* name() const noexcept { return kName; }
  const char* className() const noexcept;
  virtual std::unique_ptr<Exception> clone() const { return std::make_unique<Exception>(*this); }
  [[noreturn]] virtual void rethrow() const { throw *this; }

  const std::string& message() const { return message_; }
  const Exception* nested() const { return nested_.get(); }
  int code() const { return code_; }

  std::string displayText() const;                // the name, and the message when there is one
  void extendedMessage(const std::string& text);  // "message: text"

 private:
  std::string message_;
  std::shared_ptr<const Exception> nested_;  // copies may share it, as nobody can change it
  int code_;
};

// What every class of the family overrides in the same way:
//   class IOException : public ExceptionOf<IOException, RuntimeException> {
//    public:
//     using ExceptionOf::ExceptionOf;
//     static constexpr const char* kName = "I/O error";
//   };
template <class Self, class Base>
class ExceptionOf : public Base {
 public:
  using Base::Base;
  const char* name() const noexcept override { return Self::kName; }
  std::unique_ptr<Exception> clone() const override { return std::make_unique<Self>(self()); }
  [[noreturn]] void rethrow() const override { throw self(); }

 private:
  const Self& self() const { return static_cast<const Self&>(*this); }
};

class LogicException : public ExceptionOf<LogicException, Exception> {
 public:
  using ExceptionOf::ExceptionOf;
  static constexpr const char* kName = "Logic exception";
};

class RuntimeException : public ExceptionOf<RuntimeException, Exception> {
 public:
  using ExceptionOf::ExceptionOf;
  static constexpr const char* kName = "Runtime exception";
};

class IOException : public ExceptionOf<IOException, RuntimeException> {
 public:
  using ExceptionOf::ExceptionOf;
  static constexpr const char* kName = "I/O error";
};

}  // namespace Halvorn
