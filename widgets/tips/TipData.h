#pragma once

#include "base/Number.h"
#include "engine/node.h"
#include "state/garage/items/AboutItem.h"
#include "tables/rows_item.h"
#include "ui/language/StringMessageLoc.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {
struct Texture;
}

// What a held widget shows beside itself: UISubsystem::ShowTip and ShowOtherTip take these, with the widget as `Owner`.

// The position of the tooltip relative to its owner.
enum class TipsType : std::int32_t {
  Tip_Left,
  Tip_Left_Top,
  Tip_Top,
  Tip_Right_Top,
  Tip_Right,
  Tip_Right_Bottom,
  Tip_Bottom,
  Tip_Lift_Bottom,  // below, to the left
  Tip_Auto,         // towards the middle of the screen
};

// An item.
struct TipData {
  TipData(std::shared_ptr<const engine::Texture> InTex, const StdItem& row, TipsType Type = TipsType::Tip_Auto)
      : Tex(std::move(InTex)),
        Name(L(row.item_name)),
        Desc(AboutItem(row)),
        Source(L(row.item_source_desc)),
        isShowSource(ReadNumber<int>(row.item_source) == 1),
        mType(Type),
        itemData(&row) {}

  Ref<engine::Node> Owner;
  std::shared_ptr<const engine::Texture> Tex;
  std::string Name, Desc, Source;
  bool isShowSource;
  TipsType mType;
  const StdItem* itemData;  // always there
};

enum class TipSubType : std::int32_t { Tip_Equip, Tip_Skill };

// An equipment slot or a skill. The texts are ids, also with what is to be put into them: "ID_UnlockAt|3".
struct OtherTipData {
  OtherTipData(std::shared_ptr<const engine::Texture> InTex, std::string_view tipname, std::string_view tipdes,
               std::string_view unlockdes, int rank, TipSubType SubType = TipSubType::Tip_Equip,
               TipsType Type = TipsType::Tip_Auto)
      : Tex(std::move(InTex)),
        Name(LParsed(tipname)),
        Desc(LParsed(tipdes)),
        UnlockDes(LParsed(unlockdes)),
        rankLev(rank),
        mSubType(SubType),
        mType(Type) {}

  Ref<engine::Node> Owner;
  std::shared_ptr<const engine::Texture> Tex;
  std::string Icon{};  // path of a picture that is used without a texture
  std::string Name, Desc, UnlockDes;
  int rankLev;
  TipSubType mSubType;
  TipsType mType;
};

// Explains a skill or a bonus beside `owner`, which is held. The texts are localised; level 0: it has none.
void ShowSkillTip(const Ref<engine::Node>& owner, std::string icon, std::string name, std::string text, int level = 0);

// Names a button that has a sign instead of words, while the mouse or a finger rests on it.
void NameSign(const Ref<engine::Node>& button, std::string sign, std::string name);
