/*
 * Answers HTTP requests from a map of URLs to contents that tests fill. Publish gives each new
 * pair of path and content a stamp, serves the content under a URL that ends in it, and passes the
 * list to SetList, which stores it with a check file that has its digest. Set can then replace a
 * single answer. Requests are counted by URL, whether or not there is an answer for it.
 */
#pragma once

#include "base/Archive.h"
#include "net/http/UrlHelper.h"
#include "resources/ResourcesPathHelper.h"
#include "resources/cdn/VersionList.h"
#include "tests/engine/HttpServer.h"

#include <map>
#include <mutex>
#include <string>

// An update server on this machine. Tests publish files, and can damage the responses.
class CdnServer {
public:
  static constexpr const char* kCheckFile = "game/check.txt";
  using Files = std::map<std::string, std::string>;  // content by path

  std::string Host() const { return server_.Host(); }

  void Publish(const Files& files) {
    VersionBlock block;
    block.mPkgVersion = *VersionNumInfo::Read(ResourcesPathHelper::GetLocalPackageVersion());
    for (const auto& [path, content] : files) {
      // 0 marks a new pair. Publishing the same content for a path again keeps the stamp, and thus
      // the URL, while other content gets the next number.
      std::int64_t& stamp = stamps_[path + "|" + content];
      if (!stamp) stamp = ++last_;
      const auto size = std::int64_t(content.size());
      block.mVerList[path] = {*VersionNumInfo::Read("3.0.12.4"),
                              path,
                              GameUtil::GetStringMd5Hash(content),
                              size,
                              path.starts_with("Datas/") ? "data" : "bundle",
                              stamp,
                              size};
      Set(UrlOf(path, content), content);
    }
    SetList(WriteVersionBlock(block));
  }
  void SetList(const std::string& list) {
    Set("game/ResMainfest.txt", list);
    Set(kCheckFile, "md5Hash=" + GameUtil::GetStringMd5Hash(list) + "\r\ndataFileName=ResMainfest.txt\r\n" +
                        "dataSizeByte=1\r\nresVersion=" + std::to_string(++last_));
  }
  // With stamp 2, GUI/star.asset becomes game/30124/star.asset.zip.2. A pair that was never
  // published throws.
  std::string UrlOf(const std::string& path, const std::string& content) const {
    return "game/30124/" + path.substr(path.rfind('/') + 1) + ".zip." +
           std::to_string(stamps_.at(path + "|" + content));
  }
  void Set(const std::string& url, const std::string& answer) {
    // Guards web_ and asked_, which Answer uses too; stamps_ and last_ need no lock, as Answer
    // doesn't touch them.
    const std::scoped_lock hold(lock_);
    web_[url] = answer;
  }
  int Asked(const std::string& url) {
    const std::scoped_lock hold(lock_);
    return asked_[url];
  }

private:
  std::string Answer(const std::string& request) {
    const std::scoped_lock hold(lock_);
    const std::string url = UrlHelper::UrlDecode(request.substr(5, request.find_first_of("? ", 5) - 5));
    ++asked_[url];
    const auto file = web_.find(url);
    return file == web_.end() ? "HTTP/1.1 404 Gone\r\nContent-Length: 0\r\n\r\n" : HttpServer::Ok(file->second);
  }

  std::map<std::string, std::int64_t> stamps_;
  std::int64_t last_ = 0;
  std::mutex lock_;
  Files web_;
  std::map<std::string, int> asked_;
  // Last, so that it is created after the members Answer uses and destroyed before them.
  HttpServer server_{[this](const std::string& request) { return Answer(request); }};
};
