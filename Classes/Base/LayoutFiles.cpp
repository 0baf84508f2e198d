/*
 * Turns an interface id into the path of its layout file, using a constant table that is searched
 * on each call. Two functions share the table: one returns what the row says, and the other first
 * handles three pages whose rows can't be used and passes the remaining ids on to the first.
 * Neither ever returns null: an id without a file gives a placeholder name, so that a caller such
 * as CInterfaceLayer::switchTo can print the result without a check. Nothing here changes at run
 * time, so the calls need no order or setup.
 */
#include "Classes/Base/LayoutFiles.h"

#include <algorithm>
#include <iterator>

#include "Classes/Base/Pages.h"
#include "Classes/Core/Logger.h"

namespace Halvorn {
namespace {

// A row of the table. It is a plain aggregate, so the whole table can be a compile-time constant.
struct LayoutFile {
  // The key of the search. The ids have gaps, for example at 4, 14 and 47, so an id can't serve as
  // an index into the table.
  int interfaceId;
  // Points to a string literal, so callers may keep the returned pointer as long as they like.
  // Names needn't be unique: the rows 44 and 70 have the same one.
  const char* name;
};

// Layout files of pages, popups and parts of screens, by interface id. A new page needs a row here, and raises
// Page::kLastId.
//
// Only the rows of pages are used, because popups and parts name their files themselves. Some of their files don't
// exist, because these screens are created in code.
constexpr LayoutFile kLayoutFiles[] = {
    {1, "layout/dl/LoginLayer.layout"},
    {2, "layout/dl/LoginAginLayer.layout"},
    {3, "layout/dl/LoginSelectServerLayer.layout"},
    {5, "layout/dl/CreateLayer.layout"},
    {6, "layout/dl/CreateInfoLayer.layout"},
    {7, "layout/dl/CreateNameLayer.layout"},
    {8, "layout/MainLayer.layout"},
    {9, "layout/wj/HeroLayer.layout"},
    {10, "layout/story/StoryMainLayer.layout"},
    {11, "layout/hd/HuodongLayer.layout"},
    {12, "layout/ywd/YwdLayer.layout"},
    {13, "layout/sc/ScShoppingMallLayer.layout"},
    {15, "layout/LiaotianLayer.layout"},
    {19, "layout/GnShezhiLayer.layout"},
    {20, "layout/zd/BattleLayer.layout"},
    {21, "layout/zb/EquipListLayer.layout"},
    {22, "layout/zb/EquipInfoLayer.layout"},
    {23, "layout/wj/HeroListLayer.layout"},
    {24, "layout/dj/PackageLayer.layout"},
    {25, "layout/zb/EquipQhLayer.layout"},
    {26, "layout/zb/EquipJinjieLayer.layout"},
    {27, "layout/skill/SkillListLayer.layout"},
    {28, "layout/skill/SkillInfoLayer.layout"},
    {29, "layout/zb/EquipXilianLayer.layout"},
    {30, "layout/zb/EquipXiangqianLayer.layout"},
    {31, "layout/skill/SkillChangeListLayer.layout"},
    {32, "layout/wj/HeroBackground.layout"},
    {33, "layout/wj/HeroPYBaseLayer.layout"},
    {34, "layout/wj/HeroGenhuanLayer.layout"},
    {35, "layout/skill/SkillShengjiLayer.layout"},
    {36, "layout/bs/BaoshiXinxiLayer.layout"},
    {37, "layout/bs/BaoshiXuanzeLayer.layout"},
    {38, "layout/bs/BaoshiHechengLayer.layout"},
    {39, "layout/skill/SkillTansuoLayer.layout"},
    {40, "layout/skill/SkillDuiHuanLayer.layout"},
    {41, "layout/wj/HeroChuangongLayer.layout"},
    {42, "layout/wj/HeroJinjieLayer.layout"},
    {43, "layout/wj/HeroJinjieDiLayer.layout"},
    {44, "layout/skill/SkillDuiHuanItemLayer.layout"},
    {45, "layout/skill/SkillJiangliLayer.layout"},
    {46, "layout/zd/BattleEnd.layout"},
    {48, "layout/story/StoryTalkLayer.layout"},
    {49, "layout/bs/BaoshiShaixuanLayer.layout"},
    {50, "layout/bs/BaoshiXuanzeItemLayer.layout"},
    {51, "layout/skill/ShaixuanLayer.layout"},
    {52, "layout/zb/EquipItemLayer.layout"},
    {53, "layout/wj/HeroGenguItemLayer.layout"},
    {54, "layout/wj/HeroGenhuanItem.layout"},
    {55, "layout/wj/HeroXinxiLayer.layout"},
    {56, "layout/wj/HeroListItem.layout"},
    {57, "layout/wj/HeroGenguLayer.layout"},
    {58, "layout/wj/HeroJinhuaLayer.layout"},
    {59, "layout/wj/HeroYuanshenLayer.layout"},
    {60, "layout/wj/HeroTupoLayer.layout"},
    {61, "layout/dl/LoginServerItemLayer.layout"},
    {62, "layout/MainBottomLayer.layout"},
    {63, "layout/MainTop.layout"},
    {64, "layout/MainTopX.layout"},
    {65, "layout/dj/PackageSaleItem.layout"},
    {66, "layout/dj/EquipListItem.layout"},
    {67, "layout/dj/ToolnfoLayer.layout"},
    {68, "layout/RoleInfoLayer.layout"},
    {69, "layout/PlayerInfoLayer.layout"},
    {70, "layout/skill/SkillDuiHuanItemLayer.layout"},
    {71, "layout/skill/SkillItemLayer.layout"},
    {72, "layout/skill/SkillChangeItemLayer.layout"},
    {73, "layout/story/StoryItemInfoLayer.layout"},
    {74, "layout/story/StoryItem.layout"},
    {75, "layout/TipsLayer.layout"},
    {76, "layout/dj/GoodsDrop.layout"},
    {77, "none.layout"},
    {78, "layout/ywd/YwdItemLayer.layout"},
    {79, "layout/GrayBackground.layout"},
    {80, "layout/GMLayer.layout"},
    {81, "layout/sc/PointMainLayer.layout"},
    {82, "layout/sc/GoldPointLayer.layout"},
    {83, "layout/sc/SilverPointLayer.layout"},
    {84, "layout/sc/GetPointHeroLayer.layout"},
    {85, "layout/SaoDangLayer.layout"},
    {86, "layout/sc/ShopDuiHuanItemLayer.layout"},
    {87, "layout/PlayerShengjiLayer.layout"},
    {88, "layout/GonggaoLayer.layout"},
    {89, "layout/OpenFunctionLayer.layout"},
    {90, "layout/hd/LDLHSaoDangLayer.layout"},
    {91, "layout/ConvenientUILayer.layout"},
    {92, "layout/jl/MainRewardItemLayer.layout"},
    {93, "layout/sc/VipGongnengLayer.layout"},
    {94, "layout/sc/VipPrivilegeInfo.layout"},
    {95, "layout/LimitTipsLayer.layout"},
    {96, "layout/ywd/ChallengeRewardLayer.layout"},
    {97, "layout/dl/IosLoginLayer.layout"},
    {98, "layout/GmAnnouncement.layout"},
    {99, "layout/GameHelpLayer.layout"},
    {100, "layout/ChatTextInput.layout"},
    {101, "layout/jl/JiangliBackLayer.layout"},
    {102, "layout/jl/JiangliDenglulianxuItemLayer.layout"},
    {103, "layout/jl/JiangliShouchongLayer.layout"},
    {104, "layout/wj/HeroPreTupoLayer.layout"},
    {105, "layout/HelpLayer.layout"},
    {106, "layout/Active/Active.layout"},
    {107, "layout/Active/ActiveItem.layout"},
    {108, "layout/jl/VitalityDegreeLayer.layout"},
    {109, "layout/jl/VitalityGift.layout"},
    {110, "layout/GnYoujianBackLayer.layout"},
    {111, "layout/GnYoujianItemLayer.layout"},
    {112, "layout/GnMailInfoLayer.layout"},
    {113, "layout/Active/ActiveTitle.layout"},
    {114, "layout/jl/GiftCodeLayer.layout"},
    {115, "layout/dj/ItemBatchLayer.layout"},
    {116, "layout/StartInterfaceLayer.layout"},
    {117, "layout/UpdateLayer.layout"},
    {118, "layout/zd/BattleBegin.layout"},
    {119, "layout/Active/HongbaoItem.layout"},
    {120, "layout/Active/HongbaoInfo.layout"},
    {121, "layout/Active/HongbaoRankItem.layout"},
    {122, "layout/Active/HongbaoResult.layout"},
    {123, "layout/StoryIntroLayer.layout"},
    {124, "layout/hd/BossRankLayer.layout"},
    {125, "layout/Active/HaoyouListLayer.layout"},
    {126, "layout/Active/HaoyouListItem.layout"},
    {127, "layout/hd/HDExchangeLayer.layout"},
    {128, "layout/hd/BossDuiHuanItemLayer.layout"},
    {129, "layout/hd/HDExchangeQuantityLayer.layout"},
    {130, "layout/wj/MercenaryLayer.layout"},
    {131, "layout/zb/EquipSmeltLayer.layout"},
    {132, "layout/zb/EquipGodFeedLayer.layout"},
    {133, "layout/dj/ItemListItem.layout"},
    {134, "layout/zb/EquipGodTransformLayer.layout"},
    {135, "layout/zd/BattleOffLineResultLayer.layout"},
    {136, "layout/wj/HeroChallengeLayer.layout"},
    {137, "layout/gh/BossIntroLayer.layout"},
    {138, "layout/gh/BossDetailLayer.layout"},
    {139, "layout/gh/CGHMainLayer.layout"},
    {140, "layout/gh/CGHSearchLayer.layout"},
    {141, "layout/gh/GHListLayer.layout"},
    {142, "layout/gh/GHItemLayer.layout"},
    {143, "layout/gh/GHMemberListLayer.layout"},
    {144, "layout/gh/GHMemberItemLayer.layout"},
    {145, "layout/gh/GHRankListLayer.layout"},
    {146, "layout/gh/GHMemberSetLayer.layout"},
    {147, "layout/gh/GHManageLayer.layout"},
    {148, "layout/skill/SkillMercenaryListLayer.layout"},
    {149, "layout/skill/SkillMercenaryItemLayer.layout"},
    {150, "layout/hd/NobleBattleLayer.layout"},
    {151, "layout/zb/EquipHorseLayer.layout"},
    {152, "layout/zb/EquipBestQhLayer.layout"},
    {153, "layout/wj/MercenaryOptLayer.layout"},
    {154, "layout/wj/MercenaryOptSetting.layout"},
    {155, "layout/wj/MercenaryOptResult.layout"},
    {156, "layout/gh/GHBusinessMainLayer.layout"},
};
// Compares the last row only, so the row with the highest id has to stay at the end. If a row 157
// were appended while Page::kLastId is still 156, the build would stop here. Without this check,
// the new id would lie beyond the array of cached pages in CInterfaceLayer, which has kLastId + 1
// elements.
static_assert(std::rbegin(kLayoutFiles)->interfaceId == Page::kLastId, "Page::kLastId is the last interface id");

// Result for ids without a row. It differs from the name in row 77 by its capital letter, so a
// comparison that respects case tells the two apart.
constexpr const char* kNoLayout = "None.layout";

}  // namespace

// Checks the range first and then searches the rows. For example, 24 gives
// "layout/dj/PackageLayer.layout", while 4 has no row and gives kNoLayout.
const char* GameLayoutFile(uint32_t id) {
  // The range check and the rows use int. A value too large for int becomes negative, for example
  // 4294967295 becomes -1.
  const auto interfaceId = static_cast<int>(id);
  if (!Page::isInterfaceId(interfaceId)) {
    // Logs the id as it was passed, before the conversion. A page of -1 that comes through
    // pageLayout therefore appears as 4294967295.
    Logger::LogError("Game file(%u) overflow!", id);
    return kNoLayout;
  }
  // Compares the id with the interfaceId of one row after another. The search itself doesn't
  // depend on the order of the rows, but if an id occurred twice, the first row would win.
  const auto* found = std::ranges::find(kLayoutFiles, interfaceId, &LayoutFile::interfaceId);
  // The end of the table has no row to read, so this test must come before the access to the name.
  // An id that falls into a gap ends here without a message in the log.
  return found == std::end(kLayoutFiles) ? kNoLayout : found->name;
}

// The switch comes before the table, so editing the rows of these three pages changes the result
// of GameLayoutFile but not of this function.
const char* pageLayout(int page) {
  // For these three pages, the table has files that don't exist.
  switch (page) {
    // The table lists BossIntroLayer.layout and BossDetailLayer.layout under layout/gh, whereas
    // the paths for this page and the next are under layout/hd.
    case Page::WorldBossIntro:
      return "layout/hd/BossIntroLayer.layout";
    case Page::WorldBoss:
      return "layout/hd/BossDetailLayer.layout";
    // Here the folder matches the table, but the file name has no leading C: the table has
    // CGHMainLayer.layout.
    case Page::GuildHall:
      return "layout/gh/GHMainLayer.layout";
    default:
      // GameLayoutFile converts the id back to int, so a negative page keeps its value on the way
      // and still meets the range check.
      return GameLayoutFile(static_cast<uint32_t>(page));
  }
}

}  // namespace Halvorn
