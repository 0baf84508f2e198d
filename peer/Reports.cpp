#include "peer/Reports.h"

#include <algorithm>
#include <array>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

constexpr size_t kEquipmentKinds = 10;

Body record(const Item& item) { return Body().u16(item.id).zeros(1).u64(item.uid).u32(item.count); }

Body record(const Role& role, const Skill& skill) {
  int16_t place = -1;
  for (const Hero& hero : role.heroes) {
    for (const auto& known : {hero.battleSkills, hero.arenaSkills}) {
      const auto found = std::ranges::find(known, skill.uid);
      if (found != known.end()) place = static_cast<int16_t>(found - known.begin());
    }
  }
  return Body().u16(skill.id).zeros(1).u64(skill.uid).i16(place).zeros(2).u32(skill.experience);
}

// Sends the records of a bag in as many messages as they take. What is worn or known must come before who has it, so
// the kinds are added in their order.
class BagSender {
 public:
  enum Kind { Items, Equipment, Skills, Heroes };

  explicit BagSender(Session& session) : session_(session) {}

  void add(Kind kind, const Body& record) {
    if (kHeadSize + records_.size() + record.bytes().size() > kLongestBody) send();
    ++counts_[kind];
    records_ += record.bytes();
  }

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
  static constexpr size_t kHeadSize = 8;

  Session& session_;
  std::array<uint16_t, 4> counts_{};
  std::string records_;
};

}  // namespace

Body record(const World& world, const Role& role, const Equipment& piece) {
  const std::array<uint16_t, 2> inForce = activeDivine(world, role, piece);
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
  body.u16(inForce[0]).u16(inForce[1]).u8(piece.best[0]).u8(piece.best[1]);
  return body.to(76);
}

Body record(const World& world, const Role& role, const Hero& hero) {
  Body body;
  body.u16(hero.id).zeros(1).u64(hero.uid).u16(role.levelOf(hero)).i16(hero.position).zeros(4);
  body.u16(hero.breakthroughs).u16(hero.evolutions).u32(hero.experience);
  for (const auto& skills : {hero.battleSkills, hero.arenaSkills}) {
    for (const uint64_t skill : skills) {
      body.u64(skill);
    }
  }
  std::array<uint64_t, kEquipmentKinds> worn{};
  for (const Equipment& piece : role.equipment) {
    const size_t kind = static_cast<size_t>(world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::Type));
    if (piece.wearer == hero.uid && kind >= 1 && kind <= worn.size()) worn[kind - 1] = piece.uid;
  }
  for (const uint64_t piece : worn) {
    body.u64(piece);
  }
  body.u8(hero.evolutions > 0 ? spiritLimitOf(world, hero) : uint8_t{0});  // clients know what he begins with
  body.u8(hero.spiritLevel);
  body.u16(potentialOf(world, role, hero)).u32(hero.spiritExperience);
  body.to(229);
  for (const uint8_t enhancement : hero.enhancements) {
    body.u8(enhancement);
  }
  return body;
}

int battleInterval(const World& world, int chapter) {
  return world.settings.interval.value_or(world.tables["StoryBaseData"][chapter].number(StoryColumn::Interval));
}

Record roleRecord(const World& world, const Role& role) {
  const auto seconds = [](int64_t milliseconds) { return static_cast<uint32_t>(milliseconds / 1000); };
  Record record(588);
  record.set<uint8_t>(0, role.race).set<uint8_t>(1, role.sex).set<uint16_t>(2, role.level);
  record.set<uint32_t>(4, role.experience).set<uint32_t>(8, role.stamina).set<uint32_t>(12, role.arenaEnergy);
  record.set<uint32_t>(20, role.silver).set<uint32_t>(24, role.ingots).set<uint8_t>(28, role.vip);
  record.set<uint32_t>(50, role.forgePoints).set<uint32_t>(54, role.forgePoints).set<uint32_t>(58, role.heraldry);
  record.set<uint32_t>(62, role.honour).set<uint32_t>(66, role.smeltingPoints).set<uint32_t>(70, role.bossAttempts);
  record.set<uint32_t>(78, role.id).text(82, role.name, 24);
  record.set<uint8_t>(141, static_cast<uint8_t>(role.chapter));
  record.set<uint8_t>(142, static_cast<uint8_t>(role.highestChapter));
  record.set<uint32_t>(143, seconds(role.lastBattle)).set<uint32_t>(147, seconds(world.now()));
  record.set<uint32_t>(177, role.recharged);
  record.set<uint8_t>(491, static_cast<uint8_t>(role.quickBattles));
  record.put(494, Body().raw(role.signature.substr(0, 64)));
  record.set<uint32_t>(570, role.skillPoints).set<uint32_t>(580, role.partnerCoins);
  record.set<uint32_t>(584, role.partnerCoins);  // those that can be exchanged
  callAreas(&Area::fillPlayerRecord, world, role, record);
  return record;
}

void sendRole(Session& session) { session.send(2, 8, Body().raw(roleRecord(session.world, *session.role).bytes())); }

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
  sendHeroProperties(session, hero);  // the client begins to count anew with each record, and knows less
}

void sendEquipment(Session& session, const Equipment& piece) {
  BagSender bag(session);
  bag.add(BagSender::Equipment, record(session.world, *session.role, piece));
  bag.send();
}

void sendSkills(Session& session) {
  BagSender bag(session);
  for (const Skill& skill : session.role->skills) {
    bag.add(BagSender::Skills, record(*session.role, skill));
  }
  bag.send();
}

void sendHeroProperties(Session& session, const Hero& hero) {
  Body body;
  body.u64(hero.uid);
  for (const uint16_t attribute : hero.attributes) {
    body.u32(attribute);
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

void sendMoney(Session& session, const std::string& order) {
  constexpr uint8_t kMoney = 0;
  const Role& role = *session.role;
  Body body;
  body.u8(kMoney).zeros(4).u32(role.silver).u32(role.ingots).u32(role.recharged);
  body.u32(role.partnerCoins).u32(role.partnerCoins);  // all, and those that can be exchanged
  body.u8(!order.empty()).u8(0).text(order, 128);
  session.send(2, 15, body);
}

void sendPoints(Session& session) {
  constexpr uint8_t kPoints = 4;
  const Role& role = *session.role;
  Body body;
  body.u8(kPoints).zeros(4).u16(static_cast<uint16_t>(role.arenaEnergy)).zeros(2).u32(role.forgePoints);
  body.u32(role.honour).u32(role.smeltingPoints).u32(role.bossAttempts);
  body.u8(static_cast<uint8_t>(role.quickBattles)).zeros(3).u32(role.contribution).u32(role.skillPoints);
  session.send(2, 15, body);
}

void sendLevel(Session& session) {
  constexpr uint8_t kLevel = 5;
  const Role& role = *session.role;
  session.send(2, 15, Body().u8(kLevel).zeros(4).u16(role.level).u32(role.experience).u8(role.vip));
}

void sendGains(Session& session, std::span<const Gain> gains) {
  constexpr size_t kMost = 100;  // in one message
  if (gains.size() > kMost) {
    // Clients list what the last message has brought: it has all the items and heroes.
    std::vector<Gain> sorted(gains.begin(), gains.end());
    std::ranges::stable_partition(sorted, [](const Gain& gain) { return gain.thing.kind == Thing::Equipment; });
    const std::span<const Gain> all = sorted;
    const size_t first = (all.size() - 1) % kMost + 1;
    sendGains(session, all.first(first));
    return sendGains(session, all.subspan(first));
  }
  constexpr Thing::Kind kKinds[]{Thing::Item, Thing::Equipment, Thing::Skill, Thing::Hero};
  Body body;
  for (const Thing::Kind kind : kKinds) {
    body.u16(
        static_cast<uint16_t>(std::ranges::count_if(gains, [&](const Gain& gain) { return gain.thing.kind == kind; })));
    for (const Gain& gain : gains) {
      if (gain.thing.kind != kind) continue;
      body.u16(gain.thing.id).u32(gain.thing.count).u8(static_cast<uint8_t>(kind - 1)).u64(gain.uid);
      if (kind == Thing::Hero) body.u64(gain.innateSkill);
      if (kind != Thing::Equipment) continue;
      for (const int32_t stat : gain.stats) {
        body.i32(stat);
      }
      body.u32(0);  // holes for gems
    }
  }
  // Heart methods come with a list of their own. Here clients only hear of them: one without a uid found no room there.
  constexpr uint8_t kOther = 5;
  const auto isOther = [](const Gain& gain) { return gain.thing.kind == Thing::HeartMethod; };
  body.u16(0).u16(static_cast<uint16_t>(std::ranges::count_if(gains, isOther)));
  for (const Gain& gain : gains) {
    if (isOther(gain)) body.u16(gain.thing.id).u32(gain.thing.count).u8(kOther).u64(gain.uid);
  }
  session.send(2, 16, body);
}

std::string chestList(std::span<const Chest> chests) {
  constexpr uint16_t kClosed = 0, kItem = Thing::Item;
  Body body;
  body.u16(static_cast<uint16_t>(chests.size()));
  for (const Chest& chest : chests) {
    body.u16(chest.item).u16(chest.held ? kItem : kClosed).u16(chest.held).u32(chest.count);
  }
  return body.bytes();
}

Body rankRecord(const World& world, const Role& player, uint32_t rank) {
  constexpr size_t kHeroes = 8;
  const Table& heroes = world.tables["HeroBaseData"];
  Body body;
  body.u32(player.id).text(player.name, 24).text(player.signature, 64);
  body.u8(static_cast<uint8_t>(heroes[player.heroes.front().id].number(HeroColumn::Icon)))
      .zeros(1);  // the picture of its head
  body.u8(static_cast<uint8_t>(player.level)).u32(rank).u32(static_cast<uint32_t>(combatPower(world, player)));
  size_t place = 0;
  for (const Hero* hero : lineupHeroes(player)) {
    if (place == kHeroes) break;
    body.to(108 + 74 * place++).u16(hero->id).to(body.bytes().size() + 6);
    body.u32(static_cast<uint32_t>(totalProperties(world, player, *hero)[Properties::Life]));
  }
  return body.to(701).u8(reincarnationLevel(player));
}

}  // namespace peer
