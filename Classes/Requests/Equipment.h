#pragma once

#include <any>
#include <cstdint>
#include <span>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/Hero.h"

// Requests about equipment (main id 4) and gems (main id 9). All functions return whether the request was sent; see
// Request::Send. Objects are passed by reference or by their unique id. Items of one kind form a *pile* in the bag,
// which has one unique id.
namespace Halvorn::GameNet {

// --- Wearing equipment

// Puts a piece on a hero, in place of his own piece of the same kind. The gems of his own piece move to the new one, if
// all four gem slots of the new one are open and empty.
bool requestPutOn(const Data::CHero& hero, const Data::CEquip& piece);
bool requestTakeOff(const Data::CHero& hero, const Data::CEquip& piece);

// --- Improving a piece

// Raises the piece by one enhancement level, for stones.
bool requestEnhancement(const Data::CEquip& piece, uint64_t stonePileUid, uint16_t stoneCount);

// Gives the piece a *best enhancement*, which is a bonus for one of its properties. `property` is a
// Data::EHeroProperty. `grade` is from 1 to 4, and a higher grade gives a higher bonus.
bool requestBestEnhancement(const Data::CEquip& piece, uint8_t property, uint8_t grade);

// Reforges the piece, which draws its stats (random properties) anew.
bool requestReforging(const Data::CEquip& piece);

// Items of one kind that the player pays for a rank-up.
struct Material {
  uint64_t pileUid;
  uint16_t count;
};
// Turns the piece into the next better one, for materials.
bool requestRankUp(const Data::CEquip& piece, std::span<const Material> materials);

// Raises the divine attributes of a piece by feeding other divine pieces to it. `consumedUids` are the unique ids of
// these other pieces.
bool requestDivineFeeding(const Data::CEquip& piece, std::span<const uint64_t> consumedUids);
// Moves the divine attributes of a piece to another piece of the same kind.
bool requestDivineTransfer(const Data::CEquip& from, const Data::CEquip& to);

// --- Gems

// Opens the next gem slot of a piece. The first slot costs silver. Each of the others costs a tool, which is an item.
// `toolPileUid` is the pile of these tools, or 0 for the first slot.
bool requestGemSlotOpening(const Data::CEquip& piece, uint64_t toolPileUid);
// Request context of requestGemSlotOpening: a value that the client keeps with the request, because the reply doesn't
// name the piece.
struct OpenedGemSlot {
  uint64_t uid;  // the piece's unique id
};

// Puts a gem from the bag into a gem slot of a piece. The slots are numbered from 0.
bool requestGemInsertion(const Data::CEquip& piece, uint64_t gemPileUid, uint8_t slot);
// Puts the gem in a slot back into the bag.
bool requestGemRemoval(const Data::CEquip& piece, uint8_t slot);

// A gem slot of a piece. The default values mean "no slot".
struct GemSlot {
  uint64_t pieceUid = 0;
  uint8_t slot = 255;
};
// Merges `count` gems of one kind into better ones. If `gemSlot` is given, the gem in this slot counts as one of them,
// and the better gem takes its place.
bool requestGemMerge(uint64_t gemPileUid, uint32_t count, GemSlot gemSlot = {});

// Turns a gem of the highest ordinary level into one of four special gems. `choice` is the number of the special gem,
// from 1 to 4.
bool requestGemAdvancement(uint64_t gemPileUid, uint16_t choice);

// --- The furnace, the forge and the mount

// Turns the pieces in EquipmentState::pSmeltEquip into smelting points.
bool requestSmelting();

// Requests the forge's offer: a thing that the player can forge. The reply opens the forge. If the forge is open
// already, pass a ScreenRefresh as the request context. Then the reply only updates the forge.
bool requestForgeOffer(std::any requestContext = {});

enum class ForgeAction : uint8_t { Forge = 1, Refresh = 2 };
// Forges the offered thing, or replaces the offer by another one, which can cost ingots.
bool requestForgeAction(ForgeAction action);

// Raises the mount by a level.
bool requestMountLevelUp();

}  // namespace Halvorn::GameNet
