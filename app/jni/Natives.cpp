#include <jni.h>

#include <map>
#include <memory>
#include <string>

#include "Classes/Core/SecureStore.h"
#include "app/EntryPoints.h"
#include "app/Game.h"
#include "app/jni/JavaBridge.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/TextInput.h"

// The functions that a platform side written in Java declares as its natives.

using engine::director;
using Halvorn::fromJava;
namespace EntryPoints = Halvorn::EntryPoints;

namespace {

std::unique_ptr<Halvorn::GameApplication> game;

// Secrets lie in the device's own store. Where it has none they last until the game ends, and the player is asked
// again.
class DeviceSecrets : public Halvorn::SecureStore {
 public:
  std::string fetch(const std::string& name) override {
    std::string secret = known_[name];
    if (secret.empty()) secret = Halvorn::Platform::call<std::string>("fetchSecret", name);
    if (!secret.empty()) return secret;
    // Former versions wrote a file on some devices. It ends up in their backups, with its key.
    secret = file_->fetch(name);
    if (!secret.empty()) store(name, secret);
    return secret;
  }
  bool store(const std::string& name, const std::string& secret) override {
    known_[name] = secret;
    file_->store(name, "");
    return Halvorn::Platform::call<int32_t>("storeSecret", name, secret) != 0;
  }

 private:
  std::map<std::string, std::string> known_;
  const std::unique_ptr<Halvorn::SecureStore> file_ = Halvorn::makeFileStore();
};

}  // namespace

#define NATIVE(type) extern "C" JNIEXPORT type JNICALL

NATIVE(jint) JNI_OnLoad(JavaVM* machine, void*) {
  Halvorn::Platform::setBridge(std::make_shared<Halvorn::JavaBridge>(machine));
  Halvorn::setSecureStore(std::make_unique<DeviceSecrets>());
  return JNI_VERSION_1_4;
}

// --- com.velmont.GameView: the surface, and what people do with it. All on the thread that draws ---

// Before the first nativeInit: the folder of the game's files, and the one it may write to.
NATIVE(void) Java_com_velmont_GameView_nativeSetFolders(JNIEnv* env, jclass, jstring content, jstring data) {
  engine::files::setRoots({fromJava(env, content)});
  engine::files::setWritablePath(fromJava(env, data));
}

// The surface is there; false when nothing can be drawn on it. The first time the game starts; later the surface had
// been lost, and its pictures with it.
NATIVE(jboolean) Java_com_velmont_GameView_nativeInit(JNIEnv*, jclass, jint width, jint height) {
  if (game) {
    director().view().resize(width, height);
    director().restorePictures();
    return true;
  }
  if (!director().view().open({.width = width, .height = height})) return false;
  game = std::make_unique<Halvorn::GameApplication>();
  return game->start();
}

// One picture, so many seconds after the last one; false when the game wants to end.
NATIVE(jboolean) Java_com_velmont_GameView_nativeRender(JNIEnv*, jclass, jfloat seconds) {
  director().run(seconds);
  return !director().hasEnded();
}

// These may come before there is a surface.
NATIVE(void) Java_com_velmont_GameView_nativeOnPause(JNIEnv*, jclass) {
  if (game) game->pause();
}
NATIVE(void) Java_com_velmont_GameView_nativeOnResume(JNIEnv*, jclass) {
  if (game) game->resume();
}

NATIVE(void) Java_com_velmont_GameView_nativeEnd(JNIEnv*, jclass) {
  game.reset();
  director().reset();
  director().view().close();
}

// `phase`: 0 began, 1 moved, 2 ended, 3 cancelled. In pixels from the top-left corner.
NATIVE(void) Java_com_velmont_GameView_nativeTouch(JNIEnv*, jclass, jint phase, jint id, jfloat x, jfloat y) {
  director().postTouch(static_cast<engine::Director::TouchPhase>(phase), id, {x, y});
}
NATIVE(void) Java_com_velmont_GameView_nativeBackKey(JNIEnv*, jclass) { director().keys().back(); }
NATIVE(void) Java_com_velmont_GameView_nativeMenuKey(JNIEnv*, jclass) { director().keys().menu(); }

NATIVE(void) Java_com_velmont_GameView_nativeInsertText(JNIEnv* env, jclass, jstring text) {
  engine::keyboard::insertText(fromJava(env, text));
}
NATIVE(void) Java_com_velmont_GameView_nativeDeleteBackward(JNIEnv*, jclass) { engine::keyboard::deleteBackward(); }
NATIVE(void) Java_com_velmont_GameView_nativePressReturn(JNIEnv*, jclass) { engine::keyboard::pressReturn(); }

// --- com.velmont.Utils: what the platform side knows, and the publisher's answers ---

NATIVE(void) Java_com_velmont_Utils_nativeSetJniClassName(JNIEnv* env, jclass, jstring name) {
  EntryPoints::setJniClassName(fromJava(env, name));
}
NATIVE(void) Java_com_velmont_Utils_nativeSetVoPath(JNIEnv* env, jclass, jstring path) {
  EntryPoints::setVoPath(fromJava(env, path));
}
NATIVE(void) Java_com_velmont_Utils_nativeGetVerFromDB(JNIEnv*, jclass, jint version) {
  EntryPoints::getVerFromDB(version);
}
NATIVE(void) Java_com_velmont_Utils_nativeLoginCallback(JNIEnv* env, jclass, jstring userId, jstring token) {
  EntryPoints::loginCallback(fromJava(env, userId), fromJava(env, token));
}
NATIVE(void) Java_com_velmont_Utils_nativeLogoutCallback(JNIEnv*, jclass) { EntryPoints::logoutCallback(); }
NATIVE(void) Java_com_velmont_Utils_nativePauseMusic(JNIEnv*, jclass) { EntryPoints::pauseMusic(); }
NATIVE(jint) Java_com_velmont_Utils_nativeGetLumoMoney(JNIEnv*, jclass) { return EntryPoints::getLumoMoney(); }
NATIVE(void) Java_com_velmont_Utils_nativeOpenLumoGlintExchangeLayer(JNIEnv*, jclass) {
  EntryPoints::openLumoGlintExchangeLayer();
}

// --- Others ---

NATIVE(void) Java_com_velmont_emberglade_Tidewick_exitApp(JNIEnv*, jclass) { EntryPoints::exitApp(); }

NATIVE(void)
Java_com_dunmarsh_vorn_ThirdPartSdk_startGame(JNIEnv* env, jclass, jstring loginData, jstring account, jstring time) {
  EntryPoints::startGame(fromJava(env, loginData), fromJava(env, account), fromJava(env, time));
}
