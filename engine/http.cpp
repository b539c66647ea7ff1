#include "engine/http.h"

#include "base/Guard.h"
#include "engine/engine.h"

#include <curl/curl.h>

#include <fstream>
#include <mutex>
#include <thread>

namespace engine {
namespace {

constexpr long kConnectSeconds = 20, kSlowSeconds = 30, kSlow = 100 /* bytes a second */, kMostRedirects = 5;

std::atomic<int> transfers = 0;

// One request on the worker thread. It can't be moved, since curl writes to its members.
class Transfer {
public:
  Transfer(std::uint64_t id, HttpRequest request, std::shared_ptr<HttpTask> task)
      : id(id), task(std::move(task)), request_(std::move(request)) {
    ++transfers;
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
    for (const auto& [name, value] : request_.headers)
      headers_ = curl_slist_append(headers_, (name + ": " + value).c_str());
    set(CURLOPT_URL, request_.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, kMostRedirects);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_HTTPHEADER, headers_);
    set(CURLOPT_ERRORBUFFER, error_);
    set(CURLOPT_WRITEFUNCTION, &Transfer::Write);
    set(CURLOPT_WRITEDATA, this);
    if (request_.post) {
      set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request_.body.size()));
      set(CURLOPT_POSTFIELDS, request_.body.data());
    }
    if (request_.timeout > 0) {
      set(CURLOPT_TIMEOUT, long(request_.timeout));
    } else {
      set(CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
      set(CURLOPT_LOW_SPEED_LIMIT, kSlow);
      set(CURLOPT_LOW_SPEED_TIME, kSlowSeconds);
    }
    if (!request_.file.empty()) file_.open(request_.file, std::ios::binary | std::ios::trunc);
  }
  ~Transfer() {
    --transfers;
    curl_easy_cleanup(curl);
    curl_slist_free_all(headers_);
    if (done_ || !file_.is_open()) return;
    file_.close();
    std::error_code ignored;
    std::filesystem::remove(request_.file, ignored);
  }
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;

  HttpAnswer Finish(CURLcode result) {
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &answer_.status);
    if (result == CURLE_OK && !request_.file.empty() && !file_.flush()) result = CURLE_WRITE_ERROR;
    if (result != CURLE_OK)
      answer_.error = *error_ ? error_ : curl_easy_strerror(result);
    else if (answer_.status >= 400)
      answer_.error = "HTTP error " + std::to_string(answer_.status);
    done_ = answer_.error.empty();
    return std::move(answer_);
  }

  CURL* const curl = curl_easy_init();
  const std::uint64_t id;
  const std::shared_ptr<HttpTask> task;

private:
  static std::size_t Write(const char* bytes, std::size_t, std::size_t count, void* self) {
    return static_cast<Transfer*>(self)->Take({bytes, count}) ? count : 0;
  }
  bool Take(std::string_view bytes) {
    curl_off_t length = -1;
    curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    received_ += curl_off_t(bytes.size());
    if (length > 0) task->progress = float(double(received_) / double(length));
    if (std::uint64_t(received_) > request_.limit) return false;
    if (!request_.file.empty()) return bool(file_.write(bytes.data(), std::streamsize(bytes.size())));
    answer_.body += bytes;
    return true;
  }

  const HttpRequest request_;
  HttpAnswer answer_;
  std::ofstream file_;
  curl_off_t received_ = 0;
  curl_slist* headers_ = nullptr;
  char error_[CURL_ERROR_SIZE] = "";
  bool done_ = false;
};

// Runs all transfers on one thread. `answered` is called once for each of them, even if it was aborted.
class Worker {
public:
  using Answered = std::function<void(std::uint64_t id, HttpAnswer answer)>;

  explicit Worker(Answered answered)
      : answered_(std::move(answered)), thread_([this](std::stop_token stop) { Run(stop); }) {}
  ~Worker() {
    thread_.request_stop();
    curl_multi_wakeup(multi_);
    thread_.join();
    curl_multi_cleanup(multi_);
  }

  void Start(std::unique_ptr<Transfer> transfer) {
    {
      std::scoped_lock hold(lock_);
      started_.push_back(std::move(transfer));
    }
    curl_multi_wakeup(multi_);
  }

private:
  void Run(std::stop_token stop) {
    while (!stop.stop_requested()) {
      TakeStarted();
      int running, left;
      curl_multi_perform(multi_, &running);
      while (const CURLMsg* message = curl_multi_info_read(multi_, &left))
        End(message->easy_handle, message->data.result);
      while (CURL* aborted = FindAborted()) End(aborted, CURLE_ABORTED_BY_CALLBACK);
      curl_multi_poll(multi_, nullptr, 0, 100, nullptr);  // ms: how often it looks for aborted requests
    }
    for (const auto& transfer : transfers_) curl_multi_remove_handle(multi_, transfer->curl);
  }

  void TakeStarted() {
    std::scoped_lock hold(lock_);
    for (auto& transfer : started_) {
      curl_multi_add_handle(multi_, transfer->curl);
      transfers_.push_back(std::move(transfer));
    }
    started_.clear();
  }

  CURL* FindAborted() const {
    for (const auto& transfer : transfers_)
      if (transfer->task->aborted) return transfer->curl;
    return nullptr;
  }

  void End(CURL* curl, CURLcode result) {
    curl_multi_remove_handle(multi_, curl);
    const auto place = std::ranges::find(transfers_, curl, [](const auto& one) { return one->curl; });
    std::unique_ptr<Transfer> transfer = std::move(*place);
    transfers_.erase(place);
    const std::uint64_t id = transfer->id;
    HttpAnswer answer = transfer->Finish(result);
    transfer = nullptr;  // closes its file before the callback, or removes an incomplete one
    answered_(id, std::move(answer));
  }

  const Answered answered_;
  CURLM* const multi_ = curl_multi_init();
  std::mutex lock_;
  std::vector<std::unique_ptr<Transfer>> started_;  // guarded by the lock
  std::vector<std::unique_ptr<Transfer>> transfers_;
  std::jthread thread_;
};

// Keeps the callbacks on the main thread; the worker thread only knows the ids of the requests.
class Http {
public:
  explicit Http(Engine& engine) {
    engine.At(Phase::Input, [this] {
      DeliverAll();
      ReportProgress();
    });
  }

  std::shared_ptr<HttpTask> Send(HttpRequest request, Callback<void(const HttpAnswer&)> done,
                                 Callback<void(float)> progress) {
    auto task = std::make_shared<HttpTask>();
    running_[++last_] = {task, std::move(done), std::move(progress)};
    worker_.Start(std::make_unique<Transfer>(last_, std::move(request), task));
    return task;
  }

private:
  struct Running {
    std::shared_ptr<HttpTask> task;
    Callback<void(const HttpAnswer&)> done;
    Callback<void(float)> progress;
  };

  void DeliverAll() {
    std::vector<std::pair<std::uint64_t, HttpAnswer>> answers;
    {
      std::scoped_lock hold(lock_);
      answers.swap(answers_);
    }
    for (const auto& [id, answer] : answers) {
      const auto found = running_.extract(id);
      if (found && !found.mapped().task->aborted) Guard("Http", [&] { found.mapped().done(answer); });
    }
  }

  void ReportProgress() {
    // Callbacks may start further requests; their higher ids put them at the end of the map.
    for (auto next = running_.begin(); next != running_.end();) {
      const auto& [task, done, progress] = (next++)->second;
      if (!task->aborted) progress(task->progress);
    }
  }

  std::map<std::uint64_t, Running> running_;
  std::uint64_t last_ = 0;
  std::mutex lock_;
  std::vector<std::pair<std::uint64_t, HttpAnswer>> answers_;  // guarded by the lock
  Worker worker_{[this](std::uint64_t id, HttpAnswer answer) {
    std::scoped_lock hold(lock_);
    answers_.emplace_back(id, std::move(answer));
  }};
};

}  // namespace

std::shared_ptr<HttpTask> SendHttp(HttpRequest request, Callback<void(const HttpAnswer&)> done,
                                   Callback<void(float)> progress) {
  return Module<Http>().Send(std::move(request), std::move(done), std::move(progress));
}

bool IsHttpBusy() { return transfers > 0; }

}  // namespace engine
