#pragma once

#include "base/Format.h"
#include "core/util/Text.h"
#include "engine/engine.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/skin.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <string>
#include <utility>
#include <vector>

// A picture that can be part of chat lines: the sprite of its name, "E07".
class ChatEmojiItem : public Cell<std::string> {
public:
  using Cell<std::string>::Cell;
  void LoadUI() override {
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnClick(mTData); }});
  }
  void ReloadDatas(std::string name) override {
    UpdateSprite("Sign", name);
    mTData = std::move(name);
  }
  TFunctionCallback<const std::string&> OnClick;
};

// All emojis, in a grid that a button opens beside an input. It stays open, since players often add several:
//
//   std::shared_ptr<ChatEmojiManager> mEmojis;   need("EmojiPart", mEmojis);
//   mEmojis->Input = mNormalInput;
class ChatEmojiManager : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override {
    mItems.Take(RootObj);
    mItems.OnNew(
        [this](ChatEmojiItem& item) { item.OnClick = {*this, [this](const std::string& name) { Append(name); }}; });
    SetActive(false);
  }
  void Toggle() {
    SetActive(!RootObj->ActiveSelf());
    if (mItems.Count() == 0) mItems.Show(All(), &ChatEmojiItem::ReloadDatas);
    engine::ArrangeSoon(*RootObj->Parent());
  }
  Ref<engine::InputField> Input;

private:
  // Only whole emojis, since the rest would be sent as letters.
  void Append(const std::string& emoji) {
    const std::string text = Input->Value() + emoji;
    if (Input->characterLimit == 0 ||
        std::cmp_less_equal(GameUtil::GetStringLength(text, false), Input->characterLimit))
      Input->SetValue(text);
  }
  static std::vector<std::string> All() {
    std::vector<std::string> names;
    for (int i = 0; i < 100; ++i)
      if (std::string name = Format("E{0:00}", i); engine::Module<engine::Skin>().Has(name))
        names.push_back(std::move(name));
    return names;
  }
  CellList<ChatEmojiItem> mItems;
};
