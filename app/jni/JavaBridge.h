#pragma once

#include <jni.h>

#include <string>
#include <vector>

#include "sdk/Platform.h"

namespace Halvorn {

// These functions convert a Java string to UTF-8, and back. fromJava returns "" for null.
std::string fromJava(JNIEnv* env, jstring text);
jstring toJava(JNIEnv* env, const std::string& text);

// Connects the game with a platform side that is written in Java.
class JavaBridge : public Platform::Bridge {
 public:
  explicit JavaBridge(JavaVM* machine) : machine_(machine) {}

  bool has(const Platform::Method& method) override;
  // If the method throws an exception, prints it and returns 0.
  Platform::Value call(const Platform::Method& method, const std::vector<Platform::Value>& values) override;

 private:
  JNIEnv* environment() const;

  JavaVM* machine_;
};

}  // namespace Halvorn
