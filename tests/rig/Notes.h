#pragma once

#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>

// What ./test collects from all test programs, for a tool that looks at it: lines in the file that a variable of the
// environment names. Each program writes a line once.
class Notes {
public:
  explicit Notes(const char* variable) : variable_(variable) {}
  bool Wanted() const { return std::getenv(variable_); }
  void Add(const std::string& line) {
    const char* const file = std::getenv(variable_);
    if (!file || !written_.insert(line).second) return;
    if (std::FILE* const out = std::fopen(file, "a")) {  // one short write, so that programs can share the file
      std::fputs((line + "\n").c_str(), out);
      std::fclose(out);
    }
  }

private:
  const char* variable_;
  std::set<std::string> written_;
};
