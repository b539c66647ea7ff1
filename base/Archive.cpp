/*
 * Packs and unpacks data in memory: gzip streams, folder archives in a format of their own, and
 * zip archives through libzip; it also computes MD5 and CRC-32. ZipFolder gathers all files in one
 * buffer, deflates that and writes it in one go, and UnZipFolder inflates it whole before it takes
 * the entries apart in the order they were written. Unpacking counts its output against a limit,
 * because the packed size says little about it. Nothing is kept between calls.
 */
#include "base/Archive.h"

#include "base/Files.h"
#include "base/Guard.h"

#include <openssl/evp.h>
#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <memory>
#include <new>
#include <optional>
#include <stdexcept>
#include <system_error>

namespace GameUtil {
namespace {

// Appends the content to `out`; false when the data is damaged or holds more than it should.
bool Inflate(ByteView gzip, Bytes& out, std::size_t limit) {
  z_stream stream{};
  if (inflateInit2(&stream, 16 + MAX_WBITS) != Z_OK) return false;  // 16: gzip
  stream.next_in = const_cast<Bytef*>(gzip.data());
  stream.avail_in = uInt(gzip.size());
  int result = Z_OK;
  for (std::array<std::uint8_t, 64 * 1024> piece; result == Z_OK;) {
    stream.next_out = piece.data();
    stream.avail_out = uInt(piece.size());
    // Input that stops early makes inflate return Z_BUF_ERROR once it can't go on, which also ends
    // the loop.
    result = inflate(&stream, Z_NO_FLUSH);
    // Tested before the piece is appended, so `out` never outgrows the limit and the subtraction
    // can't wrap around.
    if (std::size_t(stream.next_out - piece.data()) > limit - out.size()) break;
    out.insert(out.end(), piece.data(), stream.next_out);
  }
  inflateEnd(&stream);
  // The end of the stream alone isn't enough: when the last piece was too much, the result is
  // Z_STREAM_END as well, but the piece was left out and total_out is larger than `out`.
  return result == Z_STREAM_END && stream.total_out == out.size();
}

Bytes Unzip(Bytes data, std::size_t limit, bool partly) {
  constexpr std::uint8_t kGzip[] = {0x1F, 0x8B, 8, 0};
  if (data.size() < std::size(kGzip)) throw std::invalid_argument("too short to be compressed or plain data");
  if (!std::equal(std::begin(kGzip), std::end(kGzip), data.begin())) return data;
  Bytes out;
  if (Inflate(data, out, limit)) return out;
  ReportException("[GZip] Decompress Buffer Failed...", "damaged data, or too much");
  if (!partly) throw std::runtime_error("[GZip] Decompress Buffer Failed...");
  return out;
}

// A length in groups of 7 bits, lowest first, all but the last with the top bit set.
std::size_t ReadLength(ByteView bytes, std::size_t& offset) {
  // For example AC 02: 0x2C is 44, and 2 << 7 is 256, together 300. Five bytes are the most; if
  // the fifth still has its top bit set, it throws.
  std::size_t length = 0;
  for (int shift = 0; shift < 35; shift += 7) {
    const auto byte = ByteUtil::Read<std::uint8_t>(bytes, offset);
    length |= std::size_t(byte & 0x7F) << shift;
    if (byte < 0x80) return length;
  }
  throw std::runtime_error("a name has no end");
}

void WriteLength(Bytes& out, std::size_t length) {
  // The cast keeps the low 8 bits, of which the top one is set as the sign that more follow: 300
  // gives AC, then 300 >> 7 = 2 ends it.
  for (; length >= 0x80; length >>= 7) out.push_back(std::uint8_t(length | 0x80));
  out.push_back(std::uint8_t(length));
}

Bytes Deflate(ByteView data) {
  z_stream stream{};
  // Without a header of our own, zlib writes 1F 8B 08 00 first, which is what Unzip looks for.
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 16 + MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK)
    throw std::bad_alloc();
  // The bound includes the gzip header and trailer, since the stream is already set up for them.
  // That is why a single call of deflate is enough.
  Bytes out(deflateBound(&stream, data.size()));
  stream.next_in = const_cast<Bytef*>(data.data());
  stream.avail_in = uInt(data.size());
  stream.next_out = out.data();
  stream.avail_out = uInt(out.size());
  deflate(&stream, Z_FINISH);  // it always fits
  out.resize(stream.total_out);
  deflateEnd(&stream);
  return out;
}

}  // namespace

Bytes GUnzipMemory(Bytes data, std::size_t limit) { return Unzip(std::move(data), limit, true); }
Bytes GUnzipMemoryEx(Bytes data, std::size_t limit) { return Unzip(std::move(data), limit, false); }

void ZipFolder(const std::filesystem::path& folder, const std::filesystem::path& archive) {
  std::vector<std::filesystem::path> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
    if (entry.is_regular_file()) files.push_back(entry.path());
  std::ranges::sort(files);  // the same files always give the same checksum
  Bytes all;
  const auto add = [&all](const auto& bytes) { all.insert(all.end(), bytes.begin(), bytes.end()); };
  add(ByteUtil::IntToBytes(std::int32_t(files.size())));
  for (const auto& file : files) {
    const auto data = GetByteFromFile(file);
    if (!data) throw std::runtime_error("can't read " + file.string());
    // Relative and with forward slashes, so that the archive doesn't depend on where the folder
    // lies.
    const std::string name = file.lexically_relative(folder).generic_string();
    if (all.size() + name.size() + data->size() > kMostUnpacked) throw std::runtime_error("too much for one archive");
    WriteLength(all, name.size());
    add(name);
    add(ByteUtil::IntToBytes(std::int32_t(data->size())));
    add(*data);
  }
  CheckFolder(archive);
  if (!SaveByteToFile(archive, Deflate(all))) throw std::runtime_error("can't write " + archive.string());
}

bool UnZipFolder(const std::filesystem::path& archive, const std::filesystem::path& folder) {
  return Guard(archive.string(), [&] {
    // A file that can't be read becomes empty data, which is rejected as too short.
    const Bytes bytes = GUnzipMemoryEx(GetByteFromFile(archive).value_or(Bytes()));
    std::size_t offset = 0;
    for (std::int32_t left = ByteUtil::BytesToInt(bytes, offset); left > 0; --left) {
      const std::size_t length = ReadLength(bytes, offset);
      const std::string_view name = AsText(ByteUtil::Take(bytes, offset, length));
      const std::int32_t size = ByteUtil::BytesToInt(bytes, offset);
      const ByteView data = ByteUtil::Take(bytes, offset, std::size_t(size));
      const auto path = SafeJoin(folder, name);
      // The data has been taken already, so the offset stands at the next entry. Files written
      // before a later error stay in the folder.
      if (!path) continue;
      CheckFolder(*path);
      if (!SaveByteToFile(*path, data)) throw std::runtime_error("the folder can't be written");
    }
  });
}

std::string GetMd5Hash(ByteView bytes) {
  std::array<unsigned char, 16> digest;
  if (!EVP_Q_digest(nullptr, "MD5", nullptr, bytes.data(), bytes.size(), digest.data(), nullptr)) {
    ReportException("MD5", "not available");
    return {};
  }
  std::string text;
  for (const unsigned char byte : digest)
    for (const int digit : {byte >> 4, byte & 15}) text += "0123456789ABCDEF"[digit];
  return text;
}

std::string GetMd5Hash(const std::filesystem::path& file) {
  std::string path = file.string();
  std::erase(path, '"');  // callers pass paths with quotes, as in a command line
  if (const auto bytes = GetByteFromFile(path)) return GetMd5Hash(*bytes);
  if (!FileExsit(path)) ReportException(path, "there is no such file");
  return {};
}

std::string GetStringMd5Hash(std::string_view text) { return GetMd5Hash(AsBytes(text)); }

std::uint32_t Checksum::GetChecksum(ByteView bytes, std::uint32_t crc) {
  // crc32_z inverts the value at start and end; the two inversions here cancel that, so a result
  // can be passed in again as it is. Empty data must not get there: for a null pointer zlib
  // returns its initial value instead of the one passed.
  return bytes.empty() ? crc : ~std::uint32_t(crc32_z(~crc, bytes.data(), bytes.size()));
}

}  // namespace GameUtil

namespace {

struct ZipDeleter {
  void operator()(zip_t* zip) const { zip_discard(zip); }
  void operator()(zip_file_t* file) const { zip_fclose(file); }
  void operator()(zip_source_t* source) const { zip_source_free(source); }
};
template <class T> using Zip = std::unique_ptr<T, ZipDeleter>;

void Check(bool good) {
  if (!good) throw std::runtime_error("the zip archive is damaged");
}

}  // namespace

void ReadZip(ByteView archive, std::uint64_t limit, const std::function<void(ZipEntry entry)>& take) {
  Check(!archive.empty());  // the library would accept empty data as an archive without entries
  // The source doesn't copy the bytes, so `archive` has to stay valid until the end of this
  // function.
  Zip<zip_source_t> source(zip_source_buffer_create(archive.data(), archive.size(), 0, nullptr));
  const Zip<zip_t> zip(zip_open_from_source(source.get(), ZIP_RDONLY, nullptr));
  Check(zip != nullptr);
  // Only a successful opening takes the source over; after a failed one, Check throws while it is
  // still ours to free.
  source.release();  // now owned by the archive
  const auto count = zip_get_num_entries(zip.get(), 0);
  for (zip_int64_t i = 0; i < count; ++i) {
    const char* name = zip_get_name(zip.get(), zip_uint64_t(i), ZIP_FL_ENC_RAW);
    const Zip<zip_file_t> file(zip_fopen_index(zip.get(), zip_uint64_t(i), 0));
    Check(name && file);
    ZipEntry entry{name, {}};
    std::array<std::uint8_t, 64 * 1024> piece;
    // zip_fread gives 0 at the end and a negative number on errors, a wrong checksum included.
    for (zip_int64_t size; (size = zip_fread(file.get(), piece.data(), piece.size())) != 0;) {
      Check(size > 0);
      if (std::uint64_t(size) > limit) throw std::runtime_error("the zip archive holds more than it should");
      // The limit is for all entries together: with 100, an entry of 60 bytes leaves 40, and a
      // next one of 50 throws. By then the first has been passed on.
      limit -= std::uint64_t(size);
      entry.data.insert(entry.data.end(), piece.data(), piece.data() + size);
    }
    take(std::move(entry));
  }
}

Bytes WriteZip(std::span<const ZipEntry> entries) {
  Zip<zip_source_t> out(zip_source_buffer_create(nullptr, 0, 0, nullptr));
  Zip<zip_t> zip(zip_open_from_source(out.get(), ZIP_CREATE | ZIP_TRUNCATE, nullptr));
  Check(zip != nullptr);
  // The archive gives up its reference to the source when it is closed; this second one keeps the
  // written bytes readable afterwards.
  zip_source_keep(out.get());
  for (const ZipEntry& entry : entries) {
    // Not copied either: libzip reads the data in zip_close, so the entries must live until then.
    zip_source_t* data = zip_source_buffer(zip.get(), entry.data.data(), entry.data.size(), 0);
    const zip_int64_t index = zip_file_add(zip.get(), entry.name.c_str(), data, ZIP_FL_ENC_UTF_8);
    // A name that occurs twice fails here, because zip_file_add doesn't replace entries without
    // being told to.
    Check(index >= 0);
    // The hour starts at bit 11 of the time; in the date, the month starts at bit 5 and the years,
    // from 1980, at bit 9.
    constexpr zip_uint16_t kNoon = 12 << 11, kFirstDay = 1 << 5 | 1;  // 1980-01-01
    zip_file_set_dostime(zip.get(), zip_uint64_t(index), kNoon, kFirstDay, 0);
  }
  Check(zip_close(zip.get()) == 0);
  // A successful zip_close has freed the archive, so the deleter must not discard it again. After
  // a failed one, Check has thrown and the deleter still does it.
  zip.release();
  zip_stat_t status;
  Check(zip_source_stat(out.get(), &status) == 0 && zip_source_open(out.get()) == 0);
  Bytes bytes(status.size);
  const bool whole = zip_source_read(out.get(), bytes.data(), bytes.size()) == zip_int64_t(bytes.size());
  zip_source_close(out.get());
  Check(whole);
  return bytes;
}
