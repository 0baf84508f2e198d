#pragma once

#include <array>
#include <cstdint>

#include "Classes/NetWork/MessageTable.h"
#include "Classes/NetWork/NetTcpUnit.h"

namespace Halvorn::GameNet {

// The way of every message out of the game and into it. Main thread.
class CGameNetManager {
 public:
  static constexpr uint8_t NMT_MAX = 26;

  void SetTcpUnit(Net::NetTcpUnit* unit) { unit_ = unit; }
  // Who speaks from now on. What the device keeps of accounts is changed by the login server alone.
  void SetIsLoginServer(bool isLoginServer) { isLoginServer_ = isLoginServer; }
  void RegisterNetMsgProc(uint8_t mainId, const MessageTable* table);
  const MessageTable* table(uint8_t mainId) const { return mainId < NMT_MAX ? tables_[mainId] : nullptr; }

  // A packet to fill, or none. Most callers want a Request, which fills and sends it.
  Net::_SNetPacket* GetNewSendMsg(uint8_t mainId, uint8_t subId, uint16_t bodyLength);
  int SendOneMsg(Net::_SNetPacket* packet);
  void ReleaseSendMsg(Net::_SNetPacket* packet);

  // Hands every packet that has come to its table, in order. Once a frame. Whether there was any.
  bool TickNetwork();
  void ProcessMsg(const Net::_SNetPacket& packet) const;

 private:
  Net::NetTcpUnit* unit_ = nullptr;
  bool isLoginServer_ = false;
  std::array<const MessageTable*, NMT_MAX> tables_{};
};

extern CGameNetManager* g_GameNetManager;  // while the network is up

}  // namespace Halvorn::GameNet
