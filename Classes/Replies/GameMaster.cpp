#include "Classes/GameLogic/Player.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"

// Objects that game masters create for themselves with a command: main id 3. Each message contains objects of one kind.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// Records of the created objects in the messages. The client ignores the fields named `unread`.

// The fields that all kinds of objects have.
struct [[gnu::packed]] ObjectRecord {
  uint8_t unread;
  uint16_t id;
  uint64_t uid;
};
struct [[gnu::packed]] SkillRecord : ObjectRecord {};
struct [[gnu::packed]] ItemRecord : ObjectRecord {
  uint16_t pileSize;  // includes the items that the pile had before
};
struct [[gnu::packed]] EquipRecord : ObjectRecord {
  uint16_t enhanceLevel;
};
struct [[gnu::packed]] HeroRecord : ObjectRecord {
  uint16_t level;
  uint16_t unread13;
  uint64_t innateSkillUid;
};
static_assert(sizeof(SkillRecord) == 11 && sizeof(ItemRecord) == 13);
static_assert(sizeof(EquipRecord) == 13 && sizeof(HeroRecord) == 23);

void addObject(const ItemRecord& record) {
  Data::CItem* item = g_player.GetItem(record.uid);
  if (!item) item = g_player.Put(Data::CItem::CreateItem(record.id, record.uid));
  if (item) item->SetPileNum(g_player.CountWithoutPendingDrops(record.uid, record.pileSize));
}

void addObject(const EquipRecord& record) {
  Data::CEquip* piece = g_player.Put(Data::CEquip::CreateEquip(record.id, record.uid));
  if (!piece) return;
  piece->enhanceLevel = record.enhanceLevel;
  piece->ResetSortValue();
}

void addObject(const SkillRecord& record) { g_player.Put(Data::CSkill::CreateSkill(record.id, record.uid)); }

void addObject(const HeroRecord& record) {
  g_player.PutHero(Data::CHero::CreateDropHero(record.id, record.uid, record.level), record.innateSkillUid);
}

template <class Record>
void receiveObjects(Net::Reader& in) {
  const uint16_t count = in.U16();
  for (const Record& record : in.Records<Record>(count)) {
    addObject(record);
  }
}

}  // namespace

void initialize_NMT_GS_GM(MessageTable& table) {
  table.Register(1, receiveObjects<ItemRecord>);
  table.Register(2, receiveObjects<EquipRecord>);
  table.Register(3, receiveObjects<SkillRecord>);
  table.Register(4, receiveObjects<HeroRecord>);
}

}  // namespace Halvorn::GameNet
