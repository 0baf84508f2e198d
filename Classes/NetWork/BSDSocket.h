#pragma once

#include <sys/types.h>

#include <cstddef>
#include <cstdint>

namespace Halvorn::Net {

// A TCP connection over IPv4. None of its functions blocks. Connect, RequireConnected and Send throw a NetException if
// they fail.
class BSDSocket {
 public:
  BSDSocket() = default;
  BSDSocket(const BSDSocket&) = delete;
  BSDSocket& operator=(const BSDSocket&) = delete;
  ~BSDSocket() { Close(); }

  // Begins to connect. The socket becomes writable once the attempt has succeeded or failed.
  void Connect(const char* address, uint16_t port);
  // Throws if the attempt has failed or hasn't ended yet. The address and the port are for the log.
  void RequireConnected(const char* address, uint16_t port);

  // Returns the number of sent bytes, which is 0 if the system's send buffer is full.
  size_t Send(const uint8_t* data, size_t length);
  // Returns the number of received bytes, 0 if the server has closed the connection, or -1 for an error. Errors are in
  // errno: EAGAIN means that no data has arrived yet.
  ssize_t Recv(uint8_t* buffer, size_t size);

  void Close();

  bool Valid() const { return handle_ != -1; }
  int handle() const { return handle_; }

 private:
  void InitializeOpt();

  int handle_ = -1;
};

}  // namespace Halvorn::Net
