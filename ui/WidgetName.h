#pragma once

#include <concepts>
#include <string_view>

// The name by which code looks for a widget that its layout may lack. Since many layouts share such code, nobody would
// notice a name that all of them lack: tests note who has asked for which name, and tools/widget_names.py lists those
// that never were there.
struct WidgetName {
  // `file` is that of the caller.
  template <std::convertible_to<std::string_view> T> WidgetName(const T& name, const char* file = __builtin_FILE())
      : text(TextOf(name)), file(file) {}

  // For a name that all layouts may lack, with the reason in a comment: find(WidgetName::Optional("Tip9")).
  static WidgetName Optional(std::string_view name) { return {name, nullptr}; }

  void Note(bool found) const {
    if (noted && file && !text.empty()) noted(*this, found);
  }
  static inline void (*noted)(const WidgetName& name, bool found) = nullptr;  // set by tests (WidgetRig)

  std::string_view text;
  const char* file;  // null: not noted

private:
  static std::string_view TextOf(std::string_view name) { return name; }
  static std::string_view TextOf(const char* name) { return name ? std::string_view(name) : std::string_view(); }
};
