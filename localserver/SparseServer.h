#pragma once

#include "base/Bytes.h"
#include "core/event/MessageObject.h"
#include "protocol/tables.h"

#include <map>
#include <set>
#include <string>

namespace localserver {

// Stands between the server and one player, and makes it look like another server that keeps to the protocol: it has
// none of our extensions, sends nothing unasked that should be asked for, leaves out in changes what has stayed the
// same, and has other events, and other numbers for refusals. What that means for a message or field stands in
// protocol/schema (protocol/README.md). With it, tests and players find where the game relies on more than that.
class SparseServer {
public:
  enum class Kind {
    None,   // our own server
    Plain,  // the same without our extensions
    Sparse,
  };
  explicit SparseServer(Kind kind) : plain_(kind == Kind::Plain) {}

  // False: a server that doesn't know the request ignores it.
  bool Hears(MessageObject& request);
  // False: another server doesn't send the message.
  bool Says(MessageObject& message);

private:
  const bool plain_;
  enum class Way { In, Out, Change };
  std::shared_ptr<void> Copy(const proto::Record& type, const void* record, Way way);
  Bytes Filter(const proto::Record& type, ByteView bytes, Way way);
  bool IsNews(const proto::Field& field, ByteView element, Way way);

  std::set<proto::CommandId> asked_;  // answers to the player's requests since their login
  // The elements of lists that changes can shorten, by the list's name, as they were sent last.
  std::map<std::string, std::map<Bytes, Bytes>> known_;
  std::set<std::string> renewed_;  // lists that the current message contains completely
  std::uint32_t area_ = 0;         // of the current message
};

}  // namespace localserver
