#include "Classes/UI/Heroes/HeroChuanGongLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/ShaixuanLayer.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Heroes.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/PowerTransfer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t title = 1644, noReceiver = 398, isFull = 593, levels = 595, nobody = 601, sure = 602,
                   silverShort = 435, nothingGiven = 2194, rare = 2232;
}

constexpr std::array<size_t, 4> kToldProperties = {Data::PROPERTY_STAMINA, Data::PROPERTY_STRENGTH,
                                                   Data::PROPERTY_ENERGY, Data::PROPERTY_LOW_ATTACK};
constexpr std::array<uint32_t, 4> kToldNames = {639, 636, 641, 642};

}  // namespace

CHeroChuanGongLayer::CHeroChuanGongLayer() {
  onClick("OnBtn_Receiver_Click", [this](engine::Node*) {
    playClickSound();
    openPage<CHeroGenHuanLayer>(HeroPicking{.purpose = HeroPicking::Receiver, .before = {receiver_}});
  });
  onClick("OnBtn_Icon_Click", [this](engine::Node*) {
    playClickSound();
    openPage<CHeroGenHuanLayer>(
        HeroPicking{.purpose = HeroPicking::Material, .before = material_, .receiver = receiver_});
  });
  onClick("OnBtn_PutAll_Click", &CHeroChuanGongLayer::OnBtn_PutAll_Click);
  onClick("OnBtn_Contribute_Click", &CHeroChuanGongLayer::OnBtn_Contribute_Click);
}

void CHeroChuanGongLayer::Initialize(uint64_t receiver, std::vector<uint64_t> material) {
  receiver_ = receiver;
  material_ = std::move(material);
}

void CHeroChuanGongLayer::onNodeLoaded() {
  using namespace engine::act;
  const auto breathing = forever(sequence(fadeIn(1), fadeOut(1)));
  m_NextExpPic->run(breathing);
  for (const auto& mark : marks_) {
    mark->run(breathing);
  }
}

void CHeroChuanGongLayer::fed() {
  UIExt::playEffect(*this, 907, {240, 512});
  isFed_ = true;
}

void CHeroChuanGongLayer::updateLayer() {
  std::erase_if(material_, [](uint64_t uid) {
    const Data::CHero* hero = g_player.GetHero(uid);
    return !hero || !isSpare(*hero);
  });
  const Data::CHero* hero = g_player.GetHero(receiver_);
  const TransferResult result = transferTo(receiver_, material_);
  showHead(receiver, hero ? HeroLook::of(*hero) : HeroLook{});
  mTTFName1->setText(hero ? hero->GetItemName() : "");
  nobody->setVisible(!hero);
  shrinkToWidth(mTTFName1, 180);
  showQuality(mMainQuality, stars, hero ? hero->GetQuality() : 0, kStarsInLists);
  mLevel1->setText(hero ? formatText("Lv.%d", hero->GetLevel()) : "");
  mLevel2->setText(hero && result.level > hero->GetLevel() ? formatText("Lv.%d", result.level) : "");
  mTTFZL1->setText(hero ? formatText("%s %d", GameString(414), hero->GetHeroZhanLi()) : "");
  mAddVal->setText(std::to_string(result.experience));
  m_pCostCoin->setText(std::to_string(result.experience));
  setGreenOrRed(m_pCostCoin, hasSilver(result.experience));
  m_NowExpPic->setPercent(result.before * 100);
  m_NextExpPic->setPercent(hero ? result.after * 100 : 0);
  for (size_t i = 0; i < kSlots; ++i) {
    const Data::CHero* given = i < material_.size() ? g_player.GetHero(material_[i]) : nullptr;
    showHead(slots_[i], given ? HeroLook::of(*given) : HeroLook{});
  }
  if (std::exchange(isFed_, false)) LevelUp();  // his new strength has come behind the answer
}

// The weakest first; who would be missed only when there is nobody else. No more than the receiver can take and the
// silver pays for.
void CHeroChuanGongLayer::OnBtn_PutAll_Click() {
  playClickSound();
  const Data::CHero* hero = g_player.GetHero(receiver_);
  if (!hero) return showTip(texts::noReceiver);
  if (isFull(*hero)) return showTip(texts::isFull);
  const int64_t room = transferRoom(*hero);
  auto others = sortedHeroes(heroQualityMask(kAllQualities), HeroOrder::WeakestFirst);
  std::erase_if(others,
                [hero](const Data::CHero* other) { return !isSpare(*other) || other == hero || isRare(*other); });
  std::ranges::stable_partition(others,
                                [](const Data::CHero* other) { return !isTrained(*other) && !hasGrown(*other); });
  std::vector<uint64_t> order, missed;
  for (const Data::CHero* other : others) {
    order.push_back(other->uid);
    if (!isMissed(*other, order)) continue;
    order.pop_back();
    missed.push_back(other->uid);
  }
  if (order.empty()) order = std::move(missed);
  std::vector<uint64_t> material;
  int64_t worth = 0;
  for (const uint64_t other : order) {
    const int64_t more = worth + transferWorth({other});
    if (!hasSilver(std::min(more, room))) {
      if (material.empty()) return showTip(texts::silverShort);
      break;
    }
    material.push_back(other);
    worth = more;
    if (worth >= room || material.size() == kSlots) break;
  }
  if (material.empty()) return showTip(texts::nobody);
  material_ = std::move(material);
  updateLayer();
}

void CHeroChuanGongLayer::OnBtn_Contribute_Click() {
  playClickSound();
  const Data::CHero* hero = g_player.GetHero(receiver_);
  if (!hero) return showTip(texts::noReceiver);
  if (isFull(*hero)) return showTip(texts::isFull);
  if (material_.empty()) return showTip(texts::nothingGiven);
  const std::string missed = missedAmong(material_, texts::rare, isRare);
  if (missed.empty()) return cfContribute();
  showConfirmationBox({.text = gameText(texts::sure, missed),
                       .title = GameString(texts::title),
                       .yes = [held = engine::Ref(this)] { held->cfContribute(); }});
}

void CHeroChuanGongLayer::cfContribute() {
  const Data::CHero* hero = g_player.GetHero(receiver_);
  if (!hero || material_.empty() || isWaitingForReply()) return;
  if (!requireSilver(transferTo(hero->uid, material_).experience)) return;
  before_.level = hero->GetLevel();
  for (size_t i = 0; i < kToldProperties.size(); ++i) {
    before_.properties[i] = static_cast<int64_t>(hero->properties[kToldProperties[i]]);
  }
  report("宠物献祭");
  GameNet::requestPowerTransfer(hero->uid, material_);
}

// What the receiver has gained rises over him.
void CHeroChuanGongLayer::LevelUp() {
  const Data::CHero* hero = g_player.GetHero(receiver_);
  if (!hero || hero->GetLevel() <= before_.level) return;
  constexpr engine::Color kGain{78, 255, 0};
  std::vector<TipLine> lines = {{gameText(texts::levels, hero->GetLevel() - before_.level), {237, 228, 181}}};
  for (size_t i = 0; i < kToldProperties.size(); ++i) {
    const int64_t gained = static_cast<int64_t>(hero->properties[kToldProperties[i]]) - before_.properties[i];
    if (gained > 0) lines.push_back({formatText("%s +%d", GameString(kToldNames[i]), gained), kGain});
  }
  ShowTipLines(lines);
}

}  // namespace Halvorn
