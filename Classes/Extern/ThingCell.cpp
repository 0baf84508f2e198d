#include "Classes/Extern/ThingCell.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tools.h"

namespace Halvorn {
namespace {

constexpr int64_t kManyDigits = 100000;

// Large amounts in units of ten thousand, as the game's language counts.
std::string shortNumber(int64_t number) {
  return number < kManyDigits ? std::to_string(number) : formatText("%d万", number / 10000);
}

}  // namespace

CThingCell::CThingCell() {
  onClick("OnBtn_Info_Click", [this](engine::Node*) { tapped_ ? tapped_() : openThing(thing_); });
}

void CThingCell::Initialize(const Thing& thing, std::function<void()> tapped) {
  thing_ = thing;
  tapped_ = std::move(tapped);
  const ThingLook look = lookOf(thing);
  picture->setPicture(look.picture);
  frame->setPicture(look.frame);
  exclusive->setVisible(look.exclusive);
  count->setText(thing.count > 1 ? shortNumber(thing.count) : "");
  if (look.level > 0) level->setText(formatText("Lv%d", look.level));
  Game::setTheEquipStarNum(look.stars, picture);
  if (const auto* object = thing.owned(); object && object->GetType() == Data::EType::Equip)
    showPiece(static_cast<const Data::CEquip&>(*object));
}

void CThingCell::showPiece(const Data::CEquip& piece) {
  if (piece.enhanceLevel > 0) enhanced->setText(formatText("+%d", piece.enhanceLevel));
  CTools::addGemIcon(picture, piece);
}

}  // namespace Halvorn
