#include "app/jni/JavaBridge.h"

#include "Classes/Core/Charset.h"
#include "engine/Utf8.h"

namespace Halvorn {
namespace {

// --- Texts ---

// The game exchanges texts with Java in UTF-16. Java also has functions for UTF-8, but they encode characters of more
// than 16 bits in their own way.
//
// In UTF-16, a character of more than 16 bits consists of two units: a high surrogate and a low surrogate.

bool isSurrogate(jchar unit) { return (unit & 0xF800) == 0xD800; }
bool isHighSurrogate(jchar unit) { return (unit & 0xFC00) == 0xD800; }
bool isLowSurrogate(jchar unit) { return (unit & 0xFC00) == 0xDC00; }

// Both surrogates contain ten bits of the character's code minus 0x10000. The high surrogate has the upper ones.
char32_t joinSurrogates(jchar high, jchar low) { return 0x10000 + ((high & 0x3FFu) << 10) + (low & 0x3FFu); }
jchar highSurrogateOf(char32_t character) { return static_cast<jchar>(0xD800 + ((character - 0x10000) >> 10)); }
jchar lowSurrogateOf(char32_t character) { return static_cast<jchar>(0xDC00 + (character & 0x3FF)); }

// --- Methods ---

// Reserves memory for the Java objects that a call needs. Returns false if that failed. Otherwise, PopLocalFrame must
// release the objects after the call.
bool reserveReferences(JNIEnv* env) {
  constexpr jint kMostReferences = 32;
  return env->PushLocalFrame(kMostReferences) == 0;
}

struct StaticMethod {
  jclass owner = nullptr;
  jmethodID id = nullptr;  // null if the method doesn't exist
};

StaticMethod findMethod(JNIEnv* env, const Platform::Method& method) {
  StaticMethod found;
  found.owner = env->FindClass(method.className.c_str());
  if (found.owner) found.id = env->GetStaticMethodID(found.owner, method.name.c_str(), method.signature.c_str());
  env->ExceptionClear();
  return found;
}

// Converts an argument to Java. std::visit chooses the function for the argument's type.
struct ArgumentConverter {
  JNIEnv* env;

  jvalue operator()(int32_t number) const { return {.i = number}; }
  jvalue operator()(int64_t number) const { return {.j = number}; }
  jvalue operator()(float number) const { return {.f = number}; }
  jvalue operator()(const std::string& text) const { return {.l = toJava(env, text)}; }
  jvalue operator()(const std::vector<std::string>& texts) const {
    const auto count = static_cast<jsize>(texts.size());
    const auto array = env->NewObjectArray(count, env->FindClass("java/lang/String"), nullptr);
    for (jsize i = 0; i < count; ++i) {
      env->SetObjectArrayElement(array, i, toJava(env, texts[static_cast<size_t>(i)]));
    }
    return {.l = array};
  }
};

// Calls a method. `resultType` is the last character of its signature.
Platform::Value callMethod(JNIEnv* env, const StaticMethod& method, char resultType, const jvalue* arguments) {
  switch (resultType) {
    case 'I':
      return env->CallStaticIntMethodA(method.owner, method.id, arguments);
    case 'J':
      return int64_t{env->CallStaticLongMethodA(method.owner, method.id, arguments)};
    case 'F':
      return env->CallStaticFloatMethodA(method.owner, method.id, arguments);
    case ';':  // end of "Ljava/lang/String;"
      return fromJava(env, static_cast<jstring>(env->CallStaticObjectMethodA(method.owner, method.id, arguments)));
    default:
      env->CallStaticVoidMethodA(method.owner, method.id, arguments);
      return 0;
  }
}

}  // namespace

std::string fromJava(JNIEnv* env, jstring text) {
  if (!text) return {};
  std::vector<jchar> units(static_cast<size_t>(env->GetStringLength(text)));
  env->GetStringRegion(text, 0, static_cast<jsize>(units.size()), units.data());

  std::u32string characters;
  for (size_t i = 0; i < units.size(); ++i) {
    const bool hasNext = i + 1 < units.size();
    const bool isPair = isHighSurrogate(units[i]) && hasNext && isLowSurrogate(units[i + 1]);
    if (isPair) {
      characters += joinSurrogates(units[i], units[i + 1]);
      ++i;
    } else if (isSurrogate(units[i])) {
      characters += engine::utf8::kReplacementCharacter;
    } else {
      characters += units[i];
    }
  }
  return ConvertUnicodeToUtf8(characters.c_str());
}

jstring toJava(JNIEnv* env, const std::string& text) {
  std::vector<jchar> units;
  size_t position = 0;
  while (position < text.size()) {
    const char32_t character = engine::utf8::readCharacter(text, position);
    const bool needsPair = character > 0xFFFF;
    if (needsPair) {
      units.push_back(highSurrogateOf(character));
      units.push_back(lowSurrogateOf(character));
    } else {
      units.push_back(static_cast<jchar>(character));
    }
  }
  return env->NewString(units.data(), static_cast<jsize>(units.size()));
}

// Returns the environment of this thread, or null if Java doesn't know the thread.
JNIEnv* JavaBridge::environment() const {
  void* env = nullptr;
  machine_->GetEnv(&env, JNI_VERSION_1_4);
  return static_cast<JNIEnv*>(env);
}

bool JavaBridge::has(const Platform::Method& method) {
  JNIEnv* env = environment();
  if (!env || !reserveReferences(env)) return false;
  const bool exists = findMethod(env, method).id != nullptr;
  env->PopLocalFrame(nullptr);
  return exists;
}

Platform::Value JavaBridge::call(const Platform::Method& method, const std::vector<Platform::Value>& values) {
  JNIEnv* env = environment();
  if (!env || !reserveReferences(env)) return 0;

  std::vector<jvalue> arguments;
  for (const Platform::Value& value : values) {
    arguments.push_back(std::visit(ArgumentConverter{env}, value));
  }
  const char resultType = method.signature.back();
  Platform::Value result = callMethod(env, findMethod(env, method), resultType, arguments.data());
  if (env->ExceptionCheck()) {
    env->ExceptionDescribe();  // prints the exception
    env->ExceptionClear();
    result = 0;
  }
  env->PopLocalFrame(nullptr);
  return result;
}

}  // namespace Halvorn
