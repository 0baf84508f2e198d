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

// Functions that the platform side's Java classes declare as native. The name of each function consists of the Java
// package, the class, and the function's name in Java.

using engine::director;
using Halvorn::fromJava;
namespace EntryPoints = Halvorn::EntryPoints;

namespace {

std::unique_ptr<Halvorn::GameApplication> game;

// Stores secrets, such as the player's password, in the device's own secure store. If the device has none, keeps them
// only until the game ends. Then the player has to type his password again after the next start.
class DeviceSecrets : public Halvorn::SecureStore {
 public:
  std::string fetch(const std::string& name) override {
    const std::string& cachedSecret = cache_[name];
    if (!cachedSecret.empty()) return cachedSecret;

    const auto secret = Halvorn::Platform::call<std::string>("fetchSecret", name);
    if (!secret.empty()) return secret;

    // On some devices, former versions of the game stored the secret in a file. store() removes it from there, because
    // backups of the device contain the file together with its key.
    const std::string secretInFile = fileStore_->fetch(name);
    if (!secretInFile.empty()) store(name, secretInFile);
    return secretInFile;
  }

  bool store(const std::string& name, const std::string& secret) override {
    cache_[name] = secret;
    fileStore_->store(name, "");
    return Halvorn::Platform::call<int32_t>("storeSecret", name, secret) != 0;
  }

 private:
  std::map<std::string, std::string> cache_;  // secrets that the game has stored since its start, by name
  const std::unique_ptr<Halvorn::SecureStore> fileStore_ = Halvorn::makeFileStore();
};

}  // namespace

#define NATIVE(type) extern "C" JNIEXPORT type JNICALL

// Called when Java loads the library.
NATIVE(jint) JNI_OnLoad(JavaVM* machine, void*) {
  Halvorn::Platform::setBridge(std::make_shared<Halvorn::JavaBridge>(machine));
  Halvorn::setSecureStore(std::make_unique<DeviceSecrets>());
  return JNI_VERSION_1_4;
}

// --- com.velmont.GameView: the surface on which the game draws, and the player's input ---
// Java calls all functions of this class on its drawing thread, which is the game's main thread.

// Sets the folder of the game's installed files (`content`), and the folder for files that the game writes (`data`).
// Must be called before nativeInit.
NATIVE(void) Java_com_velmont_GameView_nativeSetFolders(JNIEnv* env, jclass, jstring content, jstring data) {
  engine::files::setRoots({fromJava(env, content)});
  engine::files::setWritablePath(fromJava(env, data));
}

// Called for each new surface. The first call starts the game, and returns false if the game can't draw or can't start.
// For a later surface, the game loads all textures again, because the device has lost them with the former surface.
NATIVE(jboolean) Java_com_velmont_GameView_nativeInit(JNIEnv*, jclass, jint width, jint height) {
  if (game) {
    director().view().resize(width, height);
    director().restoreTextures();
    return true;
  }
  if (!director().view().open({.width = width, .height = height})) return false;
  game = std::make_unique<Halvorn::GameApplication>();
  return game->start();
}

// Runs the game for a frame and draws it. `seconds` is the time since the last call. Returns false if the game has
// ended.
NATIVE(jboolean) Java_com_velmont_GameView_nativeRender(JNIEnv*, jclass, jfloat seconds) {
  director().run(seconds);
  return !director().hasEnded();
}

// These two functions can be called before nativeInit. Then they do nothing.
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

// `phase` is 0 if the touch begins, 1 if it moves, 2 if it ends, and 3 if the device cancels it. `x` and `y` are
// pixels, counted from the top-left corner.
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

// --- com.velmont.Utils: settings, and results from the publisher's SDK. See app/EntryPoints.h ---

NATIVE(void) Java_com_velmont_Utils_nativeSetJniClassName(JNIEnv* env, jclass, jstring name) {
  EntryPoints::setJniClassName(fromJava(env, name));
}
NATIVE(void) Java_com_velmont_Utils_nativeSetVoPath(JNIEnv* env, jclass, jstring path) {
  EntryPoints::setVoPath(fromJava(env, path));
}
// In spite of its name, this function returns nothing. It receives the version that Java has read from the device.
NATIVE(void) Java_com_velmont_Utils_nativeGetVerFromDB(JNIEnv*, jclass, jint version) {
  EntryPoints::setSavedResourceVersion(version);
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

// --- Other classes ---

NATIVE(void) Java_com_velmont_emberglade_Tidewick_exitApp(JNIEnv*, jclass) { EntryPoints::exitApp(); }

NATIVE(void)
Java_com_dunmarsh_vorn_ThirdPartSdk_startGame(JNIEnv* env, jclass, jstring loginData, jstring account, jstring time) {
  EntryPoints::startGame(fromJava(env, loginData), fromJava(env, account), fromJava(env, time));
}
