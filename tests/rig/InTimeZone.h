#pragma once

#include <cstdlib>
#include <ctime>
#include <optional>
#include <string>

// This program is in another time zone, whatever the machine's own is:
//
//   InTimeZone berlin(kBerlin);
class InTimeZone {
public:
  explicit InTimeZone(const char* rules) {
    if (const char* zone = std::getenv("TZ")) before_ = zone;
    Set(rules);
  }
  ~InTimeZone() { Set(before_ ? before_->c_str() : nullptr); }
  InTimeZone(const InTimeZone&) = delete;
  InTimeZone& operator=(const InTimeZone&) = delete;

private:
  static void Set(const char* rules) {
    if (rules)
      setenv("TZ", rules, 1);
    else
      unsetenv("TZ");
    tzset();
  }
  std::optional<std::string> before_;
};

// With daylight saving time, and without the need of a database.
constexpr const char *kBerlin = "CET-1CEST,M3.5.0,M10.5.0/3", *kNewYork = "EST5EDT,M3.2.0,M11.1.0";
