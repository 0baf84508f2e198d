/*
 * Turns the state of a role into the messages that show it to its player. The record() helpers lay
 * out single things, BagSender packs them into messages, and the other senders write their fields
 * at fixed offsets, so inserting a field can shift what follows. Sending can change the role:
 * sendRole() calls turnDay() first. Nothing here saves the role.
 */
#include "peer/answers/Player.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <utility>

#include "peer/Fight.h"

namespace peer {
namespace {

constexpr uint32_t kStamina = 100;

Body record(const Item& item) { return Body().u16(item.id).zeros(1).u64(item.uid).u32(item.count); }

Body record(const Equipment& piece) {
  Body body;
  body.u16(piece.id).zeros(1).u64(piece.uid);
  // From offset 42 to 76 there are 34 bytes, room for eight stats of four bytes.
  body.to(42);
  for (const int32_t stat : piece.stats)
    body.i32(stat);
  return body.to(76);
}

Body record(const Skill& skill, size_t place) {
  return Body().u16(skill.id).zeros(1).u64(skill.uid).i16(static_cast<int16_t>(place)).to(19);
}

Body record(const Hero& hero, uint16_t level) {
  Body body;
  body.u16(hero.id).zeros(1).u64(hero.uid).u16(level).i16(hero.position);
  body.to(27);
  // Skills are named by uid only. Up to offset 234 there is room for 25 of them: 27 + 25 * 8 =
  // 227.
  for (const Skill& skill : hero.skills)
    body.u64(skill.uid);
  return body.to(234);
}

// Sends the records of a bag in as many messages as they take. What is worn or known must come before who has it, so
// the kinds are added in their order.
class BagSender {
 public:
  // The values index counts_, so their order is also the order of the counts in the message.
  enum Kind { Items, Equipment, Skills, Heroes };

  explicit BagSender(Session& session) : session_(session) {}

  void add(Kind kind, const Body& record) {
    // Checked before the record is counted, so that a record and its count always travel in the
    // same message.
    if (kHeadSize + records_.size() + record.bytes().size() > kLongestBody) send();
    ++counts_[kind];
    records_ += record.bytes();
  }

  // The records carry no kind; only the counts tell where one kind ends. Two items and a hero give
  // 2, 0, 0, 1. The destructor doesn't send, so the last call is up to the user of the class.
  void send() {
    Body body;
    for (const uint16_t count : counts_)
      body.u16(count);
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

int64_t wallClock() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

void turnDay(Role& role) {
  constexpr int64_t kDay = int64_t{24} * 60 * 60 * 1000;
  constexpr uint32_t kBossAttempts = 3;
  // Whole days since 1970, so the day turns at midnight UTC, not local time.
  const int64_t today = wallClock() / kDay;
  if (std::exchange(role.today, today) == today) return;
  role.bossAttempts = kBossAttempts;
  role.quickBattles = 0;
}

int battleInterval(const World& world, int chapter) {
  // value_or() evaluates its argument first, so the chapter's row is looked up even if the setting
  // replaces its interval.
  return world.settings.interval.value_or(rowOf(world.tables.chapters, chapter).interval);
}

void sendRole(Session& session) {
  const auto seconds = [](int64_t milliseconds) { return static_cast<uint32_t>(milliseconds / 1000); };
  Role& role = *session.role;
  // Must come before the counters are written below, or the client would see yesterday's.
  turnDay(role);
  Body body;
  body.u8(role.race).u8(role.sex).u16(role.level).u32(role.experience).u32(kStamina).u32(kStamina);
  body.to(20).u32(role.silver).u32(role.ingots).u8(role.vip).u8(Role::kPlaces);
  body.to(70).u32(role.bossAttempts);
  body.to(78).u32(role.id).text(role.name, 24);
  body.to(141).u8(static_cast<uint8_t>(role.chapter)).u8(static_cast<uint8_t>(role.highestChapter));
  // Milliseconds since 1970 don't fit into 32 bits, but seconds do.
  body.u32(seconds(role.lastBattle)).u32(seconds(wallClock()));
  body.to(491).u8(static_cast<uint8_t>(role.quickBattles));
  session.send(2, 8, body.to(588));
}

void sendBag(Session& session) {
  const Role& role = *session.role;
  BagSender bag(session);
  for (const Item& item : role.items)
    bag.add(BagSender::Items, record(item));
  for (const Equipment& piece : role.equipment)
    bag.add(BagSender::Equipment, record(piece));
  // The skills of all heroes need a loop of their own. Together with the next loop, skills and
  // heroes would alternate, and the counts couldn't separate them.
  for (const Hero& hero : role.heroes) {
    for (size_t place = 0; place < hero.skills.size(); ++place) {
      bag.add(BagSender::Skills, record(hero.skills[place], place));
    }
  }
  for (const Hero& hero : role.heroes)
    bag.add(BagSender::Heroes, record(hero, role.level));
  // Sends the rest. An empty bag still gives one message, with four zero counts.
  bag.send();
}

void sendHeroProperties(Session& session) {
  const auto& heroes = session.world.tables.heroes;
  const Role& role = *session.role;
  for (const Hero& hero : role.heroes) {
    Body body;
    body.u64(hero.uid).zeros(16);
    for (const float property : heroProperties(rowOf(heroes, hero.id), role.level))
      body.f32(property);
    session.send(5, 10, body);
  }
}

void sendMoney(Session& session) {
  // Message 2, 15 is shared with sendLevel(); its first byte tells the two apart.
  constexpr uint8_t kMoney = 0;
  Body body;
  body.u8(kMoney).zeros(4).u32(session.role->silver).u32(session.role->ingots);
  session.send(2, 15, body.to(155));
}

void sendLevel(Session& session) {
  constexpr uint8_t kLevel = 5;
  const Role& role = *session.role;
  session.send(2, 15, Body().u8(kLevel).zeros(4).u16(role.level).u32(role.experience).u8(role.vip));
}

std::string chestList(std::span<const Chest> chests) {
  constexpr uint16_t kClosed = 0, kSilver = 5;
  Body body;
  body.u16(static_cast<uint16_t>(chests.size()));
  for (const Chest& chest : chests) {
    const bool open = chest.silver > 0;
    // A chest with 300 silver gives 5, 0, 300 after its item id, a closed one 0, 0, 1.
    body.u16(chest.item).u16(open ? kSilver : kClosed).u16(0).u32(open ? chest.silver : 1);
  }
  return body.bytes();
}

void sendChapter(Session& session, std::span<const Chest> chests) {
  const Role& role = *session.role;
  const auto known = role.chapters.find(role.chapter);
  // A chapter without a record counts as all zeros.
  const ChapterRecord past = known == role.chapters.end() ? ChapterRecord{} : known->second;
  const int interval = battleInterval(session.world, role.chapter);
  const int battlesAnHour = 3600 / std::max(interval, 1);
  // Average per battle, rounded down. The 1 prevents a division by zero before the first fight.
  const auto aBattle = [&](int64_t total) { return total / std::max<int64_t>(past.fights, 1); };

  Body body;
  body.u16(static_cast<uint16_t>(role.chapter)).zeros(4);
  body.u16(static_cast<uint16_t>(battlesAnHour)).u16(static_cast<uint16_t>(interval));
  // Scaled before dividing to keep the fraction: 7 wins in 9 fights give 700 / 9 = 77.
  body.u16(static_cast<uint16_t>(aBattle(100 * past.wins))).u16(static_cast<uint16_t>(aBattle(10000 * past.drops)));
  // The average is rounded before it is multiplied: at 25 seconds a battle, 1000 experience from 9
  // fights gives 144 * 111 = 15984 an hour.
  body.u32(static_cast<uint32_t>(battlesAnHour * aBattle(past.experience)));
  body.u32(static_cast<uint32_t>(battlesAnHour * aBattle(past.silver)));
  session.send(2, 11, body.raw(chestList(chests)));
}

}  // namespace peer
