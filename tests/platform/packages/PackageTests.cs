using System.IO.Compression;
using System.Numerics;
using System.Text;
using Xunit;

namespace Tovix.Platform.Tests;

public class PackageTests
{
    public sealed class Table
    {
        public string title = "";
        public int[] rows = [];
    }

    /// <summary>Refers to things of its own template in every way there is.</summary>
    public sealed class Knot : Component
    {
        public record struct Link(Transform To, float Weight);

        [Template] public Transform? Far;
        [Template] public List<Link> Links = [];
        [Template] public Dictionary<string, BoxCollider?> Named = [];
        [Template] public Material? Look;
        [Template] public Texture? Picture;
        [Template] public Vector3 Place;
    }

    static Pixels Corners() => new(2, 2, [255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 128]);

    static int Warnings(string about) => Log.Recent.Count(l => l.Kind != LogKind.Info && l.Text.Contains(about));

    [Fact]
    public void What_was_written_is_found_by_its_names() => Stage.Run(() =>
    {
        var picture = new Texture(Corners(), name: "own");
        var material = new Material("Lit", "skin");
        material.Set("_BaseColor", new Vector4(1, 0.5f, 0.25f, 1));
        material.Set("_Smoothness", 0.3f);
        material.Set("_BaseMap", picture);
        var writer = new PackageWriter("ch/movable/a1")
            .AddBytes("a1.bytes", [1, 2, 3])
            .AddData("a1.asset", new Table { title = "表", rows = [4, 5] })
            .AddText("config/ik/BoneConfig", "[1]")
            .AddTexture("corners", picture, mips: false)
            .AddMaterial("skin", material);
        var bytes = writer.ToBytes();
        Assert.Equal(bytes, writer.ToBytes());

        var package = Package.Open(bytes)!;
        Assert.Equal(("ch/movable/a1", "a1"), (package.Name, package.Key));
        Assert.Equal(["a1.bytes", "a1.asset", "config/ik/BoneConfig", "corners", "skin"], package.Assets);
        Assert.Equal([1, 2, 3], package.Load<byte[]>("a1"));
        Assert.Equal(("表", 5), (package.Load<Table>("A1")!.title, package.Load<Table>("a1.asset")!.rows[1]));
        Assert.Equal("[1]", package.Load<string>("boneconfig"));
        Assert.Equal("[1]", package.Load<string>("config/ik/BoneConfig"));
        Assert.Null(package.Load<Texture>("a1"));
        Assert.Null(package.Load<SceneObject>("nothing"));
        Assert.Single(package.All<Material>());

        var read = package.Load<Material>("skin")!;
        Assert.Same(read, package.Load<Material>("skin"));
        Assert.Equal(("Lit", 0.3f, new Vector4(1, 0.5f, 0.25f, 1)), (read.Shader!.Name, read.Get<float>("_Smoothness"), read.Get<Vector4>("_BaseColor")));
        Assert.Same(package.Load<Texture>("corners"), read.Get<Texture>("_BaseMap"));
        Assert.Equal(Corners().Bytes, read.Get<Texture>("_BaseMap")!.Read().Bytes);
        package.Close();
        Assert.Null(package.Load<string>("a1.asset"));
        Assert.Same(read, package.Load<Material>("skin"));
    });

    static SceneObject Doll(out Mesh mesh)
    {
        var root = new SceneObject("doll");
        var arm = new SceneObject("arm", root.Transform) { Layer = 8 };
        var hand = new SceneObject("hand", arm.Transform) { Active = false };
        (arm.Transform.LocalPosition, arm.Transform.LocalEuler, arm.Transform.LocalScale) = (new(1, 2, 3), new(10, 20, 30), new(1, 2, 1));
        hand.Transform.LocalPosition = new(0.5f, 0, 0);
        mesh = new("body")
        {
            Positions = [new(0, 0, 0), new(0, 1, 0), new(1, 1, 0), new(2, 0, 0.5f)],
            Normals = [-Vector3.UnitZ, -Vector3.UnitZ, -Vector3.UnitZ, Vector3.UnitX],
            Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0.25f)],
            Parts = [new([0, 1, 2, 0, 2, 3]) { Lods = [[0, 1, 3]] }, new([0, 3], Topology.Lines)],
            Shapes = [new("smile", [1, 3], [new(0.1f, 0, 0), new(0, 0.2f, 0)])],
            Skin = new([0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0], [1, 0, 0, 0, 0.5f, 0.5f, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0],
                [arm.Transform.WorldToLocal, hand.Transform.WorldToLocal]),
        };
        var picture = new Texture(Corners(), name: "cloth");
        var cloth = new Material("Lit", "cloth");
        cloth.Set("_BaseMap", picture);
        var body = new SceneObject("body", root.Transform);
        var skin = mesh;
        body.Add<SkinnedRenderer>(r =>
        {
            (r.Mesh, r.Materials, r.Bones, r.CastShadows) = (skin, [cloth, new("Lit", "line")], [arm.Transform, hand.Transform], false);
            r.SetShape("smile", 40);
        });
        hand.Add<BoxCollider>(b => b.Size = new(1, 2, 3));
        hand.Add<MeshCollider>(m => m.Mesh = skin);
        root.Add<Knot>(k =>
        {
            (k.Far, k.Look, k.Picture, k.Place) = (hand.Transform, cloth, picture, new(1, 2, 3));
            k.Links.Add(new(arm.Transform, 0.5f));
            k.Named["box"] = hand.Get<BoxCollider>();
        });
        var clip = new Clip("nod");
        var curve = new Curve();
        curve.Add(0, 1);
        curve.Add(1, 2);
        clip.Bind("arm", "localPosition.x", curve);
        root.Add<ClipPlayer>(p => p.Default = clip);
        return root;
    }

    [Fact]
    public void A_template_comes_back_whole() => Stage.Run(() =>
    {
        ComponentKinds.Add<Knot>();
        var source = Doll(out var mesh);
        var baked = source.Below<SkinnedRenderer>()!.Bake();
        var package = Package.Open(new PackageWriter("doll").AddTemplate("doll", source).ToBytes())!;
        package.Prepare().Wait();
        var before = Scenes.Roots.Count;
        var template = package.Load<SceneObject>("doll")!;
        Assert.Equal(before, Scenes.Roots.Count);
        Assert.DoesNotContain(SceneObject.All<Knot>(hidden: true), k => k.Object != source);

        var doll = template.Copy();
        Assert.Equal(("doll(Clone)", true), (doll.Name, doll.ActiveInScene));
        var (arm, hand) = (doll.Transform.Child("arm")!, doll.Transform.Child("arm/hand")!);
        Assert.Equal((8, false), (arm.Object.Layer, hand.Object.Active));
        Assert.True(Vector3.Distance(source.Transform.Child("arm/hand")!.Position, hand.Position) < 1e-5f);
        Assert.True(Maths.Angle(source.Transform.Child("arm")!.Rotation, arm.Rotation) < 0.01f);

        var renderer = doll.Below<SkinnedRenderer>()!;
        var read = renderer.Mesh!;
        Assert.Equal(mesh.Positions, read.Positions);
        Assert.Equal(mesh.Normals, read.Normals);
        Assert.Equal(mesh.Uv, read.Uv);
        Assert.Equal([mesh.Parts[0].Indices, mesh.Parts[1].Indices], read.Parts.Select(p => p.Indices));
        Assert.Equal(mesh.Parts[0].Lods, read.Parts[0].Lods);
        Assert.Equal(Topology.Lines, read.Parts[1].Topology);
        Assert.Equal(mesh.Shapes[0].Vertices, read.Shapes[0].Vertices);
        Assert.Equal(mesh.Shapes[0].Positions, read.Shapes[0].Positions);
        Assert.Equal((40, false, "line"), (renderer.GetShape("smile"), renderer.CastShadows, renderer.Materials[1].Name));
        foreach (var (a, b) in baked.Positions.Zip(renderer.Bake().Positions)) Assert.True(Vector3.Distance(a, b) < 1e-4f, $"{a} became {b}");
        Assert.Equal(Corners().Bytes, renderer.Materials[0].Get<Texture>("_BaseMap")!.Read().Bytes);

        var knot = doll.Get<Knot>()!;
        Assert.Equal((hand, arm, 0.5f), (knot.Far, knot.Links[0].To, knot.Links[0].Weight));
        Assert.Equal(new Vector3(1, 2, 3), knot.Named["box"]!.Size);
        Assert.Equal(new Vector3(1, 2, 3), knot.Place);
        Assert.Same(renderer.Materials[0], knot.Look);
        Assert.Same(knot.Look!.Get<Texture>("_BaseMap"), knot.Picture);
        Assert.Same(read, hand.Get<MeshCollider>()!.Mesh);
        Stage.Frames(31);
        Assert.InRange(arm.LocalPosition.X, 1.3f, 1.7f);

        package.Close(withObjects: true);
        Assert.False(template.Alive());
        Assert.True(doll.Alive());
    });

    [Fact]
    public void Unknown_components_and_misfits_are_told_and_left_out() => Stage.Run(() =>
    {
        var source = new SceneObject("thing");
        source.Add<Stranger>();
        source.Add<BoxCollider>(b => b.Size = new(5));
        var bytes = new PackageWriter("thing").AddTemplate("thing", source).ToBytes();
        var copy = Package.Open(bytes)!.Load<SceneObject>("thing")!.Copy();
        Assert.Equal(new Vector3(5), copy.Get<BoxCollider>()!.Size);
        Assert.Null(copy.Get<Stranger>());
        Assert.True(Warnings("\"Stranger\"") > 0);
    });

    public sealed class Stranger : Component;

    static byte[] Zip(params (string Name, string Text)[] entries)
    {
        using var stream = new MemoryStream();
        using (var archive = new ZipArchive(stream, ZipArchiveMode.Create, leaveOpen: true))
            foreach (var (name, text) in entries)
                using (var entry = archive.CreateEntry(name).Open()) entry.Write(Encoding.UTF8.GetBytes(text));
        return stream.ToArray();
    }

    [Fact]
    public void Broken_packages_give_null_and_a_line()
    {
        LoggedErrors.Expect("is broken", "package.json in no json", "cannot be opened");
        var cases = new (string Name, byte[] Bytes)[]
        {
            ("empty", []),
            ("no zip", Encoding.UTF8.GetBytes("no zip at all, but long enough to look for an end record in it")),
            ("no contents", Zip(("a", "b"))),
            ("no json", Zip(("package.json", "{"))),
            ("no name", Zip(("package.json", "{}"))),
            ("no assets", Zip(("package.json", """{"name": "a", "assets": null}"""))),
            ("null asset", Zip(("package.json", """{"name": "a", "assets": [null]}"""))),
            ("no file", Zip(("package.json", """{"name": "a", "assets": [{"name": "b", "type": "text", "file": "../b"}]}"""))),
        };
        foreach (var (name, bytes) in cases)
        {
            var source = $"{name} {Guid.NewGuid()}";
            Assert.Null(Package.Open(bytes, source));
            Assert.Equal(1, Warnings(source));
        }
        Assert.Null(Package.Open("/no/such/file.txb"));
    }

    [Fact]
    public void Spoiled_bytes_never_throw() => Stage.Run(() =>
    {
        LoggedErrors.Expect("spoiled");
        ComponentKinds.Add<Knot>();
        var sound = new PackageWriter("doll").AddTexture("picture", new Texture(Corners())).AddTemplate("doll", Doll(out _)).ToBytes();
        var model = new ModelWriter(_ => null).Write(Doll(out _));
        var random = new Random(5);
        for (var i = 0; i < 300; i++)
        {
            var bytes = i % 3 == 0 ? [.. sound] : Wrap(Spoil([.. model], random, i % 3 == 1));
            if (i % 3 == 0) Spoil(bytes, random, false);
            if (Package.Open(bytes, "spoiled") is not { } package) continue;
            package.Load<SceneObject>("doll")?.Copy().DestroyNow();
            package.Load<Texture>("picture");
            package.Close(withObjects: true);
        }

        static byte[] Wrap(byte[] model)
        {
            using var stream = new MemoryStream();
            using (var archive = new ZipArchive(stream, ZipArchiveMode.Create, leaveOpen: true))
            {
                using (var entry = archive.CreateEntry("package.json").Open())
                    entry.Write("""{"name": "doll", "assets": [{"name": "doll", "type": "template", "file": "doll.glb"}]}"""u8);
                using (var entry = archive.CreateEntry("doll.glb").Open()) entry.Write(model);
            }
            return stream.ToArray();
        }

        // Digits instead of any byte keep the JSON readable, so that the numbers in it are what is wrong.
        static byte[] Spoil(byte[] bytes, Random random, bool digits)
        {
            for (var n = random.Next(1, 6); n > 0;)
            {
                var at = random.Next(bytes.Length);
                if (digits && !char.IsAsciiDigit((char)bytes[at])) continue;
                bytes[at] = digits ? (byte)random.Next('0', '9' + 1) : (byte)random.Next(256);
                n--;
            }
            return bytes;
        }
    });
}
