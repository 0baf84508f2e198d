/*
 * Fills the page from Data::g_newerPackage once its layout is loaded, and puts the description
 * into a scroll view built in code. The URL and the version are copied into members, because the
 * download button needs them only later, when it is tapped. The other button ends the director.
 */
#include "Classes/UI/Login/UpdateLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Login.h"
#include "engine/Director.h"
#include "engine/ScrollView.h"
#include "sdk/Platform.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t fileSize = 454, versionTooOld = 1074, download = 1075;
}

void setBottomLeftCorner(const engine::Ref<engine::NineSlice>& background, engine::Point corner) {
  background->setAnchor(0, 0);
  background->setPosition(corner);
}

}  // namespace

CUpdateLayer::CUpdateLayer() {
  onClick("OnBtn_Update_Click", &CUpdateLayer::OnBtn_Update_Click);
  onClick("OnBtn_Close_Click", &CUpdateLayer::OnBtn_Close_Click);
}

void CUpdateLayer::onNodeLoaded() {
  constexpr engine::Point kPageCorner{12, 160}, kDescriptionCorner{25, 237};
  setBottomLeftCorner(m_pSpriteBG, kPageCorner);
  setBottomLeftCorner(m_p9SpriteFG, kDescriptionCorner);
  setText(m_lbProhibitTips, texts::versionTooOld);
  m_BtnDown->setTitle(GameString(texts::download));

  const Data::NewerPackage& package = Data::g_newerPackage;
  setUpdateInfo(package.size, package.description, package.url, package.version);
}

void CUpdateLayer::setUpdateInfo(const std::string& size, const std::string& description, const std::string& url,
                                 const std::string& version) {
  url_ = url;
  version_ = version;
  setText(m_pTtfFileSize, texts::fileSize, size);
  // Without a description, no scroll view is created, and the page keeps only its backgrounds,
  // texts and buttons.
  if (!description.empty()) showDescription(description);
}

// Shows the description in a window. The player can scroll it if it is longer than the window.
void CUpdateLayer::showDescription(const std::string& description) {
  constexpr engine::Size kWindow{360, 210};
  constexpr engine::Point kWindowCorner{50, 230};  // bottom left
  const auto label = engine::Label::create(description, "Helvetica", 20);
  label->setBox({kWindow.width, 0});
  label->setAnchor(0, 0);

  // The text begins at the top, even if it is shorter than the window.
  const float contentHeight = std::max(label->size().height, kWindow.height);
  // y counts upwards from the bottom of the content. A text 100 high in the window of 210 gets y =
  // 110, so its top edge meets the top of the window. A text of 210 or more gets y = 0.
  label->setPosition(0, contentHeight - label->size().height);

  const auto content = engine::Layer::create();
  content->setSize(kWindow.width, contentHeight);
  content->addChild(label);

  const auto view = engine::ScrollView::create(kWindow, content);
  view->setDirection(engine::Direction::Vertical);
  view->setPosition(kWindowCorner);
  // Content 500 high gets the offset 210 - 500 = -290, which lines up its top with the window's.
  // Content as high as the window gets 0.
  view->setOffset({0, kWindow.height - contentHeight});  // scrolls to the top
  addChild(view);
}

void CUpdateLayer::OnBtn_Update_Click() { Platform::downloadPackage(url_, Platform::g_RootFullPath, version_); }

void CUpdateLayer::OnBtn_Close_Click() { engine::director().end(); }

}  // namespace Halvorn
