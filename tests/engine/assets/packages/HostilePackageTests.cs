/*
 * Builds packages of a few kilobytes whose glTF or PNG headers claim far more data than they hold,
 * or whose model is unusable, and checks that the scene refuses them cheaply. Glb writes a model,
 * TruncatedPng an image, and WritePackage zips them with a list of contents. AssertRefused then
 * sends the package to the scene and examines the log, the tips, the scene and the memory
 * allocated. A new case needs little more than its glTF members and a word expected in the log.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Text;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>Tiny packages that would expand to gigabytes, or that describe an impossible model.</summary>
public sealed class HostilePackageTests : SceneFileTest
{
    const string NoFigure = "is no figure";   // Only a warning: the model itself is valid.
    const string SingleNode = """ "nodes": [{"name": "model"}] """;
    const string MeshNode = """ "nodes": [{"name": "model", "mesh": 0}] """;

    [Theory]
    [InlineData(200, 4096)]
    [InlineData(1, 16384)]
    public void Images_beyond_the_budget_are_refused(int count, int size)
    {
        var png = TruncatedPng(size);
        AssertRefused(Method.AddProp, "memory", Glb($$"""
            {{SingleNode}}, "images": [{{Repeat("""{"bufferView": 0, "mimeType": "image/png"}""", count)}}]
            """, png));
    }

    [Fact]
    public void Thousands_of_primitives_on_one_index_list_are_refused() => AssertRefused(Method.AddProp, "memory", Glb($$"""
        {{MeshNode}},
        "accessors": [
            {"bufferView": 0, "componentType": 5126, "type": "VEC3", "count": 3},
            {"bufferView": 0, "componentType": 5125, "type": "SCALAR", "count": 300000}],
        "meshes": [{"primitives": [{{Repeat("""{"attributes": {"POSITION": 0}, "indices": 1}""", 5000)}}]}]
        """, new byte[1_200_000]));

    [Fact]
    public void Millions_of_vertices_without_data_are_refused() => AssertRefused(Method.AddProp, "memory", Glb($$$"""
        {{{MeshNode}}},
        "accessors": [{"componentType": 5126, "type": "VEC3", "count": 99000000}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}]
        """));

    [Theory]
    [InlineData(""" "bones": [0] """, "skeleton")]
    [InlineData(""" "bones": null """, NoFigure)]
    public void A_humanoid_with_an_incomplete_skeleton_is_refused(string fields, string reason) =>
        AssertRefused(Method.AddActor, reason, Glb($$$"""
            "nodes": [{"name": "model", "extras": {"components": [{"kind": "Humanoid", {{{fields}}} }]}}]
            """));

    [Fact]
    public void An_unreadable_model_is_refused() => AssertRefused(Method.AddProp, "is broken", "not a model"u8.ToArray());

    [Fact]
    public void All_assets_of_a_package_share_one_budget()
    {
        // Each texture alone is within the budget.
        var model = Glb($$$"""
            {{{SingleNode}}}, "materials": [{"extras": {"shader": "Lit", "textures": {"_BaseMap": "small", "_BumpMap": "large"} }}]
            """);
        // At four bytes a pixel these take 16 MiB and about 504 MiB. The budget has to lie between
        // the larger one and their sum, so changing it means choosing new sizes.
        AssertRefused(Method.AddProp, "memory", model, ("small", TruncatedPng(2048)), ("large", TruncatedPng(11500)));
    }

    static void AssertRefused(Method method, string reason, byte[] model, params (string Name, byte[] Png)[] textures) => Run(() =>
    {
        // Names the file and marks the log line and the tip, so that output of another test cannot
        // satisfy the checks.
        var id = Guid.NewGuid().ToString("N");
        var path = Path.Combine(Paths.Data, id + ".txb");
        WritePackage(path, model, textures);
        // Keeps the cases honest: a large file would prove nothing about expansion. Zero-filled
        // buffers and repeated JSON compress well enough to fit.
        Assert.InRange(new FileInfo(path).Length, 1, 6000);
        if (reason != NoFigure) LoggedErrors.Expect(reason);
        var tips = new List<string>();
        void OnTip(string text, bool isAnimated) => tips.Add(text);
        EventManager.AddEventListener(UIEvent.SHOW_TIPS, OnTip);
        // Counts this thread's managed allocations alone, so work done on another thread would
        // escape the limit of 100 MiB below.
        var allocatedBefore = GC.GetAllocatedBytesForCurrentThread();

        Send(method, method == Method.AddActor ? new AddActor { Id = id, Path = path } : new AddProp { Id = id, Path = path });
        Frames(2);

        EventManager.RemoveEventListener(UIEvent.SHOW_TIPS, OnTip);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - allocatedBefore, 0, 100 << 20);
        Assert.Contains(Log.Recent, line => line.Text.Contains(id) && line.Text.Contains(reason));
        Assert.Contains(id, Assert.Single(tips));
        Assert.Empty(All<ArchiveProp>());
        Assert.Empty(All<ArchiveActor>());
    });

    static string Repeat(string json, int count) => string.Join(',', Enumerable.Repeat(json, count));

    /// <summary>The start of a square PNG. The decoder accepts it and fills in the missing rows.</summary>
    static byte[] TruncatedPng(int size)
    {
        var png = new Pixels(1, 1).ToPng();
        // A PNG has its width at byte 16 and its height at byte 20, both big-endian.
        BinaryPrimitives.WriteInt32BigEndian(png.AsSpan(16), size);
        BinaryPrimitives.WriteInt32BigEndian(png.AsSpan(20), size);
        // The header's CRC-32 covers bytes 12 to 28, its type and data, and must match the new
        // size. It starts with all bits set, applies the polynomial whenever the lowest bit is 1,
        // and is stored inverted at byte 29.
        var crc = uint.MaxValue;
        foreach (var value in png.AsSpan(12..29))
        {
            crc ^= value;
            for (var bit = 0; bit < 8; bit++) crc = crc >> 1 ^ (crc & 1) * 0xEDB88320;
        }
        BinaryPrimitives.WriteUInt32BigEndian(png.AsSpan(29), ~crc);
        var pixelData = png.AsSpan().IndexOf("IDAT"u8) + 4;
        // Keeps one to four bytes of pixel data and ends on a multiple of four, as Glb needs. If
        // the data starts at byte 41, the cut is at 44.
        return png[..((pixelData + 4) / 4 * 4)];
    }

    /// <summary>A binary glTF file whose scene is node 0 and whose buffer view 0 covers all of <paramref name="buffer"/>.</summary>
    static byte[] Glb(string members, byte[]? buffer = null)
    {
        buffer ??= new byte[4];
        var json = $$"""
            {"asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}], "buffers": [{"byteLength": {{buffer.Length}}}],
            "bufferViews": [{"buffer": 0, "byteLength": {{buffer.Length}}}], {{members}} }
            """;
        // Chunks must be multiples of four bytes long, and JSON is padded with spaces: 101
        // characters become 104. The length is counted in characters, so the members must be
        // ASCII.
        var chunk = Encoding.UTF8.GetBytes(json.PadRight((json.Length + 3) / 4 * 4));
        static byte[] Number(int value) => BitConverter.GetBytes(value);
        // The 28 bytes are the file header of 12 and two chunk headers of 8. The buffer is written
        // without padding, so its length must already be a multiple of four.
        return
        [
            .. "glTF"u8, .. Number(2), .. Number(28 + chunk.Length + buffer.Length),
            .. Number(chunk.Length), .. "JSON"u8, .. chunk,
            .. Number(buffer.Length), .. "BIN\0"u8, .. buffer,
        ];
    }

    static void WritePackage(string path, byte[] model, (string Name, byte[] Png)[] textures)
    {
        using var archive = ZipFile.Open(path, ZipArchiveMode.Create);
        var contents = new PackageContents { name = "pro/model" };
        AddAsset("model", "template", model);
        foreach (var (name, png) in textures) AddAsset(name, "texture", png);
        // Has to come last, because AddAsset fills the list that is written here.
        AddEntry(PackageContents.File, Encoding.UTF8.GetBytes(Json.Write(contents)));

        void AddAsset(string name, string type, byte[] bytes)
        {
            contents.assets.Add(new() { name = name, type = type, file = name });
            AddEntry(name, bytes);
        }

        void AddEntry(string name, byte[] bytes)
        {
            // An archive being created can have one entry open at a time, so this one is closed
            // before the next is added.
            using var entry = archive.CreateEntry(name, CompressionLevel.SmallestSize).Open();
            entry.Write(bytes);
        }
    }
}
