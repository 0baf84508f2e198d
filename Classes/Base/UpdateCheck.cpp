#include <charconv>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Login.h"
#include "engine/Http.h"
#include "engine/Settings.h"
#include "sdk/ThirdParty.h"
#include "vmlib/ResUpdate.h"
#include "vmlib/Util.h"

// The update check. At every start, the game asks the update server for a newer app package and newer resources:
//
// - If there is a newer app package, the start ends on the page that offers it.
// - If the update server doesn't answer, or its answer can't be read, the game starts with the resources on the device.
// - If a file of the update can't be downloaded or saved, the start stops there (CRootScene::UpdateLogic) and asks the
//   player to start the game again. So a file that is missing on the update server keeps players out until it is there.
namespace Halvorn::Game {
namespace {

// The fields of an update configuration, in their order.
enum UpdateField : size_t { PackageVersion, PackageUrl, PackageSize, PackageDescription, ResourceVersion, ResourceUrl };

// Returns the fields of an update configuration, each of which is a text between "[" and "]".
std::vector<std::string> fieldsOf(std::string_view configuration) {
  std::vector<std::string> fields;
  size_t begin = configuration.find('[');
  while (begin != configuration.npos) {
    const size_t end = configuration.find(']', begin);
    if (end == configuration.npos) break;
    fields.emplace_back(configuration.substr(begin + 1, end - begin - 1));
    begin = configuration.find('[', end);
  }
  return fields;
}

int toNumber(std::string_view text) {
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

// Returns the body of a successful response. Otherwise logs the error and returns null.
const engine::Bytes* findBody(const engine::http::Response& response) {
  Logger::LogInfo("%s completed", response.tag.c_str());
  if (response.ok && !response.body.empty()) return &response.body;
  Logger::LogError("http response failed: %s, %ld, %s", response.tag.c_str(), response.status, response.error.c_str());
  return nullptr;
}

// Returns whether the resources of this version were dropped twice, because the game could not start with them. Once
// doesn't count: the player may just have closed the game twice while it was starting.
bool isUpdateGivenUp(int version) {
  constexpr int kMostDrops = 2;
  const bool isLastUpdate = version == engine::settings::integer(kLastUpdate);
  return isLastUpdate && engine::settings::integer(kUpdateDrops) >= kMostDrops;
}

// Returns whether the update server has newer resources than the device. Resources that were given up don't count.
bool isUpdateNeeded(int onlineVersion) {
  Logger::LogTrace("DBResVer:%d", Config::g_iDBVersion);
  Logger::LogTrace("APKResVer:%d", Config::g_iResVersion);
  Logger::LogTrace("UpdateResVer:%d", onlineVersion);
  if (isUpdateGivenUp(onlineVersion)) {
    Logger::LogNotice("does without resources of version %d, with which it has not begun", onlineVersion);
    return false;
  }
  return Config::g_iDBVersion < onlineVersion || Config::g_iResVersion < onlineVersion;
}

// Remembers which update the game has downloaded last. The drops of an earlier update don't count for it.
void rememberUpdate(int version) {
  if (version == engine::settings::integer(kLastUpdate)) return;
  engine::settings::set(kLastUpdate, version);
  engine::settings::set(kUpdateDrops, 0);
  engine::settings::save();
}

// Downloads the list of the update server's resources, and then all files that have changed. Without the list, calls
// `onFailure` instead.
void downloadResources(const std::string& url, const std::function<void()>& onFailure) {
  VM::ResUpdate::Inst()->setResUrl(url);
  const auto onResponse = [onFailure](const engine::http::Response& response) {
    const engine::Bytes* fileList = findBody(response);
    if (!fileList) return onFailure();
    VM::ResUpdate::Inst()->doResUpdate(*fileList);
  };
  const std::string folder = url.ends_with('/') ? url : url + '/';
  engine::http::send({.url = folder + "res.zip", .tag = "resInfo", .done = onResponse, .largest = VM::LargestList});
}

}  // namespace

bool checkNeedUpdateVersion(const std::string& local, const std::string& remote) {
  const auto localParts = VM::Util::splitString(local, ".");
  const auto remoteParts = VM::Util::splitString(remote, ".");
  if (localParts.size() != remoteParts.size()) return true;
  for (size_t i = 0; i < localParts.size(); ++i) {
    const int difference = toNumber(remoteParts[i]) - toNumber(localParts[i]);
    if (difference != 0) return difference > 0;
  }
  return false;
}

// --- The update check ---

void CRootScene::doUpdate() {
  constexpr double kTimeout = 15;  // seconds
  constexpr float kSecondsUntilSuccess = 1;
  const auto onResponse = [this](const auto& response) {
    const engine::Bytes* body = findBody(response);
    const bool isUnderstood = body && parseUpdateCfg(std::string(body->begin(), body->end()));
    if (!isUnderstood) connectToLogin();
  };
  engine::http::send({.url = Config::g_szUpdateCfgUrl, .tag = "update_cfg", .done = onResponse, .timeout = kTimeout});

  // After a second, the start counts as successful. This doesn't wait for the response, because players with a slow
  // connection start the game again before it arrives.
  scheduleOnce(kUnfinishedStarts, kSecondsUntilSuccess, [version = Config::g_iResVersion](float) {
    engine::settings::set(kUnfinishedStarts, 0);
    const bool hasLastUpdate = version == engine::settings::integer(kLastUpdate);
    if (hasLastUpdate) engine::settings::set(kUpdateDrops, 0);
    engine::settings::save();
  });
}

bool CRootScene::parseUpdateCfg(const std::string& reply) {
  const std::vector<std::string> fields = fieldsOf(reply);
  const bool hasPackage = fields.size() > PackageDescription;
  if (!hasPackage) return false;
  Logger::LogInfo("pkg version %s", fields[PackageVersion].c_str());
  Logger::LogInfo("pkg url %s", fields[PackageUrl].c_str());
  Logger::LogInfo("pkg size %s", fields[PackageSize].c_str());
  Logger::LogInfo("pkg content %s", fields[PackageDescription].c_str());
  if (checkNeedUpdateVersion(Config::g_Version, fields[PackageVersion])) {
    status_ = Idle;
    endStart();
    Data::g_newerPackage = {.size = fields[PackageSize],
                            .description = fields[PackageDescription],
                            .url = fields[PackageUrl],
                            .version = fields[PackageVersion]};
    OpenInterface(Page::Update);
    return true;
  }

  const bool hasResources = fields.size() > ResourceUrl;
  if (!hasResources) return false;
  Logger::LogInfo("res version %s", fields[ResourceVersion].c_str());
  Logger::LogInfo("res url %s", fields[ResourceUrl].c_str());
  const bool isVersionSaved = Config::g_iDBVersion != 0;
  if (!isVersionSaved) {
    saveResourceVersion(Config::g_iResVersion);
    Logger::LogTrace("Initialize SQLiteDB ResVer Success:%d", Config::g_iDBVersion);
  }

  const int onlineVersion = toNumber(fields[ResourceVersion]);
  if (!isUpdateNeeded(onlineVersion)) {
    VM::ResUpdate::Inst()->doResUpdate({});  // ends at once
    return true;
  }
  rememberUpdate(onlineVersion);
  onlineVersion_ = onlineVersion;
  downloadResources(fields[ResourceUrl], [this] { connectToLogin(); });
  return true;
}

void CRootScene::saveResourceVersion(int version) {
  Config::g_iDBVersion = version;
  ThirdParty::saveVerToDB(version);
}

// Called when the download of the resources has ended, or when there was nothing to download.
void CRootScene::updateEnded() {
  initializeGameString();
  Config::initializeLocalization();
  const VM::ResUpdate& updater = *VM::ResUpdate::Inst();
  const int failed = updater.failedCount();
  if (failed > 0) Logger::LogNotice("%d files of the update are missing", failed);
  Logger::LogTrace("Current DBResVer:%d", Config::g_iDBVersion);
  Logger::LogTrace("Online ResVer:%d", onlineVersion_);

  // An incomplete update doesn't raise the version, so the next start downloads the missing files.
  const bool hasNewVersion = updater.updateComplete() && onlineVersion_ > 0;
  if (hasNewVersion) {
    Config::g_iResVersion = onlineVersion_;
    saveResourceVersion(onlineVersion_);
    Logger::LogNotice("has resources of version %d now", onlineVersion_);
    Logger::LogTrace("Write Update DBRes Success!");
  }
  connectToLogin();
}

void CRootScene::connectToLogin() {
  constexpr uint32_t kConnecting = 452;
  GameNet::resetGameSocket();
  GameNet::LoadLoginServerInfo();
  GameNet::connectLoginServer();
  status_ = WaitForServerList;
  say(GameString(kConnecting));
}

// --- The notice of a game server ---

void CRootScene::doDownloadNoticeIni() {
  const GameNet::_SGameServerInfo* server = GameNet::selectedServer();
  if (!server) return;
  NoticeParser::inst() = {};  // removes the notice of another server

  const std::string url = formatText(Config::g_szNotifyUrl, server->number);
  Logger::LogInfo("notify string %s", url.c_str());
  const auto onResponse = [requestedServer = server->number](const auto& response) {
    const GameNet::_SGameServerInfo* selected = GameNet::selectedServer();
    const bool isStillSelected = selected && selected->number == requestedServer;
    const engine::Bytes* body = findBody(response);
    if (body && isStillSelected) NoticeParser::inst().parser(*body);
  };
  engine::http::send({.url = url, .tag = "notice", .done = onResponse});
}

}  // namespace Halvorn::Game
