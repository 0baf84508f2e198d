// Gift codes. A player can use each code once with each of his roles. Capital and small letters make no difference.
#include <algorithm>
#include <cctype>
#include <map>
#include <string>
#include <vector>

#include "peer/Area.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 14.
enum CodeMessage : uint8_t { UseCode = 5 };

// The codes that a role has used.
struct Codes {
  static constexpr const char* kName = "codes";
  std::vector<std::string> used;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Codes, used)
};

constexpr uint16_t kWine = 500, kIronSand = 502;  // items
constexpr uint16_t kSword = 102;                  // equipment

// The gifts by code.
const std::map<std::string, std::vector<Thing>> kGifts{
    {"JIANGHU", {item(kWine, 5), item(kIronSand, 10), ingots(50)}},
    {"LUOXIA888", {{Thing::Equipment, kSword, 1}, silver(8888)}},
    {"GUIHUAJIU", {item(kWine, 20)}},
};

void useCode(Session& session, Reader& request) {
  std::string code = request.text(16);
  std::ranges::transform(code, code.begin(), [](unsigned char letter) { return std::toupper(letter); });
  const auto gift = kGifts.find(code);
  if (gift == kGifts.end()) return session.refuse(Refusal::CodeUnknown);

  const std::vector<Thing>& things = gift->second;
  std::vector<std::string>& usedCodes = session.role->state<Codes>().used;
  const bool isUsed = std::ranges::find(usedCodes, code) != usedCodes.end();
  Transaction transaction(session);
  transaction.require(!isUsed, Refusal::CodeUsed).addReward(things).sendStatsLater();
  if (!transaction.commit()) return;
  usedCodes.push_back(code);

  Body body;
  body.u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    body.raw(rewardRecord(gain).bytes());
  }
  session.send(14, UseCode, body);
  transaction.sendBalances();
}

const AddArea codes({.requestHandlers = {{14, UseCode, useCode}}});

}  // namespace
}  // namespace peer
