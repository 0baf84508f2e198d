#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The mailbox: a list of the player's mails, newest first.
class CMailLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/GnYoujianBackLayer.layout", .at = engine::Point{}, .tag = 3000};

  void onNodeLoaded() override;
  void updateLayer() override;
  // Scrolls to the newest mail.
  void scrollToNewest();

 private:
  Part<engine::Layer> m_pList{this, "m_pList"};  // placeholder of the list
  engine::Ref<RowList> rows_;
  std::vector<uint32_t> mailIds_;
  Part<engine::Node> empty{this, "empty"};
};

// Row of the mailbox with one mail. Its button opens an unread mail, and deletes a read one.
class CMailItemLayer : public CGameLayer {
 public:
  CMailItemLayer();
  // Shows a mail.
  void UpdateCellGift(uint32_t mailId);

 private:
  void OnBtn_Lingqu_Click();
  void OnBtn_Delete_Click();
  bool canHandleTap() const;

  uint32_t mailId_ = 0;
  Part<engine::Label> mMailTitle{this, "mMailTitle"};
  Part<engine::Label> mMailTime{this, "mMailTime"};  // days until the server deletes the mail
  Part<engine::Node> claimedStamp{this, "taken"};    // says that the attachments are claimed
  Part<engine::Button> mBtnGet{this, "mBtnGet"};     // opens the mail
  Part<engine::Button> m_pBtnDelete{this, "m_pBtnDelete"};
};

}  // namespace Halvorn
