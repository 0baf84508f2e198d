#include "Classes/UI/People/MailInfoLayer.h"

#include <algorithm>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Mail.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr Thing::Kind kAmounts[] = {Thing::Ingots, Thing::Silver, Thing::Honour, Thing::ForgePoints};

}  // namespace

std::vector<Thing> thingsIn(const GameNet::_SDBMail& mail) {
  constexpr uint8_t kIngots = 14;
  std::vector<Thing> things;
  for (size_t i = 0; i < std::size(kAmounts); ++i) {
    if (mail.amounts[i] > 0) things.push_back({.kind = kAmounts[i], .count = mail.amounts[i]});
  }
  for (const GameNet::_SMailGoods& goods : mail.goods) {
    const bool isObject = goods.kind >= Thing::Item && goods.kind <= Thing::Skill;
    if (goods.id == 0 || (!isObject && goods.kind != kIngots)) continue;
    things.push_back({.kind = isObject ? goods.kind : int32_t{Thing::Ingots}, .id = goods.id, .count = goods.count});
  }
  return things;
}

CMailInfoLayer::CMailInfoLayer() { onClick("OnBtn_Get_Click", &CMailInfoLayer::OnBtn_Get_Click); }

void CMailInfoLayer::Initialize(uint32_t mail) {
  mail_ = mail;
  const auto opened = g_player.mails.find(mail);
  if (opened == g_player.mails.end()) return;
  const std::vector<Thing> things = thingsIn(opened->second);
  showGoods(things);
  if (things.empty() && !opened->second.taken) GameNet::requestMailOpening(mail);  // it only wants to be read
}

void CMailInfoLayer::updateLayer() {
  const auto mail = g_player.mails.find(mail_);
  if (mail == g_player.mails.end()) return removeFromParent();  // another one has come in its place
  mMailTitle->setText(GameNet::textOf(mail->second.title));
  m_pSpriteTitleBG->setVisible(!mMailTitle->text().empty());
  mMailInfo->setText(GameNet::textOf(mail->second.text));
  if (!mail->second.taken && !thingsIn(mail->second).empty()) return;
  mBtnGet->setVisible(false);
  goods->setVisible(false);
  p_arrowLeft->setVisible(false);
  p_arrowRight->setVisible(false);
  mBtnReturn->setX(mMailTitle->position().x);  // alone in the middle
}

void CMailInfoLayer::showGoods(const std::vector<Thing>& things) {
  constexpr float kCard = 124, kIconAt = 66, kNameAt = 12;
  constexpr size_t kInView = 3;
  p_arrowLeft->setVisible(things.size() > kInView);
  p_arrowRight->setVisible(things.size() > kInView);
  const float width = kCard * static_cast<float>(things.size());
  goods->setContentSize({std::max(width, goods->size().width), goods->size().height});
  float x = kCard / 2 + std::max(0.0f, (goods->size().width - width) / 2);
  for (const Thing& thing : things) {
    const auto icon = engine::Node::create();
    icon->setPosition(x, kIconAt);
    showThing(icon, thing);
    const auto name = engine::Label::create(lookOf(thing).name, "Song Bold", 16);
    name->setAnchor(0.5f, 0.5f);
    name->setPosition(x, kNameAt);
    name->setColor(nameColor(lookOf(thing)));
    shrinkToWidth(name, kCard - 8);
    goods->content()->addChild(icon);
    goods->content()->addChild(name);
    x += kCard;
  }
}

void CMailInfoLayer::OnBtn_Get_Click() {
  const auto opened = g_player.mails.find(mail_);
  if (isWaitingForReply() || opened == g_player.mails.end()) return;
  playClickSound();
  const GameNet::_SDBMail& mail = opened->second;
  GameNet::requestMailOpening(mail_);
  report("领取邮件");
  if (mail.amounts[1] != 0) {
    analytics::reportReward(formatText("%s-%s", "邮件", GameNet::textOf(mail.title)), mail.amounts[1]);
  }
}

}  // namespace Halvorn
