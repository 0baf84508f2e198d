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

// Returns the objects or ingots in a slot for attachments. Returns a Thing of the kind None if the slot is empty, or if
// mails can't contain this kind of thing.
Thing convertAttachment(const GameNet::_SMailGoods& goods) {
  constexpr uint8_t kIngots = 14;  // differs from Thing::Ingots
  const bool isSlotEmpty = goods.id == 0;
  if (isSlotEmpty) return {};

  const bool isObject = goods.kind >= Thing::Item && goods.kind <= Thing::Skill;
  if (isObject) return {.kind = goods.kind, .id = goods.id, .count = goods.count};
  if (goods.kind == kIngots) return {.kind = Thing::Ingots, .id = goods.id, .count = goods.count};
  return {};
}

}  // namespace

std::vector<Thing> attachmentsOf(const GameNet::_SDBMail& mail) {
  // The currencies in the order of _SDBMail::amounts.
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

  // A mail counts as read once the player has claimed its attachments. If it has none, the same request only marks the
  // mail as read.
  const bool isRead = mail->taken != 0;
  if (attachments.empty() && !isRead) GameNet::requestMailOpening(mailId);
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
  constexpr float kCellWidth = 124, kNameWidth = 116;
  constexpr float kIconY = 66, kNameY = 12;
  constexpr size_t kVisibleCells = 3;
  const bool canScroll = attachments.size() > kVisibleCells;
  p_arrowLeft->setVisible(canScroll);
  p_arrowRight->setVisible(canScroll);

  // If all attachments fit, they are centred.
  const float cellsWidth = kCellWidth * static_cast<float>(attachments.size());
  const engine::Size window = goods->size();
  const float margin = std::max(0.0f, (window.width - cellsWidth) / 2);
  goods->setContentSize({std::max(cellsWidth, window.width), window.height});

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
    shrinkToWidth(name, kNameWidth);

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

  // The remaining button moves to the middle of the popup.
  const float middle = mMailTitle->position().x;
  mBtnReturn->setX(middle);
}

void CMailInfoLayer::OnBtn_Get_Click() {
  const GameNet::_SDBMail* mail = findMail(mailId_);
  if (isWaitingForReply() || !mail) return;
  playClickSound();
  GameNet::requestMailOpening(mailId_);

  report("领取邮件");
  // For an unknown reason, only the silver is reported, although reportReward is meant for ingots.
  constexpr size_t kSilver = 1;  // index in _SDBMail::amounts
  const int32_t silver = mail->amounts[kSilver];
  if (silver != 0) {
    analytics::reportReward(formatText("%s-%s", "邮件", GameNet::textOf(mail->title)), silver);
  }
}

}  // namespace Halvorn
