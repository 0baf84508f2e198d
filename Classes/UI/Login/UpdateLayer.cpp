#include "Classes/UI/Login/UpdateLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Login.h"
#include "engine/Director.h"
#include "engine/ScrollView.h"
#include "sdk/Platform.h"

namespace Halvorn {
namespace {

constexpr engine::Size kWindow{360, 210};  // for the description
constexpr uint32_t kSizeText = 454, kOldVersionText = 1074, kDownloadText = 1075;

void place(const engine::Ref<engine::NineSlice>& frame, engine::Point corner) {
  frame->setAnchor(0, 0);
  frame->setPosition(corner);
}

}  // namespace

CUpdateLayer::CUpdateLayer() {
  onClick("OnBtn_Update_Click", &CUpdateLayer::OnBtn_Update_Click);
  onClick("OnBtn_Close_Click", &CUpdateLayer::OnBtn_Close_Click);
}

void CUpdateLayer::onNodeLoaded() {
  place(m_pSpriteBG, {12, 160});
  place(m_p9SpriteFG, {25, 237});
  setText(m_lbProhibitTips, kOldVersionText);
  m_BtnDown->setTitle(GameString(kDownloadText));
  const auto& [size, description, url, version] = Data::g_newerPackage;
  setUpdateInfo(size, description, url, version);
}

void CUpdateLayer::setUpdateInfo(const std::string& size, const std::string& description, const std::string& url,
                                 const std::string& version) {
  url_ = url;
  version_ = version;
  setText(m_pTtfFileSize, kSizeText, size);
  if (description.empty()) return;

  const auto label = engine::Label::create(description, "Helvetica", 20);
  label->setBox({kWindow.width, 0});
  label->setAnchor(0, 0);
  const float height = std::max(label->size().height, kWindow.height);
  label->setPosition(0, height - label->size().height);  // a short text stands at the top

  const auto content = engine::Layer::create();
  content->setSize(kWindow.width, height);
  content->addChild(label);
  const auto view = engine::ScrollView::create(kWindow, content);
  view->setDirection(engine::Direction::Vertical);
  view->setPosition(50, 230);
  view->setOffset({0, kWindow.height - height});
  addChild(view);
}

void CUpdateLayer::OnBtn_Update_Click() { Platform::downloadPackage(url_, Platform::g_RootFullPath, version_); }
void CUpdateLayer::OnBtn_Close_Click() { engine::director().end(); }

}  // namespace Halvorn
