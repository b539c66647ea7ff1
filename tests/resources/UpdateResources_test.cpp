/*
 * Checks how UpdateResources brings a player's files up to date from a web folder. The fixture
 * keeps that folder as a map, which its HTTP server reads for each request, so a test changes what
 * is served by editing the map. List writes down the sizes and checksums that the archives have at
 * that moment, and Run drives one step until its callback answers. CheckCDN comes first, as it
 * works out what DownLoad has to fetch.
 */
#include "resources/UpdateResources.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "engine/engine.h"
#include "resources/ResourcesPathHelper.h"
#include "tests/engine/HttpServer.h"

#include <gtest/gtest.h>

#include <map>

namespace {

using Archive = UpdateResources::Archive;

TEST(FileList, TellsArchivesWithSizesAndChecksums) {
  // Blanks around the keys, line ends, the unknown key new and the text after a second dash are
  // ignored; 4294967295 is the largest 32-bit checksum.
  EXPECT_EQ(UpdateResources::ParseFileList("a.zip-l:100,crc:123#\r\nb.zip- l : 50,new:x,crc:4294967295-more#\n"),
            (std::vector<Archive>{{"a.zip", 100, 123}, {"b.zip", 50, 4294967295}}));
  EXPECT_EQ(UpdateResources::ParseFileList("a.zip-l:100,crc:123,#b.zip-"),
            (std::vector<Archive>{{"a.zip", 100, 123}, {"b.zip", 0, 0}}));
  for (const char* damaged : {"a.zip", "a.zip-l:x", "a.zip-l:-5", "a.zip-l", "../a.zip-l:1", "/a.zip-l:1"})
    EXPECT_FALSE(UpdateResources::ParseFileList(damaged)) << damaged;
}

// A web folder on this machine, and a player who updates from it.
struct Update : testing::Test {
  std::map<std::string, std::string> web;
  HttpServer server{[this](const std::string& request) {
    // The path starts after the 5 characters of "GET /" and ends at the next space: "GET /a.zip
    // HTTP/1.1" gives a.zip.
    const auto file = web.find(request.substr(5, request.find(' ', 5) - 5));
    return file == web.end() ? "HTTP/1.1 404 Gone\r\nContent-Length: 0\r\n\r\n" : HttpServer::Ok(file->second);
  }};
  engine::Engine engine;
  const std::filesystem::path folder = ResourcesPathHelper::GetCDNBundleCachePath();
  Ref<UpdateResources> update = engine::Node::New("Panel")->Add<UpdateResources>();
  std::string answer;

  Update() { update->URLPre = "http://" + server.Host() + "/"; }
  // An archive with one file, in its uncompressed form.
  void Publish(const std::string& name, const std::string& file, const std::string& text) {
    const auto number = [](std::size_t value) { return std::string{char(value), 0, 0, 0}; };
    // The number of files, one byte for the length of the name, the name, the length of the text,
    // the text: assets/a.txt with "A" takes 4 + 1 + 12 + 4 + 1 = 22 bytes. Just the lowest byte of
    // a number is filled, so texts must stay below 256 bytes.
    web[name] = number(1) + char(file.size()) + file + number(text.size()) + text;
  }
  void List(std::initializer_list<const char*> names) {
    std::string& list = web["fileList.txt"] = "";
    for (const std::string name : names)
      list += name + "-l:" + std::to_string(web[name].size()) +
              ",crc:" + std::to_string(GameUtil::Checksum::GetChecksum(AsBytes(web[name]))) + "#";
  }
  // Returns the error of a step, or an empty text for success. If no callback comes within 5000
  // rounds, the placeholder itself is returned.
  std::string Run(void (UpdateResources::*step)(UpdateResources::Finish)) {
    answer = "…";
    ((*update).*step)([this](const std::string& error) { answer = error; });
    for (int i = 0; i < 5000 && answer == "…"; ++i) {
      engine.Step(0.01);
      usleep(1000);
    }
    return answer;
  }
  std::string Text(const char* name) const { return GameUtil::GetStringFromFile(folder / name); }
};

TEST_F(Update, DownloadsNewFilesAndDeletesOldOnes) {
  Publish("a.zip", "assets/a.txt", "A");
  Publish("b.zip", "assets/b.txt", "B");
  List({"a.zip", "b.zip"});
  web["subfileList.txt"] = "assets/a.txt,assets/b.txt\n";
  ASSERT_EQ(Run(&UpdateResources::CheckCDN), "");
  EXPECT_EQ(update->GetTotalSize(), std::int64_t(web["a.zip"].size() + web["b.zip"].size()));
  ASSERT_EQ(Run(&UpdateResources::DownLoad), "");
  EXPECT_EQ(update->GetFinishedSize(), update->GetTotalSize());
  EXPECT_EQ(Text("assets/a.txt") + Text("assets/b.txt"), "AB");

  Publish("b.zip", "assets/c.txt", "C");
  List({"b.zip"});
  // a.txt stays because it is still named here, although its archive has left the list; b.txt is
  // no longer named and goes.
  web["subfileList.txt"] = "assets/a.txt,assets/c.txt";
  ASSERT_EQ(Run(&UpdateResources::CheckCDN), "");
  EXPECT_EQ(update->GetTotalSize(), std::int64_t(web["b.zip"].size()));
  EXPECT_FALSE(GameUtil::FileExsit(folder / "a.zip"));
  ASSERT_EQ(Run(&UpdateResources::DownLoad), "");
  EXPECT_EQ(Text("assets/a.txt") + Text("assets/b.txt") + Text("assets/c.txt"), "AC");
}

TEST_F(Update, KeepsArchivesWhateverTheCaseOfTheirNames) {
  Publish("Maps.zip", "assets/a.txt", "A");
  List({"Maps.zip"});
  web["subfileList.txt"] = "assets/a.txt";
  ASSERT_EQ(Run(&UpdateResources::CheckCDN), "");
  ASSERT_EQ(Run(&UpdateResources::DownLoad), "");
  // A check deletes archives that aren't listed, so a name compared in the wrong case would make
  // the second check count the archive again.
  for (int start = 0; start < 2; ++start) {
    ASSERT_EQ(Run(&UpdateResources::CheckCDN), "");
    EXPECT_EQ(update->GetTotalSize(), 0);
  }
}

TEST_F(Update, AcceptsArchivesWithoutChecksums) {
  Publish("a.zip", "assets/a.txt", "A");
  // There is no checksum to compare, and the listed 20 bytes differ from the 22 served; the
  // download still has to succeed.
  web["fileList.txt"] = "a.zip-l:20";
  web["subfileList.txt"] = "assets/a.txt";
  ASSERT_EQ(Run(&UpdateResources::CheckCDN), "");
  EXPECT_EQ(Run(&UpdateResources::DownLoad), "");
  EXPECT_EQ(Text("assets/a.txt"), "A");
}

TEST_F(Update, IsRetriedAfterAFailureAndDeletesNothing) {
  Publish("a.zip", "assets/a.txt", "A");
  // Announces one file with a name of 5 characters, but ends after the first of them. List takes
  // size and checksum from these very bytes, so the damage shows only on unpacking.
  web["cut.zip"] = std::string("\1\0\0\0\5a", 6);
  List({"a.zip", "cut.zip"});
  testing::internal::CaptureStderr();
  for (int attempt = 0; attempt < 2; ++attempt) {
    ASSERT_EQ(Run(&UpdateResources::CheckCDN), "");
    EXPECT_EQ(Run(&UpdateResources::DownLoad), "cut.zip can't be unpacked");
  }
  testing::internal::GetCapturedStderr();
  EXPECT_EQ(update->GetTotalSize(), 6) << "only the archive that failed";

  const std::string good = web["a.zip"];
  Publish("a.zip", "assets/a.txt", "B");
  List({"a.zip"});
  web["a.zip"] = good;  // different from the list
  ASSERT_EQ(Run(&UpdateResources::CheckCDN), "");
  EXPECT_EQ(Run(&UpdateResources::DownLoad), "a.zip is damaged");

  List({"a.zip"});
  ASSERT_EQ(Run(&UpdateResources::CheckCDN), "");
  EXPECT_NE(Run(&UpdateResources::DownLoad), "") << "the list of files is missing";
  // Files that this list doesn't name are deleted, so an empty one has to count as an error, or it
  // would cost the player the installed files.
  web["subfileList.txt"] = "";
  EXPECT_EQ(Run(&UpdateResources::DownLoad), "subfileList.txt is empty");
  EXPECT_EQ(Text("assets/a.txt"), "A");
  web.erase("fileList.txt");
  EXPECT_NE(Run(&UpdateResources::CheckCDN), "");
}

}  // namespace
