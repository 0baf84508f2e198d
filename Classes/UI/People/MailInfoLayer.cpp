#include "Classes/UI/People/MailInfoLayer.h"

#include <algorithm>
#include <iterator>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Mail.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;

// Returns the mail, or null if the player doesn't have it any more: a new mail can replace an old one.
const GameNet::_SDBMail* findMail(uint32_t mailId) {
  const auto mail = g_player.mails.find(mailId);
  return mail == g_player.mails.end() ? nullptr : &mail->second;
}

// Returns the object or the ingots in one of the places for attachments. Returns a Thing of the kind None if the place
// is empty, or if its kind isn't known in mails.
Thing convertAttachment(const GameNet::_SMailGoods& goods) {
  constexpr uint8_t kIngots = 14;  // differs from Thing::Ingots
  if (goods.id == 0) return {};

  const bool isObject = goods.kind >= Thing::Item && goods.kind <= Thing::Skill;
  if (isObject) return {.kind = goods.kind, .id = goods.id, .count = goods.count};
  if (goods.kind == kIngots) return {.kind = Thing::Ingots, .id = goods.id, .count = goods.count};
  return {};
}

}  // namespace

std::vector<Thing> attachmentsOf(const GameNet::_SDBMail& mail) {
  constexpr Thing::Kind kCurrencies[] = {Thing::Ingots, Thing::Silver, Thing::Honour, Thing::ForgePoints};
  std::vector<Thing> attachments;
  for (size_t i = 0; i < std::size(kCurrencies); ++i) {
    if (mail.amounts[i] > 0) attachments.push_back({.kind = kCurrencies[i], .count = mail.amounts[i]});
  }
  for (const GameNet::_SMailGoods& goods : mail.goods) {
    const Thing attachment = convertAttachment(goods);
    if (attachment.kind != Thing::None) attachments.push_back(attachment);
  }
  return attachments;
}

CMailInfoLayer::CMailInfoLayer() { onClick("OnBtn_Get_Click", &CMailInfoLayer::OnBtn_Get_Click); }

void CMailInfoLayer::Initialize(uint32_t mailId) {
  mailId_ = mailId;
  const GameNet::_SDBMail* mail = findMail(mailId);
  if (!mail) return;

  const std::vector<Thing> attachments = attachmentsOf(*mail);
  showAttachments(attachments);

  // The request marks a mail without attachments as read.
  if (attachments.empty() && !mail->taken) GameNet::requestMailOpening(mailId);
}

void CMailInfoLayer::updateLayer() {
  const GameNet::_SDBMail* mail = findMail(mailId_);
  if (!mail) return removeFromParent();

  mMailTitle->setText(GameNet::textOf(mail->title));
  m_pSpriteTitleBG->setVisible(!mMailTitle->text().empty());
  mMailInfo->setText(GameNet::textOf(mail->text));

  const bool hasAttachments = !mail->taken && !attachmentsOf(*mail).empty();
  if (!hasAttachments) hideAttachments();
}

void CMailInfoLayer::showAttachments(const std::vector<Thing>& attachments) {
  constexpr float kCellWidth = 124;
  constexpr float kIconY = 66, kNameY = 12;
  constexpr size_t kVisibleCells = 3;
  const bool canScroll = attachments.size() > kVisibleCells;
  p_arrowLeft->setVisible(canScroll);
  p_arrowRight->setVisible(canScroll);

  // A few attachments are in the middle.
  const float cellsWidth = kCellWidth * static_cast<float>(attachments.size());
  const float margin = std::max(0.0f, (goods->size().width - cellsWidth) / 2);
  goods->setContentSize({std::max(cellsWidth, goods->size().width), goods->size().height});

  float x = kCellWidth / 2 + margin;
  for (const Thing& attachment : attachments) {
    const auto icon = engine::Node::create();
    icon->setPosition(x, kIconY);
    showThing(icon, attachment);

    const ThingLook look = lookOf(attachment);
    const auto name = engine::Label::create(look.name, "Song Bold", 16);
    name->setAnchor(0.5f, 0.5f);
    name->setPosition(x, kNameY);
    name->setColor(nameColor(look));
    shrinkToWidth(name, kCellWidth - 8);

    goods->content()->addChild(icon);
    goods->content()->addChild(name);
    x += kCellWidth;
  }
}

void CMailInfoLayer::hideAttachments() {
  mBtnGet->setVisible(false);
  goods->setVisible(false);
  p_arrowLeft->setVisible(false);
  p_arrowRight->setVisible(false);

  // The other button moves to the middle, where the title is, too.
  mBtnReturn->setX(mMailTitle->position().x);
}

void CMailInfoLayer::OnBtn_Get_Click() {
  const GameNet::_SDBMail* mail = findMail(mailId_);
  if (isWaitingForReply() || !mail) return;
  playClickSound();
  GameNet::requestMailOpening(mailId_);

  report("领取邮件");
  // Only silver is reported, although the function is meant for ingots. Nothing shows the reason.
  const int32_t silver = mail->amounts[1];
  if (silver != 0) {
    analytics::reportReward(formatText("%s-%s", "邮件", GameNet::textOf(mail->title)), silver);
  }
}

}  // namespace Halvorn
