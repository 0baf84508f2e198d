#include <random>

#include "Classes/Base/NoticeParser.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

class Garbage : public HubTest {};

// Whatever a server says, the game goes on: ids that the tables know among numbers at the edges, cut anywhere.
TEST_F(Garbage, InAnyMessageDoesNoHarm) {
  constexpr uint8_t kMostAreas = 25, kMostMessages = 110;
  constexpr int kBodies = 50;
  constexpr int64_t kNumbers[] = {0, 1, 2, 3, 5, 13, 101, 201, 500, 1200, 10710, 0x7FFF, -1, INT32_MIN, INT32_MAX};
  std::mt19937 luck(1);
  const auto pick = [&](size_t count) { return luck() % count; };
  addLead(100);
  goHome(40);
  for (uint8_t area = 2; area <= kMostAreas; ++area) {
    for (uint8_t message = 1; message <= kMostMessages; ++message) {
      if (area == 2 && message == 1) continue;  // some of its codes end the session
      SCOPED_TRACE(testing::Message() << +area << "/" << +message);
      for (int i = 0; i < kBodies; ++i) {
        peer::Body body;
        for (size_t fields = pick(40); fields > 0; --fields) {
          const int64_t number = kNumbers[pick(std::size(kNumbers))];
          switch (pick(4)) {
            case 0:
              body.u8(static_cast<uint8_t>(number));
              break;
            case 1:
              body.u16(static_cast<uint16_t>(number));
              break;
            case 2:
              body.u32(static_cast<uint32_t>(number));
              break;
            default:
              body.u64(static_cast<uint64_t>(number));
          }
        }
        const std::string bytes = body.bytes().substr(0, body.bytes().size() - pick(3) * body.bytes().size() / 7);
        std::string packet(sizeof(Net::_SNetPacket), '\0');
        auto* head = reinterpret_cast<Net::_SNetPacket*>(packet.data());
        head->mainId = area;
        head->subId = message;
        head->bodyLength = static_cast<uint16_t>(bytes.size());
        packet += bytes;
        GameNet::g_GameNetManager->ProcessMsg(*reinterpret_cast<Net::_SNetPacket*>(packet.data()));
      }
      root()->updateScreens();
      root()->ClosePopups();
    }
    run(0.1f);
  }
}

}  // namespace
}  // namespace Halvorn
