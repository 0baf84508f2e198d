/*
 * Shows a divine piece with the food picked for it, and sends the request that feeds it. The picks
 * are in the shared list behind pickedUids(), so the constructor empties it, and updateLayer()
 * removes useless picks before it shows the rest. Initialize() has to set the uid before
 * updateLayer() looks up the piece. A tap on the feed button runs the checks, may ask one
 * question, and ends in feedPickedPieces().
 */
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Food.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/PickedPieces.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t nextStage = 627, nothingPicked = 682, experience = 762, hasPieceWithTwoAttributes = 1238,
                   cannotRise = 1345, highestStage = 1405, surplusIsLost = 1469, confirmationTitle = 1591,
                   hasPieceWorthKeeping = 2034;
}

// Returns the experience that the picked pieces give together.
int32_t pickedExperience() {
  int32_t experience = 0;
  for (const Data::CEquip* food : pickedPieces()) {
    experience += divineFeedingValue(*food);
  }
  return experience;
}

// Returns the price in silver for feeding this much experience to the piece.
int64_t feedingPrice(const Data::CEquip& piece, int32_t experience) {
  constexpr int64_t kBasePrice = 100;
  // The price grows with the square of the level: at level 50, 20 experience cost 100 * 50 * 50 *
  // 20 = 5,000,000 silver. The 64-bit base price comes first, so that the whole product is
  // computed in 64 bits.
  return kBasePrice * piece.GetLevelLimit() * piece.GetLevelLimit() * experience;
}

// Returns the text id of the question that the player must answer before he feeds the picked pieces, or nothing if no
// question is necessary. `foodExperience` is the experience that the picked pieces give. `missingExperience` is the
// experience that the fed piece can still gain.
std::optional<uint32_t> questionBeforeFeeding(int32_t foodExperience, int32_t missingExperience) {
  // The player gets at most one question, and the first match wins. With 120 experience for a
  // piece that lacks 100, he reads only about the surplus, even if the food also has two
  // attributes.
  if (foodExperience > missingExperience) return texts::surplusIsLost;

  const std::vector<const Data::CEquip*> pieces = pickedPieces();
  const bool hasPieceWithTwoAttributes =
      std::ranges::any_of(pieces, [](const Data::CEquip* food) { return hasTwoDivineAttributes(*food); });
  if (hasPieceWithTwoAttributes) return texts::hasPieceWithTwoAttributes;

  const bool hasPieceWorthKeeping =
      std::ranges::any_of(pieces, [](const Data::CEquip* food) { return isWorthKeeping(*food); });
  if (hasPieceWorthKeeping) return texts::hasPieceWorthKeeping;
  return std::nullopt;
}

// Unpicks the pieces that the player no longer owns, and those that `piece` doesn't need to reach its highest stage.
void unpickUselessFood(const Data::CEquip& piece) {
  // Lost pieces have to go first, because the function below dereferences the result of GetEquip()
  // for the uids without a null check.
  unpickLostPieces();
  removeSurplusFood(pickedUids(), missingDivineExperience(piece),
                    [](uint64_t uid) { return divineFeedingValue(*g_player.GetEquip(uid)); });
}

// Makes a label fade in and out forever.
void blink(engine::Label& label) {
  namespace act = engine::act;
  constexpr float kFadeSeconds = 1;
  label.run(act::forever(act::sequence(act::fadeIn(kFadeSeconds), act::fadeOut(kFadeSeconds))));
}

}  // namespace

CEquipGodFeedLayer::CEquipGodFeedLayer() {
  pickedUids().clear();  // removes what was picked for earlier popups
  onClick("OnBtn_Equip_Click", &CEquipGodFeedLayer::OnBtn_Equip_Click);
  onClick("OnBtn_AutoSelect_Click", &CEquipGodFeedLayer::OnBtn_AutoSelect_Click);
  onClick("OnBtn_Feed_Click", &CEquipGodFeedLayer::OnBtn_Feed_Click);
}

// Stores the uid instead of a pointer, so each method looks the piece up again and notices if the
// player no longer has it.
void CEquipGodFeedLayer::Initialize(uint64_t pieceUid) { pieceUid_ = pieceUid; }

void CEquipGodFeedLayer::onNodeLoaded() {
  // The fading is started once and keeps running. showFood() changes only the texts, so an unused
  // slot shows nothing although its label still fades.
  for (const auto& label : foodExperience_) {
    blink(*label);
  }
  blink(*gain);
}

// --- Showing the piece and its food ---

void CEquipGodFeedLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  const _SArtifactBasedata* stage = piece ? findDivineStage(piece->divine[0]) : nullptr;
  // Closes the popup if the piece is gone or its first attribute has no stage. The lines below
  // dereference both pointers.
  if (!stage) return removeFromParent();

  // Has to run before showFood(), which derives the icons, the sum and the price from the
  // remaining picks.
  unpickUselessFood(*piece);
  showPiece(*piece, *stage);
  showFood(*piece);
}

void CEquipGodFeedLayer::showPiece(const Data::CEquip& piece, const _SArtifactBasedata& stage) {
  showThing(m_pGodNode, Thing::of(piece), kLetTapThrough);
  m_pGodLevel->setText(formatText("%s Lv %d", stage.name, stage.level));
  effect->setText(divineDescription(piece.divine[0]) + "\n" + divineDescription(piece.divine[1]));

  const int32_t neededExperience = experienceToNextDivineStage(piece);
  // A need of 0 stands for the highest stage. This case must stay separate, since the percentage
  // below divides by the need.
  const bool isHighestStage = neededExperience == 0;
  if (isHighestStage) {
    m_pGodExp->setText(GameString(texts::highestStage));
    m_pProgressExp->setPercent(0);
  } else {
    m_pGodExp->setText(formatText("%d/%d", piece.divineExperience, neededExperience));
    // With 30 of 120 experience, the bar stands at 25 percent.
    m_pProgressExp->setPercent(100 * static_cast<float>(piece.divineExperience) / static_cast<float>(neededExperience));
  }

  constexpr uint16_t kNoSecondStage = 0;  // only the first attribute rises
  // A negative id is raised to 0 before the cast, which would otherwise turn -1 into 65535. If
  // there is no effect text for the id, the label stays empty.
  const auto nextStageId = static_cast<uint16_t>(std::max(stage.next, 0));
  const std::string nextEffect = divineEffect({nextStageId, kNoSecondStage});
  next->setText(nextEffect.empty() ? "" : formatText("%s：%s", GameString(texts::nextStage), nextEffect));
}

void CEquipGodFeedLayer::showFood(const Data::CEquip& piece) {
  const std::vector<const Data::CEquip*> pickedFood = pickedPieces();
  const auto pickOtherFood = [this] { OnBtn_Equip_Click(); };
  // Goes through all six slots, not just the picked pieces, so that slots whose food was unpicked
  // are emptied again. A tap on a slot opens the list, whether it holds food or not.
  for (size_t i = 0; i < foodIcons_.size(); ++i) {
    const Data::CEquip* food = i < pickedFood.size() ? pickedFood[i] : nullptr;
    showThing(foodIcons_[i], food ? Thing::of(*food) : Thing{}, pickOtherFood);
    foodExperience_[i]->setText(food ? formatText("+%d", divineFeedingValue(*food)) : "");
  }

  const int32_t experience = pickedExperience();
  gain->setText(experience > 0 ? formatText("%s +%d", GameString(texts::experience), experience) : "");
  // Without food, the experience and therefore the price are 0.
  const int64_t price = feedingPrice(piece, experience);
  m_pCostCoin->setText(std::to_string(price));
  setGreenOrRed(m_pCostCoin, hasSilver(price));
}

// --- Picking pieces ---

void CEquipGodFeedLayer::OnBtn_Equip_Click() {
  playClickSound();
  openPickingList(Picking::Feeding, pieceUid_);
}

void CEquipGodFeedLayer::OnBtn_AutoSelect_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (!piece) return;
  // At the highest stage there is nothing to pick for, so the player gets the same tip as when he
  // tries to feed.
  if (missingDivineExperience(*piece) <= 0) return showTip(texts::cannotRise);
  onAutoPickTapped({.purpose = Picking::Feeding, .divinePieceUid = pieceUid_});
}

// --- Feeding ---

void CEquipGodFeedLayer::OnBtn_Feed_Click() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  if (isWaitingForReply() || !piece) return;
  playClickSound();

  const int32_t experience = pickedExperience();
  const int32_t missingExperience = missingDivineExperience(*piece);
  if (missingExperience <= 0) return showTip(texts::cannotRise);
  if (pickedUids().empty()) return showTip(texts::nothingPicked);
  // The price is checked before the question, so the player isn't asked to confirm a feeding that
  // he can't pay for.
  if (!requireSilver(feedingPrice(*piece, experience))) return;

  const std::optional<uint32_t> question = questionBeforeFeeding(experience, missingExperience);
  if (!question) return feedPickedPieces();
  // The answer comes later, so the callback holds a Ref to the layer instead of a bare pointer.
  showConfirmationBox({.text = GameString(*question),
                       .title = GameString(texts::confirmationTitle),
                       .yes = [screen = engine::Ref(this)] { screen->feedPickedPieces(); }});
}

void CEquipGodFeedLayer::feedPickedPieces() {
  const Data::CEquip* piece = g_player.GetEquip(pieceUid_);
  // Repeats these checks because the piece, the picks or a pending request can have changed while
  // the question was open.
  if (isWaitingForReply() || !piece || pickedUids().empty()) return;
  report("神器吞噬", {{"godattr", divineDescription(piece->divine[0])}});
  // The picks stay in the list here. Once the player no longer owns the food, the next
  // updateLayer() unpicks it.
  GameNet::requestDivineFeeding(*piece, pickedUids());
}

}  // namespace Halvorn
