#include "Classes/Base/LayoutFiles.h"

#include <iterator>

#include "Classes/Base/Pages.h"
#include "Classes/Core/Logger.h"

namespace Halvorn {
namespace {

// By interface id. Popups and parts of screens name their files themselves; some of those below are made in code.
constexpr const char* kLayouts[] = {
    // 0
    "None.layout",
    "layout/dl/LoginLayer.layout",
    "layout/dl/LoginAginLayer.layout",
    "layout/dl/LoginSelectServerLayer.layout",
    "None.layout",
    "layout/dl/CreateLayer.layout",
    "layout/dl/CreateInfoLayer.layout",
    "layout/dl/CreateNameLayer.layout",
    "layout/MainLayer.layout",
    "layout/wj/HeroLayer.layout",
    // 10
    "layout/story/StoryMainLayer.layout",
    "layout/hd/HuodongLayer.layout",
    "layout/ywd/YwdLayer.layout",
    "layout/sc/ScShoppingMallLayer.layout",
    "None.layout",
    "layout/LiaotianLayer.layout",
    "None.layout",
    "None.layout",
    "None.layout",
    "layout/GnShezhiLayer.layout",
    // 20
    "layout/zd/BattleLayer.layout",
    "layout/zb/EquipListLayer.layout",
    "layout/zb/EquipInfoLayer.layout",
    "layout/wj/HeroListLayer.layout",
    "layout/dj/PackageLayer.layout",
    "layout/zb/EquipQhLayer.layout",
    "layout/zb/EquipJinjieLayer.layout",
    "layout/skill/SkillListLayer.layout",
    "layout/skill/SkillInfoLayer.layout",
    "layout/zb/EquipXilianLayer.layout",
    // 30
    "layout/zb/EquipXiangqianLayer.layout",
    "layout/skill/SkillChangeListLayer.layout",
    "layout/wj/HeroBackground.layout",
    "layout/wj/HeroPYBaseLayer.layout",
    "layout/wj/HeroGenhuanLayer.layout",
    "layout/skill/SkillShengjiLayer.layout",
    "layout/bs/BaoshiXinxiLayer.layout",
    "layout/bs/BaoshiXuanzeLayer.layout",
    "layout/bs/BaoshiHechengLayer.layout",
    "layout/skill/SkillTansuoLayer.layout",
    // 40
    "layout/skill/SkillDuiHuanLayer.layout",
    "layout/wj/HeroChuangongLayer.layout",
    "layout/wj/HeroJinjieLayer.layout",
    "layout/wj/HeroJinjieDiLayer.layout",
    "layout/skill/SkillDuiHuanItemLayer.layout",
    "layout/skill/SkillJiangliLayer.layout",
    "layout/zd/BattleEnd.layout",
    "None.layout",
    "layout/story/StoryTalkLayer.layout",
    "layout/bs/BaoshiShaixuanLayer.layout",
    // 50
    "layout/bs/BaoshiXuanzeItemLayer.layout",
    "layout/skill/ShaixuanLayer.layout",
    "layout/zb/EquipItemLayer.layout",
    "layout/wj/HeroGenguItemLayer.layout",
    "layout/wj/HeroGenhuanItem.layout",
    "layout/wj/HeroXinxiLayer.layout",
    "layout/wj/HeroListItem.layout",
    "layout/wj/HeroGenguLayer.layout",
    "layout/wj/HeroJinhuaLayer.layout",
    "layout/wj/HeroYuanshenLayer.layout",
    // 60
    "layout/wj/HeroTupoLayer.layout",
    "layout/dl/LoginServerItemLayer.layout",
    "layout/MainBottomLayer.layout",
    "layout/MainTop.layout",
    "layout/MainTopX.layout",
    "layout/dj/PackageSaleItem.layout",
    "layout/dj/EquipListItem.layout",
    "layout/dj/ToolnfoLayer.layout",
    "layout/RoleInfoLayer.layout",
    "layout/PlayerInfoLayer.layout",
    // 70
    "layout/skill/SkillDuiHuanItemLayer.layout",
    "layout/skill/SkillItemLayer.layout",
    "layout/skill/SkillChangeItemLayer.layout",
    "layout/story/StoryItemInfoLayer.layout",
    "layout/story/StoryItem.layout",
    "layout/TipsLayer.layout",
    "layout/dj/GoodsDrop.layout",
    "none.layout",
    "layout/ywd/YwdItemLayer.layout",
    "layout/GrayBackground.layout",
    // 80
    "layout/GMLayer.layout",
    "layout/sc/PointMainLayer.layout",
    "layout/sc/GoldPointLayer.layout",
    "layout/sc/SilverPointLayer.layout",
    "layout/sc/GetPointHeroLayer.layout",
    "layout/SaoDangLayer.layout",
    "layout/sc/ShopDuiHuanItemLayer.layout",
    "layout/PlayerShengjiLayer.layout",
    "layout/GonggaoLayer.layout",
    "layout/OpenFunctionLayer.layout",
    // 90
    "layout/hd/LDLHSaoDangLayer.layout",
    "layout/ConvenientUILayer.layout",
    "layout/jl/MainRewardItemLayer.layout",
    "layout/sc/VipGongnengLayer.layout",
    "layout/sc/VipPrivilegeInfo.layout",
    "layout/LimitTipsLayer.layout",
    "layout/ywd/ChallengeRewardLayer.layout",
    "layout/dl/IosLoginLayer.layout",
    "layout/GmAnnouncement.layout",
    "layout/GameHelpLayer.layout",
    // 100
    "layout/ChatTextInput.layout",
    "layout/jl/JiangliBackLayer.layout",
    "layout/jl/JiangliDenglulianxuItemLayer.layout",
    "layout/jl/JiangliShouchongLayer.layout",
    "layout/wj/HeroPreTupoLayer.layout",
    "layout/HelpLayer.layout",
    "layout/Active/Active.layout",
    "layout/Active/ActiveItem.layout",
    "layout/jl/VitalityDegreeLayer.layout",
    "layout/jl/VitalityGift.layout",
    // 110
    "layout/GnYoujianBackLayer.layout",
    "layout/GnYoujianItemLayer.layout",
    "layout/GnMailInfoLayer.layout",
    "layout/Active/ActiveTitle.layout",
    "layout/jl/GiftCodeLayer.layout",
    "layout/dj/ItemBatchLayer.layout",
    "layout/StartInterfaceLayer.layout",
    "layout/UpdateLayer.layout",
    "layout/zd/BattleBegin.layout",
    "layout/Active/HongbaoItem.layout",
    // 120
    "layout/Active/HongbaoInfo.layout",
    "layout/Active/HongbaoRankItem.layout",
    "layout/Active/HongbaoResult.layout",
    "layout/StoryIntroLayer.layout",
    "layout/hd/BossRankLayer.layout",
    "layout/Active/HaoyouListLayer.layout",
    "layout/Active/HaoyouListItem.layout",
    "layout/hd/HDExchangeLayer.layout",
    "layout/hd/BossDuiHuanItemLayer.layout",
    "layout/hd/HDExchangeQuantityLayer.layout",
    // 130
    "layout/wj/MercenaryLayer.layout",
    "layout/zb/EquipSmeltLayer.layout",
    "layout/zb/EquipGodFeedLayer.layout",
    "layout/dj/ItemListItem.layout",
    "layout/zb/EquipGodTransformLayer.layout",
    "layout/zd/BattleOffLineResultLayer.layout",
    "layout/wj/HeroChallengeLayer.layout",
    "layout/gh/BossIntroLayer.layout",
    "layout/gh/BossDetailLayer.layout",
    "layout/gh/CGHMainLayer.layout",
    // 140
    "layout/gh/CGHSearchLayer.layout",
    "layout/gh/GHListLayer.layout",
    "layout/gh/GHItemLayer.layout",
    "layout/gh/GHMemberListLayer.layout",
    "layout/gh/GHMemberItemLayer.layout",
    "layout/gh/GHRankListLayer.layout",
    "layout/gh/GHMemberSetLayer.layout",
    "layout/gh/GHManageLayer.layout",
    "layout/skill/SkillMercenaryListLayer.layout",
    "layout/skill/SkillMercenaryItemLayer.layout",
    // 150
    "layout/hd/NobleBattleLayer.layout",
    "layout/zb/EquipHorseLayer.layout",
    "layout/zb/EquipBestQhLayer.layout",
    "layout/wj/MercenaryOptLayer.layout",
    "layout/wj/MercenaryOptSetting.layout",
    "layout/wj/MercenaryOptResult.layout",
    "layout/gh/GHBusinessMainLayer.layout",
};
static_assert(std::size(kLayouts) == Page::kLastId + 1, "A new page raises kLastId by one, and has its layout here");

}  // namespace

const char* GameLayoutFile(uint32_t page) {
  if (page >= 1 && page < std::size(kLayouts)) return kLayouts[page];
  Logger::LogError("Game file(%u) overflow!", page);
  return kLayouts[0];
}

const char* pageLayout(int page) {
  switch (page) {
    case Page::BossIntro:
      return "layout/hd/BossIntroLayer.layout";
    case Page::BossDetail:
      return "layout/hd/BossDetailLayer.layout";
    case Page::GuildHall:
      return "layout/gh/GHMainLayer.layout";
    default:
      return GameLayoutFile(static_cast<uint32_t>(page));
  }
}

}  // namespace Halvorn
