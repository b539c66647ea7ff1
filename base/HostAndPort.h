#pragma once

#include <string>
#include <string_view>

// "tanks.example:8001", "[::1]:8001", or a host alone.
struct HostAndPort {
  std::string host, port;  // without brackets; empty if there is none
  explicit HostAndPort(std::string_view text) {
    const std::size_t colon = text.rfind(':');
    const bool isOfHost = text.ends_with(']') || (!text.starts_with('[') && text.find(':') != colon);
    if (colon != text.npos && !isOfHost) {
      port = text.substr(colon + 1);
      text = text.substr(0, colon);
    }
    if (text.starts_with('[') && text.ends_with(']')) text = text.substr(1, text.size() - 2);
    host = text;
  }
};

// The host as addresses contain it: IPv6 needs brackets there.
inline std::string HostForUrl(const std::string& host) { return host.find(':') == host.npos ? host : "[" + host + "]"; }
