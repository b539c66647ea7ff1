/*
 * Runs one non-blocking TCP connection on an IoLoop: callers queue bytes or request closing under
 * lock_, and the loop's thread does the work on the descriptor. The phase moves from Opening,
 * usually through Connected, to Closed; Wanted turns it into poll events, and Ready passes those
 * on to OnConnect, OnReceive or OnSend. Outgoing bytes go from output_ to writing_ to the system.
 * A failure is recorded in state_ and reported to the owner by Fail, while Close is silent and
 * leaves the descriptor for Wanted to shut. Owner callbacks run without lock_, because they may
 * call back into the socket.
 */
#include "net/socket/TcpSocket.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "net/socket/UdpHost.h"

#include <linux/sockios.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <functional>

namespace {

constexpr std::size_t kReadSize = 1 << 16;
// 8,388,608 bytes. Send doesn't check this; Wanted does, counting all of writing_ including the
// part already written.
constexpr std::size_t kMostUnsent = 8 << 20;  // bytes; if more are waiting, the connection is closed
constexpr double kPatience = 10,
                 kLastWords = 5;    // seconds without progress in sending: while connected, and after closing
constexpr int kConnectRepeats = 3;  // gives up after about 20 s without an answer

// After these errors the connection still stands, so the caller returns and waits for the next
// poll.
bool Transient(int error) { return error == EAGAIN || error == EWOULDBLOCK || error == EINTR || error == ENOBUFS; }

// The system then forgets what the peer hasn't taken, instead of keeping it for minutes.
void ForgetRest(int fd) {
  // Lingering switched on with zero seconds makes close() discard the send buffer and reset the
  // connection.
  const linger none{1, 0};
  setsockopt(fd, SOL_SOCKET, SO_LINGER, &none, sizeof none);
}

void SetOptions(int fd) {
  const int on = 1;
  // Small messages leave at once instead of waiting until earlier ones are confirmed.
  setsockopt(fd, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  setsockopt(fd, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
}

// Calls `found` at once for an address, or from another thread once a host name has been looked up.
void Resolve(const std::string& host, int port, std::function<void(const SocketHelper::Address&)> found) {
  const SocketHelper::Address address = SocketHelper::ParseAddress(host, port);
  if (address.length) return found(address);
  SocketHelper::LookUp(host, port, [port, found = std::move(found)](const std::vector<std::string>& all) {
    found(SocketHelper::ParseAddress(all.empty() ? "" : all.front(), port));
  });
}

}  // namespace

TcpSocket::TcpSocket(std::weak_ptr<IoLoop> loop, std::weak_ptr<ISocketOwner> owner)
    : loop_(std::move(loop)), owner_(std::move(owner)) {
  // A report made before the first transfer thus shows the time of creation, not 0.
  state_.mLastSendTime = state_.mLastReceiveTime = state_.mLastReceiveTimeEx = Clock::UnixMilliseconds();
}

TcpSocket::~TcpSocket() {
  if (fd_ >= 0) close(fd_);
}

// The callback holds a shared_ptr to the socket, which keeps it alive during the lookup; so a
// shared_ptr must own it already when this is called.
void TcpSocket::Init(const std::string& ip, int port) {
  Resolve(ip, port,
          [self = shared_from_this()](const SocketHelper::Address& address) { self->ConnectOnLoop(address); });
}

void TcpSocket::InitUdp(const std::string& ip, int port) {
  Resolve(ip, port, [self = shared_from_this()](const SocketHelper::Address& address) {
    const auto loop = self->loop_.lock();
    if (!loop) return;
    loop->Post([self, address] {
      // The loop is locked again because the task holds no reference to it, and Resolve may have
      // called back on another thread than the loop's.
      if (const auto turning = self->loop_.lock())
        UdpHost::Connect(turning, address, [self](int fd, const std::string&) { self->Join(fd); });
    });
  });
}

// Uses a descriptor that was connected elsewhere; -1 if that has failed.
void TcpSocket::Join(int fd) {
  if (fd < 0) return Fail(&SocketState::bInitStateError, &SocketState::mInitStateErrorMsg, "no answer by UDP", false);
  {
    std::scoped_lock hold(lock_);
    // Closed while the host was connecting: the descriptor has no other holder here, so it must be
    // closed or it would leak.
    if (phase_ != Phase::Opening) return void(close(fd));
    phase_ = Phase::Connected;
  }
  // Set before Add, since Wanted hands fd_ to the poll. The phase is Connected by now, so
  // OnConnect is skipped and the owner is told here.
  fd_ = fd;
  if (auto loop = loop_.lock()) loop->Add(shared_from_this());
  if (auto owner = owner_.lock()) owner->SocketConnected();
}

void TcpSocket::ConnectOnLoop(const SocketHelper::Address& address) {
  if (auto loop = loop_.lock()) loop->Post([self = shared_from_this(), address] { self->Connect(address); });
}

void TcpSocket::Wake() const {
  if (auto loop = loop_.lock()) loop->Wake();
}

// Starts out connected and, unlike Join, doesn't call the owner's SocketConnected.
void TcpSocket::Adopt(int fd) {
  fd_ = fd;
  SetOptions(fd_);
  phase_ = Phase::Connected;
  if (auto loop = loop_.lock()) loop->Add(shared_from_this());
}

void TcpSocket::Connect(const SocketHelper::Address& address) {
  const auto fail = [this](std::string text) {
    Fail(&SocketState::bInitStateError, &SocketState::mInitStateErrorMsg, std::move(text), false);
  };
  if (State().mCloseFlag != CloseFlag::None) return;  // closed in the meantime
  if (!address.length) return fail("HostNotFound_the name service knows no such host");
  fd_ = socket(address.Family(), SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (fd_ < 0) return fail(SocketHelper::ErrorText(errno));
  SetOptions(fd_);
  // Must precede connect(), which sends the first request.
  setsockopt(fd_, IPPROTO_TCP, TCP_SYNCNT, &kConnectRepeats, sizeof kConnectRepeats);
  // EINPROGRESS is the normal case for a non-blocking socket: the outcome arrives later as POLLOUT
  // and is read in OnConnect.
  if (connect(fd_, address.Get(), address.length) < 0 && errno != EINPROGRESS)
    return fail(SocketHelper::ErrorText(errno));
  if (auto loop = loop_.lock()) loop->Add(shared_from_this());
}

bool TcpSocket::Send(std::span<const std::uint8_t> bytes) {
  {
    std::scoped_lock hold(lock_);
    if (phase_ != Phase::Connected) return false;
    output_.insert(output_.end(), bytes.begin(), bytes.end());
  }
  // The loop may be polling without POLLOUT because nothing was waiting; waking it makes it ask
  // Wanted again. True therefore means queued, not delivered.
  Wake();
  return true;
}

void TcpSocket::Close(CloseFlag flag) {
  {
    std::scoped_lock hold(lock_);
    if (!EnterClosed(flag)) return;
  }
  Wake();
}

// The first close wins: later ones change neither flag nor message. The message is built before
// phase_ changes, as it records whether the socket was connected.
bool TcpSocket::EnterClosed(CloseFlag flag) {
  if (phase_ == Phase::Closed) return false;
  state_.mCloseFlag = flag;
  state_.mCloseMsg = Format("{0}_Connected:{1} t:{2}", int(flag), phase_ == Phase::Connected, Clock::LocalText());
  phase_ = Phase::Closed;
  return true;
}

bool TcpSocket::SocketConnected() const {
  std::scoped_lock hold(lock_);
  return phase_ == Phase::Connected;
}

SocketState TcpSocket::State() const {
  std::scoped_lock hold(lock_);
  return state_;
}

std::size_t TcpSocket::Unsent() const {
  std::scoped_lock hold(lock_);
  // With 100 bytes in output_ and 50 in writing_, of which 20 are written, this gives 130.
  return output_.size() + writing_.size() - written_;
}

std::size_t TcpSocket::Untaken() const {
  int held = 0;
  if (fd_ >= 0) ioctl(fd_, SIOCOUTQ, &held);
  return Unsent() + std::size_t(std::max(held, 0));
}

// Reading goes on. Bytes still counted by Unsent could no longer be written, so wait until it is
// 0.
void TcpSocket::EndSending() {
  if (fd_ >= 0) shutdown(fd_, SHUT_WR);
}

void TcpSocket::Drop() {
  // Comes before Close so that the option is set when Wanted shuts the descriptor; the Failure
  // flag skips the attempt to send the rest.
  if (fd_ >= 0) ForgetRest(fd_);
  Close(CloseFlag::Failure);
}

// Besides choosing events, this enforces the limits on a slow peer and finishes closing. A
// descriptor of -1 tells the poll to ignore the entry.
pollfd TcpSocket::Wanted() {
  std::unique_lock hold(lock_);
  switch (phase_) {
    case Phase::Opening: return {fd_, POLLOUT, 0};
    case Phase::Connected: {
      const bool stands = patience_ > 0 && Clock::Now() >= patience_;
      if (stands || output_.size() + writing_.size() > kMostUnsent) {
        // Fail takes lock_ itself, and the mutex isn't recursive.
        hold.unlock();
        Fail(&SocketState::bSendStateError, &SocketState::mSendStateErrorMsg, "the peer doesn't read", true);
        Shut();
        return {-1, 0, 0};
      }
      // POLLOUT is requested only while bytes wait; an idle socket is nearly always writable and
      // would keep the loop spinning.
      const bool more = !sendError_ && (!output_.empty() || !writing_.empty());
      hold.unlock();
      const auto owner = owner_.lock();
      const bool reads = !owner || !owner->SocketBusy();
      return {fd_, short((reads ? POLLIN : 0) | (more ? POLLOUT : 0)), 0};
    }
    case Phase::Closed: break;
  }
  const bool lastWords = state_.mCloseFlag == CloseFlag::Local && fd_ >= 0 && !sendError_;
  hold.unlock();
  if (lastWords) {
    // The first pass after a local close tries to send immediately. If bytes remain, the
    // descriptor stays open until they are gone, sending fails or patience_ runs out.
    if (!std::exchange(parts_, true)) OnSend();
    if (!writing_.empty() && !sendError_ && Clock::Now() < patience_) return {fd_, POLLOUT, 0};
  }
  Shut();
  return {-1, 0, 0};
}

// Wakes the loop when the peer's time is over, so that `Wanted` checks it.
void TcpSocket::WatchPeer() {
  const auto loop = loop_.lock();
  // One timer at a time. If it is set for second 10 and progress at second 4 moves the deadline to
  // 14, it fires at 10 and is set again for 14.
  if (!loop || std::exchange(watched_, true)) return;
  loop->At(patience_, [weak = weak_from_this()] {
    const auto self = weak.lock();
    if (!self) return;
    self->watched_ = false;
    if (self->patience_ > Clock::Now()) self->WatchPeer();
  });
}

void TcpSocket::Shut() {
  if (fd_ < 0) return;
  if (Unsent()) ForgetRest(fd_);  // the peer doesn't read
  shutdown(fd_, SHUT_RDWR);
  close(std::exchange(fd_, -1));
}

void TcpSocket::Ready(short events) {
  std::unique_lock hold(lock_);
  const Phase phase = phase_;
  hold.unlock();
  if (phase == Phase::Opening) return OnConnect();
  if (phase == Phase::Closed) {  // only unsent bytes are left
    if (events & (POLLERR | POLLHUP))
      sendError_ = EPIPE;
    else
      OnSend();
    return;
  }
  // Reads first, so that the peer's last messages aren't lost if sending fails.
  if (events & ~POLLOUT) OnReceive();
  if (events & POLLOUT) OnSend();
}

void TcpSocket::OnConnect() {
  int error = 0;
  socklen_t length = sizeof error;
  // Poll tells only that the attempt is over; SO_ERROR tells how it ended.
  getsockopt(fd_, SOL_SOCKET, SO_ERROR, &error, &length);
  if (error)
    return Fail(&SocketState::bInitStateError, &SocketState::mInitStateErrorMsg, SocketHelper::ErrorText(error), false);
  {
    std::scoped_lock hold(lock_);
    // Close may have come from another thread; the owner then hears nothing and Wanted shuts the
    // descriptor.
    if (phase_ != Phase::Opening) return;
    phase_ = Phase::Connected;
  }
  if (auto owner = owner_.lock()) owner->SocketConnected();
}

void TcpSocket::OnReceive() {
  // Shared by all sockets on this thread and overwritten by the next read, so the owner must copy
  // what it wants to keep.
  static thread_local std::array<std::uint8_t, kReadSize> buffer;
  const auto fail = [this](std::string text, bool reconnect) {
    Fail(&SocketState::bReceiveStateError, &SocketState::mReceiveStateErrorMsg, std::move(text), reconnect);
  };
  const auto stamped = [](const std::string& text) { return Format("{0} t:{1}", text, Clock::LocalText()); };
  const ssize_t count = recv(fd_, buffer.data(), buffer.size(), 0);
  if (count < 0 && Transient(errno)) return;
  if (count <= 0) {
    // A count of 0 is the peer's orderly end, but an earlier send error is the better explanation
    // if there was one.
    const int cause = count < 0 ? errno : sendError_;
    return cause ? fail(stamped(SocketHelper::ErrorText(cause)), SocketHelper::KindOf(cause).reconnect)
                 : fail("receiveSize is 0", true);
  }
  {
    std::scoped_lock hold(lock_);
    if (phase_ != Phase::Connected) return;
    // After receives at 1000 and 1500, mLastReceiveTime is 1500 and mLastReceiveTimeEx 1000.
    state_.mLastReceiveTimeEx = std::exchange(state_.mLastReceiveTime, Clock::UnixMilliseconds());
  }
  const auto owner = owner_.lock();
  if (!owner) return;
  std::string error = "the handling failed";
  bool good = false;
  Guard("TcpSocket.OnReceive", [&] { good = owner->SocketRecevied({buffer.data(), std::size_t(count)}, error); });
  if (!good) fail(stamped(error), true);
}

void TcpSocket::OnSend() {
  const auto waits = [this] {
    std::scoped_lock hold(lock_);
    patience_ = Clock::Now() + (phase_ == Phase::Closed ? kLastWords : kPatience);
  };
  bool left = false;
  // Twice: the rest of the last write, then what has been sent since.
  for (int part = 0; part < 2 && !sendError_; ++part) {
    if (writing_.empty()) {
      std::scoped_lock hold(lock_);
      // Swapping keeps the lock short: send() then works on writing_ while other threads fill
      // output_.
      writing_.swap(output_);
      if (writing_.empty()) break;
    }
    // Without MSG_NOSIGNAL, writing to a broken connection would raise SIGPIPE, which ends the
    // process by default.
    const ssize_t count = send(fd_, writing_.data() + written_, writing_.size() - written_, MSG_NOSIGNAL);
    if (count < 0 && Transient(errno)) {
      // A blocked write sets a deadline only if none runs; otherwise each retry would extend it
      // without progress.
      if (patience_ == 0) waits();
      return WatchPeer();
    }
    {
      std::scoped_lock hold(lock_);
      if (count < 0) {
        // The connection is lost, but the data that has arrived must still be read: OnReceive will end it.
        sendError_ = errno;
        state_.bSendStateError = true;
        state_.mSendStateErrorMsg = Format("{0} t:{1}", SocketHelper::ErrorText(errno), Clock::LocalText());
        return;
      }
      state_.mLastSendTime = Clock::UnixMilliseconds();
    }
    written_ += std::size_t(count);
    // A partial write is progress and renews the deadline. If 60,000 of 100,000 bytes are taken,
    // the next send starts at 60,000.
    if (written_ < writing_.size()) return waits(), WatchPeer();
    writing_.clear();
    written_ = 0;
    left = true;
  }
  patience_ = 0;
  if (const auto owner = left && SocketConnected() ? owner_.lock() : nullptr) owner->SocketDrained();
}

// The two member pointers select which error pair of state_ is filled: connecting, sending or
// receiving. Once the phase is Closed this does nothing, so SocketDisconnect comes at most once
// and not after Close.
void TcpSocket::Fail(bool SocketState::* flag, std::string SocketState::* message, std::string text, bool reconnect) {
  {
    std::scoped_lock hold(lock_);
    if (phase_ == Phase::Closed) return;
    state_.*flag = true;
    state_.*message = std::move(text);
    state_.bCanTriggerNetReconnect = reconnect;
    EnterClosed(CloseFlag::Failure);
  }
  if (auto owner = owner_.lock()) owner->SocketDisconnect();
}
