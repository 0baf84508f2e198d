// The login server: checks accounts and passwords, and tells clients where the game servers are.
#include <optional>
#include <string>

#include "peer/Area.h"

namespace peer {
namespace {

// Sub ids of main id 1.
enum LoginMessage : uint8_t { LogIn = 6, ServerList = 8 };

// Option for tests that put a proxy between the clients and the game server. Clients then connect to the proxy's port.
constexpr const char* kGamePortOption = "--game-port";

// Sizes of text fields, in bytes.
constexpr size_t kAccountSize = 40, kPasswordSize = 24, kDeviceSize = 64;

// --- The list of game servers ---

// An entry in the list of game servers.
struct GameServer {
  enum State : uint32_t { Open = 0, Maintenance = 1, Full = 6, New = 7 };

  const char* name;
  uint16_t number;
  State state;
  bool canBeEntered;
  bool isMerged;  // the server was merged with another one
};

// There is only one game server, and all entries lead to it. There are several entries, so that the list shows every
// state that a server can have. Clients suggest the last entry to new players.
constexpr GameServer kServers[]{
    {.name = "青城山", .number = 1, .state = GameServer::Maintenance, .canBeEntered = false, .isMerged = false},
    {.name = "武当山", .number = 2, .state = GameServer::Open, .canBeEntered = true, .isMerged = true},
    {.name = "昆仑山", .number = 4, .state = GameServer::Full, .canBeEntered = false, .isMerged = false},
    {.name = "峨眉山", .number = 5, .state = GameServer::Open, .canBeEntered = true, .isMerged = false},
    {.name = "华山", .number = 6, .state = GameServer::New, .canBeEntered = true, .isMerged = false},
};

// Sends a list that contains neither servers nor accounts.
void sendEmptyServerList(Session& session) { session.send(1, ServerList, Body().zeros(8)); }

// Sends the list of game servers, and the list of accounts that were used on the client's device.
void sendServerList(Session& session, Reader& request) {
  constexpr size_t kHostSize = 40, kServerNameSize = 28;
  request.i32();  // ignored: the platform
  const std::string device = request.text(kDeviceSize);
  if (session.misbehaviour.noServers) return sendEmptyServerList(session);

  const World::Settings& settings = session.world.settings;
  const auto port = static_cast<uint16_t>(settings.numberOption(kGamePortOption, settings.gamePort));
  Body body;
  body.u16(std::size(kServers)).zeros(2);
  for (const GameServer& server : kServers) {
    body.text("127.0.0.1", kHostSize).text(server.name, kServerNameSize).u16(server.number).u16(port);
    body.u32(server.state).u16(server.canBeEntered).u8(server.isMerged);
  }

  const auto accounts = session.world.accounts.usedOn(device);
  body.u32(static_cast<uint32_t>(accounts.size()));
  for (const auto& account : accounts) {
    // The field for the password stays empty, because the server stores only a hash of it.
    body.text(account.name, kAccountSize).zeros(kPasswordSize).u16(account.server).zeros(2);
  }
  session.send(1, ServerList, body);
}

// --- The login ---

void logIn(Session& session, Reader& request) {
  enum Result : uint32_t { Accepted = 0, Refused = 1 };
  Accounts& accounts = session.world.accounts;
  request.i32();  // ignored: the platform

  // Players needn't type the name with the same capitals as at their first login.
  std::string account = accounts.registeredName(request.text(kAccountSize));
  std::string password = request.text(kPasswordSize);
  const std::string device = request.text(kDeviceSize);

  // If the player has typed nothing, he gets a new account. Its password is its name.
  const bool hasTypedNothing = account.empty() && password.empty();
  if (hasTypedNothing) {
    account = accounts.unusedName();
    password = account;
  }

  std::optional<uint64_t> key;
  if (!session.misbehaviour.refuseLogin) key = accounts.logIn(account, password, device);
  const Result result = key ? Accepted : Refused;

  constexpr uint64_t kNoKey = 0;
  constexpr uint16_t kHasAccount = 1;  // with 0, clients disconnect
  constexpr size_t kNicknameSize = 25;
  const std::string& nickname = account;  // accounts have no other nickname
  Body body;
  body.u32(result).u64(key.value_or(kNoKey)).u16(kHasAccount);
  body.text(account, kAccountSize).text(nickname, kNicknameSize);
  session.send(1, LogIn, body);
}

const AddArea login({
    .server = ServerKind::Login,
    .requestHandlers = {{1, LogIn, logIn, RequestHandler::Anyone},
                        {1, ServerList, sendServerList, RequestHandler::Anyone}},
    .options =
        {{kGamePortOption,
          "port to which clients connect for the game server (default: its own port). Tests have a proxy there."}},
});

}  // namespace
}  // namespace peer
