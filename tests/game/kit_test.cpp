#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/Extern/Things.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

// The kit that all screens are made of, to look at: a sheet of it, and three examples made of nothing else.
class Kit : public GameTest {
 protected:
  void TearDown() override {
    if (page_) page_->removeFromParent();
    GameTest::TearDown();
  }

  engine::Node& show(const std::string& elements) {
    if (page_) page_->removeFromParent();
    root()->HideBars();
    page_ = engine::parseLayout("<layer>" + elements + "</layer>", "kit");
    root()->addChild(page_);
    return *page_;
  }

 private:
  engine::Ref<engine::Node> page_;
};

TEST_F(Kit, HasALookForEveryPurpose) {
  std::string looks = R"(<sprite like="ground" picture="texture/kit/ground_heroes.png"/>
                         <slice at="240 400" box="476 780" like="panel"/>)";
  const auto put = [&](const std::string& element, int x, int y) {
    looks += "<" + element + " at=\"" + std::to_string(x) + " " + std::to_string(y) + "\"/>";
  };
  int y = 760;
  for (const char* look : {"ink", "ink-small", "caption", "caption-small", "value", "good", "short"}) {
    put(std::string("label like=\"") + look + "\" text=\"" + look + " 银两 1200\"", 120, y);
    y -= 26;
  }
  looks += R"(<slice at="350 680" box="200 190" like="panel-dark"/>)";
  y = 750;
  for (const char* look : {"title", "bright", "small", "medal", "number"}) {
    put(std::string("label like=\"") + look + "\" text=\"" + look + " 武林\"", 350, y);
    y -= 34;
  }
  looks += R"(
    <button like="button" at="100 545" text="挑战"/><button like="button-jade" at="240 545" box="90 56" text="扫荡"/>
    <button like="button-wood" at="340 545" box="90 56" text="取消"/><button like="button" at="430 545" box="80 56" text="领取" enabled="no"/>
    <button like="button-row" at="66 490" text="购买"/><button like="button-row-jade" at="170 490" text="前往"/>
    <button like="close" at="250 490"/><button like="back" at="310 490"/><button like="plus" at="366 490"/><button like="minus" at="410 490"/>
    <button like="previous" at="446 490"/>
    <button like="tab" at="66 440" text="装备"/><button like="tab" at="170 440" text="道具" enabled="no"/>
    <slice like="pill" at="290 440"/><sprite at="250 440" scale="0.8" picture="texture/kit/silver.png"/><label like="number" at="300 440" text="12000"/>
    <slice like="pill" at="410 440"/><sprite at="370 440" scale="0.8" picture="texture/kit/ingots.png"/><label like="number" at="420 440" text="999999"/>
    <slice like="heading" at="240 400"/><label like="bright" at="240 400" text="今日任务"/>
    <slice like="row" at="240 350" box="440 56"/><label like="caption" at="120 350" text="平常的一行"/>
    <slice like="row-own" at="240 292" box="440 56"/><label like="caption" at="120 292" text="自己的一行"/>
    <slice like="row-off" at="240 234" box="440 56"/><label like="caption" at="120 234" text="已结束的一行"/>
    <sprite at="400 350" picture="texture/kit/stamp_claimed.png"/><sprite at="300 350" picture="texture/kit/stamp_done.png"/>
    <sprite at="400 234" picture="texture/kit/stamp_sold.png"/>
    <sprite at="260 292" picture="texture/kit/medal_1.png"/><sprite at="320 292" picture="texture/kit/medal_2.png"/>
    <sprite at="380 292" picture="texture/kit/medal_3.png"/>
    <slice like="row-wood" at="130 176" box="220 54"/><slice like="row-wood-on" at="350 176" box="220 54"/>
    <slice like="bar-back" at="120 130"/><bar like="bar" at="23 130" box="194 12" percent="70"/>
    <slice like="bar-back" at="350 130"/><bar like="bar-gold" at="253 130" box="194 12" percent="40"/>
    <sprite at="40 90" picture="texture/kit/clock.png"/><label like="ink" at="120 90" text="2天3小时"/>
    <sprite at="210 80" picture="texture/kit/corner_new.png"/><sprite at="280 80" picture="texture/kit/corner_hot.png"/>
    <sprite at="340 80" picture="texture/picture/discount_08.png"/><sprite at="390 80" picture="texture/picture/pic_red_point.png"/>
    <slice at="430 70" box="70 60" like="field"/>)";
  show(looks);
  save("kit.png");
}

TEST_F(Kit, MakesAPopupWithAList) {
  for (const char* state : {"full", "claimed", "empty"}) {
    engine::Node& popup = show(R"(
        <sprite at="240 400" picture="texture/pic/home.png"/>
        <layout file="layout/kit/PopupLarge.layout"/>
        <label like="popup-title-large" text="登录好礼"/>
        <layer name="list" at="28 140" box="424 560"/>
        <sprite name="empty" at="240 440" picture="texture/kit/empty.png"/>
        <label name="nothing" at="240 340" like="ink" text="今日的礼物已全部领完"/>
        <button at="240 94" like="button" text="全部领取"/>)");
    const bool isEmpty = state == std::string("empty"), isClaimed = state == std::string("claimed");
    popup.find("empty")->setVisible(isEmpty);
    popup.find("nothing")->setVisible(isEmpty);
    const auto rows = RowList::over(engine::Ref(popup.find("list")), 98, [&](int index) {
      const auto row =
          engine::parseLayout(std::string(R"(<layer box="424 98">
          <slice at="212 49" box="424 94" like=")") +
                                  (isClaimed ? "row-off" : "row") + R"("/>
          <node name="thing" at="50 49"/>
          <label name="name" at="100 64" anchor="0 0.5" like="caption"/>
          <label at="100 34" anchor="0 0.5" like="ink-small" text="连续登录的奖励"/>)" +
                                  (isClaimed ? R"(<sprite at="360 49" picture="texture/kit/stamp_claimed.png"/>)"
                                             : R"(<button at="362 49" like="button-row" text="领取"/>)") +
                                  "</layer>",
                              "row");
      const Thing thing{Thing::Item, 500 + index, index * 5 + 1};
      showThing(engine::Ref(row->find("thing")), thing);
      dynamic_cast<engine::Label*>(row->find("name"))->setText(lookOf(thing).name);
      return row;
    });
    rows->setCount(isEmpty ? 0 : 7);
    save(std::string("kit_popup_") + state + ".png");
  }
}

TEST_F(Kit, MakesAPageWithTabsAndAQuestionWithAPrice) {
  show(R"(
      <sprite like="ground" picture="texture/kit/ground_heroes.png"/>
      <layout file="layout/kit/Page.layout"/>
      <button at="40 676" like="back"/>
      <button name="one" at="130 672" like="tab" text="培养" enabled="no"/>
      <button name="two" at="236 672" like="tab" text="进化"/><button name="three" at="342 672" like="tab" text="突破"/>
      <slice at="240 380" box="444 520" like="sheet"/>
      <slice at="240 610" like="heading"/><label at="240 610" like="bright" text="根骨"/>
      <label at="60 560" anchor="0 0.5" like="caption" text="外功"/><label at="200 560" anchor="1 0.5" like="value" text="1280"/>
      <label at="260 560" anchor="0 0.5" like="caption" text="内功"/><label at="400 560" anchor="1 0.5" like="value" text="960"/>
      <label at="60 200" anchor="0 0.5" like="ink" text="花费"/><sprite at="130 200" picture="texture/kit/silver.png"/>
      <label at="150 200" anchor="0 0.5" like="short" text="12000"/>
      <button at="360 200" like="button" text="培养"/>)");
  save("kit_page.png");
  show(R"(
      <sprite at="240 400" picture="texture/pic/home.png"/>
      <layout file="layout/kit/PopupSmall.layout"/>
      <label like="popup-title-small" text="提示"/>
      <label at="240 440" like="ink" text="扩充背包需要"/>
      <sprite at="200 395" picture="texture/kit/ingots.png"/><label at="224 395" anchor="0 0.5" like="value" size="26" text="25"/>
      <button at="135 294" box="150 52" like="button-wood" text="取消"/><button at="345 294" box="150 52" like="button" text="确定"/>)");
  save("kit_question.png");
}

}  // namespace
}  // namespace Halvorn
