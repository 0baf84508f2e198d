#include "Classes/Extern/ThingCell.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t tenThousands = 2100;
}

// Returns a count as text. From 100,000, it is given in units of 10,000, as usual in Chinese.
std::string shortCount(int64_t count) {
  constexpr int64_t kFirstShortened = 100'000;
  constexpr int64_t kUnit = 10'000;
  return count < kFirstShortened ? std::to_string(count) : gameText(texts::tenThousands, count / kUnit);
}

// Returns the player's own piece of equipment, or null if the thing is something else.
const Data::CEquip* findOwnPiece(const Thing& thing) {
  return thing.kind == Thing::Equip ? static_cast<const Data::CEquip*>(thing.findOwned()) : nullptr;
}

// Adds a glow for each of the two divine attributes that new pieces of this equipment can have.
void addDivineGlows(engine::Node& picture, int32_t equipId) {
  constexpr int kFirstGlowTag = 2002;
  constexpr int kSecondGlowTag = 2004;
  const SEquipBaseData* row = tables().equipBaseDataList.GetEquipBaseByID(equipId);
  if (!row) return;

  const ActionFactory& animations = *ActionFactory::Instance;
  if (row->divine[0] > 0) UIExt::addGlow(picture, animations.divineGlow, kFirstGlowTag);
  if (row->divine[1] > 0) UIExt::addGlow(picture, animations.secondDivineGlow, kSecondGlowTag);
}

}  // namespace

CThingCell::CThingCell() { onClick("OnBtn_Info_Click", &CThingCell::onInfoClicked); }

void CThingCell::Initialize(const Thing& thing, std::function<void()> onTapped, const Data::CEquip* piece) {
  thing_ = thing;
  onTapped_ = std::move(onTapped);
  const bool isTapLetThrough = onTapped_.target<LetTapThrough>() != nullptr;
  btnInfo->setTouchable(!isTapLetThrough);

  const ThingLook look = lookOf(thing);
  picture->setPicture(look.picture);
  frame->setPicture(look.frame);
  exclusive->setVisible(look.isExclusive);
  count->setText(thing.count > 1 ? "x" + shortCount(thing.count) : "");
  if (look.level > 0) level->setText(formatText("Lv.%d", look.level));

  const Data::CEquip* const ownedPiece = piece ? piece : findOwnPiece(thing);
  if (ownedPiece) {
    showOwnedPiece(*ownedPiece);
    return;
  }
  // Without an owned piece, the stars and glows come from the table row.
  if (thing.kind == Thing::Equip) addDivineGlows(*picture, thing.id);
  Game::setTheEquipStarNum(look.stars, picture);
}

// Shows what the owner of a piece can change: its stars, its enhancement and its gems.
void CThingCell::showOwnedPiece(const Data::CEquip& piece) {
  // A piece has one star for each of its two divine attributes, and a third one if its table row has a star. The first
  // two depend on the piece itself, because the player can transfer divine attributes from one piece to another.
  int stars = 0;
  if (piece.divine[0] != 0) ++stars;
  if (piece.divine[1] != 0) ++stars;
  const bool hasThirdStar = piece.GetBase() && piece.GetBase()->star > 0;
  if (hasThirdStar) ++stars;
  Game::setTheEquipStarNum(stars, picture);

  if (piece.enhanceLevel > 0) enhanced->setText(formatText("+%d", piece.enhanceLevel));
  CTools::addGemIcon(picture, piece);
}

void CThingCell::onInfoClicked() {
  if (onTapped_) {
    onTapped_();
  } else {
    openThingInfo(thing_);
  }
}

}  // namespace Halvorn
