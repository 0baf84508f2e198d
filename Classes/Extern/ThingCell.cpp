#include "Classes/Extern/ThingCell.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"

namespace Halvorn {
namespace {

constexpr int64_t kManyDigits = 100000;
constexpr uint32_t kTenThousands = 2100;

// Large amounts in units of ten thousand, as the game's language counts.
std::string shortNumber(int64_t number) {
  return number < kManyDigits ? std::to_string(number) : gameText(kTenThousands, number / 10000);
}

// A piece on offer that comes with divine attributes glows, once for each.
void addDivineGlow(engine::Node& picture, int32_t piece) {
  constexpr int kTags[] = {2002, 2004};
  const ActionFactory& animations = *ActionFactory::Instance;
  const SEquipBaseData* row = tables().equipBaseDataList.GetEquipBaseByID(piece);
  if (row && row->divine[0] > 0) UIExt::addGlow(picture, animations.equipGod, kTags[0]);
  if (row && row->divine[1] > 0) UIExt::addGlow(picture, animations.equipGodStar, kTags[1]);
}

}  // namespace

CThingCell::CThingCell() {
  onClick("OnBtn_Info_Click", [this](engine::Node*) { tapped_ ? tapped_() : openThing(thing_); });
}

void CThingCell::Initialize(const Thing& thing, std::function<void()> tapped, const Data::CEquip* piece) {
  thing_ = thing;
  tapped_ = std::move(tapped);
  btnInfo->setTouchable(!tapped_.target<TapBelow>());
  const ThingLook look = lookOf(thing);
  picture->setPicture(look.picture);
  frame->setPicture(look.frame);
  exclusive->setVisible(look.exclusive);
  count->setText(thing.count > 1 ? "x" + shortNumber(thing.count) : "");
  if (look.level > 0) level->setText(formatText("Lv.%d", look.level));
  if (!piece && thing.kind == Thing::Equip) piece = static_cast<const Data::CEquip*>(thing.owned());
  if (!piece) {
    if (thing.kind == Thing::Equip) addDivineGlow(*picture, thing.id);
    return Game::setTheEquipStarNum(look.stars, picture);
  }

  // What its owner has made of it. Divine attributes can go over to another piece, and their stars with them.
  const bool isSpecial = piece->GetBase() && piece->GetBase()->star > 0;
  Game::setTheEquipStarNum((piece->divine[0] != 0) + (piece->divine[1] != 0) + isSpecial, picture);
  if (piece->enhanceLevel > 0) enhanced->setText(formatText("+%d", piece->enhanceLevel));
  CTools::addGemIcon(picture, *piece);
}

}  // namespace Halvorn
