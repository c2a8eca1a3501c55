/*
 * Writes packages in memory with PackageWriter, opens them with Package.Open and compares what is
 * loaded with what was put in. CreateFigure builds one object tree with a rich mesh, materials, a
 * clip and references into itself; it serves both the round trip, which checks values and shared
 * identities, and the corruption test, which damages its bytes. The remaining tests cover name
 * lookup, components without a registered kind, and packages too broken to open. Custom components
 * have to be registered in ComponentKinds before a template with them is written and read.
 */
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

    /// <summary>Holds every kind of reference into its own template.</summary>
    public sealed class References : Component
    {
        /// <summary>
        /// A reference inside a struct inside a list, so reading has to remap transforms below the
        /// top level of a component's fields.
        /// </summary>
        public record struct Link(Transform To, float Weight);

        [Template] public Transform? Target;
        [Template] public List<Link> Links = [];
        [Template] public Dictionary<string, BoxCollider?> Named = [];
        [Template] public Material? Material;
        [Template] public Texture? Texture;
        [Template] public Vector3 Offset;
    }

    /// <summary>
    /// Four RGBA pixels of four bytes. The last one has alpha 128, so a lost or premultiplied alpha
    /// channel would show in the byte comparison.
    /// </summary>
    static Pixels FourColors() => new(2, 2, [255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 128]);

    /// <summary>
    /// Counts errors as well as warnings, since just the Info lines are left out. Log.Recent may
    /// hold lines of other tests, so pass a text that is specific to the caller.
    /// </summary>
    static int CountWarnings(string about) => Log.Recent.Count(l => l.Kind != LogKind.Info && l.Text.Contains(about));

    [Fact]
    public void Written_assets_load_by_full_and_short_names() => Stage.Run(() =>
    {
        var picture = new Texture(FourColors(), name: "own");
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
        // Writing must not use up the writer, and must give the same bytes for the same content,
        // with nothing like a time of writing in them.
        Assert.Equal(bytes, writer.ToBytes());

        var package = Package.Open(bytes)!;
        Assert.Equal(("ch/movable/a1", "a1"), (package.Name, package.Key));
        Assert.Equal(["a1.bytes", "a1.asset", "config/ik/BoneConfig", "corners", "skin"], package.Assets);
        // "a1" fits both a1.bytes and a1.asset, and the requested type decides between them. The
        // calls below also show that case is ignored, and that a folder and an extension may be
        // left out.
        Assert.Equal([1, 2, 3], package.Load<byte[]>("a1"));
        Assert.Equal(("表", 5), (package.Load<Table>("A1")!.title, package.Load<Table>("a1.asset")!.rows[1]));
        Assert.Equal("[1]", package.Load<string>("boneconfig"));
        Assert.Equal("[1]", package.Load<string>("config/ik/BoneConfig"));
        // A name that exists under another type gives null, just like a name that doesn't exist.
        Assert.Null(package.Load<Texture>("a1"));
        Assert.Null(package.Load<SceneObject>("nothing"));
        Assert.Single(package.All<Material>());

        var read = package.Load<Material>("skin")!;
        // Loading a second time returns the same instance, so a change to a loaded material is
        // seen by its other users.
        Assert.Same(read, package.Load<Material>("skin"));
        Assert.Equal(("Lit", 0.3f, new Vector4(1, 0.5f, 0.25f, 1)),
            (read.Shader!.Name, read.Get<float>("_Smoothness"), read.Get<Vector4>("_BaseColor")));
        // The writer got this picture twice, as the asset "corners" and inside the material.
        // Reading must join the two into one texture.
        Assert.Same(package.Load<Texture>("corners"), read.Get<Texture>("_BaseMap"));
        Assert.Equal(FourColors().Bytes, read.Get<Texture>("_BaseMap")!.Read().Bytes);
        package.Close();
        // After Close nothing new is read from the package, but what was loaded before stays alive
        // and can still be found by its name.
        Assert.Null(package.Load<string>("a1.asset"));
        Assert.Same(read, package.Load<Material>("skin"));
    });

    /// <summary>
    /// Returns the root and hands out the mesh, so that a caller can compare it with the one read
    /// back. The root is left at the origin without rotation, which makes world positions of the
    /// source and of a copy comparable.
    /// </summary>
    static SceneObject CreateFigure(out Mesh mesh)
    {
        var root = new SceneObject("doll");
        var arm = new SceneObject("arm", root.Transform) { Layer = 8 };
        var hand = new SceneObject("hand", arm.Transform) { Active = false };
        // The arm and hand are posed before the mesh takes their WorldToLocal as bind matrices.
        // Posing them afterwards would make the skin start out deformed.
        arm.Transform.LocalPosition = new(1, 2, 3);
        arm.Transform.LocalEuler = new(10, 20, 30);
        arm.Transform.LocalScale = new(1, 2, 1);
        hand.Transform.LocalPosition = new(0.5f, 0, 0);
        hand.Transform.LocalRotation = Maths.AngleAxis(40, Vector3.UnitX);
        // The arrays that run along the vertices describe four of them, so a fifth position needs
        // an entry in each, and four more joints and weights in Skin. Joint 0 is the arm and joint
        // 1 the hand: the first vertex follows the arm, the second takes half from each, and the
        // last two follow the hand. Part 1 consists of lines, and part 0 has a coarser level with
        // one triangle, so both kinds of index data go through the writer.
        mesh = new("body")
        {
            Positions = [new(0, 0, 0), new(0, 1, 0), new(1, 1, 0), new(2, 0, 0.5f)],
            Normals = [-Vector3.UnitZ, -Vector3.UnitZ, -Vector3.UnitZ, Vector3.UnitX],
            Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0.25f)],
            Parts = [new([0, 1, 2, 0, 2, 3]) { Lods = [[0, 1, 3]] }, new([0, 3], Topology.Lines)],
            Shapes = [new("smile", [1, 3], [new(0.1f, 0, 0), new(0, 0.2f, 0)]), new("blink", [2], [new(0, 0.1f, 0)])],
            Corrections = [new(0, 1, new("smile and blink", [0], [new(0, 0, 0.3f)]), Peak: 0.6f, Replaced: 1)],
            JointShapes = [new(1, Vector3.UnitX, 70, new("knuckle", [3], [new(0.2f, 0, 0)]))],
            HangingShapes = [new(0, -Vector3.UnitZ, new("hair", [1], [new(0, 0, -0.4f)]))],
            OutlineShape = new("jaw", [2], [new(0, 0, 0.1f)], Lines: [new(-0.01f, 0.1f)]),
            Cloth = new([new(0, 0, 1), new(0, 1, 1), new(1, 1, 1), new(2, 0, 1)], [new(1, 0, 0), new(1, 1, 0), new(2, 1, 0), new(3, 0, 0)],
                [0, 0.01f, 0.02f, 0.03f], Stiffness: 4),
            Skin = new([0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0], [1, 0, 0, 0, 0.5f, 0.5f, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0],
                [arm.Transform.WorldToLocal, hand.Transform.WorldToLocal]),
        };
        // One picture and one material are used both by the renderer and by References, so the
        // round trip can check that shared assets stay shared.
        var picture = new Texture(FourColors(), name: "cloth");
        var cloth = new Material("Lit", "cloth");
        cloth.Set("_BaseMap", picture);
        var body = new SceneObject("body", root.Transform);
        // A lambda can't capture an out parameter, so the mesh is passed on through a local.
        var skin = mesh;
        body.Add<SkinnedRenderer>(r =>
        {
            r.Mesh = skin;
            r.Materials = [cloth, new("Lit", "line")];
            r.Bones = [arm.Transform, hand.Transform];
            r.CastShadows = false;
            r.SetShape("smile", 40);
            r.SetShape("blink", 50);
        });
        // Has to come before References is filled, which looks this collider up on the hand.
        hand.Add<BoxCollider>(b => b.Size = new(1, 2, 3));
        hand.Add<MeshCollider>(m => m.Mesh = skin);
        root.Add<References>(k =>
        {
            k.Target = hand.Transform;
            k.Material = cloth;
            k.Texture = picture;
            k.Offset = new(1, 2, 3);
            k.Links.Add(new(arm.Transform, 0.5f));
            k.Named["box"] = hand.Get<BoxCollider>();
        });
        // Moves the arm's x from 1 to 2 within one second. The first key equals the arm's own x,
        // so the figure doesn't jump when the clip starts.
        var clip = new Clip("nod");
        var curve = new Curve();
        curve.Add(0, 1);
        curve.Add(1, 2);
        clip.Bind("arm", "localPosition.x", curve);
        root.Add<ClipPlayer>(p => p.Default = clip);
        return root;
    }

    [Fact]
    public void A_template_survives_a_round_trip() => Stage.Run(() =>
    {
        // Without this the component would be left out of the template, as the test with
        // Unregistered shows.
        ComponentKinds.Add<References>();
        var source = CreateFigure(out var mesh);
        // Baked from the source before it is written, as the reference for the skinned positions
        // of the copy.
        var baked = source.Below<SkinnedRenderer>()!.Bake();
        var package = Package.Open(new PackageWriter("doll").AddTemplate("doll", source).ToBytes())!;
        package.Prepare().Wait();
        // Loading a template must not put anything into the running scene: the number of roots
        // stays the same, and even a search that includes hidden objects finds no References but
        // the source's.
        var before = Scenes.Roots.Count;
        var template = package.Load<SceneObject>("doll")!;
        Assert.Equal(before, Scenes.Roots.Count);
        Assert.DoesNotContain(SceneObject.All<References>(hidden: true), k => k.Object != source);

        var figure = template.Copy();
        Assert.Equal(("doll(Clone)", true), (figure.Name, figure.ActiveInScene));
        var arm = figure.Transform.Child("arm")!;
        var hand = figure.Transform.Child("arm/hand")!;
        Assert.Equal((8, false), (arm.Object.Layer, hand.Object.Active));
        // The hand hangs below a moved, rotated and unevenly scaled arm, so its world position is
        // right only if all of these values were read correctly.
        Assert.True(Vector3.Distance(source.Transform.Child("arm/hand")!.Position, hand.Position) < 1e-5f);
        Assert.True(Maths.Angle(source.Transform.Child("arm")!.Rotation, arm.Rotation) < 0.01f);

        var renderer = figure.Below<SkinnedRenderer>()!;
        var read = renderer.Mesh!;
        Assert.Equal(mesh.Positions, read.Positions);
        Assert.Equal(mesh.Normals, read.Normals);
        Assert.Equal(mesh.Uv, read.Uv);
        // Compares the parts in their order, since renderer materials are matched to them by
        // index.
        Assert.Equal([mesh.Parts[0].Indices, mesh.Parts[1].Indices], read.Parts.Select(p => p.Indices));
        Assert.Equal(mesh.Parts[0].Lods, read.Parts[0].Lods);
        Assert.Equal(Topology.Lines, read.Parts[1].Topology);
        Assert.Equal(mesh.Shapes[0].Vertices, read.Shapes[0].Vertices);
        Assert.Equal(mesh.Shapes[0].Positions, read.Shapes[0].Positions);
        Assert.Equal(mesh.OutlineShape!.Vertices, read.OutlineShape!.Vertices);
        Assert.Equal(mesh.OutlineShape.Positions, read.OutlineShape.Positions);
        Assert.Equal(mesh.OutlineShape.Lines, read.OutlineShape.Lines);
        Assert.Equal(mesh.Cloth!.Under, read.Cloth!.Under);
        Assert.Equal(mesh.Cloth.Pattern, read.Cloth.Pattern);
        Assert.Equal(mesh.Cloth.Slack, read.Cloth.Slack);
        Assert.Equal(mesh.Cloth.Stiffness, read.Cloth.Stiffness);
        Assert.Equal((40, false, "line"), (renderer.GetShape("smile"), renderer.CastShadows, renderer.Materials[1].Name));
        // Bakes the copy while it is still in its initial pose. Once frames run, the clip moves
        // the arm and the positions differ. The small tolerance allows for rounding in the
        // transforms.
        foreach (var (a, b) in baked.Positions.Zip(renderer.Bake().Positions))
            Assert.True(Vector3.Distance(a, b) < 1e-4f, $"{a} became {b}");
        Assert.Equal(FourColors().Bytes, renderer.Materials[0].Get<Texture>("_BaseMap")!.Read().Bytes);

        var references = figure.Get<References>()!;
        // The references have to point to objects of this copy, not to those of the template it
        // was copied from. That is why they are compared with transforms found below the figure.
        Assert.Equal((hand, arm, 0.5f), (references.Target, references.Links[0].To, references.Links[0].Weight));
        Assert.Equal(new Vector3(1, 2, 3), references.Named["box"]!.Size);
        Assert.Equal(new Vector3(1, 2, 3), references.Offset);
        // Equal values would not be enough here: the material, the texture and the mesh each have
        // to be a single object, however many components refer to it.
        Assert.Same(renderer.Materials[0], references.Material);
        Assert.Same(references.Material!.Get<Texture>("_BaseMap"), references.Texture);
        Assert.Same(read, hand.Get<MeshCollider>()!.Mesh);
        // By now the clip should be near the middle between its keys, with x about 1.5. The range
        // leaves room for a frame more or less.
        Stage.Frames(31);
        Assert.InRange(arm.LocalPosition.X, 1.3f, 1.7f);

        package.Close(withObjects: true);
        // Closing with objects destroys the template, but a copy made from it lives on.
        Assert.False(template.Alive());
        Assert.True(figure.Alive());
    });

    [Fact]
    public void Unregistered_components_are_skipped_with_a_warning() => Stage.Run(() =>
    {
        var source = new SceneObject("thing");
        source.Add<Unregistered>();
        // Added after the unknown component, to show that skipping one doesn't lose those that
        // follow.
        source.Add<BoxCollider>(b => b.Size = new(5));
        var bytes = new PackageWriter("thing").AddTemplate("thing", source).ToBytes();
        var copy = Package.Open(bytes)!.Load<SceneObject>("thing")!.Copy();
        Assert.Equal(new Vector3(5), copy.Get<BoxCollider>()!.Size);
        Assert.Null(copy.Get<Unregistered>());
        Assert.True(CountWarnings("\"Unregistered\"") > 0);
    });

    /// <summary>
    /// Must stay out of ComponentKinds, or its test would find the component in the copy and no
    /// warning.
    /// </summary>
    public sealed class Unregistered : Component;

    /// <summary>
    /// Writes the entries one at a time, as a ZipArchive in create mode allows a single open entry.
    /// The archive is disposed before the bytes are taken, because that writes the central
    /// directory; leaveOpen keeps the stream readable for ToArray.
    /// </summary>
    static byte[] Zip(params (string Name, string Text)[] entries)
    {
        using var stream = new MemoryStream();
        using (var archive = new ZipArchive(stream, ZipArchiveMode.Create, leaveOpen: true))
            foreach (var (name, text) in entries)
                using (var entry = archive.CreateEntry(name).Open()) entry.Write(Encoding.UTF8.GetBytes(text));
        return stream.ToArray();
    }

    [Fact]
    public void Broken_packages_return_null_and_log_one_error()
    {
        LoggedErrors.Expect("is broken", "package.json in no json", "cannot be opened");
        // The cases get further one after another: no bytes, no archive, an archive without
        // package.json, JSON that breaks off, missing or null values, and finally a well-formed
        // list whose file is not in the archive.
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
            // The Guid makes the name unique, so the count below covers this case alone. It must
            // be exactly one: neither silence nor a series of messages about the same package.
            var source = $"{name} {Guid.NewGuid()}";
            Assert.Null(Package.Open(bytes, source));
            Assert.Equal(1, CountWarnings(source));
        }
        Assert.Null(Package.Open("/no/such/file.txb"));
    }

    [Fact]
    public void Corrupt_packages_never_throw() => Stage.Run(() =>
    {
        LoggedErrors.Expect("corrupt");
        ComponentKinds.Add<References>();
        var intact = new PackageWriter("doll").AddTexture("picture", new Texture(FourColors())).AddTemplate("doll", CreateFigure(out _))
            .ToBytes();
        // Written without a package around it, so that it can be damaged before it is zipped. The
        // archive and package.json then stay intact and the damage reaches the model reader.
        var model = new ModelWriter(_ => null).Write(CreateFigure(out _));
        // The fixed seed repeats the same damage in every run, so a failure can be reproduced.
        var random = new Random(5);
        for (var i = 0; i < 300; i++)
        {
            // Three kinds of damage take turns: at i = 3 bytes of the zipped package, at i = 4
            // digits within the model, at i = 5 any bytes of the model. The arrays are copied
            // first because Corrupt writes into the array it gets.
            var bytes = i % 3 == 0 ? [.. intact] : Wrap(Corrupt([.. model], random, i % 3 == 1));
            if (i % 3 == 0) Corrupt(bytes, random, false);
            // Being refused is as good a result as being loaded; the test fails only on an
            // exception. Wrapped packages have no "picture", so there the texture load looks for a
            // missing name.
            if (Package.Open(bytes, "corrupt") is not { } package) continue;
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

        // Changing only digits keeps the JSON valid, so that the reader is tested with wrong numbers.
        static byte[] Corrupt(byte[] bytes, Random random, bool digits)
        {
            // Changes one to five places. A place that holds no digit is drawn again without
            // counting, so with digits set the bytes must contain at least one ASCII digit, which
            // the JSON of a model provides.
            for (var n = random.Next(1, 6); n > 0;)
            {
                var index = random.Next(bytes.Length);
                if (digits && !char.IsAsciiDigit((char)bytes[index])) continue;
                // Next excludes its upper bound, hence '9' + 1 and 256.
                bytes[index] = digits ? (byte)random.Next('0', '9' + 1) : (byte)random.Next(256);
                n--;
            }
            return bytes;
        }
    });
}
