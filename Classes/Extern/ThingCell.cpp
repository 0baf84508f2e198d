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

// Returns a count as text. Large ones are given in units of 10,000, as usual in Chinese.
std::string shortCount(int64_t count) {
  constexpr int64_t kFirstLarge = 100'000;
  return count < kFirstLarge ? std::to_string(count) : gameText(texts::tenThousands, count / 10'000);
}

// Adds a glow for each divine attribute with which a piece of equipment is offered.
void addDivineGlows(engine::Node& picture, int32_t equipId) {
  constexpr int kFirstTag = 2002;
  constexpr int kSecondTag = 2004;
  const SEquipBaseData* row = tables().equipBaseDataList.GetEquipBaseByID(equipId);
  if (!row) return;

  const ActionFactory& animations = *ActionFactory::Instance;
  if (row->divine[0] > 0) UIExt::addGlow(picture, animations.equipGod, kFirstTag);
  if (row->divine[1] > 0) UIExt::addGlow(picture, animations.equipGodStar, kSecondTag);
}

}  // namespace

CThingCell::CThingCell() { onClick("OnBtn_Info_Click", &CThingCell::onInfoClicked); }

void CThingCell::Initialize(const Thing& thing, std::function<void()> onTapped, const Data::CEquip* piece) {
  thing_ = thing;
  onTapped_ = std::move(onTapped);
  const bool letsTapsThrough = onTapped_.target<TapBelow>() != nullptr;
  btnInfo->setTouchable(!letsTapsThrough);

  const ThingLook look = lookOf(thing);
  picture->setPicture(look.picture);
  frame->setPicture(look.frame);
  exclusive->setVisible(look.exclusive);
  count->setText(thing.count > 1 ? "x" + shortCount(thing.count) : "");
  if (look.level > 0) level->setText(formatText("Lv.%d", look.level));

  const bool isEquipment = thing.kind == Thing::Equip;
  if (!piece && isEquipment) piece = static_cast<const Data::CEquip*>(thing.owned());
  if (piece) {
    showOwnedPiece(*piece);
    return;
  }
  if (isEquipment) addDivineGlows(*picture, thing.id);
  Game::setTheEquipStarNum(look.stars, picture);
}

// Shows how the owner has changed the piece: its stars, enhancement and gems.
void CThingCell::showOwnedPiece(const Data::CEquip& piece) {
  // A piece has a star for each of its divine attributes, which can be transferred to another piece. So this number can
  // differ from that in the configuration table. The third star always stays.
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
    openThing(thing_);
  }
}

}  // namespace Halvorn
