#include "app/jni/JavaBridge.h"

#include "Classes/Core/Charset.h"
#include "engine/Utf8.h"

namespace Halvorn {
namespace {

constexpr jint kMostReferences = 32;  // of one call

struct StaticMethod {
  jclass owner = nullptr;
  jmethodID id = nullptr;  // null when there is no such method
};

StaticMethod find(JNIEnv* env, const Platform::Method& method) {
  StaticMethod found;
  found.owner = env->FindClass(method.className.c_str());
  if (found.owner) found.id = env->GetStaticMethodID(found.owner, method.name.c_str(), method.signature.c_str());
  env->ExceptionClear();
  return found;
}

// What Java takes for each kind of value.
struct ToJava {
  JNIEnv* env;

  jvalue operator()(int32_t number) const { return {.i = number}; }
  jvalue operator()(int64_t number) const { return {.j = number}; }
  jvalue operator()(float number) const { return {.f = number}; }
  jvalue operator()(const std::string& text) const { return {.l = toJava(env, text)}; }
  jvalue operator()(const std::vector<std::string>& texts) const {
    const auto array =
        env->NewObjectArray(static_cast<jsize>(texts.size()), env->FindClass("java/lang/String"), nullptr);
    for (jsize i = 0; const std::string& text : texts) {
      env->SetObjectArrayElement(array, i++, toJava(env, text));
    }
    return {.l = array};
  }
};

Platform::Value callStatic(JNIEnv* env, const StaticMethod& method, char result, const jvalue* values) {
  switch (result) {
    case 'I':
      return env->CallStaticIntMethodA(method.owner, method.id, values);
    case 'J':
      return int64_t{env->CallStaticLongMethodA(method.owner, method.id, values)};
    case 'F':
      return env->CallStaticFloatMethodA(method.owner, method.id, values);
    case ';':
      return fromJava(env, static_cast<jstring>(env->CallStaticObjectMethodA(method.owner, method.id, values)));
    default:
      env->CallStaticVoidMethodA(method.owner, method.id, values);
      return 0;
  }
}

}  // namespace

// Java's own UTF-8 knows no characters beyond 16 bits, so texts cross as UTF-16.

std::string fromJava(JNIEnv* env, jstring text) {
  if (!text) return {};
  std::vector<jchar> units(static_cast<size_t>(env->GetStringLength(text)));
  env->GetStringRegion(text, 0, static_cast<jsize>(units.size()), units.data());
  std::u32string characters;
  for (size_t i = 0; i < units.size(); ++i) {
    const bool isPair = (units[i] & 0xFC00) == 0xD800 && i + 1 < units.size() && (units[i + 1] & 0xFC00) == 0xDC00;
    const bool isHalf = !isPair && (units[i] & 0xF800) == 0xD800;
    characters += isHalf   ? U'\uFFFD'
                  : isPair ? 0x10000 + ((units[i] & 0x3FFu) << 10) + (units[i + 1] & 0x3FFu)
                           : units[i];
    i += isPair;
  }
  return ConvertUnicodeToUtf8(characters.c_str());
}

jstring toJava(JNIEnv* env, const std::string& text) {
  std::vector<jchar> units;
  for (size_t at = 0; at < text.size();) {
    const char32_t character = engine::utf8::next(text, at);
    if (character > 0xFFFF) units.push_back(static_cast<jchar>(0xD7C0 + (character >> 10)));
    units.push_back(static_cast<jchar>(character > 0xFFFF ? 0xDC00 + (character & 0x3FF) : character));
  }
  return env->NewString(units.data(), static_cast<jsize>(units.size()));
}

JNIEnv* JavaBridge::environment() const {
  void* env = nullptr;
  machine_->GetEnv(&env, JNI_VERSION_1_4);
  return static_cast<JNIEnv*>(env);
}

bool JavaBridge::has(const Platform::Method& method) {
  JNIEnv* env = environment();
  if (!env || env->PushLocalFrame(kMostReferences) != 0) return false;
  const bool exists = find(env, method).id != nullptr;
  env->PopLocalFrame(nullptr);
  return exists;
}

Platform::Value JavaBridge::call(const Platform::Method& method, const std::vector<Platform::Value>& values) {
  JNIEnv* env = environment();
  if (!env || env->PushLocalFrame(kMostReferences) != 0) return 0;
  std::vector<jvalue> arguments;
  for (const Platform::Value& value : values) {
    arguments.push_back(std::visit(ToJava{env}, value));
  }
  Platform::Value answer = callStatic(env, find(env, method), method.signature.back(), arguments.data());
  if (env->ExceptionCheck()) {
    env->ExceptionDescribe();
    env->ExceptionClear();
    answer = 0;
  }
  env->PopLocalFrame(nullptr);
  return answer;
}

}  // namespace Halvorn
