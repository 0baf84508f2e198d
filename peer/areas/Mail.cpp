// Mails. The game sends them to players, often with things attached, which the player can claim once. A new player
// finds four mails. Each mail is deleted 30 days after the player's client has received it.
#include <algorithm>
#include <span>
#include <string_view>
#include <utility>

#include "peer/Area.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// Sub ids of the requests and messages. A reply has the sub id of its request.
enum MailMessage : uint8_t {
  AllMails = 1,
  NewMail = 2,
  ClaimThings = 3,
  DeleteMail = 4,  // the message also reports expired mails
};

constexpr int kMaxObjects = 4;  // attached to one mail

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

// Marks all mails as received by the player's client, and sets the day of deletion of those that are new to it.
void markAsReceived(const World& world, Mailbox& mailbox) {
  constexpr int kDaysUntilDeletion = 30;
  for (Mail& mail : mailbox.mails) {
    if (mail.known) continue;
    mail.known = true;
    mail.until = world.today() + kDaysUntilDeletion;
  }
}

bool isExpired(const World& world, const Mail& mail) { return mail.until <= world.today(); }

// --- Attached things ---

// Returns whether the thing consists of objects: items, equipment, skills or heroes. Otherwise, it is an amount of a
// currency.
bool isObject(const Thing& thing) { return thing.kind >= Thing::Item && thing.kind <= Thing::Hero; }

std::vector<Thing> addUpEqualThings(const std::vector<Thing>& things) {
  std::vector<Thing> sums;
  for (const Thing& thing : things) {
    const auto isSameThing = [&](const Thing& sum) { return sum.kind == thing.kind && sum.id == thing.id; };
    const auto sum = std::ranges::find_if(sums, isSameThing);
    if (sum == sums.end()) {
      sums.push_back(thing);
    } else {
      sum->count += thing.count;
    }
  }
  return sums;
}

// Distributes the things of a mail to several mails with the same text, each with at most `kMaxObjects` objects. If the
// things fit into one mail, returns only this one.
std::vector<Mail> splitMail(Mail mail) {
  const std::vector<Thing> things = std::exchange(mail.things, {});
  std::vector<Mail> parts{mail};
  for (const Thing& thing : things) {
    const bool isPartFull = std::ranges::count_if(parts.back().things, isObject) == kMaxObjects;
    if (isPartFull && isObject(thing)) parts.push_back(mail);
    parts.back().things.push_back(thing);
  }
  return parts;
}

// --- Sending mails ---

// Returns the text if it has at most `maxSize` bytes. Otherwise, returns the beginning of the text and an ellipsis.
std::string shorten(const std::string& text, size_t maxSize) {
  constexpr std::string_view kEllipsis = "…";
  if (text.size() <= maxSize) return text;

  // The end must not be within a UTF-8 character, which means before a continuation byte.
  const auto isContinuationByte = [](char byte) { return (byte & 0b11000000) == 0b10000000; };
  size_t size = maxSize - kEllipsis.size();
  while (size > 0 && isContinuationByte(text[size])) {
    --size;
  }
  return text.substr(0, size).append(kEllipsis);
}

// Returns the attached amount of a currency.
uint32_t attachedAmount(const Mail& mail, Thing::Kind currency) {
  const auto thing = std::ranges::find(mail.things, currency, &Thing::kind);
  return thing == mail.things.end() ? 0 : thing->count;
}

// Returns the 389 bytes that describe a mail.
Body mailRecord(const World& world, const Mail& mail) {
  constexpr size_t kRecordSize = 389;
  constexpr size_t kTitleSize = 36, kTextSize = 300;  // both sizes include a final zero
  const auto daysUntilDeletion = static_cast<uint32_t>(mail.until - world.today());
  const std::string title = shorten(mail.title, kTitleSize - 1);
  const std::string text = shorten(mail.text, kTextSize - 1);

  Body body;
  body.u32(mail.id).u32(daysUntilDeletion).u8(mail.taken).text(title, kTitleSize).text(text, kTextSize);
  for (const Thing::Kind currency : {Thing::Ingots, Thing::Silver, Thing::Honour, Thing::ForgePoints}) {
    body.u32(attachedAmount(mail, currency));
  }

  int objects = 0;
  for (const Thing& thing : mail.things) {
    if (!isObject(thing) || objects == kMaxObjects) continue;
    body.u8(thing.kind).u16(thing.id).u32(thing.count);
    ++objects;
  }
  return body.padTo(kRecordSize);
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

// Sends the objects that the player has claimed. If he has also claimed currencies, then sends his new balances.
void sendClaimedThings(Session& session, const Transaction& transaction) {
  uint8_t count = 0;
  Body records;
  for (const Gain& gain : transaction.gains()) {
    if (!isObject(gain.thing)) continue;
    records.raw(rewardRecord(gain).bytes());
    ++count;
  }
  session.send(16, ClaimThings, Body().u8(count).raw(records.bytes()));
  transaction.sendBalances();
}

void claimThings(Session& session, Reader& request) {
  const uint32_t mailId = request.u32();
  std::vector<Mail>& mails = session.role->state<Mailbox>().mails;
  const auto mail = std::ranges::find(mails, mailId, &Mail::id);
  const bool isClaimable = mail != mails.end() && !mail->taken;
  if (!isClaimable) return session.refuse(Refusal::NotPossible);

  Transaction transaction(session);
  transaction.addReward(mail->things).sendStatsLater();
  if (!transaction.commit()) return;

  mail->taken = true;
  sendClaimedThings(session, transaction);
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
  constexpr uint16_t kWine = 500, kMedicine = 501, kIronSand = 502, kGem = 720;
  storeMail(role, {.title = "初入江湖", .text = "少侠，镇上酒肆已备好薄酒，有空来坐坐。\n——掌柜"});
  storeMail(role,
            {.title = "江湖路远", .text = "山高路险，行走江湖要多交朋友：世界频道里有热心的前辈，帮派也在招贤纳士。"});
  storeMail(role, {.title = "师父的盘缠",
                   .text = "为师早年攒下的一点积蓄，你带着上路。酒莫要贪杯。",
                   .things = {silver(2000), ingots(20), item(kWine, 2)}});
  storeMail(role, {.title = "武林盟贺礼",
                   .text = "恭贺少侠踏入江湖！武林盟备下薄礼七份，请笑纳。",
                   .things = {ingots(30),
                              silver(5000),
                              {.kind = Thing::Honour, .count = 50},
                              item(kWine, 3),
                              item(kMedicine, 2),
                              item(kIronSand, 10),
                              item(kGem)}});
}

// Deletes the expired mails, and sends all others.
void sendMailbox(Session& session) {
  const World& world = session.world;
  Mailbox& mailbox = session.role->state<Mailbox>();
  markAsReceived(world, mailbox);
  std::erase_if(mailbox.mails, [&world](const Mail& mail) { return isExpired(world, mail); });
  sendAllMails(session);
}

// Sends the changes of a new day to a client that already has the mails. The client keeps expired mails until it
// receives a message about their deletion. The other mails are sent again, because each of them contains the number of
// days until its deletion.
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
  constexpr uint32_t kNoReplacedMail = 0;  // clients delete the mail with this id
  mail.things = addUpEqualThings(mail.things);
  Session* session = world.sessionOf(role.id);
  for (const Mail& part : splitMail(mail)) {
    const Mail& storedMail = storeMail(role, part);
    if (!session) continue;
    markAsReceived(world, role.state<Mailbox>());  // sets the day of deletion, which the message contains
    session->send(16, NewMail, mailRecord(world, storedMail).u32(kNoReplacedMail));
  }
}

}  // namespace peer
