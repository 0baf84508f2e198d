#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Which pieces the bag lists: of one kind, of one quality, or all.
struct EquipFilter {
  int kind = 0;     // 1 to 10
  int quality = 0;  // 1 to 6; the last also has those with a divine attribute
  bool showWorn = false;

  static int qualityOf(const Data::CEquip& piece);
  bool takes(const Data::CEquip& piece) const;
  std::string title() const;  // of the button that changes it
  static const char* qualityName(int quality);
};

// What the player owns: equipment on one tab, items on the other, five in a row.
class CPackageLayer : public CGameLayer {
 public:
  CPackageLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  enum Tab { Equipment, Items };
  void open(Tab tab);

 private:
  void toTop();
  void sortEquip();
  void sortItem();
  engine::Ref<RowList> makeList(const std::vector<uint64_t>& things, Data::EType kind);
  void OnBtn_SortUp_Click();
  void OnBtn_Filter_Click();
  void OnBtn_Expand_Click();

  Part<engine::Layer> m_EquiptListLayer{this, "m_EquiptListLayer"};
  Part<engine::Button> m_BtnEquipt{this, "m_BtnEquipt"};
  Part<engine::Button> m_BtnItem{this, "m_BtnItem"};
  Part<engine::Button> m_BtnSmelt{this, "m_BtnSmelt"};
  Part<engine::Button> expand{this, "expand"};
  Part<engine::Button> filter{this, "filter"};
  Part<engine::Button> mSortedButton{this, "mSortedButton"};
  Part<engine::Layer> m_pEquipLayer{this, "m_pEquipLayer"};  // what only the equipment tab has
  Part<engine::Label> m_PPackageSize{this, "m_PPackageSize"};
  Part<engine::Node> empty{this, "empty"};
  Part<engine::Label> whyEmpty{this, "whyEmpty"};
  Tabs tabs_;
  engine::Ref<RowList> equipTable_, itemTable_;
  std::vector<uint64_t> equips_, items_;
  EquipFilter filter_;
  bool bestFirst_ = false;
};

}  // namespace Halvorn
