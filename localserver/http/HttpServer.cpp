#include "localserver/http/HttpServer.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "base/Number.h"
#include "net/socket/TcpSocket.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <fstream>
#include <optional>
#include <string_view>

namespace localserver {
namespace {

constexpr std::size_t kMostOfHead = 16 * 1024;
constexpr double kTimeout = 20;

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
  return std::ranges::equal(
      a, b, {}, [](unsigned char c) { return std::tolower(c); }, [](unsigned char c) { return std::tolower(c); });
}

// The value of a header; empty when there is none.
std::string_view Header(std::string_view head, std::string_view name) {
  for (std::size_t start = head.find("\r\n"); start != head.npos && start + 2 < head.size();) {
    const std::size_t end = std::min(head.find("\r\n", start + 2), head.size());
    const std::string_view line = head.substr(start + 2, end - start - 2);
    if (const std::size_t colon = line.find(':');
        colon != line.npos && EqualIgnoringCase(line.substr(0, colon), name)) {
      const std::size_t value = line.find_first_not_of(' ', colon + 1);
      return value == line.npos ? std::string_view() : line.substr(value);
    }
    start = end;
  }
  return {};
}

std::string_view StatusText(int status) {
  return status == 200   ? "OK"
         : status == 400 ? "Bad Request"
         : status == 404 ? "Not Found"
         : status == 413 ? "Too Large"
                         : "Error";
}

// Opened for each piece, since thousands of open files could use up all descriptors.
HttpContent ContentOf(const std::filesystem::path& path) {
  std::error_code gone;
  const auto size = std::size_t(std::filesystem::file_size(path, gone));
  const auto changed = std::filesystem::last_write_time(path, gone);
  if (gone || !std::ifstream(path)) return {};
  return {.size = size, .read = [path, changed](std::size_t from, std::size_t count) {
            std::error_code error;
            if (std::filesystem::last_write_time(path, error) != changed || error) return std::string();
            std::ifstream file(path, std::ios::binary);
            file.seekg(std::streamoff(from));
            std::string piece(count, '\0');
            file.read(piece.data(), std::streamsize(count));
            piece.resize(std::size_t(file.gcount()));
            return piece;
          }};
}

}  // namespace

bool IsHostName(std::string_view text) {
  constexpr std::size_t kLongest = 253;
  return !text.empty() && text.size() <= kLongest && std::ranges::all_of(text, [](unsigned char c) {
    return (c < 0x80 && std::isalnum(c)) || c == '.' || c == '-' || c == '_';
  });
}

// One connection: reads a request and sends its answer.
class HttpServer::Exchange : public ISocketOwner, public std::enable_shared_from_this<Exchange> {
public:
  Exchange(const HttpServer& server, ConnectionLimit::Place place)
      : loop_(server.loop_),
        turnTime_(server.turnTime_),
        handling_(server.handling_),
        open_(server.open_),
        place_(std::move(place)) {}

  void Open(int fd) {
    request_.host = OwnAddress(fd);
    request_.network = NetworkOf(fd);
    request_.fromSameMachine = request_.host == PeerAddress(fd);
    constexpr int kAhead = 64 * 1024;  // bytes; the system would take megabytes of a download that nobody reads
    setsockopt(fd, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &kAhead, sizeof kAhead);
    socket_ = std::make_shared<TcpSocket>(loop_, weak_from_this());
    socket_->Adopt(fd);
    loop_->At(Clock::Now() + kTimeout, [weak = weak_from_this()] {
      if (const auto self = weak.lock(); self && !self->done_) self->End();
    });
  }
  ~Exchange() override { socket_->Close(CloseFlag::Local); }  // what was sent is still delivered

  void SocketConnected() override {}
  void SocketDisconnect() override { End(); }
  // A request may come in very many pieces, so each piece is read once.
  bool SocketRecevied(std::span<std::uint8_t> bytes, std::string&) override {
    if (done_) return true;
    const std::size_t searched = text_.size() - std::min(text_.size(), kEnd.size() - 1);
    text_.append(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (head_ == text_.npos) {
      head_ = text_.find(kEnd, searched);
      if (std::min(head_, text_.size()) > kMostOfHead) return Answer({.body = "", .status = 413}), true;
      if (head_ == text_.npos) return true;
      if (const int fault = ReadHead(std::string_view(text_).substr(0, head_)))
        return Answer({.body = "", .status = fault}), true;
      text_.erase(0, head_ + kEnd.size());
    }
    if (const int fault = chunked_ ? ReadChunks() : 0) return Answer({.body = "", .status = fault}), true;
    if (chunked_ ? !hasAllChunks_ : text_.size() < body_) return true;
    done_ = true;
    if (!chunked_) request_.body = text_.substr(0, body_);
    Work();
    return true;
  }
  bool SocketBusy() const override { return done_; }  // clients may end their side after the request

private:
  static constexpr std::string_view kEnd = "\r\n\r\n";  // of the head

  int ReadHead(std::string_view head) {  // returns the status if the request can't be answered
    const std::string_view line = head.substr(0, head.find("\r\n")), length = Header(head, "Content-Length");
    const std::size_t first = line.find(' '), last = line.rfind(' ');
    const auto body = length.empty() ? 0 : ReadNumber<std::size_t>(length);
    const std::string_view encoding = Header(head, "Transfer-Encoding");
    chunked_ = EqualIgnoringCase(encoding, "chunked");
    if (first == line.npos || last == first || !body || (!encoding.empty() && !chunked_)) return 400;
    const std::string_view host = Header(head, "Host");
    if (const std::string_view name = host.substr(0, host.rfind(':')); IsHostName(name)) request_.host = name;
    request_.method = line.substr(0, first);
    const std::string_view target = line.substr(first + 1, last - first - 1);
    const std::size_t question = std::min(target.find('?'), target.size());
    request_.path = target.substr(0, question);
    if (*body > LongestBodyHere()) return 413;
    body_ = *body;
    if (question < target.size()) request_.query = target.substr(question + 1);
    if ((chunked_ || text_.size() < head_ + kEnd.size() + body_) &&
        EqualIgnoringCase(Header(head, "Expect"), "100-continue"))
      Write("HTTP/1.1 100 Continue\r\n\r\n");
    return 0;
  }
  // The body of a client that begins to send it before it knows the whole length: chunks, each after its own length,
  // the last one empty. Returns the status if it can't be read.
  int ReadChunks() {
    constexpr std::size_t kLongestLine = 1000;
    std::size_t at = 0, end = 0;  // of the line with the next chunk's length
    bool isInChunk = false;
    while ((end = text_.find("\r\n", at)) != text_.npos) {
      std::size_t length = 0;
      const auto [last, error] = std::from_chars(text_.data() + at, text_.data() + end, length, 16);
      if (error != std::errc() || (last != text_.data() + end && *last != ';' && *last != ' ')) return 400;
      if (length > LongestBodyHere() - request_.body.size()) return 413;
      if (length == 0) {
        hasAllChunks_ = text_.find(kEnd, end) != text_.npos;  // after it, further headers may follow
        break;
      }
      const std::size_t begin = end + 2, next = begin + length + 2;
      isInChunk = text_.size() < next;
      if (isInChunk) break;
      request_.body.append(text_, begin, length);
      at = next;
    }
    text_.erase(0, at);
    return !hasAllChunks_ && !isInChunk && text_.size() > kLongestLine ? 413 : 0;
  }
  std::size_t LongestBodyHere() const {
    const auto handling = handling_.lock();
    return handling && handling->longest ? handling->longest(request_.path) : kUsualBody;
  }
  // Whether the client's network has used up its time: then `work` continues in the next turn of the loop.
  bool MustWait(void (Exchange::*work)()) {
    if (!turnTime_.IsUp(request_.network)) {
      waitsSince_.reset();
      return false;
    }
    if (!waitsSince_) waitsSince_ = Clock::Now();
    loop_->At(*waitsSince_, [weak = weak_from_this(), work] {
      if (const auto self = weak.lock()) (self.get()->*work)();
    });
    return true;
  }
  void Work() {
    if (MustWait(&Exchange::Work)) return;
    HttpAnswer answer{.body = "", .status = 500};
    if (const auto handling = handling_.lock())
      turnTime_.Measure(request_.network, [&] { Guard("HttpServer", [&] { answer = handling->answer(request_); }); });
    Answer(answer);
  }
  void End() {
    if (const auto open = open_.lock()) open->erase(shared_from_this());
  }
  void Answer(const HttpAnswer& answer) {
    done_ = true;
    content_ = answer.file.empty() ? answer.content : ContentOf(answer.file);
    if (!answer.file.empty() && !content_.read) return Answer({.body = "", .status = 404});
    const std::size_t length = content_.read ? content_.size : answer.body.size();
    Write(Format("HTTP/1.1 {0} {1}\r\nContent-Type: {2}\r\nContent-Length: {3}\r\nConnection: close\r\n\r\n",
                 answer.status, StatusText(answer.status), answer.type, length) +
          answer.body);
    answered_ = true;
  }
  // Many clients may ask for something large, and read slowly or not at all.
  void SocketDrained() override {
    constexpr std::size_t kPiece = 16 * 1024;
    if (!answered_) return;
    if (sent_ == content_.size) {
      socket_->EndSending();
      return EndOnceTaken(socket_->Untaken(), Clock::Now());
    }
    if (MustWait(&Exchange::SocketDrained)) return;
    std::string piece;
    const std::size_t count = std::min(content_.size - sent_, kPiece);
    turnTime_.Measure(request_.network, [&] { Guard("HttpServer", [&] { piece = content_.read(sent_, count); }); });
    if (piece.size() != count) return End();  // it has changed in the meantime
    sent_ += count;
    Write(piece);
  }
  // The connection counts until the client has taken everything, or they could ask again and again, and never read.
  // `since`: when they last took something, and then left `before` bytes.
  void EndOnceTaken(std::size_t before, double since) {
    constexpr double kLook = 0.05;  // s
    const std::size_t now = socket_->Untaken();
    if (now == 0) return End();
    if (now < before) since = Clock::Now();
    if (Clock::Now() - since > kTimeout) {
      socket_->Drop();
      return End();
    }
    loop_->At(Clock::Now() + kLook, [weak = weak_from_this(), now, since] {
      if (const auto self = weak.lock()) self->EndOnceTaken(now, since);
    });
  }
  void Write(const std::string& text) {
    socket_->Send({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
  }

  const std::shared_ptr<IoLoop> loop_;
  const TurnTime turnTime_;
  const std::weak_ptr<const Handling> handling_;
  const std::weak_ptr<Requests> open_;
  const ConnectionLimit::Place place_;
  std::shared_ptr<TcpSocket> socket_;
  HttpRequest request_;
  std::string text_;
  HttpContent content_;
  std::size_t sent_ = 0;                             // bytes of `content_`
  std::size_t head_ = std::string::npos, body_ = 0;  // their lengths, once the head is complete
  bool chunked_ = false, hasAllChunks_ = false;      // the body has no length of its own
  std::optional<double> waitsSince_;                 // keeps its place in the loop
  bool done_ = false, answered_ = false;             // the request is complete; its answer is on its way
};

HttpServer::HttpServer(std::shared_ptr<IoLoop> loop, int socket, HttpHandler handler, TurnTime turnTime,
                       LongestBody longest)
    : loop_(std::move(loop)),
      handling_(std::make_shared<const Handling>(Handling{std::move(handler), std::move(longest)})),
      turnTime_(std::move(turnTime)) {
  const auto accept = [this](int fd) {
    ConnectionLimit::Place place = crowd_.Enter(NetworkOf(fd));
    if (!place) return void(close(fd));
    // Not by `make_shared`: its timer's weak pointer would keep all of its memory for 20 s.
    const std::shared_ptr<Exchange> exchange(new Exchange(*this, std::move(place)));
    open_->insert(exchange);
    exchange->Open(fd);
  };
  listener_ = std::make_shared<Listener>(socket, accept);
  loop_->Add(listener_);
}

}  // namespace localserver
