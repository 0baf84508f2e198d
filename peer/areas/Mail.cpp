#include "peer/areas/Mails.h"

#include <algorithm>
#include <span>

#include "peer/Area.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

constexpr int kDays = 30;  // that a mail is kept once the player knows of it
constexpr size_t kObjects = 4;

struct Mailbox {
  static constexpr const char* kName = "mailbox";
  std::vector<Mail> mails;
  uint32_t last = 0;  // id
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mailbox, mails, last)
};

const Mail& put(Role& role, Mail mail) {
  Mailbox& box = role.state<Mailbox>();
  mail.id = ++box.last;
  return box.mails.emplace_back(std::move(mail));
}

void countDays(const World& world, Mailbox& box) {
  for (Mail& mail : box.mails) {
    if (!std::exchange(mail.known, true)) mail.until = world.today() + kDays;
  }
}

// Whole characters, and a sign that there are more.
std::string shortened(const std::string& text, size_t bytes) {
  constexpr std::string_view kMore = "…";
  if (text.size() <= bytes) return text;
  size_t end = bytes - kMore.size();
  while (end > 0 && (text[end] & 0xC0) == 0x80) {
    --end;
  }
  return text.substr(0, end).append(kMore);
}

bool isObject(const Thing& thing) { return thing.kind >= Thing::Item && thing.kind <= Thing::Hero; }

std::vector<Thing> addedUp(const std::vector<Thing>& things) {
  std::vector<Thing> sums;
  for (const Thing& thing : things) {
    const auto isEqual = [&](const Thing& other) { return other.kind == thing.kind && other.id == thing.id; };
    const auto sum = std::ranges::find_if(sums, isEqual);
    if (sum == sums.end()) {
      sums.push_back(thing);
    } else {
      sum->count += thing.count;
    }
  }
  return sums;
}

Body record(const World& world, const Mail& mail) {
  Body body;
  body.u32(mail.id).u32(static_cast<uint32_t>(mail.until - world.today())).u8(mail.taken);
  constexpr size_t kTitle = 36, kText = 300;  // bytes, each with a zero at the end
  body.text(shortened(mail.title, kTitle - 1), kTitle).text(shortened(mail.text, kText - 1), kText);
  for (const Thing::Kind money : {Thing::Ingots, Thing::Silver, Thing::Honour, Thing::ForgePoints}) {
    const auto amount = std::ranges::find(mail.things, money, &Thing::kind);
    body.u32(amount == mail.things.end() ? 0 : amount->count);
  }
  size_t objects = 0;
  for (const Thing& thing : mail.things) {
    if (isObject(thing) && objects++ < kObjects) body.u8(thing.kind).u16(thing.id).u32(thing.count);
  }
  return body.padTo(389);
}

void sendMails(Session& session) {
  constexpr size_t kInAMessage = 10;
  const std::vector<Mail>& mails = session.role->state<Mailbox>().mails;
  for (size_t next = 0; next < mails.size(); next += kInAMessage) {
    const auto some = std::span(mails).subspan(next, std::min(kInAMessage, mails.size() - next));
    Body body;
    body.u8(static_cast<uint8_t>(some.size()));
    for (const Mail& mail : some) {
      body.raw(record(session.world, mail).bytes());
    }
    session.send(16, 1, body);
  }
}

void takeThings(Session& session, Reader& request) {
  std::vector<Mail>& mails = session.role->state<Mailbox>().mails;
  const auto mail = std::ranges::find(mails, request.u32(), &Mail::id);
  Transaction transaction(session);
  transaction.require(mail != mails.end() && !mail->taken, Refusal::NotPossible).sendStatsLater();
  if (mail != mails.end()) transaction.addReward(mail->things);
  if (!transaction.commit()) return;
  mail->taken = true;
  std::vector<Gain> objects = transaction.gains();
  std::erase_if(objects, [](const Gain& gain) { return !isObject(gain.thing); });  // money comes by itself
  Body body;
  body.u8(static_cast<uint8_t>(objects.size()));
  for (const Gain& object : objects) {
    body.raw(rewardRecord(object).bytes());
  }
  session.send(16, 3, body);
  transaction.sendBalances();
}

void throwAway(Session& session, Reader& request) {
  const uint32_t id = request.u32();
  if (std::erase_if(session.role->state<Mailbox>().mails, [&](const Mail& mail) { return mail.id == id; }) == 0) {
    return session.refuse(Refusal::NotPossible);
  }
  session.send(16, 4, Body().u32(id));
}

void welcome(World&, Role& role) {
  put(role, {.title = "初入江湖", .text = "少侠，镇上酒肆已备好薄酒，有空来坐坐。\n——掌柜"});
  put(role, {.title = "江湖路远", .text = "山高路险，行走江湖要多交朋友：世界频道里有热心的前辈，帮派也在招贤纳士。"});
  put(role, {.title = "师父的盘缠",
             .text = "为师早年攒下的一点积蓄，你带着上路。酒莫要贪杯。",
             .things = {silver(2000), ingots(20), item(500, 2)}});
  put(role, {.title = "武林盟贺礼",
             .text = "恭贺少侠踏入江湖！武林盟备下薄礼七份，请笑纳。",
             .things = {ingots(30),
                        silver(5000),
                        {Thing::Honour, 0, 50},
                        item(500, 3),
                        item(501, 2),
                        item(502, 10),
                        {Thing::Item, 720, 1}}});
}

bool isOver(const World& world, const Mail& mail) { return mail.until <= world.today(); }
void dropOld(Session& session) {
  std::erase_if(session.role->state<Mailbox>().mails, [&](const Mail& mail) { return isOver(session.world, mail); });
}

void enter(Session& session) {
  countDays(session.world, session.role->state<Mailbox>());
  dropOld(session);
  sendMails(session);
}

// Clients keep what they know. The others have a day less.
void startNewDayIfDue(Session& session) {
  for (const Mail& mail : session.role->state<Mailbox>().mails) {
    if (isOver(session.world, mail)) session.send(16, 4, Body().u32(mail.id));
  }
  enter(session);
}

const AddArea mail({
    .requestHandlers = {{16, 3, takeThings}, {16, 4, throwAway}},
    .onRoleCreated = welcome,
    .onLogin = enter,
    .sendNewDay = startNewDayIfDue,
});

}  // namespace

void sendMail(World& world, Role& role, Mail mail) {
  constexpr uint32_t kReplacesNone = 0;
  const std::vector<Thing> things = addedUp(std::exchange(mail.things, {}));
  std::vector<Mail> mails{mail};
  size_t objects = 0;
  for (const Thing& thing : things) {
    if (isObject(thing) && ++objects > kObjects) {
      mails.push_back(mail);
      objects = 1;
    }
    mails.back().things.push_back(thing);
  }
  Session* session = world.sessionOf(role.id);
  for (Mail& each : mails) {
    const Mail& sent = put(role, std::move(each));
    if (!session) continue;
    countDays(world, role.state<Mailbox>());
    session->send(16, 2, record(world, sent).u32(kReplacesNone));
  }
}

}  // namespace peer
