#pragma once

#include <sys/types.h>

#include <cstddef>
#include <cstdint>

namespace Halvorn::Net {

// A TCP connection over IPv4. No call waits; what goes wrong is thrown as a NetException.
class BSDSocket {
 public:
  BSDSocket() = default;
  BSDSocket(const BSDSocket&) = delete;
  BSDSocket& operator=(const BSDSocket&) = delete;
  ~BSDSocket() { Close(); }

  // Starts connecting. The socket becomes writable when that has ended, one way or the other.
  void Connect(const char* address, uint16_t port);
  // Throws when there is no connection by now.
  void FinishConnect(const char* address, uint16_t port);

  // How much of the data was taken, possibly nothing.
  size_t Send(const uint8_t* data, size_t length);
  // As the system's call: 0 when the peer has closed, -1 with EAGAIN when there is nothing yet.
  ssize_t Recv(uint8_t* buffer, size_t size);

  void Close();
  bool Valid() const { return handle_ != -1; }
  int handle() const { return handle_; }

 private:
  void InitializeOpt();

  int handle_ = -1;
};

}  // namespace Halvorn::Net
