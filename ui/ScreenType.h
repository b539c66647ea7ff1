#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

class UIBase;

// A class of screens, identified by the address of this constant. A declaration of the class is enough, so a feature
// can open another one's screen without its header:
//
//   class EmailUILogic;
//   UISubsystem::PushUIPlugin<EmailUILogic>();
struct ScreenType {
  std::string_view name;  // in full: "NewStoreNamespace::NewStoreLeftTabsUILogic"
};

namespace detail {
template <class T> constexpr std::string_view ClassName() {
  const std::string_view text = __PRETTY_FUNCTION__;  // "… [with T = Name; …]"
  const std::size_t start = text.find("T = ") + 4;
  return text.substr(start, text.find_first_of(";]", start) - start);
}
}  // namespace detail
template <class T> inline constexpr ScreenType kScreenType{::detail::ClassName<T>()};

// The same name, of an object's class: ClassName(typeid(*this)).
std::string ClassName(const std::type_info& type);

// How to make a screen: Add<EmailUILogic>().
struct ScreenRow {
  const ScreenType* type;
  std::unique_ptr<UIBase> (*create)();
};
template <class T> constexpr ScreenRow Add() {
  return {&kScreenType<T>, [] { return std::unique_ptr<UIBase>(std::make_unique<T>()); }};
}
