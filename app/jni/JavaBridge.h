#pragma once

#include <jni.h>

#include <string>
#include <vector>

#include "sdk/Platform.h"

namespace Halvorn {

std::string fromJava(JNIEnv* env, jstring text);  // "" for null
jstring toJava(JNIEnv* env, const std::string& text);

// A platform side that is written in Java.
class JavaBridge : public Platform::Bridge {
 public:
  explicit JavaBridge(JavaVM* machine) : machine_(machine) {}

  bool has(const Platform::Method& method) override;
  // What the method throws is reported, and answers 0.
  Platform::Value call(const Platform::Method& method, const std::vector<Platform::Value>& values) override;

 private:
  JNIEnv* environment() const;

  JavaVM* machine_;
};

}  // namespace Halvorn
