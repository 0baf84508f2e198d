#include "Classes/Replies/Heroes.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroJinHuaLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/HeroPreTuPoLayer.h"
#include "Classes/UI/Heroes/HeroYuanShenLayer.h"
#include "Classes/UI/Heroes/MercenaryOptResult.h"

// Messages about the lineup and the growth of heroes: main id 5.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// Returns a hero's properties before the request, which are part of the request's context. Returns null if the context
// doesn't contain them.
const HeroSnapshot* findSnapshot() {
  if (const auto* request = findRequestContext<AptitudeTraining>()) return &request->hero;
  if (const auto* request = findRequestContext<AcceptedSpecialTraining>()) return &request->hero;
  if (const auto* request = findRequestContext<RaisedMethod>()) return &request->hero;
  return findRequestContext<HeroSnapshot>();
}

}  // namespace

void showHeroChanges(const std::vector<TipLine>& furtherLines) {
  const HeroSnapshot* snapshot = findSnapshot();
  const Data::CHero* hero = snapshot ? g_player.GetHero(snapshot->uid) : nullptr;
  if (hero) {
    ShowUpdateProp(*hero, snapshot->properties, furtherLines);
  } else {
    ShowTipLines(furtherLines);
  }
}

namespace {

// --- The lineup ---

// Returns whether a slot of the lineup is open. Slots count from 0, so `openLineupSlots` is the number of the first
// closed one. The function returns true for this slot, too. It isn't known why.
bool isOpenSlot(int16_t slot) { return slot >= 0 && slot <= g_player.openLineupSlots; }

Data::CHero* findHeroInSlot(int16_t slot) {
  return slot < 0 ? nullptr : g_player.GetHeroFromDisplayList(static_cast<size_t>(slot));
}

bool wearsEquipment(const Data::CHero& hero) {
  for (uint8_t slot = 1; slot <= Data::CHero::kEquipSlots; ++slot) {
    if (hero.GetEquip(slot)) return true;
  }
  return false;
}

// Moves a hero from one slot of the lineup to another, and updates the bonuses that the realm stars of the lineup give
// him. Does nothing for a null pointer.
void moveToSlot(Data::CHero* hero, int16_t newSlot) {
  if (!hero) return;
  hero->SetHeroBattlePropValue(hero->position, Data::CHero::kSubtract);
  hero->position = newSlot;
  hero->SetHeroBattlePropValue(newSlot, Data::CHero::kAdd);
}

// Moves a hero from the lineup to the reserve, and shows a tip about it.
void moveToReserve(Data::CHero& hero) {
  constexpr uint32_t kRestsText = 2202, kRestsWithEquipmentText = 2240;
  hero.position = -1;
  showTip(wearsEquipment(hero) ? kRestsWithEquipmentText : kRestsText, hero.GetItemName());
}

// Fills the slots of the lineup anew, after the `position` of heroes has changed.
void refillLineup() {
  g_player.resetHeroDisplayList();
  for (const auto& [uid, hero] : g_player.GetObjects(Data::EType::Hero)) {
    g_player.initializeHeroDisplayList(static_cast<const Data::CHero&>(*hero));
  }
}

// Handles the reply after the player has moved a hero to a slot of the lineup. If the new slot has a hero already, this
// hero gets the moved hero's former slot, or goes to the reserve if the moved hero comes from there.
void Recv_NGH_Hero_Move(Net::Reader& in) {
  const int16_t formerSlot = in.I16();  // -1 for the reserve
  const int16_t newSlot = in.I16();
  const uint64_t heroUid = in.U64();
  Logger::LogInfo("Recv_NGH_Hero_Move");

  // This check only logs a closed slot. The hero is moved in any case.
  HALVORN_CHECK(isOpenSlot(newSlot), "Des Pos must between 0 - Data::g_player.GetpermitNum");

  Data::CHero* replacedHero = findHeroInSlot(newSlot);
  const bool comesFromLineup = isOpenSlot(formerSlot);
  if (comesFromLineup) {
    Data::CHero* movedHero = findHeroInSlot(formerSlot);
    moveToSlot(movedHero, newSlot);
    if (replacedHero != movedHero) moveToSlot(replacedHero, formerSlot);
  } else if (Data::CHero* movedHero = g_player.GetHero(heroUid)) {
    // Unlike moveToSlot, this doesn't update the bonuses from the realm stars. It isn't known why.
    if (replacedHero) moveToReserve(*replacedHero);
    movedHero->position = newSlot;
  }
  refillLineup();
}

// --- Evolution and the primordial spirit ---

// Handles the reply after a hero has evolved.
void Recv_NGH_Hero_Evolution(Net::Reader& in) {
  struct [[gnu::packed]] UsedMaterial {
    uint64_t pileUid;
    uint16_t itemsLeft;
  };
  const uint8_t materialCount = in.U8();
  const uint64_t heroUid = in.U64();
  const uint8_t evolutions = in.U8();

  for (const UsedMaterial& material : in.Records<UsedMaterial>(materialCount)) {
    g_player.SetPile(material.pileUid, material.itemsLeft);
  }
  if (Data::CHero* hero = g_player.GetHero(heroUid)) hero->Evolve(evolutions);
  if (auto* screen = findWaitingScreen<CHeroJinHuaLayer>()) screen->onEvolved();
}

// Handles the reply after the player has fed items to a hero's primordial spirit. The hero's unique id is in the
// request's context.
void Recv_NGH_Hero_Aptitude(Net::Reader& in) {
  in.Skip(sizeof(uint64_t));  // the hero's unique id
  const uint64_t pileUid = in.U64();
  const uint16_t itemsLeft = in.U16();
  const uint8_t spiritLevel = in.U8();
  const uint32_t gainedExperience = in.U32();

  HALVORN_CHECK(g_player.GetItem(pileUid), "error Item Data");  // a missing pile is only logged
  g_player.SetPile(pileUid, itemsLeft);

  const auto* request = findRequestContext<RaisedSpirit>();
  Data::CHero* hero = request ? g_player.GetHero(request->hero) : nullptr;
  if (hero) hero->RaiseSpirit(gainedExperience, spiritLevel);
  if (auto* screen = findWaitingScreen<CHeroYuanShenLayer>()) screen->onSpiritFed(spiritLevel);
}

// --- Breakthroughs: a hero becomes a hero of the next quality ---

// Reads a list of heroes that a request has used up, and deletes them.
void deleteUsedHeroes(Net::Reader& in) {
  const uint8_t count = in.U8();
  for (int i = 0; i < count && in.BytesLeft() >= sizeof(uint64_t); ++i) {
    const uint64_t heroUid = in.U64();
    g_player.DestoryAssignItem(heroUid, Data::EType::Hero);
  }
}

// Changes the key of a hero's value from his former unique id to his new one.
template <class Value>
void changeKey(std::map<uint64_t, Value>& valuesByHero, uint64_t formerUid, uint64_t newUid) {
  auto entry = valuesByHero.extract(formerUid);
  if (!entry) return;
  entry.key() = newUid;
  valuesByHero.insert(std::move(entry));
}

// Replaces a hero by the hero of the next quality. Also updates everything that refers to the hero by his unique id,
// because the new one has another id.
void replaceHero(Data::CHero& formerHero, uint64_t newUid, uint64_t innateSkillUid) {
  constexpr uint32_t kNewHeroText = 188;
  const uint64_t formerUid = formerHero.uid;
  const Data::CHero* newHero = g_player.BreakThrough(formerHero, newUid, innateSkillUid);
  if (!newHero) return;

  if (g_pHeroPYBaseLayer) g_pHeroPYBaseLayer->onBreakthrough(formerUid, newUid);
  changeKey(Data::g_heroes.specialTrainingOffers, formerUid, newUid);
  changeKey(Data::g_heroes.specialTrainingLocks, formerUid, newUid);
  changeKey(Data::g_declinedOffers, formerUid, newUid);
  writeDeclinedOffers();

  // For the lead hero, GetItemName() would return the player's name instead of what the hero has become.
  const char* newHeroName = newHero->GetBase()->name;
  ShowSystemTips(formatText("%s%s", GameString(kNewHeroText), newHeroName));
}

// Handles the reply after the player has tried a breakthrough. If it has failed, the player still loses its price:
// breakthrough stones and other heroes.
void Recv_NGH_Hero_Breakthrough(Net::Reader& in) {
  constexpr uint16_t kBreakthroughStone = 6001;  // item id
  constexpr uint32_t kFailedText = 403;
  const bool hasFailed = in.U16() != 0;
  in.Skip(16);  // unused
  const uint16_t stonesLeft = in.U16();

  const auto* request = findRequestContext<RequestedBreakthrough>();
  Data::CHero* hero = request ? g_player.GetHero(request->hero) : nullptr;
  bool hasNewHero = false;
  if (hasFailed) {
    deleteUsedHeroes(in);
    showTip(kFailedText);
  } else if (hero && hero->GetBase()) {
    const uint64_t newUid = in.U64();
    in.Skip(2);  // unused
    const uint64_t innateSkillUid = in.U64();
    replaceHero(*hero, newUid, innateSkillUid);
    hasNewHero = newUid != 0;
  }

  const Data::CItem* stones = g_player.GetItemById(kBreakthroughStone);
  if (stones) g_player.SetPile(stones->uid, stonesLeft);
  auto* screen = findWaitingScreen<CHeroPreTuPoLayer>();
  if (screen && hasNewHero) screen->onBreakthrough();
}

// --- Power transfer: a hero gets the experience of others, who disappear ---

// Handles the reply after a power transfer. One point of experience costs one silver.
void Recv_NGH_Hero_Feed(Net::Reader& in) {
  const uint64_t receiverUid = in.U64();
  deleteUsedHeroes(in);
  const uint32_t experience = in.U32();

  if (Data::CHero* receiver = g_player.GetHero(receiverUid)) receiver->LevelUp(experience);
  g_player.silver -= std::min(g_player.silver, experience);
  if (auto* screen = findWaitingScreen<CHeroChuanGongLayer>()) screen->onTransferred();
}

// Reads a hero's training values, which are parts of some of his properties (see CHero::kTrainedProperties). If a value
// has grown, also adds the growth to its property.
void readTrainingValues(Net::Reader& in, Data::CHero& hero) {
  for (size_t i = 0; i < Data::CHero::kTrainedProperties.size(); ++i) {
    const uint16_t property = in.U16();
    const uint16_t newValue = in.U16();
    const int growth = newValue - hero.GetHeroMatureValueByIndex(i);
    hero.SetHeroMatureValueByIndex(newValue, i);

    const bool isKnownProperty = property < hero.properties.size();
    if (growth > 0 && isKnownProperty) hero.properties[property] += static_cast<float>(growth);
  }
}

// Sets a hero's new level, and adds what his properties gain with each level.
void raiseToLevel(Data::CHero& hero, uint16_t newLevel) {
  const auto gainedLevels = static_cast<float>(newLevel - hero.GetLevel());
  for (size_t property = 0; property < Data::kGrowingProperties; ++property) {
    const float growthPerLevel = hero.GetModifyPropValue(property);
    hero.properties[property] += growthPerLevel * gainedLevels;
  }
  hero.SetLevel(newLevel);
}

// Handles another form of power transfer, which the client doesn't request. The message contains the new values of the
// hero who gets the experience.
void Recv_NGH_Hero_Transform(Net::Reader& in) {
  const uint64_t usedHeroUid = in.U64();
  const uint64_t receiverUid = in.U64();
  g_player.DestoryAssignItem(usedHeroUid, Data::EType::Hero);
  Data::CHero* receiver = g_player.GetHero(receiverUid);
  if (!receiver) return;

  // The bonuses of the primordial spirit depend on its level and experience. So the former bonuses are subtracted
  // before these values change, and the new ones are added afterwards.
  receiver->ApplySpiritBonus(Data::CHero::kSubtract);
  const uint16_t newLevel = in.U16();
  raiseToLevel(*receiver, newLevel);
  receiver->experience = in.U32();
  receiver->spiritLevel = in.U8();
  receiver->spiritExperience = in.I32();
  receiver->potential = in.U16();
  receiver->ApplySpiritBonus(Data::CHero::kAdd);
  readTrainingValues(in, *receiver);

  if (auto* screen = findWaitingScreen<CHeroChuanGongLayer>()) {
    // Clears the receiver on the page, but keeps the heroes that the player has chosen to use up.
    constexpr uint64_t kNoReceiver = 0;
    screen->Initialize(kNoReceiver, screen->consumedUids());
    screen->onTransferred();
  }
}

// --- Attribute training and aptitude training ---

// Subtracts aptitude trainings from the numbers of free trainings and of trainings for ingots that are left today. Free
// trainings are used up first. The server doesn't send the new numbers after a training.
void countAptitudeTrainings(uint16_t trainings) {
  const uint16_t freeTrainings = std::min(trainings, g_player.freeAptitudeTrainingsLeft);
  const auto ingotTrainings = static_cast<uint16_t>(trainings - freeTrainings);
  g_player.freeAptitudeTrainingsLeft -= freeTrainings;
  g_player.ingotAptitudeTrainingsLeft -= std::min(ingotTrainings, g_player.ingotAptitudeTrainingsLeft);
}

// Adds attribute trainings that the player has paid with silver to the number of today's trainings.
void countSilverTrainings(size_t trainings) {
  constexpr size_t kMostPerDay = 500;
  const size_t sum = g_player.silverTrainingsToday + trainings;
  g_player.silverTrainingsToday = static_cast<uint16_t>(std::min(sum, kMostPerDay));
}

// Reads the new size of a pile whose items were the price of a training. Updates the pile, and shows how many items
// were used.
void updateUsedPile(Net::Reader& in) {
  const uint64_t pileUid = in.U64();
  in.Skip(1);  // unused
  const uint32_t itemsLeft = in.U32();

  // SetPile deletes an empty pile, so the name must be copied before.
  const Data::CItem* pile = g_player.GetItem(pileUid);
  const std::string name = pile ? pile->GetItemName() : "";
  const uint32_t usedItems = g_player.SetPile(pileUid, itemsLeft);
  if (usedItems == 0) return;

  constexpr int kFontSize = 30;
  constexpr bool kHasBackground = true, kIsOutlined = true;
  ShowSystemTips(formatText("%s - %d", name, usedItems), TipLine::Loss, kFontSize, kHasBackground, kIsOutlined);
}

// Handles the reply to a request for attribute trainings or aptitude trainings. The message contains the result of each
// attribute training, but no results of aptitude trainings.
void Recv_NGH_Hero_Mature(Net::Reader& in) {
  constexpr uint8_t kForSilver = 1;  // mode of attribute training
  const uint8_t mode = in.U8();
  const uint8_t resultCount = in.U8();
  const auto results = in.Records<_SHeroMature>(resultCount);

  if (const auto* aptitudeTraining = findRequestContext<AptitudeTraining>()) {
    countAptitudeTrainings(aptitudeTraining->times);
    showHeroChanges();
  } else if (mode == kForSilver) {
    countSilverTrainings(results.size());
  }

  const bool wereItemsUsed = in.U8() == 1;  // in place of ingots
  if (wereItemsUsed) updateUsedPile(in);

  const auto* attributeTraining = findRequestContext<AttributeTraining>();
  if (attributeTraining && !results.empty()) openOrReplace<CMercenaryOptResult>(attributeTraining->uid, results);
}

// --- Special training: the server offers new values of five properties, which the player accepts or not ---

// Handles the new values that a special training offers for a hero. The server sends all offers again at each login, so
// the client must ignore those that the player has declined.
void Recv_NGH_Hero_Enhance_Preview(Net::Reader& in) {
  const uint64_t heroUid = in.U64();
  if (!g_player.GetHero(heroUid)) return;

  constexpr size_t kOfferedValues = 5;
  std::array<uint8_t, kOfferedValues> offer{};
  for (uint8_t& value : offer) {
    value = in.U8();
  }
  const auto declinedOffer = Data::g_declinedOffers.find(heroUid);
  const bool wasDeclined = declinedOffer != Data::g_declinedOffers.end() && declinedOffer->second == offer;
  if (!wasDeclined) Data::g_heroes.specialTrainingOffers[heroUid] = offer;
}

// Handles the reply after the player has accepted the values that a special training has offered. They are in the
// request's context.
void Recv_NGH_Hero_Enhance_Ensure(Net::Reader&) {
  if (const auto* accepted = findRequestContext<AcceptedSpecialTraining>()) {
    const uint64_t heroUid = accepted->hero.uid;
    if (Data::CHero* hero = g_player.GetHero(heroUid)) hero->specialTraining = accepted->values;

    // Removes the accepted offer, but keeps a newer one that has arrived in the meantime.
    auto& offers = Data::g_heroes.specialTrainingOffers;
    const auto offer = offers.find(heroUid);
    if (offer != offers.end() && offer->second == accepted->values) offers.erase(offer);
  }
  showHeroChanges();
}

// --- Properties ---

// Handles the properties of a hero, which the server sends whenever they have changed. The message also lists the
// points from his attribute training separately, although the properties include them already.
void Recv_NGH_Hero_All_Props(Net::Reader& in) {
  const uint64_t heroUid = in.U64();
  Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return;

  for (int32_t& attribute : hero->attributes) {
    attribute = in.I32();
  }
  std::array<float, Data::kHeroProperties> properties{};
  for (float& property : properties) {
    property = in.F32();
  }
  hero->SetProperties(properties);
  Logger::LogInfo("调用NGH_Hero_All_Props 接收接口");
}

// Messages that the client doesn't use. The last two belong to previews of attribute training, for which the client has
// no screen.
constexpr Handler Recv_NGH_NONE = ignore;
constexpr Handler Recv_NGH_Hero_Mature_Preview = ignore;
constexpr Handler Recv_NGH_Hero_Mature_Ensure = ignore;

}  // namespace

void initialize_NMT_GS_HERO(MessageTable& table) {
  table.Register(0, Recv_NGH_NONE);
  table.Register(1, Recv_NGH_Hero_Evolution);
  table.Register(2, Recv_NGH_Hero_Move);
  table.Register(3, Recv_NGH_Hero_Transform);
  table.Register(4, Recv_NGH_Hero_Mature);
  table.Register(5, Recv_NGH_Hero_Mature_Preview);
  table.Register(6, Recv_NGH_Hero_Mature_Ensure);
  table.Register(7, Recv_NGH_Hero_Aptitude);
  table.Register(8, Recv_NGH_Hero_Breakthrough);
  table.Register(9, Recv_NGH_Hero_Feed);
  table.Register(10, Recv_NGH_Hero_All_Props);
  table.Register(11, Recv_NGH_Hero_Enhance_Preview);
  table.Register(12, Recv_NGH_Hero_Enhance_Ensure);
}

}  // namespace Halvorn::GameNet
