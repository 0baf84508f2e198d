// Mails. The game sends them to players, often with things attached, which the player claims once. A new player finds
// four mails. Each mail is deleted 30 days after the player has received it.
#include <algorithm>
#include <span>
#include <string_view>
#include <utility>

#include "peer/Area.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// Sub ids of the requests and messages. The replies have the sub ids of their requests.
enum MailMessage : uint8_t {
  AllMails = 1,
  NewMail = 2,
  ClaimThings = 3,
  DeleteMail = 4,
};

constexpr int kDaysUntilDeletion = 30;
constexpr size_t kMaxObjects = 4;  // attached to one mail

// The mails of a role.
struct Mailbox {
  static constexpr const char* kName = "mailbox";
  std::vector<Mail> mails;
  uint32_t last = 0;  // id of the newest mail
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mailbox, mails, last)
};

// --- Storing mails ---

// Adds a mail to the role's mailbox, and returns it with its id.
const Mail& storeMail(Role& role, Mail mail) {
  Mailbox& mailbox = role.state<Mailbox>();
  ++mailbox.last;
  mail.id = mailbox.last;
  return mailbox.mails.emplace_back(std::move(mail));
}

// Marks the new mails as known to the player. The days until their deletion count from now on.
void markAsKnown(const World& world, Mailbox& mailbox) {
  for (Mail& mail : mailbox.mails) {
    if (mail.known) continue;
    mail.known = true;
    mail.until = world.today() + kDaysUntilDeletion;
  }
}

bool isExpired(const World& world, const Mail& mail) { return mail.until <= world.today(); }

// Returns whether the thing is an object, such as an item. Otherwise it is an amount of a currency.
bool isObject(const Thing& thing) { return thing.kind >= Thing::Item && thing.kind <= Thing::Hero; }

std::vector<Thing> addUpEqualThings(const std::vector<Thing>& things) {
  std::vector<Thing> sums;
  for (const Thing& thing : things) {
    const auto isEqual = [&](const Thing& sum) { return sum.kind == thing.kind && sum.id == thing.id; };
    const auto sum = std::ranges::find_if(sums, isEqual);
    if (sum == sums.end()) {
      sums.push_back(thing);
    } else {
      sum->count += thing.count;
    }
  }
  return sums;
}

// Returns the mail with some of the things attached, and further copies of the mail if it has no room for all objects.
std::vector<Mail> distributeThings(const Mail& mailWithoutThings, const std::vector<Thing>& things) {
  std::vector<Mail> mails{mailWithoutThings};
  size_t objects = 0;  // in the last mail
  for (const Thing& thing : things) {
    const bool isFull = isObject(thing) && objects == kMaxObjects;
    if (isFull) {
      mails.push_back(mailWithoutThings);
      objects = 0;
    }
    if (isObject(thing)) ++objects;
    mails.back().things.push_back(thing);
  }
  return mails;
}

// --- Sending mails ---

// Returns at most `maxSize` bytes of a UTF-8 text. If something is missing, the result ends with an ellipsis.
std::string shorten(const std::string& text, size_t maxSize) {
  constexpr std::string_view kEllipsis = "…";
  if (text.size() <= maxSize) return text;

  // The cut must be at the beginning of a character. All other bytes of a character begin with the bits 10.
  size_t size = maxSize - kEllipsis.size();
  while (size > 0 && (text[size] & 0xC0) == 0x80) {
    --size;
  }
  return text.substr(0, size).append(kEllipsis);
}

// Returns the 389 bytes that describe a mail.
Body mailRecord(const World& world, const Mail& mail) {
  constexpr size_t kRecordSize = 389;
  constexpr size_t kTitleSize = 36, kTextSize = 300;  // with the final zeros
  const auto daysUntilDeletion = static_cast<uint32_t>(mail.until - world.today());

  Body body;
  body.u32(mail.id).u32(daysUntilDeletion).u8(mail.taken);
  body.text(shorten(mail.title, kTitleSize - 1), kTitleSize).text(shorten(mail.text, kTextSize - 1), kTextSize);
  for (const Thing::Kind currency : {Thing::Ingots, Thing::Silver, Thing::Honour, Thing::ForgePoints}) {
    const auto thing = std::ranges::find(mail.things, currency, &Thing::kind);
    body.u32(thing == mail.things.end() ? 0 : thing->count);
  }

  size_t objects = 0;
  for (const Thing& thing : mail.things) {
    if (!isObject(thing) || objects == kMaxObjects) continue;
    body.u8(thing.kind).u16(thing.id).u32(thing.count);
    ++objects;
  }
  return body.to(kRecordSize);
}

void sendAllMails(Session& session) {
  constexpr size_t kMailsPerMessage = 10;
  std::span<const Mail> unsentMails = session.role->state<Mailbox>().mails;
  while (!unsentMails.empty()) {
    const auto mails = unsentMails.first(std::min(kMailsPerMessage, unsentMails.size()));
    unsentMails = unsentMails.subspan(mails.size());

    Body body;
    body.u8(static_cast<uint8_t>(mails.size()));
    for (const Mail& mail : mails) {
      body.raw(mailRecord(session.world, mail).bytes());
    }
    session.send(16, AllMails, body);
  }
}

// --- Requests ---

void claimThings(Session& session, Reader& request) {
  const uint32_t mailId = request.u32();
  std::vector<Mail>& mails = session.role->state<Mailbox>().mails;
  const auto mail = std::ranges::find(mails, mailId, &Mail::id);
  const bool isKnown = mail != mails.end();

  Transaction transaction(session);
  transaction.require(isKnown && !mail->taken, Refusal::NotPossible).withoutStats();
  if (isKnown) transaction.addReward(mail->things);
  if (!transaction.commit()) return;
  mail->taken = true;

  // The reply contains only objects. The currencies follow with the new balances.
  std::vector<Gain> objects = transaction.gains();
  std::erase_if(objects, [](const Gain& gain) { return !isObject(gain.thing); });
  Body reply;
  reply.u8(static_cast<uint8_t>(objects.size()));
  for (const Gain& object : objects) {
    reply.raw(reward(object).bytes());
  }
  session.send(16, ClaimThings, reply);
  transaction.sendBalances();
}

void deleteMail(Session& session, Reader& request) {
  const uint32_t mailId = request.u32();
  std::vector<Mail>& mails = session.role->state<Mailbox>().mails;
  const size_t deletedMails = std::erase_if(mails, [mailId](const Mail& mail) { return mail.id == mailId; });
  if (deletedMails == 0) return session.refuse(Refusal::NotPossible);
  session.send(16, DeleteMail, Body().u32(mailId));
}

// --- New players and new days ---

void addFirstMails(World&, Role& role) {
  storeMail(role, {.title = "初入江湖", .text = "少侠，镇上酒肆已备好薄酒，有空来坐坐。\n——掌柜"});
  storeMail(role,
            {.title = "江湖路远", .text = "山高路险，行走江湖要多交朋友：世界频道里有热心的前辈，帮派也在招贤纳士。"});
  storeMail(role, {.title = "师父的盘缠",
                   .text = "为师早年攒下的一点积蓄，你带着上路。酒莫要贪杯。",
                   .things = {silver(2000), ingots(20), item(500, 2)}});
  storeMail(
      role,
      {.title = "武林盟贺礼",
       .text = "恭贺少侠踏入江湖！武林盟备下薄礼七份，请笑纳。",
       .things = {
           ingots(30), silver(5000), {Thing::Honour, 0, 50}, item(500, 3), item(501, 2), item(502, 10), item(720)}});
}

void removeExpiredMails(Session& session) {
  const auto isOld = [&](const Mail& mail) { return isExpired(session.world, mail); };
  std::erase_if(session.role->state<Mailbox>().mails, isOld);
}

void sendMailbox(Session& session) {
  markAsKnown(session.world, session.role->state<Mailbox>());
  removeExpiredMails(session);
  sendAllMails(session);
}

// Sends the changes of a new day. Clients keep expired mails until the server deletes them. All other mails have one
// day less until their deletion, so they are sent again.
void sendMailboxOfNewDay(Session& session) {
  for (const Mail& mail : session.role->state<Mailbox>().mails) {
    if (isExpired(session.world, mail)) session.send(16, DeleteMail, Body().u32(mail.id));
  }
  sendMailbox(session);
}

const AddArea mail({
    .requestHandlers = {{16, ClaimThings, claimThings}, {16, DeleteMail, deleteMail}},
    .onRoleCreated = addFirstMails,
    .onLogin = sendMailbox,
    .sendNewDay = sendMailboxOfNewDay,
});

}  // namespace

void sendMail(World& world, Role& role, Mail mail) {
  constexpr uint32_t kReplacedMail = 0;  // none
  const std::vector<Thing> things = addUpEqualThings(std::exchange(mail.things, {}));
  Session* session = world.sessionOf(role.id);
  for (Mail& part : distributeThings(mail, things)) {
    const Mail& stored = storeMail(role, std::move(part));
    if (!session) continue;
    markAsKnown(world, role.state<Mailbox>());
    session->send(16, NewMail, mailRecord(world, stored).u32(kReplacedMail));
  }
}

}  // namespace peer
