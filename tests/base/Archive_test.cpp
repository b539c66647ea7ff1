/*
 * Checks the archive functions with gzip data from zlib, folder archives built byte by byte and
 * zips from WriteZip. Round trips show that names and contents survive. Damaged input shows how
 * the readers differ: for a cut stream GUnzipMemory returns the part it could open, GUnzipMemoryEx
 * and ReadZip throw, and UnZipFolder returns false but leaves the files it has already written.
 * The folder tests work in a temporary folder named after the process, which their fixture
 * deletes.
 */
#include "base/Archive.h"

#include "base/Files.h"

#include <gtest/gtest.h>
#include <algorithm>

#include <unistd.h>
#include <zlib.h>

namespace fs = std::filesystem;

namespace {

Bytes GZip(ByteView data) {
  z_stream stream{};
  // Adding 16 to the window bits makes zlib write a gzip header and trailer instead of its own.
  deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 16 + MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
  // The bound is large enough for the whole result, so a single call with Z_FINISH reaches the end
  // of the stream. The surplus is cut off afterwards.
  Bytes out(deflateBound(&stream, data.size()));
  stream.next_in = const_cast<Bytef*>(data.data());
  stream.avail_in = uInt(data.size());
  stream.next_out = out.data();
  stream.avail_out = uInt(out.size());
  EXPECT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
  out.resize(stream.total_out);
  deflateEnd(&stream);
  return out;
}

TEST(GUnzipMemory, OpensGzipDataAndPassesOtherData) {
  Bytes data(200'000);
  for (std::size_t i = 0; i < data.size(); ++i) data[i] = std::uint8_t(i * i >> 5);
  Bytes packed = GZip(data);
  EXPECT_EQ(GameUtil::GUnzipMemory(packed), data);
  EXPECT_EQ(GameUtil::GUnzipMemory(GZip({})), Bytes());
  // has a file name, so it isn't one of our archives
  EXPECT_EQ(GameUtil::GUnzipMemory({0x1F, 0x8B, 8, 8, 1}), (Bytes{0x1F, 0x8B, 8, 8, 1}));
  EXPECT_THROW(GameUtil::GUnzipMemory({1, 2, 3}), std::invalid_argument);

  packed.resize(packed.size() / 2);
  EXPECT_THROW(GameUtil::GUnzipMemoryEx(packed), std::runtime_error);
  // The limit itself is still allowed: 1,048,576 bytes fail with a limit of 1,048,575 and pass
  // with 1,048,576.
  EXPECT_THROW(GameUtil::GUnzipMemoryEx(GZip(Bytes(1 << 20)), (1 << 20) - 1), std::runtime_error)
      << "larger than the limit";
  EXPECT_EQ(GameUtil::GUnzipMemoryEx(GZip(Bytes(1 << 20)), 1 << 20).size(), 1u << 20);
  const Bytes start = GameUtil::GUnzipMemory(packed);
  // The size is compared first, so std::equal can't read beyond data.
  EXPECT_TRUE(start.size() < data.size() && std::equal(start.begin(), start.end(), data.begin()));
}

struct FolderArchive : testing::Test {
  ~FolderArchive() override { GameUtil::DeleteDirectory(folder); }
  bool Unpack(ByteView bytes) {
    GameUtil::CreateFolder(folder);
    // The target lies two levels down, so an entry that climbs out with ../ would land in deep/x,
    // where the test can look for it.
    return GameUtil::SaveByteToFile(folder / "archive", bytes) &&
           GameUtil::UnZipFolder(folder / "archive", folder / "deep/out");
  }
  std::string Text(const char* name) const { return GameUtil::GetStringFromFile(folder / name); }
  const fs::path folder = fs::temp_directory_path() / ("archive_" + std::to_string(getpid()));
};

TEST_F(FolderArchive, KeepsItsEntriesInsideTheFolder) {
  std::string name(200, 'n');  // its length takes two bytes
  // The number of entries, 4, in four bytes with the lowest first. Each entry is the length of its
  // name, the name, the length of its content in four bytes, and the content.
  Bytes bytes{4, 0, 0, 0};
  const auto add = [&](std::string_view text) { bytes.insert(bytes.end(), text.begin(), text.end()); };
  using namespace std::string_view_literals;
  // The sv suffix keeps the zero bytes, at which a plain C string would end.
  add("\4../x\1\0\0\0A"sv);
  add("\2/x\1\0\0\0A"sv);
  add("\5a/b.c\2\0\0\0BC"sv);
  // 200 in groups of seven bits, the lowest first: 0xC8 gives 72 and announces another byte, and 1
  // adds 128.
  add("\xC8\x01"sv);
  add(name);
  add("\1\0\0\0D surplus"sv);
  for (const Bytes& archive : {bytes, GZip(bytes)}) {
    EXPECT_TRUE(Unpack(archive));
    EXPECT_EQ(Text("deep/out/a/b.c"), "BC");
    EXPECT_EQ(Text(("deep/out/" + name).c_str()), "D");
    EXPECT_FALSE(GameUtil::FileExsit(folder / "deep/x"));
    GameUtil::DeleteDirectory(folder);
  }
  // Eight bytes of surplus and the D.
  bytes.resize(bytes.size() - 9);  // the last entry loses its content
  EXPECT_FALSE(Unpack(bytes));
  EXPECT_EQ(Text("deep/out/a/b.c"), "BC");
  EXPECT_FALSE(Unpack({}));
}

TEST_F(FolderArchive, HoldsAllFilesBelowAFolder) {
  const std::string name(200, 'n');  // its length takes two bytes
  // The explicit length keeps the zero byte, so the round trip also covers binary content.
  const std::string text("a\0b", 3);
  for (const std::string& file : {name, std::string("deeper/still/b.c")}) {
    GameUtil::CheckFolder(folder / "in" / file);
    GameUtil::SaveStringToFile(folder / "in" / file, text + file);
  }
  // Nothing has created the folder new, so ZipFolder has to.
  GameUtil::ZipFolder(folder / "in", folder / "new/a.zip");
  EXPECT_TRUE(GameUtil::UnZipFolder(folder / "new/a.zip", folder / "out"));
  EXPECT_EQ(Text("out/deeper/still/b.c"), text + "deeper/still/b.c");
  EXPECT_EQ(Text(("out/" + name).c_str()), text + name);
  EXPECT_THROW(GameUtil::ZipFolder(folder / "none", folder / "b.zip"), std::exception);
}

TEST(Digests, MatchReferenceValues) {
  EXPECT_EQ(GameUtil::GetStringMd5Hash("abc"), "900150983CD24FB0D6963F7D28E17F72");
  // Quotes around a path are ignored, and an empty file has the digest of no data. A missing file
  // gives an empty string instead.
  EXPECT_EQ(GameUtil::GetMd5Hash(fs::path("\"/dev/null\"")), "D41D8CD98F00B204E9800998ECF8427E");
  EXPECT_EQ(GameUtil::GetMd5Hash(fs::path("/none")), "");
  EXPECT_EQ(GameUtil::Checksum::GetChecksum(AsBytes("abc")), 0xCA6598D0u);
  // A checksum can be continued: ab and then c gives the same as abc.
  EXPECT_EQ(GameUtil::Checksum::GetChecksum(AsBytes("c"), GameUtil::Checksum::GetChecksum(AsBytes("ab"))), 0xCA6598D0u);
  EXPECT_EQ(GameUtil::Checksum::GetChecksum({}), 0u);
}

std::vector<ZipEntry> Read(ByteView archive, std::uint64_t limit = 1 << 20) {
  std::vector<ZipEntry> entries;
  ReadZip(archive, limit, [&](ZipEntry entry) { entries.push_back(std::move(entry)); });
  return entries;
}

TEST(Zip, ReturnsThePackedFiles) {
  const std::vector<ZipEntry> entries{{"a.bytes", Bytes(100'000, 7)}, {"empty", {}}, {"b", {1, 2, 3}}};
  const Bytes archive = WriteZip(entries);
  // The same entries must give the same bytes each time.
  EXPECT_EQ(WriteZip(entries), archive);
  const auto read = Read(archive);
  ASSERT_EQ(read.size(), entries.size());
  for (std::size_t i = 0; i < read.size(); ++i) {
    EXPECT_EQ(read[i].name, entries[i].name);
    EXPECT_EQ(read[i].data, entries[i].data);
  }
  // The limit applies to the sum of all contents, 100,000 + 0 + 3 bytes, and may be reached
  // exactly.
  EXPECT_THROW(Read(archive, 100'002), std::runtime_error);
  EXPECT_NO_THROW(Read(archive, 100'003));
}

TEST(Zip, NoticesDamage) {
  const std::vector<ZipEntry> entries{{"a", Bytes(1000, 7)}, {"b", {1, 2, 3}}};
  const Bytes archive = WriteZip(entries);
  // No shortened archive may pass, not even one that lacks only its last byte.
  for (std::size_t size = 0; size < archive.size(); ++size)
    EXPECT_THROW(Read({archive.data(), size}), std::runtime_error);
  Bytes changed = archive;
  // The search works because so short a content stands unpacked in the archive. The change leaves
  // all sizes right, so only a check of the content itself can notice it.
  const Bytes content{1, 2, 3};
  *std::ranges::search(changed, content).begin() = 9;
  EXPECT_THROW(Read(changed), std::runtime_error);
}

}  // namespace
