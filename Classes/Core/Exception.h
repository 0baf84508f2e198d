#pragma once

#include <exception>
#include <memory>
#include <string>
#include <utility>

namespace Halvorn {

// Base class of the exceptions that the network transport throws. An exception has a message, a numeric code whose
// meaning is up to the thrower, and possibly another exception that has caused it.
class Exception : public std::exception {
 public:
  static constexpr const char* kName = "Exception";

  explicit Exception(int code = 0) : code_(code) {}
  explicit Exception(std::string message, int code = 0) : message_(std::move(message)), code_(code) {}
  // Creates an exception with the message "message: argument".
  Exception(const std::string& message, const std::string& argument, int code = 0) : Exception(message, code) {
    extendedMessage(argument);
  }
  Exception(const std::string& message, const Exception& nested, int code = 0)
      : message_(message), nested_(nested.clone()), code_(code) {}

  // Returns the name of this kind of exception, such as "I/O error".
  virtual const char* name() const noexcept { return kName; }
  const char* what() const noexcept override { return name(); }
  // Returns the name of the C++ class, as the compiler has mangled it.
  const char* className() const noexcept;

  const std::string& message() const { return message_; }
  int code() const { return code_; }
  // Returns the exception that has caused this one, or null.
  const Exception* nested() const { return nested_.get(); }

  // Returns "name: message", or only the name if there is no message.
  std::string displayText() const;
  // Appends a text to the message, separated by ": ".
  void extendedMessage(const std::string& text);

  // These functions copy and throw the exception without losing its class.
  virtual std::unique_ptr<Exception> clone() const { return std::make_unique<Exception>(*this); }
  [[noreturn]] virtual void rethrow() const { throw *this; }

 private:
  std::string message_;
  // Copies of this exception share the nested exception. This is safe, because nobody can change it.
  std::shared_ptr<const Exception> nested_;
  int code_;
};

// Base class for the classes derived from Exception. It contains the overrides that they all need:
//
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
