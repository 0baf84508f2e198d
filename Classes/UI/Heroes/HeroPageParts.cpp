/*
 * Draws one hero's figure, class symbol and equipment slots on nodes that the caller passes in,
 * and answers taps on those slots, without keeping any state between calls.
 */
#include "Classes/UI/Heroes/HeroPageParts.h"

#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Equipment/EquipListLayer.h"

namespace Halvorn {

void showFigure(const engine::Ref<engine::Layer>& holder, const Data::CHero& hero) {
  constexpr engine::Point kFeet{100, 70};
  // At this scale, even the tallest hero doesn't cover his name.
  constexpr float kScale = 1.05f;
  // The four arguments select the overload that takes a HeroLook, so this is no recursion.
  showFigure(holder, HeroLook::of(hero), kFeet, kScale);
}

void showClassSymbol(const engine::Ref<engine::Sprite>& symbol, const Data::CHero& hero) {
  const int characterClass = hero.GetRace();
  // Class 1 reads entry 0, so the class must be at least 1.
  symbol->setPicture(g_HeroRaceFile[characterClass - 1]);  // the classes count from 1
}

void showSlot(const engine::Ref<engine::Button>& slot, const Data::CHero& hero, uint8_t equipKind) {
  const Data::CEquip* piece = hero.GetEquip(equipKind);
  // An empty slot is drawn too, with a default Thing, because skipping the call would leave a
  // removed piece on the button.
  showThing(slot, piece ? Thing::of(*piece) : Thing{}, kLetTapThrough);
}

void onEquipSlotTapped(const Data::CHero* hero, uint8_t equipKind) {
  constexpr uint32_t kNoHeroText = 194;

  playClickSound();
  // Must stay ahead of GetEquip, which needs a hero.
  if (!hero) return showTip(kNoHeroText);

  if (const Data::CEquip* piece = hero->GetEquip(equipKind)) {
    openThingInfo(Thing::of(*piece));
  } else {
    openPage<CEquipListLayer>(hero->uid, equipKind);
  }
}

}  // namespace Halvorn
