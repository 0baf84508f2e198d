#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"

namespace Halvorn {

// Page for players without a guild. It shows some guilds that the player can join, or the guild that he has searched
// for. He can also create a new guild here.
class CGHListLayer : public CGameLayer {
 public:
  CGHListLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_Refresh_Click();
  void OnBtn_Search_Click();
  void OnBtn_Creat_Click();

  Part<engine::Layer> list{this, "list"};
  engine::Ref<RowList> guilds_;
  Part<engine::Node> empty{this, "empty"};  // replaces an empty list
};

}  // namespace Halvorn
