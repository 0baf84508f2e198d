#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The announcement board. Shows either the current board events, which are offers and contests for a limited time, or
// the notice of the game server.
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
  Part<engine::Label> m_lbFunTitle{this, "m_lbFunTitle"};

  // The events.
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};  // placeholder of the list
  engine::Ref<RowList> eventRows_;
  std::vector<uint16_t> eventIds_;
  Part<engine::Node> empty{this, "empty"};

  // The notice.
  Part<engine::Node> noticeGround{this, "noticeGround"};  // background
  Part<engine::ScrollView> notice{this, "notice"};
  // Address of the shown notice in NoticeParser, or null before a notice has arrived. Another address there means that
  // a new notice has arrived.
  const void* shownNotice_ = nullptr;
};

// Row of the announcement board with one event: its banner, the remaining time, and a button that opens the event.
class CActiveRow : public CGameLayer {
 public:
  CActiveRow();
  // Shows an event. The configuration tables must contain its id.
  void show(uint16_t eventId);

 private:
  void updateTime();

  uint16_t eventId_ = 0;
  Part<engine::Sprite> banner{this, "banner"};
  Part<engine::Node> timeGround{this, "timeGround"};  // background of the time
  Part<engine::Label> time{this, "time"};
  Part<engine::Button> joinButton{this, "join"};
};

}  // namespace Halvorn
