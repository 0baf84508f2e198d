#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Core/LastLogin.h"
#include "Classes/NetWork/NetTcpUnit.h"

// The data of the login, and the connections to the login server and to a game server. Main thread only.
namespace Halvorn {

extern int32_t g_EnterBackgroundStatus;  // 1 if the app is in the background

namespace GameNet {

// --- Data of the current login, in addition to LastLogin.h ---

// Time stamp and signature from the login at the game's publisher.
extern char g_szTimeStamp[24];
extern char g_szServerSign[33];
// Session id from the login at a distribution channel.
extern char g_szEZSid[47];

// Address of the login server.
extern char g_szLoginIp4[32];
extern uint16_t g_uLoginPort;

// The login server's list of game servers.
extern std::vector<_SGameServerInfo> g_gsServerList;
// The chosen game server: its index in the list, and its number.
extern int32_t g_ServerIndex;
extern uint16_t g_SelectedServerId;

// Session key from the login server. It proves the account to the game server.
extern uint8_t g_qwRandKey[8];
// Id of the chosen role, or 0 if the account has none.
extern uint32_t g_dlPlayerId;

// The role that the player creates.
extern char g_szCreateName[25];
extern uint8_t g_CreateSex;
extern uint8_t g_CreateRace;  // character class
extern uint32_t g_PetId;      // hero id of the first partner

// --- State of the connection ---

// Whether the connection was lost after createRole(), but before the server replied. In this case, the client doesn't
// know whether the role exists.
extern bool g_wasRoleCreationInterrupted;

// Whether the client is reconnecting to the game server after a lost connection. The server's reply to the new login
// sets this to false. Until then, the root scene makes an attempt every three seconds, and gives up after four of them.
extern bool g_bReconnectBlag;
inline bool isReconnecting() { return g_bReconnectBlag; }

// Whether the server has ended the session, for example because someone else has logged in to the account. The client
// doesn't reconnect until the player logs in again.
extern bool g_bKicked;

// --- Start and end of the network ---

// Creates g_GameNetManager and starts the network thread. Returns 1.
int initializeGameNetwork();
// Ends the network thread and deletes g_GameNetManager. Returns 1.
int uninitializeGameNetwork();

// --- Login data ---

// Reads the login server's address from the configuration. Clears the list of game servers, g_uMD5Key and
// g_uLoginAction. Returns 0.
int LoadLoginServerInfo();

// These functions store the data of the login in the globals of this file and of LastLogin.h. Texts that are too long
// are cut. If an argument is null, the stored text stays as it is.
void initializeLoginInfo(const char* account);
void initializeLoginInfo(const char* account, const char* password);
void initializeLoginInfo(const char* account, const char* timeStamp, const char* sign);
void initializeEZSidInfo(const char* session);

// --- Connections ---

// Connects to the login server, unless the current connection already leads there.
void connectLoginServer();
// Connects to the game server with this index in g_gsServerList.
void connectGameServer(int32_t index);
// Connects to the last server again, unless there is a connection or one is being made.
void TcpNetReconnect();

// Ends all pending requests, and closes the connection after sending the queued messages.
void closeGameSocket();
// Closes the connection at once, without sending the queued messages. Doesn't end the pending requests.
void resetGameSocket();

Net::NetTcpUnit::ENetStatus getSocketStatus();
// Returns 1 if the player is signed in, but there is no connection. Otherwise returns 0.
int checkGameNetworkStatus();

// --- Requests to the game server ---

// Logs in to the game server with the chosen role.
void loginServer();
// Sends the login of loginServer() again after a lost connection.
void sendHandleGameNetwork_Reconnect();
// Sends the data of the role that the player creates.
void createRole();

}  // namespace GameNet
}  // namespace Halvorn
