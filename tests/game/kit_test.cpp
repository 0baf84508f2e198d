/*
 * Builds screens from layout text, shows them in the running hub and saves a picture of each one,
 * without checking any expectation about the result. The fixture holds one screen at a time:
 * showPopup() and showPage() choose the parent and the depth, and show() swaps the old screen for
 * the new one. The markup comes from string constants or from small functions that append
 * formatted elements. Where a screen depends on data, showGifts() looks up named nodes in the
 * parsed tree and changes them before the picture is taken.
 */
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/Extern/Things.h"
#include "engine/Layout.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

// Shows pages and popups that are made of the kit: the looks and pictures (texture/kit) of which all screens are made.
// A look is a named set of attributes in layout/looks.xml, and an element uses it by `like`. The first test shows the
// whole kit, and the others show typical screens.
class Kit : public HubTest {
 protected:
  void SetUp() override {
    HubTest::SetUp();
    // The page of pageWithTabs() and the question about the price repeat these amounts as plain
    // text, 8600 and 320. Change them together, or the pictures contradict the player's data.
    Data::g_player.silver = 8600;
    Data::g_player.ingots = 320;
    openHub(40);
  }
  void TearDown() override {
    // A test that has shown nothing leaves this empty. The fixture object outlives TearDown(), so
    // without this step the page would still hang in the scene while the base class cleans up.
    if (page_) page_->removeFromParent();
    HubTest::TearDown();
  }

  // Both functions show a screen with these layout elements, in place of the previous one. Only a page has bars above
  // and below it.
  engine::Node& showPopup(const std::string& elements) {
    constexpr int kAbovePages = 9;
    return show(elements, *root(), kAbovePages);
  }
  engine::Node& showPage(const std::string& elements) {
    constexpr int kHeroesTab = 2, kTitle = 1582, kBelowPopups = 0;
    // showPopup() doesn't undo these calls, so a popup shown after a page in the same test would
    // inherit the page's bars.
    root()->HideRoleInfoLayer();
    root()->ShowMainTopLayer();
    root()->ShowMainTopLayerX(true, kTitle);
    root()->ShowMainBottomLayer(kHeroesTab);
    return show(elements, *root()->interfaceLayer(), kBelowPopups);
  }

 private:
  // The returned reference stays good until the next call or TearDown(), because page_ holds the
  // node. Don't keep it across two screens.
  engine::Node& show(const std::string& elements, engine::Node& parent, int z) {
    if (page_) page_->removeFromParent();
    // The elements are siblings, but the parser returns a single node. The enclosing layer gives
    // them a common root, which can then be added and removed as a whole.
    page_ = engine::parseLayout("<layer>" + elements + "</layer>", "kit");
    parent.addChild(page_, z);
    return *page_;
  }

  engine::Ref<engine::Node> page_;
};

// These tests only save pictures, for people to compare with earlier ones.
using KitPicturesToCompareByEye = Kit;

TEST_F(KitPicturesToCompareByEye, AllLooks) {
  // Backgrounds come before the things that stand on them, here and in the text added below. Keep
  // this order when you insert an element.
  std::string elements = R"(
      <sprite like="ground" picture="texture/kit/ground_heroes.png"/>
      <slice at="240 400" box="476 792" like="panel"/>
      <slice at="362 696" box="204 176" like="panel-dark"/>)";
  // Adds a column of labels, one for each look. Each label shows the name of its look and the sample.
  const auto addLabels = [&](int x, int y, int rowHeight, std::initializer_list<const char*> looks,
                             const char* sample) {
    // The y axis points up, so each step down the column subtracts the row height. Seven looks
    // from 768 in steps of 25 end at 618, and five from 756 in steps of 31 end at 632, which is
    // still inside the dark panel (608 to 784).
    for (const char* look : looks) {
      // The look is passed twice, as the attribute and as the visible text. For "ink" this gives
      // like="ink" and the text "ink 银两 1200".
      elements += formatText(R"(<label like="%s" text="%s %s" at="%d %d"/>)", look, look, sample, x, y);
      y -= rowHeight;
    }
  };
  addLabels(132, 768, 25, {"ink", "ink-small", "caption", "caption-small", "value", "good", "short"}, "银两 1200");
  addLabels(362, 756, 31, {"title", "bright", "small", "medal", "number"}, "武林");
  // A slice is placed by its centre but a bar by its left end, so the two need different x values
  // to lie on each other. A bar of width 194 on a back at x 130 starts at 130 - 194 / 2 = 33, and
  // the one at 350 starts at 253.
  showPopup(elements + R"(
      <button like="button" at="108 576" text="挑战"/><button like="button-jade" at="254 576" box="96 56" text="扫荡"/>
      <button like="button-wood" at="352 576" box="90 56" text="取消"/><button like="button" at="432 576" box="66 56" size="20" text="领取" enabled="no"/>
      <button like="button-row" at="66 518" text="购买"/><button like="button-row-jade" at="168 518" text="前往"/>
      <button like="close" at="248 518"/><button like="back" at="308 518"/><button like="plus" at="364 518"/>
      <button like="minus" at="408 518"/><button like="next" at="446 518"/>
      <button like="tab" at="70 464" text="装备"/><button like="tab" at="174 464" text="物品" enabled="no"/>
      <slice like="pill" at="290 464"/><sprite at="250 464" scale="0.8" picture="texture/kit/silver.png"/><label like="number" at="300 464" text="12000"/>
      <slice like="pill" at="406 464"/><sprite at="366 464" scale="0.8" picture="texture/kit/ingots.png"/><label like="number" at="416 464" text="999999"/>
      <slice like="heading" at="240 420"/><label like="bright" at="240 420" text="今日任务"/>
      <slice like="row" at="240 370" box="440 56"/><label like="caption" at="90 370" text="平常的一行"/>
      <sprite at="228 370" picture="texture/kit/stamp_done.png"/><sprite at="380 370" picture="texture/kit/stamp_claimed.png"/>
      <slice like="row-own" at="240 310" box="440 56"/><label like="caption" at="90 310" text="自己的一行"/>
      <sprite at="220 310" picture="texture/kit/medal_1.png"/><sprite at="290 310" picture="texture/kit/medal_2.png"/>
      <sprite at="360 310" picture="texture/kit/medal_3.png"/>
      <slice like="row-off" at="240 250" box="440 56"/><label like="caption" at="100 250" text="已结束的一行"/>
      <sprite at="380 250" picture="texture/kit/stamp_sold.png"/>
      <slice like="row-wood" at="130 192" box="216 50"/><label like="bright" at="130 192" text="深色的一行"/>
      <slice like="row-wood-on" at="350 192" box="216 50"/><label like="bright" at="350 192" text="选中的一行"/>
      <slice like="bar-back" at="130 150"/><bar like="bar" at="33 150" box="194 12" percent="70"/>
      <slice like="bar-back" at="350 150"/><bar like="bar-gold" at="253 150" box="194 12" percent="40"/>
      <sprite at="40 116" picture="texture/kit/clock.png"/><label like="ink" at="60 116" anchor="0 0.5" text="2天3小时"/>
      <sprite at="50 76" picture="texture/picture/discount_08.png"/><slice at="130 68" box="70 40" like="field"/>
      <slice like="slot" at="216 86"/><sprite at="207 95" picture="texture/kit/corner_new.png"/>
      <slice like="slot" at="306 86"/><sprite at="297 95" picture="texture/kit/corner_hot.png"/>
      <slice like="slot" at="396 86"/><sprite at="396 86" picture="texture/kit/selected.png"/><sprite at="428 118" picture="texture/picture/pic_red_point.png"/>)");
  saveGalleryPicture("kit.png");
}

// A popup with a list of gifts, and a row of this list.
constexpr const char* kPopupWithList = R"(
    <layout file="layout/kit/PopupLarge.layout"/>
    <label like="popup-title-large" text="登录好礼"/>
    <layer name="list" at="28 140" box="424 560"/>
    <node name="nothing">
      <sprite at="240 440" picture="texture/kit/empty.png"/>
      <label at="240 340" like="ink" text="现在没有可以领取的礼物"/>
    </node>
    <button name="all" at="240 94" like="button" text="全部领取"/>)";
// A template for formatText(): its one placeholder takes the look of the ground. The button and
// the stamp share nearly the same place, so whoever creates a row must hide one of them. The
// ground is 94 high in a row of 98, which leaves a gap of 4 between neighbours.
constexpr const char* kRow = R"(
    <layer box="424 98">
      <slice name="ground" at="212 49" box="424 94" like="%s"/>
      <node name="thing" at="50 49"/>
      <label name="name" at="100 64" anchor="0 0.5" like="caption"/>
      <label at="100 34" anchor="0 0.5" like="ink-small" text="连续登录的奖励"/>
      <button name="claim" at="362 49" like="button-row" text="领取"/>
      <sprite name="stamp" at="360 49" picture="texture/kit/stamp_claimed.png"/>
    </layer>)";

// Fills the popup with this number of gifts.
void showGifts(engine::Node& popup, int count, bool areClaimed) {
  constexpr float kRowHeight = 98;  // as in the row's layout
  popup.find("nothing")->setVisible(count == 0);
  // Either condition alone turns the button grey: seven claimed gifts do it through areClaimed,
  // and an empty list does it through the count.
  dynamic_cast<engine::Button*>(popup.find("all"))->setEnabled(count > 0 && !areClaimed);
  // The flag is captured by value, so this function stays valid even if the list calls it after
  // showGifts() has returned.
  const auto createRow = [areClaimed](int index) {
    const auto row = engine::parseLayout(formatText(kRow, areClaimed ? "row-off" : "row"), "row");
    row->find("claim")->setVisible(!areClaimed);
    row->find("stamp")->setVisible(areClaimed);
    // The id and the last number both grow with the index, so that the rows differ: row 0 gets 500
    // and 1, row 6 gets 506 and 31.
    const Thing thing{Thing::Item, 500 + index, index * 5 + 1};
    showThing(engine::Ref(row->find("thing")), thing);
    // The label has no text in the template, so the name comes from the game's data for this id.
    dynamic_cast<engine::Label*>(row->find("name"))->setText(lookOf(thing).name);
    return row;
  };
  RowList::createAt(engine::Ref(popup.find("list")), kRowHeight, createRow)->setCount(count);
}

// Each gift must have a red button in the first picture, and a stamp in the second one. The third picture must show a
// teapot in place of the gifts. The button below the gifts must be grey in the last two pictures.
TEST_F(KitPicturesToCompareByEye, PopupBeforeAndAfterItsGiftsAreClaimedAndWithoutGifts) {
  // Seven rows of 98 need 686, more than the list's height of 560, so the picture also shows how
  // the list cuts off rows that don't fit.
  constexpr int kGifts = 7, kNoGifts = 0;
  constexpr bool kAreClaimed = true, kAreUnclaimed = false;
  // A newly parsed popup for each picture means that no rows, hidden nodes or grey button carry
  // over from the previous one.
  showGifts(showPopup(kPopupWithList), kGifts, kAreUnclaimed);
  saveGalleryPicture("kit_popup_full.png");
  showGifts(showPopup(kPopupWithList), kGifts, kAreClaimed);
  saveGalleryPicture("kit_popup_claimed.png");
  showGifts(showPopup(kPopupWithList), kNoGifts, kAreUnclaimed);
  saveGalleryPicture("kit_popup_empty.png");
}

// Returns the layout of a page with a hero, his properties and the price of his training.
std::string pageWithTabs() {
  // The first tab is disabled because it's the open one: the page below it shows the training that
  // this tab names.
  std::string elements = R"(
      <sprite like="ground" picture="texture/kit/ground_heroes.png"/>
      <layout file="layout/kit/Page.layout"/>
      <button at="40 676" like="back"/>
      <button at="132 672" like="tab" text="培养" enabled="no"/><button at="238 672" like="tab" text="进化"/>
      <button at="344 672" like="tab" text="突破"/>
      <slice at="240 536" box="440 172" like="sheet"/>
      <slice at="98 536" box="132 152" like="panel-dark"/>
      <skeleton at="98 480" data="skeleton/partners/2/shooter.json" atlas="skeleton/partners/2/shooter.atlas" play="stand"/>
      <label at="182 594" anchor="0 0.5" like="caption" size="24" text="燕小羽"/>
      <slice at="410 594" like="pill" box="80 28"/><label at="410 594" like="number" text="Lv 40"/>
      <label at="182 560" anchor="0 0.5" like="ink" text="战力"/><label at="236 560" anchor="0 0.5" like="value" text="3440"/>
      <label at="182 506" box="264 70" anchor="0 0.5" align="left" like="ink-small" text="百步之外，一箭穿过三片落叶。她说那天风太大，不然是四片。"/>
      <slice at="240 426" like="heading"/><label at="240 426" like="bright" text="根骨"/>)";
  int y = 380;
  // The first entry spells out std::tuple and thereby fixes the element type. The other entries
  // are bare braces that convert to it, so they must have the same three kinds of values.
  for (const auto& [name, value, gain] :
       {std::tuple{"外功", 64, 12}, {"内功", 38, 5}, {"身法", 90, 16}, {"气血", 52, 9}}) {
    elements += formatText(R"(<label like="caption" at="50 %d" text="%s"/>)", y, name);
    elements += formatText(R"(<slice like="bar-back" box="260 20" at="216 %d"/>)", y);
    // The bar is 6 narrower than its back, which leaves a margin of 3 at each end: 216 - 254 / 2 =
    // 89. The value serves directly as the percentage because the maximum is 100, so 64 fills 64
    // percent and reads "64/100". A different maximum would need a conversion here.
    elements += formatText(R"(<bar like="bar" box="254 14" at="89 %d" percent="%d"/>)", y, value);
    elements += formatText(R"(<label like="number" size="14" at="216 %d" text="%d/100"/>)", y, value);
    elements += formatText(R"(<label like="good" at="400 %d" text="+%d"/>)", y, gain);
    // The four rows stand at 380, 344, 308 and 272. The sheet with the price reaches up to 184 +
    // 96 / 2 = 232, so a fifth row at 236 would run into it.
    y -= 36;
  }
  // The price has the look "short" because 12000 is more than the 8600 that the player owns. The
  // look is fixed in the text and isn't computed from the two amounts.
  return elements + R"(
      <slice at="240 184" box="440 96" like="sheet"/>
      <label at="36 208" anchor="0 0.5" like="ink" text="花费"/><sprite at="100 208" picture="texture/kit/silver.png"/>
      <label at="120 208" anchor="0 0.5" like="short" text="12000"/>
      <label at="36 160" anchor="0 0.5" like="ink" text="拥有"/><sprite at="100 160" picture="texture/kit/silver.png"/>
      <label at="120 160" anchor="0 0.5" like="value" text="8600"/>
      <button at="278 184" like="button-jade" box="120 56" text="培养十次" size="20"/><button at="392 184" like="button" box="104 56" text="培养"/>)";
}

TEST_F(KitPicturesToCompareByEye, PageWithTabs) {
  showPage(pageWithTabs());
  saveGalleryPicture("kit_page.png");
}

// The outer node moves the frame and its contents up by 100 together, so the positions inside are
// those of the unmoved frame: the label at 462 appears at 562.
constexpr const char* kQuestionWithPrice = R"(
      <node at="0 100"><layout file="layout/kit/PopupSmall.layout"/>
      <label like="popup-title-small" text="扩充背包"/>
      <label at="240 462" like="ink" text="背包增加 5 格，需要花费"/>
      <slice at="240 412" like="pill" box="130 40"/><sprite at="204 412" picture="texture/kit/ingots.png"/>
      <label at="256 412" like="number" size="24" text="25"/>
      <label at="240 366" like="ink-small" text="现有元宝 320"/>
      <button at="135 294" box="150 52" like="button-wood" text="取消"/><button at="345 294" box="150 52" like="button" text="确定"/></node>)";

TEST_F(KitPicturesToCompareByEye, QuestionWithAPrice) {
  showPopup(kQuestionWithPrice);
  saveGalleryPicture("kit_question.png");
}

}  // namespace
}  // namespace Halvorn
