#pragma once

#include <array>
#include <cstdint>

#include "Classes/NetWork/MessageTable.h"
#include "Classes/NetWork/NetTcpUnit.h"

namespace Halvorn::GameNet {

// Connects the game with the transport: queues messages for sending, and dispatches received messages to their
// handlers. Main thread only.
class CGameNetManager {
 public:
  // Main ids are lower than this.
  static constexpr uint8_t NMT_MAX = 26;

  void SetTcpUnit(Net::NetTcpUnit* unit) { unit_ = unit; }
  // Must be called before each connection: only the login server may send messages with main id 1.
  void SetIsLoginServer(bool isLoginServer) { isLoginServer_ = isLoginServer; }

  void RegisterNetMsgProc(uint8_t mainId, const MessageTable* table);
  const MessageTable* table(uint8_t mainId) const { return mainId < NMT_MAX ? tables_[mainId] : nullptr; }

  // Sending, which callers normally leave to the class Request.
  //
  // GetNewSendMsg returns a packet whose body has yet to be written, or null if the body is too long or too many
  // packets are queued. The caller gives the packet back with SendOneMsg, or unsent with ReleaseSendMsg.
  Net::_SNetPacket* GetNewSendMsg(uint8_t mainId, uint8_t subId, uint16_t bodyLength);
  int SendOneMsg(Net::_SNetPacket* packet);  // 1 if the packet was queued, else 0
  void ReleaseSendMsg(Net::_SNetPacket* packet);

  // Handles all received messages in order. Called once per frame. Returns whether there were any.
  bool TickNetwork();
  void ProcessMsg(const Net::_SNetPacket& packet) const;

 private:
  Net::NetTcpUnit* unit_ = nullptr;
  bool isLoginServer_ = false;
  std::array<const MessageTable*, NMT_MAX> tables_{};
};

// The only manager, or null while the network isn't initialized.
extern CGameNetManager* g_GameNetManager;

}  // namespace Halvorn::GameNet
