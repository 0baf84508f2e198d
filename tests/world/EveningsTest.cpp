#include <algorithm>
#include <iomanip>
#include <iostream>

#include "peer/Columns.h"
#include "tests/world/PlayedWorld.h"
#include "tests/world/Screening.h"

namespace {

using peer::Body;
using peer::Equipment;
using peer::Hero;
using peer::Role;

constexpr int64_t kHour = 3600;

// Somebody who plays with some sense: he wears the best that he finds and makes it better, lets his heroes sweep, tries
// the boss from time to time, and fights wherever the battles lead him.
class Player : public PlayedWorld {
 public:
  using PlayedWorld::PlayedWorld;

  void play(int64_t seconds) {
    constexpr int64_t kPause = 600;  // after which he looks after his heroes again
    for (int64_t left = seconds; left > 0; left -= kPause) {
      lookAfterAll();
      double pause = kPause;
      if (role->bossAttempts > 0) pause -= fight(true);
      while (pause > 0) {
        pause -= fight(false);
      }
      world.tick();
    }
    lookAfterAll();
  }

  // With the part of the next one that he has.
  double level() const {
    return role->level + static_cast<double>(role->experience) /
                             world.tables["PlayerBaseData"][role->level].number(peer::PlayerColumn::Experience);
  }

  // Of all fights: what they would have taken by the interval alone, and what they took.
  double promised = 0, taken = 0;
  uint16_t acupoint = 1;  // the next one

 private:
  // Gives the seconds until the next one: clients wait for the interval, and for the end of what they show.
  double fight(bool boss) {
    const auto told = ask(8, 1, Body().u16(static_cast<uint16_t>(boss ? newestChapter : chapter)).u16(boss).u16(0));
    EXPECT_NE(told.front().main, 2) << "refused";
    const double interval = battleInterval(world, role->chapter);
    const double seconds = std::max(interval, screening_.show(*role, told).seconds);
    world.skip(static_cast<int64_t>(1000 * seconds));
    promised += interval;
    taken += seconds;
    return seconds;
  }

  void lookAfterAll() {
    lineUp();
    dress();
    enhance();
    sellTheRest();
    for (int i = 0; i < 10; ++i) {
      ask(5, 4,
          Body().u64(lineupHeroes(*role).back()->uid).u8(1).u8(1).u8(0).u16(0b11110));  // whatever rises is welcome
      openAcupoint();
    }
    ask(8, 7, Body().u16(static_cast<uint16_t>(role->chapter)).u16(0));  // the free quick battles
    sweep();
  }
  void openAcupoint() {
    for (const peer::Packet& packet : ask(22, 2, Body().u16(acupoint).u16(1))) {
      if (packet.main == 22 && packet.sub == 1) acupoint = peer::Reader(packet.body).u16();
    }
  }
  void lineUp() {
    std::vector<const Hero*> heroes;
    for (const Hero& hero : role->heroes) {
      if (hero.id > peer::kLastLeadHero && row(hero).number(peer::HeroColumn::OpenLevel) <= role->level) {
        heroes.push_back(&hero);
      }
    }
    // Those who have just been found have a level of their own.
    std::ranges::stable_sort(heroes, std::greater(), [&](const Hero* hero) {
      return std::pair(role->levelOf(*hero), row(*hero).number(peer::HeroColumn::Quality));
    });
    heroes.resize(std::min(heroes.size(), static_cast<size_t>(openLineupSlots(world, role->level)) - 1));
    for (int16_t place = 1; const Hero* hero : heroes) {
      ask(5, 2, Body().i16(hero->position).i16(place++).u64(hero->uid));
    }
  }
  void dress() {
    constexpr int kAnyRace = 4;
    for (const Hero* hero : lineupHeroes(*role)) {
      for (uint16_t kind = 1; kind <= wearableKinds(*hero); ++kind) {
        const auto worth = [&](const Equipment& piece) {
          const int race = row(piece).number(peer::EquipmentColumn::RaceLimit);
          const bool fits = row(piece).number(peer::EquipmentColumn::Type) == kind &&
                            row(piece).number(peer::EquipmentColumn::LevelLimit) <= role->level &&
                            (race == kAnyRace || race == row(*hero).number(peer::HeroColumn::Race));
          const Hero* wearer = find(role->heroes, piece.wearer);
          const bool isTaken = wearer && wearer != hero && wearer->position != Hero::kOutsideLineup;
          return fits && !isTaken ? piece.main[0].value : 0;
        };
        const auto best = std::ranges::max_element(role->equipment, {}, worth);
        if (best == role->equipment.end() || worth(*best) == 0 || best->wearer == hero->uid) continue;
        ask(4, 1, Body().u16(kind).u16(kind).u64(hero->uid).u64(best->uid));
      }
    }
  }
  // The least enhanced first, as long as money and stones last.
  void enhance() {
    for (int before = -1;;) {
      Equipment* least = nullptr;
      for (Equipment& piece : role->equipment) {
        if (piece.wearer && (!least || piece.enhancement < least->enhancement)) least = &piece;
      }
      if (!least || least->enhancement >= role->level / 3) return;
      before = least->enhancement;
      ask(4, 4, Body().u64(least->uid).u8(0).u64(0));
      if (least->enhancement == before) return;
    }
  }
  void sellTheRest() {
    Body pieces;
    uint16_t count = 0;
    for (const Equipment& piece : role->equipment) {
      if (!piece.isPlain() || row(piece).number(peer::EquipmentColumn::LevelLimit) > role->level) continue;
      pieces.u8(0).u64(piece.uid).u16(1);
      ++count;
    }
    ask(2, 12, Body().u16(count).raw(pieces.bytes()));
  }
  void sweep() {
    constexpr uint16_t kBattles = 10;
    const auto beaten = std::ranges::find_if(role->chapters.rbegin(), role->chapters.rend(),
                                             [](const auto& chapter) { return chapter.second.wins > 0; });
    if (role->stamina < 5 * kBattles || beaten == role->chapters.rend()) return;
    ask(8, 8);
    ask(8, 7, Body().u16(static_cast<uint16_t>(missionsOf(world, beaten->first).back())).u16(kBattles));
  }

  Screening screening_;
};

class Evenings : public testing::TestWithParam<int> {};

// Three evenings of three hours, with half a day away between them.
TEST_P(Evenings, BringEachSomethingNew) {
  Player player(7, static_cast<uint8_t>(GetParam()));
  const Role& role = *player.role;
  const auto tell = [&](const std::string& when) {
    std::cout << "race " << GetParam() << ", " << std::setw(15) << when << ": level " << role.level << ", strength "
              << std::setw(5) << combatPower(player.world, role) << ", silver " << std::setw(6) << role.silver
              << ", chapter " << role.highestChapter << std::endl;
  };
  for (int evening = 1; evening <= 3; ++evening) {
    const std::string name = "evening " + std::to_string(evening);
    const int chapter = role.highestChapter;
    for (const int half : {1, 2, 3, 4, 5, 6}) {
      const int level = role.level;
      player.play(kHour / 2);
      if (evening > 1) continue;
      tell("half hour " + std::to_string(half));
      EXPECT_GT(role.level, level) << "a newcomer gets on";
    }
    tell(name);
    const bool wasAhead = chapter > evening + 2;  // the evening before has brought two
    EXPECT_GT(role.highestChapter, wasAhead ? chapter - 1 : chapter) << name << " has a new chapter";
    const double level = player.level();
    const uint32_t silver = role.silver;
    player.logOut();
    player.wait(12 * kHour);
    player.logIn();
    tell("night " + std::to_string(evening));
    EXPECT_GE(player.level(), level + 0.5);
    EXPECT_LE(player.level(), level + 4) << "a night is worth an hour or two";
    EXPECT_GT(role.silver, silver);
  }
  EXPECT_GE(role.level, 30);
  EXPECT_LE(role.level, 45);
  EXPECT_TRUE(player.world.tables["StoryBaseData"].has(role.highestChapter + 1)) << "the story goes on";
  EXPECT_GT(player.acupoint, 5);
  EXPECT_LE(player.taken, 1.1 * player.promised) << "battles keep their interval";
}
INSTANTIATE_TEST_SUITE_P(OfEachRace, Evenings, testing::Values(1, 2, 3));

}  // namespace
