#include <random>

#include "Classes/GameLogic/State/Drops.h"
#include "tests/model/Fixture.h"

namespace Halvorn::Data {
namespace {

class BagTest : public ModelTest {
 protected:
  static constexpr EType kAllKinds[] = {EType::Item, EType::Equip, EType::Skill, EType::Hero};

  // Expects that the slots of the bag, the heroes and the lineup contain only objects that the player owns, and that
  // each object has the number of its slot. The list of drops may contain only such objects, too.
  static void expectObjectsAndSlotsMatch() {
    const CBag& bag = g_player.GetBag();
    for (const EType kind : kAllKinds) {
      const auto& objects = g_player.GetObjects(kind);
      EXPECT_EQ(bag.getObjInBag(kind).size(), objects.size());
      for (const auto& [uid, object] : objects) {
        ASSERT_EQ(object->uid, uid);
        ASSERT_EQ(bag.getObj(object->bagSlot, kind), object.get());
      }
    }
    for (const auto& [uid, object] : g_player.GetObjects(EType::Equip)) {
      const auto& piece = static_cast<const CEquip&>(*object);
      ASSERT_EQ(piece.position, piece.GetOwner() ? piece.GetEquipType() : -1);
      ASSERT_TRUE(!piece.GetOwner() || piece.GetOwner()->GetEquip(piece.GetEquipType()) == &piece);
    }
    for (const auto& [uid, object] : g_player.GetObjects(EType::Hero)) {
      const auto& hero = static_cast<const CHero&>(*object);
      for (uint8_t slot = 1; slot <= CHero::kEquipSlots; slot++) {
        const CEquip* piece = hero.GetEquip(slot);
        ASSERT_TRUE(!piece || (piece == g_player.GetEquip(piece->uid) && piece->GetOwner() == &hero));
      }
      for (size_t slot = 0; slot < kHeroSkills; slot++) {
        for (const CSkill* skill : {hero.GetSkill(slot), hero.GetPVPSkill(slot)}) {
          ASSERT_TRUE(!skill || (skill == g_player.GetSkill(skill->uid) && skill->GetOwner() == &hero));
        }
      }
    }
    for (size_t slot = 0; slot < kLineupSlots; slot++) {
      ASSERT_EQ(g_player.GetHeroIDFromDisplayList(slot) != 0, g_player.GetHeroFromDisplayList(slot) != nullptr);
    }
    for (const CEquip* piece : g_drops.DropEquip) {
      ASSERT_EQ(piece, g_player.GetEquip(piece->uid));
    }
  }

  static void deletePile(const CItem& pile) { g_player.DestoryAssignItem(pile.uid, EType::Item, pile.GetPileNum()); }
  static void deleteAllObjects() {
    g_player.ReloadAllData();
    for (const EType kind : kAllKinds) {
      EXPECT_TRUE(g_player.GetObjects(kind).empty());
    }
  }
};

TEST_F(BagTest, NewPilesGetTheSlots0And1AndSoOn) {
  constexpr int kPiles = 200;  // any number, because the bag grows with its piles
  for (int slot = 0; slot < kPiles; slot++) {
    EXPECT_EQ(g_player.GetBag().getItem(slot), nullptr) << "the bag has no such slot yet";
    EXPECT_EQ(addPile(kItem)->bagSlot, slot);
  }
}

TEST_F(BagTest, FreedAndNegativeSlotsHaveNoPile) {
  addPile(kItem);  // in slot 0
  const CItem* pileInSlot1 = addPile(kItem);
  deletePile(*pileInSlot1);
  EXPECT_EQ(g_player.GetBag().getItem(1), nullptr);
  EXPECT_EQ(g_player.GetBag().getItem(-1), nullptr);
}

TEST_F(BagTest, ANewPileGetsTheSlotThatWasFreedFirst) {
  const CItem *pileInSlot0 = addPile(kItem), *pileInSlot1 = addPile(kItem);
  deletePile(*pileInSlot1);
  deletePile(*pileInSlot0);
  EXPECT_EQ(addPile(kItem)->bagSlot, 1) << "slot 1 was freed before slot 0";
  EXPECT_EQ(addPile(kItem)->bagSlot, 0);
  expectObjectsAndSlotsMatch();
}

TEST_F(BagTest, OfTwoCopiesOfAHeroTheOneAddedFirstIsFound) {
  constexpr uint64_t kHigherUid = 77, kLowerUid = 5;
  const CHero* addedFirst = addHero(kPartner, kHigherUid);
  addHero(kPartner, kLowerUid);
  EXPECT_EQ(g_player.GetHeroById(kPartner), addedFirst)
      << "the servers choose this copy, too, even if the other one has a lower unique id";
}

TEST_F(BagTest, WornPiecesCanBeSortedToTheFront) {
  const CBag& bag = g_player.GetBag();
  CEquip *first = addPiece({}), *second = addPiece({}), *middle = addPiece({});
  CEquip *worn = addPiece({.slotOnHero = 1}), *alsoWorn = addPiece({.slotOnHero = 2});
  CHero* hero = addHero(kLeadHero);
  hero->PutOn(*worn);
  hero->PutOn(*alsoWorn);

  EXPECT_EQ(bag.getEquipInBag(), (std::vector{first, second, middle, worn, alsoWorn}));
  g_player.sortEquipsByOwner();
  EXPECT_EQ(bag.getEquipInBag(), (std::vector{worn, alsoWorn, middle, first, second}))
      << "the two worn pieces change places with the first two, and the middle one stays";
  expectObjectsAndSlotsMatch();
}

TEST_F(BagTest, ObjectsCanBeListedByQuality) {
  const CBag& bag = g_player.GetBag();
  const auto maskOf = [](int quality) { return uint32_t{1} << quality; };  // the bag takes a mask of qualities
  CEquip *good = addPiece({.quality = 2}), *better = addPiece({.quality = 3});
  addPiece({.quality = 4});
  EXPECT_EQ(bag.getEquipInBag(maskOf(2) | maskOf(3)), (std::vector{good, better}));

  CItem* item = addPile(kItem);
  EXPECT_EQ(bag.getItemInBag(maskOf(item->GetItemQuality())), std::vector{item});
}

TEST_F(BagTest, SkillBooksCanBeListedByQuality) {
  CItem *book = addPile(kBook), *otherItem = addPile(kItem);
  const int quality = book->GetItemQuality();
  ASSERT_EQ(otherItem->GetItemQuality(), quality);
  EXPECT_EQ(g_player.GetSkillItemInBagByQuality(quality), std::vector{book}) << "the other item isn't a skill book";
  EXPECT_TRUE(g_player.GetSkillItemInBagByQuality(quality - 1).empty());
}

// Changes the player's objects at random. Some of the random slots and ids don't exist.
class RandomChangesTest : public BagTest {
 protected:
  // Makes a random change. A change with two case labels is twice as frequent as the others.
  void changeSomething() {
    switch (below(12)) {
      case 0:
        g_player.UpdatePlayerItemInfo(newUid(), kIntelligenceGem + below(12), ThingKind::Item, below(3));
        break;
      case 1:
      case 2:
        dropPiece();
        break;
      case 3:
        g_player.Put(CSkill::CreateSkill(100 + below(41), newUid()));
        break;
      case 4:
        if (g_player.GetObjects(EType::Hero).size() < 12) addHero(kPartner + below(4), newUid(), below(9) - 1);
        break;
      case 5:
      case 6:
        removeObject();
        break;
      case 7:
      case 8:
        if (CHero* hero = anyHero()) changeEquipment(*hero);
        break;
      case 9:
        if (CHero* hero = anyHero()) changeSkill(*hero);
        break;
      case 10:
        g_player.sortEquipsByOwner();
        break;
      case 11:
        if (CHero* hero = anyHero()) transferBelongings(*hero);
        break;
    }
  }

 private:
  uint32_t below(uint32_t end) { return random_() % end; }

  // Returns an object of this kind, or null if the player has none.
  CGameObject* any(EType kind) {
    const auto& objects = g_player.GetObjects(kind);
    return objects.empty() ? nullptr : std::next(objects.begin(), below(objects.size()))->second.get();
  }
  CHero* anyHero() { return static_cast<CHero*>(any(EType::Hero)); }

  void dropPiece() {
    const uint32_t slot = 1 + below(10), quality = 1 + below(4);
    CEquip* piece = g_player.Put(CEquip::CreateEquip(pieceId(slot, quality), newUid()));
    if (piece) g_drops.DropEquip.push_back(piece);
  }

  void removeObject() {
    const auto kind = static_cast<EType>(below(4));
    if (const CGameObject* object = any(kind)) g_player.DestoryAssignItem(object->uid, kind, below(3));
  }

  void changeEquipment(CHero& hero) {
    auto* piece = static_cast<CEquip*>(any(EType::Equip));
    if (!piece) return;
    const bool wears = below(4) != 0;
    hero.SetEquip(*piece, wears);
  }

  void changeSkill(CHero& hero) {
    const bool emptiesSlot = below(4) == 0;
    auto* skill = static_cast<CSkill*>(emptiesSlot ? nullptr : any(EType::Skill));
    const bool isForDuels = below(2) == 0;
    if (isForDuels) {
      hero.SetNewPVPSkillInfo(below(6), skill);
    } else {
      hero.SetNewSkillInfo(below(6), skill);
    }
  }

  // Gives the hero's equipment and skills to any hero. Or puts the hero into a slot of the battle side, so that the
  // slot's former hero gives him his equipment and skills.
  void transferBelongings(CHero& hero) {
    const bool givesAway = below(2) != 0;
    if (givesAway) {
      hero.SetEquipAndSkillToOthers(*anyHero());
    } else {
      g_player.GetBattleSide().SetBattleHero(below(8), &hero);
    }
  }

  std::mt19937 random_{1};
};

// The bag, the heroes and the battle side have slots with pointers to objects.
TEST_F(RandomChangesTest, NoPointersToDeletedObjectsRemain) {
  constexpr int kChangesBetweenChecks = 50;
  for (int change = 1; change <= 10'000; change++) {
    changeSomething();
    if (change % kChangesBetweenChecks == 0) expectObjectsAndSlotsMatch();
    if (HasFatalFailure()) {
      FAIL() << "caused by one of the " << kChangesBetweenChecks << " changes up to number " << change
             << "; each run makes the same changes";
    }
  }

  g_player.GetBattleSide().AddExpToBattleHero(10);  // would crash if a deleted hero were in the battle side
  deleteAllObjects();
  expectObjectsAndSlotsMatch();
}

}  // namespace
}  // namespace Halvorn::Data
