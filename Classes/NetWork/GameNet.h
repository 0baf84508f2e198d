#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Core/LastLogin.h"
#include "Classes/NetWork/NetTcpUnit.h"

// The front end of the network: who logs in and where, and the connection that leads there. Main thread.
namespace Halvorn {

extern int32_t g_EnterBackgroundStatus;  // 1 while the app is in the background

namespace GameNet {

// --- The login under way, next to what LastLogin.h holds of it
extern char g_szTimeStamp[24];  // both from the publisher's login
extern char g_szServerSign[33];
extern char g_szEZSid[47];     // session of a distribution channel
extern char g_szLoginIp4[32];  // the login server
extern uint16_t g_uLoginPort;
extern std::vector<_SGameServerInfo> g_gsServerList;
extern int32_t g_ServerIndex;  // the chosen server in that list, and its number
extern uint16_t g_SelectedServerId;
extern uint8_t g_qwRandKey[8];  // session key of the accepted account
extern uint32_t g_dlPlayerId;   // the chosen role; 0 when the account has none
// The role to be created
extern char g_szCreateName[25];
extern uint8_t g_CreateSex, g_CreateRace;
extern uint32_t g_PetId;
extern bool g_isRoleLost;  // was asked for when the last connection broke, and may be there all the same

// A lost connection to the game server is being made again. The server's answer to the reconnect login clears it; the
// root scene tries again every three seconds while it stands, and gives up after twelve.
extern bool g_bReconnectBlag;
// The server has ended the session: the account plays elsewhere. Nothing is made again until the player logs in anew.
extern bool g_bKicked;

int initializeGameNetwork();
int uninitializeGameNetwork();

// Takes the login server from the configuration and forgets the list of game servers.
int LoadLoginServerInfo();
// Too long texts are cut; a null pointer leaves the value as it is.
void initializeLoginInfo(const char* account);
void initializeLoginInfo(const char* account, const char* password);
void initializeLoginInfo(const char* account, const char* timeStamp, const char* sign);
void initializeEZSidInfo(const char* session);

void connectLoginServer();  // keeps a connection that already leads there
void connectGameServer(int32_t index);
void closeGameSocket();  // once what is queued has been written
void resetGameSocket();  // at once, and without what is queued
Net::NetTcpUnit::ENetStatus getSocketStatus();
int checkGameNetworkStatus();  // nonzero when the player is signed in, but the connection is gone
void TcpNetReconnect();        // does nothing while there is a connection, or one being made

// The login to the game server, 2/29, also after a lost connection, and the creation of a role, 2/4.
void loginServer();
void sendHandleGameNetwork_Reconnect();
struct Returns {};  // what that login is about, after a lost connection
void createRole();

}  // namespace GameNet
}  // namespace Halvorn
