/*
 * Writes asset files of many kinds into a folder, opens it as a store and checks what loading
 * gives. The helpers build small pictures, sounds and meshes in memory, so that tests can also cut
 * them short. Besides plain lookups the tests cover damaged files, which give a placeholder and a
 * log line, assets that refer to each other in a circle, callbacks of asynchronous loads, and when
 * unused assets are released.
 */
#include "engine/assets/store.h"

#include "engine/assets/loaders/mesh.h"
#include "engine/image.h"
#include "tests/engine/assets/files.h"

#include <sndfile.h>
#include <algorithm>

namespace engine {
namespace {

// One triangle, with a colour on its third corner only. Faces count corners from 1.
const std::string kTriangle = "v 0 0 0\nv 0 0 1\nv 1 0 0 1 0 0\nf 1 2 3\n";

Bytes Png(int size = 4) {
  Texture picture;
  picture.width = picture.height = size;
  picture.pixels.resize(std::size_t(size * size) * 4, 200);
  return EncodePng(picture);
}

Bytes Wav() {  // 8 samples, mono, 16 bits
  Bytes wav;
  const auto add = [&](const auto& bytes) { wav.insert(wav.end(), bytes.begin(), bytes.end()); };
  add(AsBytes("RIFF"));
  // The size of what follows: 4 bytes for WAVE, 8 + 16 for the format and 8 + 16 for the samples.
  add(ByteUtil::IntToBytes(52));
  add(AsBytes("WAVEfmt "));
  add(ByteUtil::IntToBytes(16));
  add(ByteUtil::ShortToBytes(1));
  add(ByteUtil::ShortToBytes(1));
  add(ByteUtil::IntToBytes(8000));
  // Bytes per second: 8000 samples of 2 bytes.
  add(ByteUtil::IntToBytes(16000));
  add(ByteUtil::ShortToBytes(2));
  add(ByteUtil::ShortToBytes(16));
  add(AsBytes("data"));
  add(ByteUtil::IntToBytes(16));
  // Sample i is i / 8 of full scale, so sample 4 is 16384 / 32768 = 0.5. The last one, 28672,
  // still fits in 16 bits.
  for (int i = 0; i < 8; ++i) add(ByteUtil::ShortToBytes(std::int16_t(i * 4096)));
  return wav;
}

using Store = AssetTest;

TEST_F(Store, FindsFilesByPathAndKindInAnyCase) {
  Write("GUI/Icons/Star.png", Png());
  // Settings for the picture lie beside it, under its full file name plus .json.
  Write("GUI/Icons/Star.png.json", R"({"border": [1, 2, 3, 4], "clamp": true})");
  Write("GUI/Icons/Star.obj", kTriangle);
  Write("Sounds/Shot.wav", Wav());
  Write("Readme.txt", "hello");
  Open();
  const auto star = assets::Load<Texture>("Gui/icons/star");
  ASSERT_TRUE(star);
  EXPECT_EQ(star->border, (Vec4{1, 2, 3, 4}));
  EXPECT_EQ(star->wrap, TextureWrap::Clamp);
  // Another spelling of the path gives the same object, not a second copy.
  EXPECT_EQ(assets::Load<Texture>("GUI/Icons/Star"), star);
  EXPECT_EQ(assets::Load<Mesh>("GUI/Icons/Star")->vertices.size(), 3u);
  EXPECT_EQ(assets::Load<SoundClip>("Sounds/Shot")->samples.at(4), 0.5f);
  EXPECT_EQ(assets::Load<TextAsset>("Readme")->text, "hello");
  // The base type accepts a file of whatever kind, whereas the wrong kind below gives null.
  EXPECT_TRUE(std::dynamic_pointer_cast<SoundClip>(assets::Load<Asset>("Sounds/Shot")));
  EXPECT_FALSE(assets::Load<Texture>("Sounds/Shot"));
  EXPECT_FALSE(assets::Exists<Mesh>("GUI/Icons"));
}

TEST_F(Store, MeshesKeepColoursPartsAndFlatOrGivenNormals) {
  // The first face has four corners and no normals, so it becomes two triangles with a flat
  // normal. The second part counts backwards from the last vertex: -4 is vertex 1 of 4. The four
  // numbers of vt are two pairs, for uv and uv2.
  Write("Box.obj",
        "o body\nv 0 0 0 1 0 0\nv 0 0 1\nv 1 0 1\nv 1 0 0\nvt 0 0 0.5 0.25\nvn 0 0 -1\n"
        "f 1/1 2/1 3/1 4/1\no glass\nf -4//1 -3//1 -2//1\nf 1//1 3//1 4//1\n");
  Open();
  const auto box = assets::Load<Mesh>("Box");
  ASSERT_EQ(box->parts.size(), 2u);
  EXPECT_EQ(box->parts[1].name, "glass");
  // The first part's two triangles take indices 0 to 5.
  EXPECT_EQ(box->parts[1].first, 6u);
  EXPECT_EQ(box->vertices.size(), 8u);  // the second part's two faces share two corners
  // Red is in the lowest byte and the opaque alpha in the highest.
  EXPECT_EQ(box->vertices[0].color, 0xFF0000FFu);
  EXPECT_EQ(box->vertices[0].normal, kUp);
  EXPECT_EQ(box->vertices[0].uv2, (Vec2{0.5f, 0.25f}));
  EXPECT_EQ(box->vertices[4].normal, (Vec3{0, 0, -1}));
  EXPECT_EQ(box->bounds.max, (Vec3{1, 0, 1}));
}

TEST_F(Store, PackedMeshesEqualTheirSource) {
  // The second part reverses the first one's corners and leaves out the texture coordinate, so its
  // vertices differ.
  const std::string_view text = "o body\nv 0 0 0 1 0 0\nv 0 0 1\nv 1 0 1\nvt 0 0.5\nf 1/1 2/1 3/1\no glass\nf 3 2 1\n";
  Write("Text.obj", text);
  Write("Packed.mesh", PackMesh(text));
  Open();
  const auto read = assets::Load<Mesh>("Text"), packed = assets::Load<Mesh>("Packed");
  ASSERT_EQ(packed->vertices.size(), read->vertices.size());
  // Compared as bytes, so packing has to keep each float exactly.
  EXPECT_EQ(std::memcmp(packed->vertices.data(), read->vertices.data(), read->vertices.size() * sizeof(Vertex)), 0);
  EXPECT_EQ(packed->indices, read->indices);
  ASSERT_EQ(packed->parts.size(), 2u);
  EXPECT_EQ(packed->parts[1].name, "glass");
}

TEST_F(Store, OggSoundsLoadCompletelyAndTruncatedOnesAreReported) {
  const std::string file = folder / "Tone.ogg";
  SF_INFO info{};
  info.samplerate = 44100;
  info.channels = 2;
  info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
  SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
  ASSERT_TRUE(out);
  std::vector<float> tone(44100 * 2);
  // i / 2 is the frame, so both channels get the same sawtooth from 0 to 0.495, repeating every
  // 100 frames.
  for (std::size_t i = 0; i < tone.size(); ++i) tone[i] = float(i / 2 % 100) / 200;
  // Counts frames, not floats: 44100 frames of two channels are one second.
  sf_writef_float(out, tone.data(), 44100);
  sf_close(out);
  const Bytes whole = *GameUtil::GetByteFromFile(file);
  Write("Cut.ogg", ByteView(whole).first(whole.size() / 2));
  Open();
  const auto sound = assets::Load<SoundClip>("Tone");
  EXPECT_EQ(sound->channels, 2);
  EXPECT_FLOAT_EQ(sound->Length(), 1);
  testing::internal::CaptureStderr();
  // The cut file still gives a clip, but a short one, and the log says why.
  EXPECT_LT(assets::Load<SoundClip>("Cut")->Length(), 0.2f);
  EXPECT_NE(testing::internal::GetCapturedStderr().find("Cut.ogg: the end is missing"), std::string::npos);
}

// A broken file and words that its log line must contain.
struct Damage {
  const char* file;
  Bytes content;
  const char* reported;
};
// Works on its own copy, so the caller's bytes stay whole.
Bytes Cut(Bytes bytes, std::size_t length) { return bytes.resize(length), bytes; }
Bytes Text(std::string_view text) { return {text.begin(), text.end()}; }

TEST_F(Store, DamagedFilesGiveOneLogLineAndAPlaceholder) {
  // The corner numbers test the parser's limits: 9999999999 doesn't fit in 32 bits, and the lowest
  // 64-bit number has no positive counterpart.
  const std::vector<Damage> table{
      {"a/cut.png", Cut(Png(64), 60), "cut.png"},
      {"a/empty.png", {}, "neither a PNG nor a JPEG"},
      {"a/cut.obj", Text("v 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2"), "last line"},
      {"a/corner.obj", Text("v 0 0 0\nf 1 1 9999999999\n"), "line 2: no such corner"},
      {"a/huge.obj", Text("v 0 0 0\nf 1 1 -9223372036854775808\n"), "line 2: no such corner"},
      {"a/word.obj", Text("v 0 zero 0\n"), "line 1: a number expected"},
      {"a/half.mesh", Cut(PackMesh(kTriangle), 60), "the end is missing"},
      {"a/cut.material.json", Text("{\"shader\": \"Sce"), "line 1"},
      {"a/kind.material.json", Text("{\"queue\": \"high\"}"), "whole number"},
      {"a/cut.node.json", Text("{\n\"name\": \"Tank\",\n"), "line 3"},
      {"a/cut.wav", Cut(Wav(), 50), "end is missing"},
      {"a/noise.ogg", Text("OggS plus nonsense"), "noise.ogg"},
  };
  for (const Damage& damage : table) Write(damage.file, damage.content);
  Open();
  for (const Damage& damage : table) {
    // Cuts at the first dot, so "a/cut.material.json" is loaded as "a/cut". Several files share
    // that path, and the type asked for below picks the one to load.
    const std::string file = damage.file, path = file.substr(0, file.find('.'));
    const bool isNode = file.ends_with(".node.json");
    testing::internal::CaptureStderr();
    std::shared_ptr<Asset> asset;
    if (file.ends_with(".png")) asset = assets::Load<Texture>(path);
    if (file.ends_with(".obj") || file.ends_with(".mesh")) asset = assets::Load<Mesh>(path);
    if (file.ends_with(".material.json")) asset = assets::Load<Material>(path);
    if (isNode) asset = assets::Load<NodeTemplate>(path);
    if (file.ends_with(".wav") || file.ends_with(".ogg")) asset = assets::Load<SoundClip>(path);
    const std::string log = testing::internal::GetCapturedStderr();
    ASSERT_TRUE(asset) << file;
    // One newline means one message: a failure must not be reported again on its way up.
    EXPECT_EQ(std::ranges::count(log, '\n'), 1) << file << " said " << log;
    EXPECT_NE(log.find(file), std::string::npos) << log;
    EXPECT_NE(log.find(damage.reported), std::string::npos) << log;
  }
  // These are the placeholders' own sizes: the cut picture was 64 wide, and the cut mesh had one
  // triangle instead of the 12 that 36 indices make.
  EXPECT_EQ(assets::Load<Texture>("a/cut")->width, 8);
  EXPECT_EQ(assets::Load<Mesh>("a/cut")->indices.size(), 36u);
  EXPECT_TRUE(Clone(*assets::Load<NodeTemplate>("a/cut")->Root())->Components().size() == 1);
}

// An asset that can refer to another of its own type, as a circle needs. Describe ties the JSON
// keys to the members.
struct Ring : Asset {
  std::shared_ptr<const Ring> next;
  std::vector<float> numbers;
  static void Describe(auto& v) {
    v("next", &Ring::next);
    v("numbers", &Ring::numbers);
  }
};

TEST_F(Store, CyclicDataAssetsFailWithoutADeadlock) {
  Write("good.data.json", R"({"next": "end"})");
  Write("end.data.json", R"({"numbers": [1, 2.5]} // comments are fine)");
  // Loading a needs b, which needs a again. If each load waited for the other, neither would end.
  Write("a.data.json", R"({"next": "b"})");
  Write("b.data.json", R"({"next": "a"})");
  Open();
  EXPECT_EQ(assets::Load<Ring>("good")->next->numbers.at(1), 2.5f);
  testing::internal::CaptureStderr();
  int arrived = 0;
  // Each request must call back, even the repeated one and whatever it gets; the test counts
  // calls, not results.
  for (const char* path : {"a", "b", "a"}) assets::LoadAsync<Ring>(path, [&](std::shared_ptr<Ring>) { ++arrived; });
  EXPECT_TRUE(StepUntil([&] { return arrived == 3; }));
  EXPECT_NE(testing::internal::GetCapturedStderr().find("names itself"), std::string::npos);
}

TEST_F(Store, AsyncLoadsAlwaysCallBackInTheirOrderUnlessTheirOwnerIsGone) {
  Write("Big.png", Png(1024));
  Write("Small.txt", "s");
  Open();
  std::string order;
  Ref<Node> owner = Node::New();
  // This callback belongs to the node, which is destroyed before the first frame, so "owner " must
  // not show up.
  assets::LoadAsync<Texture>("Big", {*owner, [&](std::shared_ptr<Texture>) { order += "owner "; }});
  assets::LoadAsync<Texture>("Big", [&](std::shared_ptr<Texture> big) { order += big ? "big " : "none "; });
  assets::LoadAsync<Texture>("Missing", [&](std::shared_ptr<Texture> none) { order += none ? "some " : "missing "; });
  // Nothing is called from within LoadAsync, not even for the missing file.
  EXPECT_EQ(order, "");
  DestroyNow(owner);
  // "big " and "missing " have 4 + 8 = 12 characters.
  EXPECT_TRUE(StepUntil([&] { return order.size() >= 12; }));
  // Either file may finish first.
  EXPECT_TRUE(order == "big missing " || order == "missing big ") << order;
}

TEST_F(Store, UnloadedAssetsStayValidForTheirUsers) {
  Write("Star.png", Png());
  Write("Paint.material.json", R"({"properties": {"_MainTex": "Star", "_Color": "#FF000080"}})");
  Open();
  // A weak pointer, so that the test itself doesn't keep the texture alive.
  std::weak_ptr<Texture> star = assets::Load<Texture>("Star");
  auto paint = assets::Load<Material>("Paint");
  // The last two digits are the alpha: hexadecimal 80 is 128 of 255.
  EXPECT_EQ(paint->properties.Vector("_Color").w, 128 / 255.0f);
  assets::UnloadUnused();
  // Unloading goes on over later frames, so the result counts only once it has finished.
  EXPECT_TRUE(StepUntil([] { return !assets::Store().Unloading(); }));
  // The material is still held here and holds its texture, so both survive, and loading finds the
  // same object again.
  EXPECT_EQ(assets::Load<Material>("Paint"), paint);
  EXPECT_EQ(paint->properties.Picture("_MainTex"), star.lock());
  // Drops the last user; the next unloading may now release the texture too.
  paint = nullptr;
  assets::UnloadUnused();
  EXPECT_TRUE(StepUntil([] { return !assets::Store().Unloading(); }));
  EXPECT_TRUE(star.expired());
}

}  // namespace
}  // namespace engine
