#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The announcement board: the events that run now, or what the server has to say.
class CGonggaoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/GonggaoLayer.layout", .at = engine::Point{}, .tag = 3007};

  enum Content { Events, Notice };

  void onNodeLoaded() override;
  void Initialize(Content content);
  void updateLayer() override;
  void requestData() override;

 private:
  void showNotice();

  Content content_ = Events;
  engine::Ref<RowList> events_;
  std::vector<uint16_t> ids_;  // of those that the configuration knows
  const void* shownNotice_ = nullptr;
  Part<engine::Label> m_lbFunTitle{this, "m_lbFunTitle"};
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};
  Part<engine::Node> noticeGround{this, "noticeGround"}, empty{this, "empty"};
  Part<engine::ScrollView> notice{this, "notice"};
};

// An event on it, with its banner and the time that is left.
class CActiveRow : public CGameLayer {
 public:
  CActiveRow();
  void show(uint16_t id);

 private:
  void updateTime();

  uint16_t id_ = 0;
  Part<engine::Sprite> banner{this, "banner"};
  Part<engine::Node> timeGround{this, "timeGround"};
  Part<engine::Label> time{this, "time"};
  Part<engine::Button> joinButton{this, "join"};
};

}  // namespace Halvorn
