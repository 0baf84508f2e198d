#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Core/LastLogin.h"
#include "Classes/NetWork/NetTcpUnit.h"

// The login data, and the connections to the login server and to a game server. Main thread only.
namespace Halvorn {

extern int32_t g_EnterBackgroundStatus;  // 1 while the app is in the background, else 0

namespace GameNet {

// --- Data of the current login. LastLogin.h has more. ---

// Time stamp and signature, which the publisher's login returns.
extern char g_szTimeStamp[24];
extern char g_szServerSign[33];
// Session id of a distribution channel.
extern char g_szEZSid[47];

// Address of the login server.
extern char g_szLoginIp4[32];
extern uint16_t g_uLoginPort;

// The game servers, as the login server lists them, with the index and the number of the chosen one.
extern std::vector<_SGameServerInfo> g_gsServerList;
extern int32_t g_ServerIndex;
extern uint16_t g_SelectedServerId;

extern uint8_t g_qwRandKey[8];  // session key from the login server
extern uint32_t g_dlPlayerId;   // id of the chosen role, or 0 if the account has none

// The role that the player creates: its name, its sex, its character class, and the hero id of its first partner.
extern char g_szCreateName[25];
extern uint8_t g_CreateSex;
extern uint8_t g_CreateRace;
extern uint32_t g_PetId;

// --- State of the connection ---

// The connection was lost after createRole(), before the server replied. So the role may exist or not.
extern bool g_isRoleLost;

// The client is reconnecting to the game server. This ends with the server's reply to the login. Until then, the root
// scene tries again every three seconds, and gives up after twelve.
extern bool g_bReconnectBlag;
inline bool isReconnecting() { return g_bReconnectBlag; }

// The server has ended the session, because someone else has logged in to the account. The client doesn't reconnect
// until the player logs in again.
extern bool g_bKicked;

// --- Start and end of the network, which return 1 ---

// Starts the network thread and creates g_GameNetManager.
int initializeGameNetwork();
int uninitializeGameNetwork();

// --- Login data ---

// Takes the login server's address from the configuration, and clears the list of game servers. Returns 0.
int LoadLoginServerInfo();

// These functions store the texts in the globals above. They cut texts that are too long, and ignore null pointers.
void initializeLoginInfo(const char* account);
void initializeLoginInfo(const char* account, const char* password);
void initializeLoginInfo(const char* account, const char* timeStamp, const char* sign);
void initializeEZSidInfo(const char* session);

// --- Connections ---

// Connects to the login server, unless the current connection already leads there.
void connectLoginServer();
// Connects to a game server, which is chosen by its index in g_gsServerList.
void connectGameServer(int32_t index);
// Connects to the last server again, unless there is a connection or one is being made.
void TcpNetReconnect();

// Ends all pending requests, and closes the connection after sending the queued messages.
void closeGameSocket();
// Closes the connection at once, without sending the queued messages.
void resetGameSocket();

Net::NetTcpUnit::ENetStatus getSocketStatus();
// Returns 1 if the player is signed in, but the connection is lost. Otherwise returns 0.
int checkGameNetworkStatus();

// --- Requests to the game server ---

// Logs in with the chosen role.
void loginServer();
// Logs in again after a lost connection.
void sendHandleGameNetwork_Reconnect();
void createRole();

}  // namespace GameNet
}  // namespace Halvorn
