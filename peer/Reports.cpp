#include "peer/Reports.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Properties.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

// Sizes of these texts in the records of roles.
constexpr size_t kNameSize = 24, kSignatureSize = 64;

// Message 2/15 sends one group of the player's values. Its first byte says which one.
enum class ValueGroup : uint8_t { Money = 0, Points = 4, Level = 5 };

// Returns the beginning of message 2/15.
Body beginValues(ValueGroup group) { return Body().u8(static_cast<uint8_t>(group)).zeros(4); }

// --- Records of objects ---

Body record(const Item& item) { return Body().u16(item.id).zeros(1).u64(item.uid).u32(item.count); }

// Returns the number of the slot in which a hero has the skill, or -1 if nobody uses it. If the hero has it in
// different slots for battles and for duels, the one for duels counts.
int16_t slotOf(const Role& role, const Skill& skill) {
  int16_t slot = -1;
  for (const Hero& hero : role.heroes) {
    for (const auto& skills : {hero.battleSkills, hero.arenaSkills}) {
      const auto found = std::ranges::find(skills, skill.uid);
      if (found != skills.end()) slot = static_cast<int16_t>(found - skills.begin());
    }
  }
  return slot;
}

Body record(const Role& role, const Skill& skill) {
  return Body().u16(skill.id).zeros(1).u64(skill.uid).i16(slotOf(role, skill)).zeros(2).u32(skill.experience);
}

constexpr size_t kEquipmentKinds = 10;

// Returns the uids of the pieces that a hero wears. The first element is the piece of kind 1, and so on. An element is
// 0 if the hero wears no piece of this kind.
std::array<uint64_t, kEquipmentKinds> wornPieces(const World& world, const Role& role, const Hero& hero) {
  std::array<uint64_t, kEquipmentKinds> uids{};
  for (const Equipment& piece : role.equipment) {
    const auto kind = static_cast<size_t>(world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::Type));
    const bool isKnownKind = kind >= 1 && kind <= kEquipmentKinds;
    if (piece.wearer == hero.uid && isKnownKind) uids[kind - 1] = piece.uid;
  }
  return uids;
}

// Sends the records of objects in as many messages as necessary. The objects must be added in the order of their kinds,
// because clients need a hero's equipment and skills before the hero himself.
class BagSender {
 public:
  enum Kind { Items, Equipment, Skills, Heroes };

  explicit BagSender(Session& session) : session_(session) {}

  void add(Kind kind, const Body& record) {
    const bool isMessageFull = kHeadSize + records_.size() + record.bytes().size() > kLongestBody;
    if (isMessageFull) send();
    ++counts_[kind];
    records_ += record.bytes();
  }

  // Sends the records that were added since the last message, even if there are none.
  void send() {
    Body body;
    for (const uint16_t count : counts_) {
      body.u16(count);
    }
    session_.send(2, 9, body.raw(records_));
    counts_ = {};
    records_.clear();
  }

 private:
  static constexpr size_t kHeadSize = 8;  // bytes of the four counts

  Session& session_;
  std::array<uint16_t, 4> counts_{};  // number of records, by kind
  std::string records_;
};

// --- Gains ---

// Sends the things that the role has received. The message has a list for each kind of object, a number that clients
// ignore, and a list of heart methods.
void sendGainMessage(Session& session, std::span<const Gain> gains) {
  const auto gainsOfKind = [&](Thing::Kind kind) {
    std::vector<Gain> result;
    std::ranges::copy_if(gains, std::back_inserter(result), [&](const Gain& gain) { return gain.thing.kind == kind; });
    return result;
  };

  Body body;
  for (const Thing::Kind kind : {Thing::Item, Thing::Equipment, Thing::Skill, Thing::Hero}) {
    const auto kindFromZero = static_cast<uint8_t>(kind - Thing::Item);
    const std::vector<Gain> objects = gainsOfKind(kind);
    body.u16(static_cast<uint16_t>(objects.size()));
    for (const Gain& gain : objects) {
      body.u16(gain.thing.id).u32(gain.thing.count).u8(kindFromZero).u64(gain.uid);
      if (kind == Thing::Hero) body.u64(gain.innateSkill);
      if (kind == Thing::Equipment) body.raw(newPieceStats(gain).bytes());
    }
  }
  body.zeros(2);

  // Clients only use this list to show the new heart methods. sendHeartMethods() sends all methods that the player
  // owns. A uid of 0 means that the player had too many methods, so that the new one was converted to experience.
  constexpr uint8_t kHeartMethodKind = 5;
  const std::vector<Gain> methods = gainsOfKind(Thing::HeartMethod);
  body.u16(static_cast<uint16_t>(methods.size()));
  for (const Gain& gain : methods) {
    body.u16(gain.thing.id).u32(gain.thing.count).u8(kHeartMethodKind).u64(gain.uid);
  }
  session.send(2, 16, body);
}

}  // namespace

// --- Messages about the role ---

void sendRole(Session& session) { session.send(2, 8, Body().raw(roleRecord(session.world, *session.role).bytes())); }

void sendLevel(Session& session) {
  const Role& role = *session.role;
  session.send(2, 15, beginValues(ValueGroup::Level).u16(role.level).u32(role.experience).u8(role.vip));
}

void sendMoney(Session& session, const std::string& order) {
  constexpr size_t kOrderSize = 128;
  const Role& role = *session.role;
  const bool isFromRecharge = !order.empty();
  const uint32_t glint = role.partnerCoins;
  const uint32_t exchangeableGlint = glint;  // the player can exchange all of it for ingots
  Body body = beginValues(ValueGroup::Money);
  body.u32(role.silver).u32(role.ingots).u32(role.recharged).u32(glint).u32(exchangeableGlint);
  body.u8(isFromRecharge).zeros(1).text(order, kOrderSize);
  session.send(2, 15, body);
}

void sendPoints(Session& session) {
  const Role& role = *session.role;
  Body body = beginValues(ValueGroup::Points);
  body.u16(static_cast<uint16_t>(role.arenaEnergy)).zeros(2).u32(role.forgePoints);
  body.u32(role.honour).u32(role.smeltingPoints).u32(role.bossAttempts);
  body.u8(static_cast<uint8_t>(role.quickBattles)).zeros(3).u32(role.contribution).u32(role.skillPoints);
  session.send(2, 15, body);
}

// --- Messages about objects ---

void sendBag(Session& session) {
  const Role& role = *session.role;
  BagSender bag(session);
  for (const Item& item : role.items) {
    bag.add(BagSender::Items, record(item));
  }
  for (const Equipment& piece : role.equipment) {
    bag.add(BagSender::Equipment, record(session.world, role, piece));
  }
  for (const Skill& skill : role.skills) {
    bag.add(BagSender::Skills, record(role, skill));
  }
  for (const Hero& hero : role.heroes) {
    bag.add(BagSender::Heroes, record(session.world, role, hero));
  }
  bag.send();
}

void sendHero(Session& session, const Hero& hero) {
  BagSender bag(session);
  bag.add(BagSender::Heroes, record(session.world, *session.role, hero));
  bag.send();

  // When clients receive the hero's record, they compute his properties by themselves. The result is too low, because
  // they don't know everything that increases the properties. So the right properties must follow.
  sendHeroProperties(session, hero);
}

void sendSkills(Session& session) {
  BagSender bag(session);
  for (const Skill& skill : session.role->skills) {
    bag.add(BagSender::Skills, record(*session.role, skill));
  }
  bag.send();
}

void sendEquipment(Session& session, const Equipment& piece) {
  BagSender bag(session);
  bag.add(BagSender::Equipment, record(session.world, *session.role, piece));
  bag.send();
}

void sendHeroProperties(Session& session, const Hero& hero) {
  Body body;
  body.u64(hero.uid);
  for (const uint16_t trainedPoints : hero.attributes) {
    body.u32(trainedPoints);
  }
  for (const float property : totalProperties(session.world, *session.role, hero)) {
    body.f32(property);
  }
  session.send(5, 10, body);
}

void sendHeroProperties(Session& session) {
  for (const Hero& hero : session.role->heroes) {
    sendHeroProperties(session, hero);
  }
}

void sendGains(Session& session, std::span<const Gain> gains) {
  constexpr size_t kMaxPerMessage = 100;
  if (gains.size() <= kMaxPerMessage) return sendGainMessage(session, gains);

  // Clients only show the things from the last message. So equipment goes into the first messages, to leave room for
  // the other things in the last one.
  std::vector<Gain> sorted(gains.begin(), gains.end());
  std::ranges::stable_partition(sorted, [](const Gain& gain) { return gain.thing.kind == Thing::Equipment; });

  // The first message contains the remainder, so that the last one is full.
  std::span<const Gain> unsent = sorted;
  while (!unsent.empty()) {
    const size_t remainder = unsent.size() % kMaxPerMessage;
    const size_t count = remainder > 0 ? remainder : kMaxPerMessage;
    sendGainMessage(session, unsent.first(count));
    unsent = unsent.subspan(count);
  }
}

// --- Records ---

Record roleRecord(const World& world, const Role& role) {
  constexpr size_t kSize = 588;
  const auto toSeconds = [](int64_t milliseconds) { return static_cast<uint32_t>(milliseconds / 1000); };
  const uint32_t glint = role.partnerCoins;
  const uint32_t exchangeableGlint = glint;  // the player can exchange all of it for ingots

  Record record(kSize);
  record.set<uint8_t>(0, role.race);
  record.set<uint8_t>(1, role.sex);
  record.set<uint16_t>(2, role.level);
  record.set<uint32_t>(4, role.experience);
  record.set<uint32_t>(8, role.stamina);
  record.set<uint32_t>(12, role.arenaEnergy);
  record.set<uint32_t>(20, role.silver);
  record.set<uint32_t>(24, role.ingots);
  record.set<uint8_t>(28, role.vip);
  record.set<uint32_t>(50, role.forgePoints);
  record.set<uint32_t>(54, role.forgePoints);  // shown as realm points
  record.set<uint32_t>(58, role.heraldry);
  record.set<uint32_t>(62, role.honour);
  record.set<uint32_t>(66, role.smeltingPoints);
  record.set<uint32_t>(70, role.bossAttempts);
  record.set<uint32_t>(78, role.id);
  record.text(82, role.name, kNameSize);
  record.set<uint8_t>(141, static_cast<uint8_t>(role.chapter));
  record.set<uint8_t>(142, static_cast<uint8_t>(role.highestChapter));
  record.set<uint32_t>(143, toSeconds(role.lastBattle));
  record.set<uint32_t>(147, toSeconds(world.now()));
  record.set<uint32_t>(177, role.recharged);
  record.set<uint8_t>(491, static_cast<uint8_t>(role.quickBattles));
  record.put(494, Body().raw(role.signature.substr(0, kSignatureSize)));
  record.set<uint32_t>(570, role.skillPoints);
  record.set<uint32_t>(580, glint);
  record.set<uint32_t>(584, exchangeableGlint);
  callAreas(&Area::fillPlayerRecord, world, role, record);
  return record;
}

Body record(const World& world, const Role& role, const Equipment& piece) {
  constexpr size_t kSize = 76;
  const std::array<uint16_t, 2> activeStages = activeDivineStages(world, role, piece);
  Body body;
  body.u16(piece.id).zeros(1).u64(piece.uid).zeros(2).u16(piece.enhancement).u8(piece.holes).zeros(4);
  for (const uint16_t gem : piece.gems) {
    body.u16(gem);
  }
  for (const auto& [property, value] : piece.main) {
    body.u8(property).u32(value);
  }
  for (const int32_t stat : piece.stats) {
    body.i32(stat);
  }
  body.u16(piece.divine[0]).u16(piece.divine[1]).u32(piece.divineExperience);
  body.u16(activeStages[0]).u16(activeStages[1]);
  body.u8(piece.best[0]).u8(piece.best[1]);
  return body.padTo(kSize);
}

Body record(const World& world, const Role& role, const Hero& hero) {
  constexpr size_t kTrainingOffset = 229;

  // For a hero without evolutions, clients expect 0, and take the limit from their own table.
  const uint8_t evolvedSpiritLimit = hero.evolutions > 0 ? spiritLimitOf(world, hero) : uint8_t{0};

  Body body;
  body.u16(hero.id).zeros(1).u64(hero.uid).u16(role.levelOf(hero)).i16(hero.position).zeros(4);
  body.u16(hero.breakthroughs).u16(hero.evolutions).u32(hero.experience);
  for (const auto& skills : {hero.battleSkills, hero.arenaSkills}) {
    for (const uint64_t skill : skills) {
      body.u64(skill);
    }
  }
  for (const uint64_t piece : wornPieces(world, role, hero)) {
    body.u64(piece);
  }
  body.u8(evolvedSpiritLimit).u8(hero.spiritLevel);
  body.u16(potentialOf(world, role, hero)).u32(hero.spiritExperience);
  body.padTo(kTrainingOffset);
  for (const uint8_t specialTrainingValue : hero.enhancements) {
    body.u8(specialTrainingValue);
  }
  return body;
}

Body rankRecord(const World& world, const Role& player, uint32_t rank) {
  constexpr size_t kMaxHeroes = 8, kHeroesOffset = 108, kHeroSize = 74, kReincarnationOffset = 701;
  const Row& leadHero = world.tables["HeroBaseData"][player.heroes.front().id];
  const auto icon = static_cast<uint8_t>(leadHero.number(HeroColumn::Icon));
  const auto level = static_cast<uint8_t>(player.level);
  const auto power = static_cast<uint32_t>(combatPower(world, player));

  Body body;
  body.u32(player.id).text(player.name, kNameSize).text(player.signature, kSignatureSize).u8(icon).zeros(1);
  body.u8(level).u32(rank).u32(power);

  std::vector<const Hero*> heroes = lineupHeroes(player);
  heroes.resize(std::min(heroes.size(), kMaxHeroes));
  for (size_t i = 0; i < heroes.size(); ++i) {
    const float life = totalProperties(world, player, *heroes[i])[Properties::Life];
    body.padTo(kHeroesOffset + kHeroSize * i).u16(heroes[i]->id).zeros(6).u32(static_cast<uint32_t>(life));
  }
  return body.padTo(kReincarnationOffset).u8(reincarnationLevel(player));
}

std::string chestList(std::span<const Chest> chests) {
  constexpr uint16_t kClosed = 0;
  Body body;
  body.u16(static_cast<uint16_t>(chests.size()));
  for (const Chest& chest : chests) {
    const uint16_t contentKind = chest.content ? uint16_t{Thing::Item} : kClosed;
    body.u16(chest.item).u16(contentKind).u16(chest.content).u32(chest.count);
  }
  return body.bytes();
}

}  // namespace peer
