#include <charconv>
#include <string_view>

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

// At every start the game asks whether there is a newer app package or there are newer resources. Whatever goes wrong
// on the way, the player can still play with what the device has.
namespace Halvorn::Game {
namespace {

constexpr uint32_t kConnecting = 452;

// The next field of an update configuration: the text between "[" and "]". Takes it off the front; false without one.
bool nextField(std::string_view& rest, std::string& field) {
  const size_t begin = rest.find('[');
  const size_t end = begin == rest.npos ? rest.npos : rest.find(']', begin);
  if (end == rest.npos) return false;
  field = rest.substr(begin + 1, end - begin - 1);
  rest.remove_prefix(end + 1);
  return true;
}

int toNumber(std::string_view text) {
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

// The body of a good answer; otherwise a log line and none.
const engine::Bytes* bodyOf(const engine::http::Response& response) {
  Logger::LogInfo("%s completed", response.tag.c_str());
  if (response.ok && !response.body.empty()) return &response.body;
  Logger::LogError("http response failed: %s, %ld, %s", response.tag.c_str(), response.status, response.error.c_str());
  return nullptr;
}

}  // namespace

bool checkNeedUpdateVersion(const std::string& local, const std::string& remote) {
  const auto ours = VM::Util::splitString(local, "."), theirs = VM::Util::splitString(remote, ".");
  if (ours.size() != theirs.size()) return true;
  for (size_t i = 0; i < ours.size(); ++i) {
    const int difference = toNumber(theirs[i]) - toNumber(ours[i]);
    if (difference != 0) return difference > 0;
  }
  return false;
}

void CRootScene::doUpdate() {
  constexpr double kPatience = 15;
  const auto answered = [this](const auto& response) {
    const engine::Bytes* body = bodyOf(response);
    if (!body || !parseUpdateCfg(std::string(body->begin(), body->end()))) connectToLogin();
  };
  engine::http::send({.url = Config::g_szUpdateCfgUrl, .tag = "update_cfg", .done = answered, .timeout = kPatience});
  // Not only with the answer: on a slow line players start anew before it comes.
  scheduleOnce(kUnfinishedStarts, 1, [version = Config::g_iResVersion](float) {
    engine::settings::set(kUnfinishedStarts, 0);
    if (version == engine::settings::integer(kLastUpdate)) engine::settings::set(kUpdateDrops, 0);
    engine::settings::save();
  });
}

bool CRootScene::parseUpdateCfg(const std::string& reply) {
  std::string packageVersion, packageUrl, size, description, version, url;
  std::string_view rest = reply;
  if (!nextField(rest, packageVersion) || !nextField(rest, packageUrl) || !nextField(rest, size) ||
      !nextField(rest, description)) {
    return false;
  }
  Logger::LogInfo("pkg version %s", packageVersion.c_str());
  Logger::LogInfo("pkg url %s", packageUrl.c_str());
  Logger::LogInfo("pkg size %s", size.c_str());
  Logger::LogInfo("pkg content %s", description.c_str());
  if (checkNeedUpdateVersion(Config::g_Version, packageVersion)) {
    status_ = Idle;
    endStart();
    Data::g_newerPackage = {size, description, packageUrl, packageVersion};
    OpenInterface(Page::Update);
    return true;
  }

  if (!nextField(rest, version) || !nextField(rest, url)) return false;
  Logger::LogInfo("res version %s", version.c_str());
  Logger::LogInfo("res url %s", url.c_str());
  const int online = toNumber(version);
  if (Config::g_iDBVersion == 0) {
    saveResourceVersion(Config::g_iResVersion);
    Logger::LogTrace("Initialize SQLiteDB ResVer Success:%d", Config::g_iDBVersion);
  }
  Logger::LogTrace("DBResVer:%d", Config::g_iDBVersion);
  Logger::LogTrace("APKResVer:%d", Config::g_iResVersion);
  Logger::LogTrace("UpdateResVer:%d", online);
  // The first time, the player may just have closed the game twice as it began.
  constexpr int kMostDrops = 2;
  const bool isKnown = online == engine::settings::integer(kLastUpdate);
  const bool isUnfit = isKnown && engine::settings::integer(kUpdateDrops) >= kMostDrops;
  if (isUnfit) Logger::LogNotice("does without resources of version %d, with which it has not begun", online);
  if (isUnfit || (Config::g_iDBVersion >= online && Config::g_iResVersion >= online)) {
    VM::ResUpdate::Inst()->doResUpdate({});
    return true;
  }
  if (!isKnown) {
    engine::settings::set(kLastUpdate, online);
    engine::settings::set(kUpdateDrops, 0);
    engine::settings::save();
  }
  onlineVersion_ = online;
  VM::ResUpdate::Inst()->setResUrl(url);
  if (!url.ends_with('/')) url += '/';
  const auto answered = [this](const auto& response) {
    const engine::Bytes* body = bodyOf(response);
    if (!body) return connectToLogin();
    VM::ResUpdate::Inst()->doResUpdate(*body);
  };
  engine::http::send({.url = url + "res.zip", .tag = "resInfo", .done = answered, .largest = VM::LargestList});
  return true;
}

void CRootScene::saveResourceVersion(int version) {
  Config::g_iDBVersion = version;
  ThirdParty::saveVerToDB(version);
}

void CRootScene::updateEnded() {
  initializeGameString();
  Config::initializeLocalization();
  if (const int failed = VM::ResUpdate::Inst()->failedCount(); failed > 0) {
    Logger::LogNotice("%d files of the update are missing", failed);
  }
  Logger::LogTrace("Current DBResVer:%d", Config::g_iDBVersion);
  Logger::LogTrace("Online ResVer:%d", onlineVersion_);
  // Only a whole update raises the version; half of one is fetched again at the next start.
  if (VM::ResUpdate::Inst()->updateComplete() && onlineVersion_ > 0) {
    Config::g_iResVersion = onlineVersion_;
    saveResourceVersion(onlineVersion_);
    Logger::LogNotice("has resources of version %d now", onlineVersion_);
    Logger::LogTrace("Write Update DBRes Success!");
  }
  connectToLogin();
}

void CRootScene::connectToLogin() {
  GameNet::resetGameSocket();
  GameNet::LoadLoginServerInfo();
  GameNet::connectLoginServer();
  status_ = WaitForServerList;
  say(GameString(kConnecting));
}

void CRootScene::doDownloadNoticeIni() {
  const GameNet::_SGameServerInfo* server = GameNet::selectedServer();
  if (!server) return;
  NoticeParser::inst() = {};  // that is of another server
  const std::string url = formatText(Config::g_szNotifyUrl, server->number);
  Logger::LogInfo("notify string %s", url.c_str());
  engine::http::send({.url = url, .tag = "notice", .done = [number = server->number](const auto& response) {
                        const auto* chosen = GameNet::selectedServer();
                        const engine::Bytes* body = bodyOf(response);
                        if (body && chosen && chosen->number == number) NoticeParser::inst().parser(*body);
                      }});
}

}  // namespace Halvorn::Game
