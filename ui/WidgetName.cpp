/*
 * Appends one line per lookup result, with the caller's file, the name and found or missing, to
 * the file that WIDGET_NAMES gives.
 */
#include "ui/WidgetName.h"

#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>

void WidgetName::Note(bool found) const {
  const char* const path = std::getenv("WIDGET_NAMES");
  if (!path || !file || text.empty()) return;
  static std::set<std::string> noted;
  const std::string line = std::string(file) + "\t" + std::string(text) + (found ? "\tfound\n" : "\tmissing\n");
  // Lookups that repeat within a run are written once.
  if (!noted.insert(line).second) return;
  if (std::FILE* const out = std::fopen(path, "a")) {  // one short write, so that programs can share the file
    std::fputs(line.c_str(), out);
    std::fclose(out);
  }
}
