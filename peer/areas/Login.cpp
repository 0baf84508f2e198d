// The login server: where the game servers are, and who may go there.
#include "peer/Area.h"

namespace peer {
namespace {

constexpr const char* kGamePort = "--game-port";

struct GameServer {
  enum State : uint32_t { Open = 0, Maintenance = 1, Full = 6, New = 7 };

  const char* name;
  uint16_t number;
  State state;
  bool canBeEntered;
  bool merged;
};

// One for each look that a server can have. Clients offer the last one to newcomers. All lead to the same game server.
constexpr GameServer kServers[]{
    {"青城山", 1, GameServer::Maintenance, false, false},
    {"武当山", 2, GameServer::Open, true, true},
    {"昆仑山", 4, GameServer::Full, false, false},
    {"峨眉山", 5, GameServer::Open, true, false},
    {"华山", 6, GameServer::New, true, false},
};

void giveServers(Session& session, Reader& request) {
  request.i32();  // platform
  const std::string device = request.text(64);

  Body body;
  if (session.misbehaviour.noServers) {
    body.zeros(8);
    return session.send(1, 8, body);
  }
  const World::Settings& settings = session.world.settings;
  const int port = settings.number(kGamePort, settings.gamePort);
  body.u16(std::size(kServers)).zeros(2);
  for (const GameServer& server : kServers) {
    body.text("127.0.0.1", 40).text(server.name, 28).u16(server.number).u16(static_cast<uint16_t>(port));
    body.u32(server.state).u16(server.canBeEntered).u8(server.merged);
  }
  const auto accounts = session.world.accounts.usedOn(device);
  body.u32(static_cast<uint32_t>(accounts.size()));
  // The field of the password stays empty: nobody knows it here.
  for (const auto& account : accounts) {
    body.text(account.name, 40).zeros(24).u16(account.server).zeros(2);
  }
  session.send(1, 8, body);
}

void logIn(Session& session, Reader& request) {
  request.i32();  // platform
  std::string account = session.world.accounts.asKnown(request.text(40));
  std::string password = request.text(24);
  const std::string device = request.text(64);

  // Nothing typed at all: the player wants an account at once, whose name is also its password.
  if (account.empty() && password.empty()) account = password = session.world.accounts.unusedName();
  std::optional<uint64_t> key;
  if (!session.misbehaviour.refuseLogin) key = session.world.accounts.logIn(account, password, device);

  enum Result : uint32_t { Accepted = 0, Refused = 1 };
  constexpr uint16_t kHasAccount = 1;
  Body body;
  body.u32(key ? Accepted : Refused).u64(key.value_or(0)).u16(kHasAccount).text(account, 40).text(account, 25);
  session.send(1, 6, body);
}

const AddArea login({
    .server = ServerKind::Login,
    .requestHandlers = {{1, 6, logIn, RequestHandler::Anyone}, {1, 8, giveServers, RequestHandler::Anyone}},
    .options = {{kGamePort, "where players are sent for the game server: to whatever stands between, on this port"}},
});

}  // namespace
}  // namespace peer
