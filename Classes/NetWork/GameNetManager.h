#pragma once

#include <array>
#include <cstdint>

#include "Classes/NetWork/MessageTable.h"
#include "Classes/NetWork/NetTcpUnit.h"

namespace Halvorn::GameNet {

// Sends and receives messages through NetTcpUnit, and passes the received ones to the MessageTable of their main id.
// Main thread only.
class CGameNetManager {
 public:
  static constexpr uint8_t NMT_MAX = 26;  // all main ids are lower

  void SetTcpUnit(Net::NetTcpUnit* unit) { unit_ = unit; }
  // Sets whether the next connection leads to the login server. Only this server may send messages with main id 1.
  void SetIsLoginServer(bool isLoginServer) { isLoginServer_ = isLoginServer; }

  void RegisterNetMsgProc(uint8_t mainId, const MessageTable* table);
  const MessageTable* table(uint8_t mainId) const { return mainId < NMT_MAX ? tables_[mainId] : nullptr; }

  // --- Sending. The class Request is easier to use. ---

  // Returns a packet with these ids, whose body the caller writes. Returns null if the body is too long, or if too many
  // packets are queued. The caller gives the packet back with SendOneMsg, or unsent with ReleaseSendMsg.
  Net::_SNetPacket* GetNewSendMsg(uint8_t mainId, uint8_t subId, uint16_t bodyLength);
  // Queues the packet for sending. Returns 1, or 0 if there is no NetTcpUnit.
  int SendOneMsg(Net::_SNetPacket* packet);
  void ReleaseSendMsg(Net::_SNetPacket* packet);

  // --- Receiving ---

  // Handles all received messages in their order. Returns whether there were any. The root scene calls this in every
  // update.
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
