#include "Classes/UI/Heroes/HeroChuanGongLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/HeroListing.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "Classes/UI/Heroes/SpareHeroes.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t powerTransfer = 1644, combatPower = 414, chooseReceiver = 398, levelLimitReached = 593,
                   noHeroToConsume = 601, chooseConsumedHeroes = 2194, confirmTransfer = 602, rareHeroes = 2232,
                   gainedLevels = 595;
}

// --- Choice of the consumed heroes by the game ---

// Returns the heroes that the game can choose for this receiver, the first choice first. Never returns rare heroes, and
// returns heroes that are worth keeping only if there are no others.
std::vector<uint64_t> candidatesFor(const Data::CHero& receiver) {
  auto candidates = allHeroesWeakestFirst();
  std::erase_if(candidates,
                [&receiver](const Data::CHero* hero) { return !isSpare(*hero) || hero == &receiver || isRare(*hero); });

  // Puts the trained heroes last, so that the game chooses a partner's duplicates before them.
  std::ranges::stable_partition(candidates, [](const Data::CHero* hero) { return !isTrained(*hero); });

  // A partner may need a hero for the next breakthrough, if the player gives away too many others. So each hero is
  // checked together with the dispensable heroes before him.
  std::vector<uint64_t> dispensableUids;
  std::vector<uint64_t> uidsWorthKeeping;
  for (const Data::CHero* hero : candidates) {
    std::vector<uint64_t> givenAwayUids = dispensableUids;
    givenAwayUids.push_back(hero->uid);
    if (isWorthKeeping(*hero, givenAwayUids)) {
      uidsWorthKeeping.push_back(hero->uid);
    } else {
      dispensableUids.push_back(hero->uid);
    }
  }
  return dispensableUids.empty() ? uidsWorthKeeping : dispensableUids;
}

// Chooses the first candidates, until they have all experience that the receiver can gain. Stops earlier if the player
// can't pay for another hero, or if the transfer is full.
std::vector<uint64_t> chooseAffordable(const std::vector<uint64_t>& candidateUids, int64_t highestGain) {
  std::vector<uint64_t> chosenUids;
  int64_t experience = 0;
  for (const uint64_t uid : candidateUids) {
    experience += totalExperienceOf({uid});
    const int64_t price = std::min(experience, highestGain);  // one silver for each gained point
    if (!hasSilver(price)) break;

    chosenUids.push_back(uid);
    const bool isEnoughExperience = experience >= highestGain;
    const bool isTransferFull = chosenUids.size() == kMostConsumedHeroes;
    if (isEnoughExperience || isTransferFull) break;
  }
  return chosenUids;
}

}  // namespace

CHeroChuanGongLayer::CHeroChuanGongLayer() {
  onClick("OnBtn_Receiver_Click", [this](engine::Node*) {
    playClickSound();
    openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Receiver, .pickedUids = {receiverUid_}});
  });
  onClick("OnBtn_Icon_Click", [this](engine::Node*) {
    playClickSound();
    openPage<CHeroGenHuanLayer>(
        HeroPicking{.purpose = HeroPicking::ConsumedHeroes, .pickedUids = consumedUids_, .receiverUid = receiverUid_});
  });
  onClick("OnBtn_PutAll_Click", &CHeroChuanGongLayer::OnBtn_PutAll_Click);
  onClick("OnBtn_Contribute_Click", &CHeroChuanGongLayer::OnBtn_Contribute_Click);
}

void CHeroChuanGongLayer::Initialize(uint64_t receiverUid, std::vector<uint64_t> consumedUids) {
  receiverUid_ = receiverUid;
  consumedUids_ = std::move(consumedUids);
}

// Lets the gain in the experience bar blink, and also the plus signs on the places for consumed heroes.
void CHeroChuanGongLayer::onNodeLoaded() {
  using namespace engine::act;
  constexpr float kFadeSeconds = 1;
  const auto blinking = forever(sequence(fadeIn(kFadeSeconds), fadeOut(kFadeSeconds)));
  m_NextExpPic->run(blinking);
  for (const auto& plusSign : plusSigns_) {
    plusSign->run(blinking);
  }
}

// --- Drawing the page ---

void CHeroChuanGongLayer::updateLayer() {
  // Since the player chose the consumed heroes, he may have lost some of them, or put them into the lineup.
  std::erase_if(consumedUids_, [](uint64_t uid) {
    const Data::CHero* hero = g_player.GetHero(uid);
    return !hero || !isSpare(*hero);
  });

  const TransferResult result = previewTransfer(receiverUid_, consumedUids_);
  if (const Data::CHero* hero = g_player.GetHero(receiverUid_)) {
    showReceiver(*hero, result);
  } else {
    showNoReceiver();
  }

  const int64_t price = result.experience;  // one silver for each point
  mAddVal->setText(std::to_string(result.experience));
  m_pCostCoin->setText(std::to_string(price));
  setGreenOrRed(m_pCostCoin, hasSilver(price));
  showConsumedHeroes();

  if (mustShowGains_) {
    mustShowGains_ = false;
    showGains();
  }
}

void CHeroChuanGongLayer::showReceiver(const Data::CHero& hero, const TransferResult& result) {
  constexpr float kNameWidth = 180;
  nobody->setVisible(false);
  showHead(receiver, HeroLook::of(hero));
  mTTFName1->setText(hero.GetItemName());
  shrinkToWidth(mTTFName1, kNameWidth);
  showQuality(mMainQuality, stars, hero.GetQuality(), kMostStarsInRow);
  mTTFZL1->setText(formatText("%s %d", GameString(texts::combatPower), hero.GetHeroZhanLi()));

  const bool reachesNewLevel = result.level > hero.GetLevel();
  mLevel1->setText(formatText("Lv.%d", hero.GetLevel()));
  mLevel2->setText(reachesNewLevel ? formatText("Lv.%d", result.level) : "");
  m_NowExpPic->setPercent(result.progressBefore * 100);
  m_NextExpPic->setPercent(result.progressAfter * 100);
}

void CHeroChuanGongLayer::showNoReceiver() {
  nobody->setVisible(true);
  showHead(receiver, HeroLook{});
  showQuality(mMainQuality, stars, kNoQuality);
  mTTFName1->setText("");
  mTTFZL1->setText("");
  mLevel1->setText("");
  mLevel2->setText("");
  m_NowExpPic->setPercent(0);
  m_NextExpPic->setPercent(0);
}

// Shows the heads of the consumed heroes. The other places stay empty.
void CHeroChuanGongLayer::showConsumedHeroes() {
  for (size_t i = 0; i < consumedHeads_.size(); ++i) {
    const Data::CHero* hero = i < consumedUids_.size() ? g_player.GetHero(consumedUids_[i]) : nullptr;
    showHead(consumedHeads_[i], hero ? HeroLook::of(*hero) : HeroLook{});
  }
}

// --- Choosing heroes, and requesting the transfer ---

// Returns the receiver if he can get experience. Otherwise shows the reason as a tip, and returns null.
const Data::CHero* CHeroChuanGongLayer::requireReceiver() const {
  const Data::CHero* hero = g_player.GetHero(receiverUid_);
  if (!hero) {
    showTip(texts::chooseReceiver);
    return nullptr;
  }
  if (isAtLevelLimit(*hero)) {
    showTip(texts::levelLimitReached);
    return nullptr;
  }
  return hero;
}

// Lets the game choose the consumed heroes, in place of those that the player has chosen himself.
void CHeroChuanGongLayer::OnBtn_PutAll_Click() {
  playClickSound();
  const Data::CHero* hero = requireReceiver();
  if (!hero) return;

  const std::vector<uint64_t> candidateUids = candidatesFor(*hero);
  if (candidateUids.empty()) return showTip(texts::noHeroToConsume);
  std::vector<uint64_t> chosenUids = chooseAffordable(candidateUids, gainableExperience(*hero));
  if (chosenUids.empty()) return showTip(kTooLittleSilver);

  consumedUids_ = std::move(chosenUids);
  updateLayer();
}

// Requests the transfer. If the player may want to keep some of the consumed heroes, asks for a confirmation first.
void CHeroChuanGongLayer::OnBtn_Contribute_Click() {
  playClickSound();
  if (!requireReceiver()) return;
  if (consumedUids_.empty()) return showTip(texts::chooseConsumedHeroes);

  const std::string warning = formatLossWarning(consumedUids_, {.text = texts::rareHeroes, .appliesTo = isRare});
  if (warning.empty()) return requestTransfer();
  // After the confirmation, cfContribute requests the transfer.
  showConfirmationBox({.text = gameText(texts::confirmTransfer, warning),
                       .title = GameString(texts::powerTransfer),
                       .yes = [held = engine::Ref(this)] { held->cfContribute(); }});
}

// Requests the transfer if the player has enough silver.
void CHeroChuanGongLayer::requestTransfer() {
  constexpr const char* kAnalyticsName = "宠物献祭";

  // The player may have lost the heroes while the confirmation box was open.
  const Data::CHero* hero = g_player.GetHero(receiverUid_);
  if (!hero || consumedUids_.empty() || isWaitingForReply()) return;

  const int64_t price = previewTransfer(receiverUid_, consumedUids_).experience;
  if (!requireSilver(price)) return;

  // After the transfer, showGains compares the receiver's new level and properties with these.
  formerValues_.level = hero->GetLevel();
  for (size_t i = 0; i < kShownProperties.size(); ++i) {
    const size_t property = kShownProperties[i];
    formerValues_.properties[i] = wholeValue(hero->properties, property);
  }
  report(kAnalyticsName);
  GameNet::requestPowerTransfer(receiverUid_, consumedUids_);
}

// --- After the transfer ---

// Plays an effect. Only the next refresh shows the receiver's gains, because the server sends his new properties after
// this reply.
void CHeroChuanGongLayer::onTransferred() {
  constexpr int kTransferEffect = 907;
  UIExt::playEffect(*this, kTransferEffect, {240, 512});
  mustShowGains_ = true;
}

// Shows how many levels the receiver has gained, and how much his properties have risen. Does nothing if he hasn't
// reached a new level.
void CHeroChuanGongLayer::showGains() {
  constexpr engine::Color kLevelColor{237, 228, 181};
  constexpr engine::Color kPropertyColor{78, 255, 0};
  const Data::CHero* hero = g_player.GetHero(receiverUid_);
  if (!hero || hero->GetLevel() <= formerValues_.level) return;

  const int gainedLevels = hero->GetLevel() - formerValues_.level;
  std::vector<TipLine> lines = {{gameText(texts::gainedLevels, gainedLevels), kLevelColor}};
  for (size_t i = 0; i < kShownProperties.size(); ++i) {
    const size_t property = kShownProperties[i];
    const int64_t gained = wholeValue(hero->properties, property) - formerValues_.properties[i];
    if (gained <= 0) continue;
    lines.push_back({formatText("%s +%d", GameString(propertyText(property)), gained), kPropertyColor});
  }
  ShowTipLines(lines);
}

}  // namespace Halvorn
