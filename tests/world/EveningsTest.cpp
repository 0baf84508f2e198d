#include <algorithm>
#include <iomanip>
#include <iostream>

#include "peer/Columns.h"
#include "tests/world/MeasuredPlayback.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Body;
using peer::Equipment;
using peer::Hero;
using peer::Role;

// Plays as a sensible player does: he puts the best equipment on his heroes, enhances it, and sweeps. He fights the
// boss while he has attempts, and otherwise fights in the chapter to which the idle battles have moved on.
class Player : public PlayedWorld {
 public:
  using PlayedWorld::PlayedWorld;

  void play(int64_t seconds) {
    constexpr int64_t kSecondsBetweenCare = 600;
    for (int64_t secondsLeft = seconds; secondsLeft > 0; secondsLeft -= kSecondsBetweenCare) {
      careForHeroes();
      double secondsOfFights = kSecondsBetweenCare;
      if (role->bossAttempts > 0) secondsOfFights -= fight(true);
      while (secondsOfFights > 0) {
        secondsOfFights -= fight(false);
      }
      world.tick();
    }
    careForHeroes();
  }

  // Returns the player's level, with his progress to the next one as a fraction.
  double level() const {
    return role->level + static_cast<double>(role->experience) /
                             world.tables["PlayerBaseData"][role->level].number(peer::PlayerColumn::Experience);
  }

  double secondsByInterval = 0;  // sum of the intervals between the fights
  double secondsTaken = 0;       // the same, including playbacks that take longer than the interval
  uint16_t nextAcupoint = 1;

 private:
  // Fights, and returns the seconds until the next fight. Clients wait for the interval and for the end of the
  // playback.
  double fight(bool isBoss) {
    const auto replies = isBoss ? fightChapterBoss(newestChapter) : fightInChapter(chapter);
    EXPECT_FALSE(isRefused(replies));
    const double interval = battleInterval(world, role->chapter);
    const double seconds = std::max(interval, playback_.play(*role, replies).seconds);
    world.skip(static_cast<int64_t>(1000 * seconds));
    secondsByInterval += interval;
    secondsTaken += seconds;
    return seconds;
  }

  void careForHeroes() {
    constexpr uint8_t kForSilver = 1, kOnce = 1;
    constexpr uint16_t kAnyAttributeRises = 0b11110;
    constexpr uint16_t kQuickBattles = 0;  // in place of a number of swept battles
    arrangeLineup();
    putOnBestEquipment();
    enhanceEquipment();
    sellOutgrownEquipment();
    for (int i = 0; i < 10; ++i) {
      const uint64_t lastHero = lineupHeroes(*role).back()->uid;
      request(TrainHero, Body().u64(lastHero).u8(kForSilver).u8(kOnce).zeros(1).u16(kAnyAttributeRises));
      openAcupoint();
    }
    request(StartSweep, Body().u16(static_cast<uint16_t>(role->chapter)).u16(kQuickBattles));
    sweep();
  }
  void openAcupoint() {
    for (const peer::Packet& packet : request(OpenAcupoint, Body().u16(nextAcupoint).u16(1))) {
      if (idOf(packet) == AcupointState) nextAcupoint = peer::Reader(packet.body).u16();
    }
  }
  void arrangeLineup() {
    std::vector<const Hero*> heroes;
    for (const Hero& hero : role->heroes) {
      if (hero.id > peer::kLastLeadHero && row(hero).number(peer::HeroColumn::OpenLevel) <= role->level) {
        heroes.push_back(&hero);
      }
    }
    // Recruits have levels of their own, so new ones come last.
    std::ranges::stable_sort(heroes, std::greater(), [&](const Hero* hero) {
      return std::pair(role->levelOf(*hero), row(*hero).number(peer::HeroColumn::Quality));
    });
    heroes.resize(std::min(heroes.size(), static_cast<size_t>(openLineupSlots(world, role->level)) - 1));
    for (int16_t slot = 1; const Hero* hero : heroes) {
      request(MoveInLineup, Body().i16(hero->position).i16(slot).u64(hero->uid));
      ++slot;
    }
  }
  void putOnBestEquipment() {
    constexpr int kAnyClass = 4;
    for (const Hero* hero : lineupHeroes(*role)) {
      for (uint16_t kind = 1; kind <= wearableKinds(*hero); ++kind) {
        const auto worth = [&](const Equipment& piece) {
          const int requiredClass = row(piece).number(peer::EquipmentColumn::RaceLimit);
          const bool fits = row(piece).number(peer::EquipmentColumn::Type) == kind &&
                            row(piece).number(peer::EquipmentColumn::LevelLimit) <= role->level &&
                            (requiredClass == kAnyClass || requiredClass == row(*hero).number(peer::HeroColumn::Race));
          const Hero* wearer = peer::find(role->heroes, piece.wearer);
          const bool isTaken = wearer && wearer != hero && wearer->position != Hero::kOutsideLineup;
          return fits && !isTaken ? piece.main[0].value : 0;
        };
        const auto best = std::ranges::max_element(role->equipment, {}, worth);
        if (best == role->equipment.end() || worth(*best) == 0 || best->wearer == hero->uid) continue;
        request(PutOnOrTakeOff, Body().u16(kind).u16(kind).u64(hero->uid).u64(best->uid));
      }
    }
  }
  // Enhances the least enhanced piece again and again, until silver or stones run out.
  void enhanceEquipment() {
    while (true) {
      Equipment* least = nullptr;
      for (Equipment& piece : role->equipment) {
        if (piece.wearer && (!least || piece.enhancement < least->enhancement)) least = &piece;
      }
      if (!least || least->enhancement >= role->level / 3) return;
      const int enhancementBefore = least->enhancement;
      request(Enhance, Body().u64(least->uid).zeros(9));
      if (least->enhancement == enhancementBefore) return;
    }
  }
  void sellOutgrownEquipment() {
    Body pieces;
    uint16_t count = 0;
    for (const Equipment& piece : role->equipment) {
      if (!piece.isPlain() || row(piece).number(peer::EquipmentColumn::LevelLimit) > role->level) continue;
      pieces.u8(0).u64(piece.uid).u16(1);
      ++count;
    }
    request(SellThings, Body().u16(count).raw(pieces.bytes()));
  }
  void sweep() {
    constexpr uint16_t kBattles = 10, kStaminaPerBattle = 5;
    const auto lastWonChapter = std::ranges::find_if(role->chapters.rbegin(), role->chapters.rend(),
                                                     [](const auto& chapter) { return chapter.second.wins > 0; });
    if (role->stamina < kStaminaPerBattle * kBattles || lastWonChapter == role->chapters.rend()) return;
    request(BattleReport);  // ends the last sweep
    const int mission = missionsOf(world, lastWonChapter->first).back();
    request(StartSweep, Body().u16(static_cast<uint16_t>(mission)).u16(kBattles));
  }

  MeasuredPlayback playback_;
};

class Evenings : public testing::TestWithParam<int> {};

// The player plays for three hours on each of three evenings. After each evening, he is away for 12 hours.
TEST_P(Evenings, PlayerMakesProgressEveryEveningAndEveryNight) {
  Player player(7, static_cast<uint8_t>(GetParam()));
  const Role& role = *player.role;
  const auto print = [&](const std::string& when) {
    std::cout << "character class " << GetParam() << ", " << std::setw(15) << when << ": level " << role.level
              << ", combat power " << std::setw(5) << combatPower(player.world, role) << ", silver " << std::setw(6)
              << role.silver << ", chapter " << role.highestChapter << std::endl;
  };
  for (int evening = 1; evening <= 3; ++evening) {
    const std::string name = "evening " + std::to_string(evening);
    const int chapterBefore = role.highestChapter;
    for (int halfHour = 1; halfHour <= 6; ++halfHour) {
      const int levelBefore = role.level;
      player.play(Player::kHour / 2);
      if (evening > 1) continue;
      print("half hour " + std::to_string(halfHour));
      EXPECT_GT(role.level, levelBefore) << "On the first evening, every half hour brings a level.";
    }
    print(name);
    // If an earlier evening has opened more chapters than usual, this one needn't open a chapter.
    const bool needsNewChapter = chapterBefore <= evening + 2;
    EXPECT_GE(role.highestChapter, needsNewChapter ? chapterBefore + 1 : chapterBefore)
        << name << " must open a new chapter.";

    const double levelBeforeNight = player.level();
    const uint32_t silverBeforeNight = role.silver;
    player.logOut();
    player.wait(12 * Player::kHour);
    player.logIn();
    print("night " + std::to_string(evening));
    EXPECT_GE(player.level(), levelBeforeNight + 0.5) << "A night should bring at least half a level.";
    EXPECT_LE(player.level(), levelBeforeNight + 4) << "A night should bring no more than an hour or two of playing.";
    EXPECT_GT(role.silver, silverBeforeNight);
  }
  EXPECT_GE(role.level, 30);
  EXPECT_LE(role.level, 45);
  EXPECT_TRUE(player.world.tables["StoryBaseData"].has(role.highestChapter + 1))
      << "The player must not reach the end of the story so soon.";
  EXPECT_GT(player.nextAcupoint, 5);
  EXPECT_LE(player.secondsTaken, 1.1 * player.secondsByInterval) << "Playbacks delay too many battles.";
}
INSTANTIATE_TEST_SUITE_P(OfEachCharacterClass, Evenings, testing::Values(1, 2, 3));

}  // namespace
