#include "Classes/GameLogic/Player.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"

// What a game master asks the server for: main id 3.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

struct [[gnu::packed]] Grant {
  uint8_t unread;
  uint16_t id;
  uint64_t uid;
};
struct [[gnu::packed]] ItemGrant : Grant {
  uint16_t pile;
};
struct [[gnu::packed]] EquipGrant : Grant {
  int16_t enhanceLevel;
};
struct [[gnu::packed]] HeroGrant : Grant {
  uint16_t level, unknown;
  uint64_t skill;
};
static_assert(sizeof(Grant) == 11 && sizeof(ItemGrant) == 13 && sizeof(EquipGrant) == 13 && sizeof(HeroGrant) == 23);

void take(const ItemGrant& grant) {
  Data::CItem* item = g_player.GetItem(grant.uid);
  if (!item) item = g_player.Put(Data::CItem::CreateItem(grant.id, grant.uid));
  if (item) item->SetPileNum(g_player.InBag(grant.uid, grant.pile));  // all there are now
}
void take(const EquipGrant& grant) {
  Data::CEquip* piece = g_player.Put(Data::CEquip::CreateEquip(grant.id, grant.uid));
  if (!piece) return;
  piece->enhanceLevel = static_cast<uint16_t>(grant.enhanceLevel);
  piece->ResetSortValue();
}
void take(const Grant& grant) { g_player.Put(Data::CSkill::CreateSkill(grant.id, grant.uid)); }
void take(const HeroGrant& grant) {
  g_player.PutHero(Data::CHero::CreateDropHero(grant.id, grant.uid, grant.level), grant.skill);
}

template <class Record>
void receiveGrants(Net::Reader& in) {
  for (const Record& grant : in.Records<Record>(in.U16())) {
    take(grant);
  }
}

}  // namespace

void initialize_NMT_GS_GM(MessageTable& table) {
  table.Register(1, receiveGrants<ItemGrant>);
  table.Register(2, receiveGrants<EquipGrant>);
  table.Register(3, receiveGrants<Grant>);
  table.Register(4, receiveGrants<HeroGrant>);
}

}  // namespace Halvorn::GameNet
