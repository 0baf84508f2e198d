#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Tools.h"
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

// The update check. At every start, the game asks the update server for a newer app package and for newer resources:
// texts, tables, layouts and pictures.
//
// - If there is a newer app package, the start ends on the page that offers it.
// - If the update server doesn't respond, or its response can't be read, the game starts with the resources on the
//   device.
// - If a resource can't be downloaded, or if the disk is full, the start stops (CRootScene::updateDownload). The player
//   has to start the game again. So a file that is missing on the update server keeps players out until it is there.
namespace Halvorn::Game {
namespace {

using CTools::toNumber;

// Returns the body of a successful response. Otherwise logs the error and returns null.
const engine::Bytes* findBody(const engine::http::Response& response) {
  Logger::LogInfo("%s completed", response.tag.c_str());
  if (response.ok && !response.body.empty()) return &response.body;
  Logger::LogError("http response failed: %s, %ld, %s", response.tag.c_str(), response.status, response.error.c_str());
  return nullptr;
}

// --- The response of the update server ---

// The fields of the update server's response, in their order. The two fields for the resources can be missing.
enum UpdateField : size_t { PackageVersion, PackageUrl, PackageSize, PackageDescription, ResourceVersion, ResourceUrl };
constexpr size_t kFieldsWithoutResources = PackageDescription + 1;
constexpr size_t kAllFields = ResourceUrl + 1;

// Returns the fields of the response. Each field is a text between "[" and "]".
std::vector<std::string> fieldsOf(std::string_view response) {
  std::vector<std::string> fields;
  size_t begin = response.find('[');
  while (begin != response.npos) {
    const size_t end = response.find(']', begin);
    if (end == response.npos) break;
    fields.emplace_back(response.substr(begin + 1, end - begin - 1));
    begin = response.find('[', end);
  }
  return fields;
}

Data::NewerPackage readPackage(const std::vector<std::string>& fields) {
  Logger::LogInfo("pkg version %s", fields[PackageVersion].c_str());
  Logger::LogInfo("pkg url %s", fields[PackageUrl].c_str());
  Logger::LogInfo("pkg size %s", fields[PackageSize].c_str());
  Logger::LogInfo("pkg content %s", fields[PackageDescription].c_str());
  return {.size = fields[PackageSize],
          .description = fields[PackageDescription],
          .url = fields[PackageUrl],
          .version = fields[PackageVersion]};
}

// --- Resources ---

// Returns whether the game has given up this version of the resources, because it can't start with them.
//
// After two consecutive failed starts, the game deletes the downloaded resources. After the first deletion, it
// downloads them again, because the player may just have closed the game twice while it was starting. After the second
// deletion, it gives them up.
bool isVersionGivenUp(int version) {
  constexpr int kMostDeletions = 2;
  const bool isLastUpdate = version == engine::settings::integer(kLastUpdate);
  return isLastUpdate && engine::settings::integer(kUpdateDeletions) >= kMostDeletions;
}

// Returns whether the game should download the update server's version of the resources.
bool isUpdateNeeded(int onlineVersion) {
  Logger::LogTrace("DBResVer:%d", Config::g_iDBVersion);
  Logger::LogTrace("APKResVer:%d", Config::g_iResVersion);
  Logger::LogTrace("UpdateResVer:%d", onlineVersion);
  if (isVersionGivenUp(onlineVersion)) {
    Logger::LogNotice("does without resources of version %d, with which it has not begun", onlineVersion);
    return false;
  }

  // The used resources can be older than the last complete update, because files were deleted or damaged since then.
  const bool isLastUpdateOlder = Config::g_iDBVersion < onlineVersion;
  const bool areUsedResourcesOlder = Config::g_iResVersion < onlineVersion;
  return isLastUpdateOlder || areUsedResourcesOlder;
}

// Saves the version of the update that the game is about to download. For a new update, sets the number of its
// deletions to 0.
void saveLastUpdate(int version) {
  const bool isNewUpdate = version != engine::settings::integer(kLastUpdate);
  if (!isNewUpdate) return;
  engine::settings::set(kLastUpdate, version);
  engine::settings::set(kUpdateDeletions, 0);
  engine::settings::save();
}

// Downloads the list of the update server's resources, and then all files that have changed. If the list can't be
// downloaded, calls `onFailure`.
void downloadResources(const std::string& url, const std::function<void()>& onFailure) {
  VM::ResUpdate::Inst()->setResUrl(url);
  const auto onResponse = [onFailure](const engine::http::Response& response) {
    const engine::Bytes* fileList = findBody(response);
    if (!fileList) return onFailure();
    VM::ResUpdate::Inst()->doResUpdate(*fileList);
  };
  const std::string folder = url.ends_with('/') ? url : url + '/';
  engine::http::send(
      {.url = folder + "res.zip", .tag = "resInfo", .done = onResponse, .maxBodySize = VM::kMaxListSize});
}

// Ends the update without a download: an empty list of files leaves nothing to download.
void skipDownload() {
  const engine::Bytes noFileList;
  VM::ResUpdate::Inst()->doResUpdate(noFileList);
}

}  // namespace

bool checkNeedUpdateVersion(const std::string& local, const std::string& remote) {
  const auto localParts = VM::Util::splitString(local, ".");
  const auto remoteParts = VM::Util::splitString(remote, ".");
  const bool areComparable = localParts.size() == remoteParts.size();
  if (!areComparable) return true;  // `remote` counts as newer
  for (size_t i = 0; i < localParts.size(); ++i) {
    const int difference = toNumber(remoteParts[i]) - toNumber(localParts[i]);
    if (difference != 0) return difference > 0;
  }
  return false;
}

// --- The update check ---

void CRootScene::doUpdate() {
  constexpr double kSecondsUntilTimeout = 15;
  const auto onResponse = [this](const auto& response) {
    const engine::Bytes* body = findBody(response);
    const bool isUnderstood = body && parseUpdateCfg(std::string(body->begin(), body->end()));
    if (!isUnderstood) connectToLogin();
  };
  engine::http::send(
      {.url = Config::g_szUpdateCfgUrl, .tag = "update_cfg", .done = onResponse, .timeout = kSecondsUntilTimeout});

  // A start counts as successful one second after this point, even if the response takes longer. Players with a slow
  // connection close the game before the response arrives and start it again, and these are not failed starts.
  constexpr float kSecondsUntilSuccess = 1;
  scheduleOnce("successful start", kSecondsUntilSuccess, [usedVersion = Config::g_iResVersion](float) {
    engine::settings::set(kUnfinishedStarts, 0);
    const bool isLastUpdateUsed = usedVersion == engine::settings::integer(kLastUpdate);
    if (isLastUpdateUsed) engine::settings::set(kUpdateDeletions, 0);
    engine::settings::save();
  });
}

bool CRootScene::parseUpdateCfg(const std::string& response) {
  const std::vector<std::string> fields = fieldsOf(response);
  if (fields.size() < kFieldsWithoutResources) return false;
  const Data::NewerPackage package = readPackage(fields);
  if (checkNeedUpdateVersion(Config::g_Version, package.version)) {
    offerPackage(package);
    return true;
  }

  if (fields.size() < kAllFields) return false;
  Logger::LogInfo("res version %s", fields[ResourceVersion].c_str());
  Logger::LogInfo("res url %s", fields[ResourceUrl].c_str());
  updateResources(toNumber(fields[ResourceVersion]), fields[ResourceUrl]);
  return true;
}

// Ends the start of the game on the page that offers the newer app package.
void CRootScene::offerPackage(const Data::NewerPackage& package) {
  status_ = Idle;
  removeStartScreen();
  Data::g_newerPackage = package;
  OpenInterface(Page::Update);
}

// Downloads the update server's resources if they are newer. `url` is their folder on the server.
void CRootScene::updateResources(int onlineVersion, const std::string& url) {
  // Without a saved version, the game has never completed an update. It then saves the version that it uses.
  const bool isVersionSaved = Config::g_iDBVersion != 0;
  if (!isVersionSaved) {
    saveResourceVersion(Config::g_iResVersion);
    Logger::LogTrace("Initialize SQLiteDB ResVer Success:%d", Config::g_iDBVersion);
  }

  if (!isUpdateNeeded(onlineVersion)) return skipDownload();
  saveLastUpdate(onlineVersion);
  onlineVersion_ = onlineVersion;
  const auto startWithoutUpdate = [this] { connectToLogin(); };
  downloadResources(url, startWithoutUpdate);
}

void CRootScene::saveResourceVersion(int version) {
  Config::g_iDBVersion = version;
  ThirdParty::saveVerToDB(version);
}

// Called when the update has ended without missing files. This includes an update that had nothing to download.
void CRootScene::onUpdateEnded() {
  // The update may have brought new texts and settings.
  initializeGameString();
  Config::initializeLocalization();

  Logger::LogTrace("Current DBResVer:%d", Config::g_iDBVersion);
  Logger::LogTrace("Online ResVer:%d", onlineVersion_);

  // If the update has failed, for example because a file couldn't be written, the old version stays. The next start
  // then tries the update again.
  const bool hasNewVersion = VM::ResUpdate::Inst()->updateSucceeded() && onlineVersion_ > 0;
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
  showProgress(GameString(kConnecting));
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
