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
using peer::Row;

// A simulated player who plays sensibly. Every ten minutes, he trains his heroes, gives them the best equipment,
// enhances it, and sweeps. If he has an attempt, he fights the boss. Otherwise, he watches the idle battles.
class Player : public PlayedWorld {
 public:
  using PlayedWorld::PlayedWorld;

  void play(int64_t seconds) {
    constexpr int64_t kTenMinutes = 600;
    for (int64_t secondsLeft = seconds; secondsLeft > 0; secondsLeft -= kTenMinutes) {
      careForHeroes();
      double secondsToFight = kTenMinutes;
      if (role->bossAttempts > 0) secondsToFight -= fightBoss();
      while (secondsToFight > 0) {
        secondsToFight -= fightIdleBattle();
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

  // Sums of the seconds from each fight to the next one: the intervals that the game requires, and the time that the
  // player has really waited. He waits longer if the playback takes longer than the interval.
  double secondsByInterval = 0;
  double secondsTaken = 0;

  uint16_t nextAcupoint = 1;

 private:
  // These functions fight, let the time until the next fight pass, and return it in seconds.
  double fightBoss() { return waitForNextFight(fightChapterBoss(newestChapter)); }
  double fightIdleBattle() { return waitForNextFight(fightInChapter(chapter)); }

  // Waits as clients do: for the interval and for the end of the playback.
  double waitForNextFight(const std::vector<peer::Packet>& replies) {
    EXPECT_FALSE(isRefused(replies));
    const double interval = battleInterval(world, role->chapter);
    const double seconds = std::max(interval, playback_.play(*role, replies).seconds);
    world.skip(static_cast<int64_t>(1000 * seconds));
    secondsByInterval += interval;
    secondsTaken += seconds;
    return seconds;
  }

  void careForHeroes() {
    arrangeLineup();
    putOnBestEquipment();
    enhanceEquipment();
    sellOutgrownEquipment();
    for (int i = 0; i < 10; ++i) {
      const uint64_t lastHero = lineupHeroes(*role).back()->uid;
      request(TrainHero, attributeTraining(lastHero, TrainingPrice::Silver, 1, TrainingWish::AnyAttributeRises));
      openAcupoint();
    }
    request(StartSweep, quickBattles(static_cast<uint16_t>(role->chapter)));
    sweep();
  }
  void openAcupoint() {
    for (const peer::Packet& packet : request(OpenAcupoint, acupointOpening(nextAcupoint))) {
      if (idOf(packet) == AcupointState) nextAcupoint = peer::Reader(packet.body).u16();
    }
  }
  // Puts the partners with the highest levels into the lineup, and among them those with the best quality first. New
  // recruits begin with a low level of their own, so they come last.
  void arrangeLineup() {
    std::vector<const Hero*> partners;
    for (const Hero& hero : role->heroes) {
      const bool isPartner = hero.id > peer::kLastLeadHero;
      const bool isOpen = row(hero).number(peer::HeroColumn::OpenLevel) <= role->level;
      if (isPartner && isOpen) partners.push_back(&hero);
    }
    const auto levelAndQuality = [&](const Hero* hero) {
      return std::pair(role->levelOf(*hero), row(*hero).number(peer::HeroColumn::Quality));
    };
    std::ranges::stable_sort(partners, std::greater(), levelAndQuality);
    const size_t partnerSlots = static_cast<size_t>(openLineupSlots(world, role->level)) - 1;
    partners.resize(std::min(partners.size(), partnerSlots));
    for (int16_t slot = 1; const Hero* partner : partners) {
      request(MoveInLineup, lineupMove(partner->uid, slot, partner->position));
      ++slot;
    }
  }
  void putOnBestEquipment() {
    for (const Hero* hero : lineupHeroes(*role)) {
      for (uint16_t kind = 1; kind <= wearableKinds(*hero); ++kind) {
        // Returns the first main property of a piece, or 0 if the hero can't have the piece.
        const auto worth = [&](const Equipment& piece) {
          return canWear(*hero, kind, piece) && !isTakenByOther(*hero, piece) ? piece.main[0].value : 0;
        };
        const auto best = std::ranges::max_element(role->equipment, {}, worth);
        if (best == role->equipment.end() || worth(*best) == 0 || best->wearer == hero->uid) continue;
        request(PutOnOrTakeOff, putOn(kind, best->uid, hero->uid));
      }
    }
  }
  // Returns whether the hero can wear the piece in the slot for this kind.
  bool canWear(const Hero& hero, int kind, const Equipment& piece) const {
    constexpr int kAnyClass = 4;
    const Row& pieceRow = row(piece);
    const int requiredClass = pieceRow.number(peer::EquipmentColumn::RaceLimit);
    return pieceRow.number(peer::EquipmentColumn::Type) == kind &&
           pieceRow.number(peer::EquipmentColumn::LevelLimit) <= role->level &&
           (requiredClass == kAnyClass || requiredClass == row(hero).number(peer::HeroColumn::Race));
  }
  // Returns whether another hero in the lineup wears the piece.
  bool isTakenByOther(const Hero& hero, const Equipment& piece) const {
    const Hero* wearer = peer::find(role->heroes, piece.wearer);
    return wearer && wearer != &hero && wearer->position != Hero::kOutsideLineup;
  }
  // Enhances the least enhanced piece again and again, until silver or stones run out.
  void enhanceEquipment() {
    while (true) {
      Equipment* leastEnhanced = nullptr;
      for (Equipment& piece : role->equipment) {
        if (piece.wearer == 0) continue;
        if (!leastEnhanced || piece.enhancement < leastEnhanced->enhancement) leastEnhanced = &piece;
      }
      const bool isWorthEnhancing = leastEnhanced && leastEnhanced->enhancement < role->level / 3;
      if (!isWorthEnhancing) return;

      const int enhancementBefore = leastEnhanced->enhancement;
      request(Enhance, enhancement(leastEnhanced->uid));
      const bool couldPay = leastEnhanced->enhancement > enhancementBefore;
      if (!couldPay) return;
    }
  }
  void sellOutgrownEquipment() {
    std::vector<SoldThing> pieces;
    for (const Equipment& piece : role->equipment) {
      const bool isForHigherLevel = row(piece).number(peer::EquipmentColumn::LevelLimit) > role->level;
      if (piece.isPlain() && !isForHigherLevel) pieces.push_back({piece.uid});
    }
    request(SellThings, sale(pieces));
  }
  // Sweeps the last mission of the highest chapter in which the player has won a battle.
  void sweep() {
    constexpr uint16_t kBattles = 10, kStaminaPerBattle = 5;
    if (role->stamina < kStaminaPerBattle * kBattles) return;
    int chapterToSweep = 0;
    for (const auto& [number, record] : role->chapters) {
      if (record.wins > 0) chapterToSweep = number;
    }
    if (chapterToSweep == 0) return;

    request(BattleReport);  // ends the last sweep
    const int mission = missionsOf(world, chapterToSweep).back();
    request(StartSweep, missionSweep(static_cast<uint16_t>(mission), kBattles));
  }

  MeasuredPlayback playback_;
};

class Evenings : public testing::TestWithParam<int> {};

// The player plays for three hours on each of three evenings. After each evening, he is away for 12 hours.
TEST_P(Evenings, PlayerMakesProgressEveryEveningAndEveryNight) {
  constexpr uint64_t kSeed = 7;
  const int characterClass = GetParam();
  Player player(kSeed, static_cast<uint8_t>(characterClass));
  const Role& role = *player.role;
  const auto print = [&](const std::string& when) {
    std::cout << "character class " << characterClass << ", " << std::setw(15) << when << ": level " << role.level
              << ", combat power " << std::setw(5) << combatPower(player.world, role) << ", silver " << std::setw(6)
              << role.silver << ", chapter " << role.highestChapter << std::endl;
  };
  for (int evening = 1; evening <= 3; ++evening) {
    const std::string name = "evening " + std::to_string(evening);
    const int chapterBefore = role.highestChapter;
    for (int halfHour = 1; halfHour <= 6; ++halfHour) {
      const int levelBefore = role.level;
      player.play(Player::kHour / 2);
      const bool isFirstEvening = evening == 1;
      if (!isFirstEvening) continue;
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
