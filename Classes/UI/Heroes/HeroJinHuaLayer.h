#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn::Data {
class CHero;
}

namespace Halvorn {

// The price of an evolution: items, and ingots in place of those that the player lacks.
struct EvolutionPrice {
  struct Material {
    int32_t itemId;
    uint32_t needed;
    const Data::CItem* pile;  // the player's pile, or null

    uint32_t owned() const { return pile ? pile->GetPileNum() : 0; }
  };
  std::vector<Material> materials;

  bool hasAllItems = true;       // whether the player owns all needed items
  int64_t ingotsForMissing = 0;  // price of all missing items together
};

// The tab for evolution on the training page. An evolution makes a hero stronger, and costs items. The tab shows the
// hero's values before and after his next evolution. From a certain VIP level, the player can pay ingots for missing
// items.
class CHeroJinHuaLayer : public CGameLayer {
 public:
  CHeroJinHuaLayer();
  void onEnter() override;
  void updateLayer() override;

  // Plays an effect. Called after the hero has evolved.
  void onEvolved();

 private:
  void showHeroNow(const Data::CHero& hero);
  void showHeroAfter(const Data::CHero& hero, const SHeroJinHuaInfo::Step& evolution);
  void showMaterials(const EvolutionPrice& price);
  void showOptions(bool hasNextEvolution, const EvolutionPrice& price);

  enum class Payment { OnlyItems, ItemsAndIngots };
  void choosePayment(Payment payment);
  void OnBtn_JinHua_Click();  // evolves the hero

  Payment payment_ = Payment::OnlyItems;

  Part<engine::Node> nobody{this, "nobody"};    // visible if no hero is chosen
  Part<engine::Node> content{this, "content"};  // contains the hero's values and the items

  // The hero's values now.
  Part<engine::Label> mLeft{this, "mLeft"};        // number of evolutions
  Part<engine::Label> mYSNameL{this, "mYSNameL"};  // highest spirit level
  Part<engine::Label> mQianLIL{this, "mQianLIL"};  // potential

  // The hero's values after the next evolution. If he can't evolve any more, `atLimit` is visible instead.
  Part<engine::Node> after{this, "after"};
  Part<engine::Label> mRight{this, "mRight"};
  Part<engine::Label> mYSNameR{this, "mYSNameR"};
  Part<engine::Label> mQianLiR{this, "mQianLiR"};  // gained potential
  Part<engine::Node> atLimit{this, "atLimit"};

  // The needed items.
  Parts<engine::Node, 5> icons_{this, "mParent", 1};
  Parts<engine::Label, 5> names_{this, "item", 1};
  Parts<engine::Label, 5> counts_{this, "mCell", 1};

  // The check boxes for the two ways of paying. The label beside each says whether the player can pay in this way.
  Part<engine::Button> mPBtnNormal{this, "mPBtnNormal"};  // only items
  Part<engine::Label> mTTFNormal{this, "mTTFNormal"};
  Part<engine::Button> mPBtnYuanBao{this, "mPBtnYuanBao"};  // items and ingots
  Part<engine::Label> mTTFYuanBao{this, "mTTFYuanBao"};

  Part<engine::Button> mBtnJinHua{this, "mBtnJinHua"};  // evolves the hero
};

}  // namespace Halvorn
