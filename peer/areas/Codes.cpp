// Codes that are worth a gift. Each works once for a role.
#include <algorithm>
#include <map>

#include "peer/Area.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct Codes {
  static constexpr const char* kName = "codes";
  std::vector<std::string> used;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Codes, used)
};

const std::map<std::string, std::vector<Thing>> kGifts{
    {"JIANGHU", {item(500, 5), item(502, 10), ingots(50)}},
    {"LUOXIA888", {{Thing::Equipment, 102, 1}, silver(8888)}},
    {"GUIHUAJIU", {item(500, 20)}},
};

void redeem(Session& session, Reader& request) {
  std::string code = request.text(16);
  std::ranges::transform(code, code.begin(), [](unsigned char letter) { return std::toupper(letter); });
  std::vector<std::string>& used = session.role->state<Codes>().used;
  const auto gift = kGifts.find(code);
  Transaction transaction(session);
  transaction.require(gift != kGifts.end(), Refusal::CodeUnknown);
  transaction.require(std::ranges::find(used, code) == used.end(), Refusal::CodeUsed).withoutStats();
  if (gift != kGifts.end()) transaction.addReward(gift->second);
  if (!transaction.commit()) return;
  used.push_back(code);

  Body body;
  body.u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    body.raw(reward(gain).bytes());
  }
  session.send(14, 5, body);
  transaction.sendBalances();
}

const AddArea codes({.requestHandlers = {{14, 5, redeem}}});

}  // namespace
}  // namespace peer
