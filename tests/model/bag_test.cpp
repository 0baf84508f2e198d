#include <random>

#include "Classes/GameLogic/State/Drops.h"
#include "tests/model/Fixture.h"

namespace Halvorn::Data {
namespace {

class BagTest : public ModelTest {
 protected:
  // Expects that the bag, the heroes, the lineup and the drops refer only to objects that the player owns, and that
  // both sides of each relation agree.
  static void expectConsistent() {
    const CBag& bag = g_player.GetBag();
    for (const EType kind : {EType::Item, EType::Equip, EType::Skill, EType::Hero}) {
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
};

TEST_F(BagTest, ANewItemGetsTheSlotThatWasFreedFirst) {
  constexpr int kLastSlot = 200;
  const auto uidInSlot = [](int slot) { return static_cast<uint64_t>(slot) + 1; };  // unique ids begin at 1
  for (int slot = 0; slot <= kLastSlot; slot++) {
    g_player.Put(CItem::CreateItem(kItem, uidInSlot(slot)));
  }

  EXPECT_EQ(g_player.GetItem(uidInSlot(kLastSlot))->bagSlot, kLastSlot);
  for (const int missingSlot : {kLastSlot + 1, -1}) {
    EXPECT_EQ(g_player.GetBag().getItem(missingSlot), nullptr);
  }

  for (const int slot : {5, 3}) {
    constexpr uint32_t kCount = 0;  // is enough to delete these piles, because they are empty
    g_player.DestoryAssignItem(uidInSlot(slot), EType::Item, kCount);
  }

  EXPECT_EQ(g_player.GetBag().getItem(5), nullptr);
  EXPECT_EQ(g_player.Put(CItem::CreateItem(kOtherItem, 1001))->bagSlot, 5);
  EXPECT_EQ(g_player.Put(CItem::CreateItem(kOtherItem, 1002))->bagSlot, 3);
  expectConsistent();
}

TEST_F(BagTest, TheOldestHeroWithAnIdIsFound) {
  constexpr uint64_t kUid = 77, kLowerUid = 5;
  const CHero* older = addHero(kPartner, kUid);
  addHero(kPartner, kLowerUid);
  EXPECT_EQ(g_player.GetHeroById(kPartner), older) << "the servers find the older hero, too, whatever his unique id is";
}

TEST_F(BagTest, WornPiecesCanBeSortedToTheFront) {
  CHero* hero = addHero(kLeadHero, 77);
  const auto addPiece = [](uint16_t slot) { return g_player.Put(CEquip::CreateEquip(pieceId(slot, 1), slot)); };
  CEquip *first = addPiece(1), *second = addPiece(2), *third = addPiece(3), *fourth = addPiece(4);
  hero->PutOn(*second);
  hero->PutOn(*fourth);

  g_player.sortEquipsByOwner();
  EXPECT_EQ(g_player.GetBag().getEquipInBag(), (std::vector<CEquip*>{second, fourth, third, first}))
      << "each worn piece changes places with the first one that nobody wears";
  expectConsistent();
}

TEST_F(BagTest, ObjectsCanBeListedByQuality) {
  uint64_t uid = 0;
  for (const uint16_t quality : {1, 2, 3, 2}) {
    g_player.Put(CEquip::CreateEquip(pieceId(1, quality), ++uid));
  }
  constexpr uint32_t kQuality2 = 1 << 2, kQualities0To6 = 0b1111111;  // masks with a bit for each quality
  EXPECT_EQ(g_player.GetBag().getEquipInBag(kQuality2).size(), 2u);

  g_player.Put(CItem::CreateItem(kBook, 1));
  g_player.Put(CItem::CreateItem(kItem, 2));
  EXPECT_EQ(g_player.GetBag().getItemInBag(kQualities0To6).size(), 2u);
  EXPECT_EQ(g_player.GetSkillItemInBagByQuality(3).size(), 1u) << "both items have this quality, but only books count";
  EXPECT_TRUE(g_player.GetSkillItemInBagByQuality(2).empty()) << "the only book has quality 3";
}

// Changes the player's objects at random. Some of the random slots and ids don't exist.
class RandomChangesTest : public BagTest {
 protected:
  // Makes a random change. A change with two case labels is twice as frequent as the others.
  void changeSomething() {
    switch (below(12)) {
      case 0:
        g_player.UpdatePlayerItemInfo(++lastUid_, kGem + below(12), ThingKind::Item, below(3));
        break;
      case 1:
      case 2:
        dropPiece();
        break;
      case 3:
        g_player.Put(CSkill::CreateSkill(100 + below(41), ++lastUid_));
        break;
      case 4:
        if (g_player.GetObjects(EType::Hero).size() < 12) addHero(kPartner + below(4), ++lastUid_, below(9) - 1);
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
    CEquip* piece = g_player.Put(CEquip::CreateEquip(pieceId(slot, quality), ++lastUid_));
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
  uint64_t lastUid_ = 0;
};

TEST_F(RandomChangesTest, NoPointersToDeletedObjectsRemain) {
  for (int step = 0; step < 10'000; step++) {
    changeSomething();
    if (step % 50 == 0) expectConsistent();
    if (HasFatalFailure()) FAIL() << "after step " << step;
  }

  g_player.GetBattleSide().AddExpToBattleHero(10);  // would crash if a deleted hero were in the battle side
  g_player.ReloadAllData();
  expectConsistent();
  EXPECT_TRUE(g_player.GetObjects(EType::Equip).empty()) << "ReloadAllData deletes all objects";
}

}  // namespace
}  // namespace Halvorn::Data
