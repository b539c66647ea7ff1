#pragma once

#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>

// What ./test collects from all test programs, for a tool that looks at it: lines in the file that a variable of the
// environment names. Each program writes a line once.
class Notes {
public:
  explicit Notes(const char* variable) : file_(std::getenv(variable)) {}
  bool Wanted() const { return file_; }
  void Add(const std::string& line) {
    if (!file_ || !written_.insert(line).second) return;
    if (std::FILE* const out = std::fopen(file_, "a")) {  // one short write, so that programs can share the file
      std::fputs((line + "\n").c_str(), out);
      std::fclose(out);
    }
  }

private:
  const char* file_;
  std::set<std::string> written_;
};
