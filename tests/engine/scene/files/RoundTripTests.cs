/*
 * Builds random scenes from seeds and checks that saving and loading brings them back. RandomScene
 * sends commands as the menus do and logs its steps, which are added to the message when the
 * comparison fails. SaveAndCompare notes places, picture and file records, empties the scene,
 * loads the file, saves it again and compares all three. Both saves go to the same path, so the
 * records of the first must be read before the second.
 */
using System.Globalization;
using System.Numerics;
using System.Text.Json.Nodes;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;
using LayerEdits = Tovix3.DisplayLayerOperation.Types.OperType;

namespace Tovix.Tests;

/// <summary>Builds random scenes, and checks that each comes back from its file with the same places, poses, records and picture.</summary>
public sealed class RoundTripTests : FigureTest
{
    const float ToleranceMetres = 1e-3f;
    /// <summary>
    /// One bound for all numbers in a record, whatever their unit.
    /// </summary>
    const float RecordTolerance = 5e-3f;
    /// <summary>
    /// Used before the save as well as after the load, so that both pictures show a scene that had
    /// time to settle.
    /// </summary>
    const int SettleFrames = 8;

    /// <summary>
    /// The JSON formatter needs these descriptors to write out the payloads packed in Any fields,
    /// and throws on a type it cannot find.
    /// </summary>
    static readonly TypeRegistry types = TypeRegistry.FromFiles(ResourcesReflection.Descriptor, OperationReflection.Descriptor);

    /// <summary>The environment variable ROUND_TRIPS sets how many scenes are tried, for a long run by hand.</summary>
    public static TheoryData<int> Seeds =>
        [.. Enumerable.Range(1, int.TryParse(Environment.GetEnvironmentVariable("ROUND_TRIPS"), out var count) ? count : 8)];

    [Theory]
    [MemberData(nameof(Seeds))]
    public void A_random_scene_comes_back_from_its_file(int seed) => Run(() =>
    {
        // The build is outside the try block, so an exception in it is reported as it is, without
        // the steps.
        var steps = new RandomScene(seed).Build();
        Frames(SettleFrames);
        try { SaveAndCompare(); }
        catch (Exception e)
        {
            throw new Xunit.Sdk.XunitException($"Seed {seed}: {e.Message}\n{string.Join('\n', steps)}");
        }
    });

    static void SaveAndCompare()
    {
        var places = Places();
        var picture = TakePicture();
        Assert.Equal(0, Save(File("round trip")).ErrCode);
        // Has to come before the second save, which overwrites the file that Records reads.
        var saved = Records();

        // Empties the scene first, so that what is compared afterwards can only come from the
        // file.
        Load("");
        Load(File("round trip"));
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });   // brings the sky, as after every load
        Frames(SettleFrames);
        AssertSamePlaces(places, Places());
        Save(File("round trip"));
        AssertSameRecords(saved, Records());
        AssertSamePicture(picture, TakePicture());
    }

    /// <summary>The world transforms of all nodes and of the figures' joints, by name.</summary>
    static SortedDictionary<string, Matrix4x4> Places()
    {
        // Sorted, so that the order in which nodes were restored does not matter. Add throws on a
        // repeated key, so names must be unique under one parent.
        var places = new SortedDictionary<string, Matrix4x4>();
        foreach (var node in All<ArchiveBase>())
        {
            if (node is ArchiveScene { isFileRoot: true } or ArchiveConstraint or ArchiveAdsorb or ArchiveNote3D) continue;
            // Parent and visibility are part of the key, as in "ball 2 in table 1, hidden". A node
            // that comes back under another parent, or visible, therefore fails as a differing
            // key.
            var name = $"{node.Object.Name} in {node.ParentNode?.Object.Name}{(node.Object.ActiveInScene ? "" : ", hidden")}";
            places.Add(name, node.Transform.LocalToWorld);
            if (node is not ArchiveActor figure) continue;
            foreach (var joint in Joints(figure)) places.Add($"{name}: {joint.Object.Name}", joint.LocalToWorld);
        }
        return places;
    }

    static void AssertSamePlaces(SortedDictionary<string, Matrix4x4> expected, SortedDictionary<string, Matrix4x4> actual)
    {
        // Equal keys are also what makes the lookup by name below succeed.
        Assert.Equal(expected.Keys, actual.Keys);
        foreach (var (name, place) in expected)
            // The corners of a cubic metre show position, rotation, scale and shear alike.
            foreach (var corner in (ReadOnlySpan<Vector3>)[default, Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ])
            {
                // For example, a scale of 1.002 instead of 1 leaves the origin in place but moves
                // the corner at X = 1 by 2 mm, which is over the limit.
                var error = Vector3.Distance(Vector3.Transform(corner, place), Vector3.Transform(corner, actual[name]));
                Assert.True(error < ToleranceMetres, $"{name} is off by {error} m");
            }
    }

    /// <summary>All values of the last saved file by their paths, with nodes numbered in the order of the file.</summary>
    static Dictionary<string, string> Records()
    {
        var scene = Read(File("round trip"));
        var next = 0;
        // Indexes may differ between two saves of the same scene. Numbering both from 1 and moving
        // the references along makes them comparable.
        NodeNumbers.Renumber(scene.Nodes, () => ++next, isSelfContained: true);
        // Cleared in both saves, so that it takes no part in the comparison.
        scene.BaseIndex = 0;
        var values = new Dictionary<string, string>();
        Flatten(JsonNode.Parse(new JsonFormatter(JsonFormatter.Settings.Default.WithTypeRegistry(types)).Format(scene)), values);
        return values;
    }

    /// <summary>
    /// Stores the leaves under paths such as $.nodes[0].root.position.x. Nulls, empty objects and
    /// empty arrays leave no entry.
    /// </summary>
    static void Flatten(JsonNode? node, Dictionary<string, string> values)
    {
        if (node is JsonObject fields)
            foreach (var (_, value) in fields) Flatten(value, values);
        else if (node is JsonArray items)
            foreach (var item in items) Flatten(item, values);
        else if (node != null) values[node.GetPath()] = node.ToString();
    }

    static void AssertSameRecords(Dictionary<string, string> expected, Dictionary<string, string> actual)
    {
        // Goes over the paths of both files, so that a value found in just one of them is compared
        // too.
        foreach (var path in expected.Keys.Union(actual.Keys))
        {
            // Numbers that are exactly zero are not written.
            var before = expected.GetValueOrDefault(path, "0");
            var after = actual.GetValueOrDefault(path, "0");
            // Equal text passes at once, otherwise both must be numbers close to each other. So
            // 1.234 matches 1.236, but 10 does not match 10.01, and a flag "true" does not match a
            // missing one, which reads as "0".
            var isSame = before == after || float.TryParse(before, NumberStyles.Float, CultureInfo.InvariantCulture, out var x)
                && float.TryParse(after, NumberStyles.Float, CultureInfo.InvariantCulture, out var y) && Math.Abs(x - y) < RecordTolerance;
            Assert.True(isSame, $"{path} was {before} and became {after}");
        }
    }

    static Pixels TakePicture()
    {
        // Clothes still in motion would look different in the two pictures.
        Stage.StepUntil(static () => !FoldingClothes.IsAnySettling);
        var target = RenderTexture.Take(96, 96, Format.Byte);
        // A camera of its own at a fixed place keeps the picture independent of where the scene's
        // cameras stand.
        var camera = new SceneObject("photographer").Add<Camera>();
        camera.Target = target;
        // Shows what the deputy camera shows, less the Light and Camera layers. The shifts bind
        // more tightly than the bar, so the complement clears both bits.
        camera.Mask = LayerCom.Get.cameraDeputy.Mask & ~(1u << SceneLayers.Light | 1u << SceneLayers.Camera);
        camera.Transform.Position = new(1.5f, 2.5f, 5);
        camera.Transform.LookAt(new(0, 1, 0));
        Drawing.Render(camera);
        var picture = target.Read();
        // Removed at once, so that the camera is gone before the scene is saved, and before the
        // texture it draws to is released.
        camera.Object.DestroyNow();
        target.Release();
        return picture;
    }

    static void AssertSamePicture(Pixels expected, Pixels actual)
    {
        var differing = 0;
        // A pixel takes four bytes. It counts as differing when one of its first three is off by
        // more than 24; the fourth is ignored.
        for (var i = 0; i < expected.Bytes.Length; i += 4)
            if (Enumerable.Range(i, 3).Any(channel => Math.Abs(expected.Bytes[channel] - actual.Bytes[channel]) > 24)) differing++;
        // Up to 19 of the 96 × 96 = 9216 pixels may differ, about 0.2 percent.
        Assert.True(differing < 20, $"{differing} pixels differ");
    }

    /// <summary>Builds a scene by the commands that the menus send.</summary>
    sealed class RandomScene(int seed)
    {
        static readonly string[] props = ["ball", "chair", "lamp", "sword", "table"];
        static readonly string[] figures = ["mira", "piko", "tomo"];
        static readonly string[] poses = ["walking", "relaxed", "handsOnHips"];
        static readonly BonePath[] bones = [BonePath.LeftHand, BonePath.Head, BonePath.RightFoot, BonePath.Spine];

        /// <summary>
        /// All choices come from this one generator, so a seed repeats its scene exactly. Adding,
        /// removing or reordering a draw changes the scenes that the seeds stand for.
        /// </summary>
        readonly Random random = new(seed);
        /// <summary>
        /// The nodes that Relate picks from. Groups join it as they are made, while the background
        /// and the created camera are left out.
        /// </summary>
        readonly List<ArchiveBase> nodes = [];
        readonly List<string> steps = [];

        /// <summary>
        /// Nodes must exist before they can be related. Fewer than 14 relations may result, as
        /// Relate does nothing when the drawn pair does not suit the drawn action.
        /// </summary>
        public List<string> Build()
        {
            PlayHighlightAnim.canShow = false;   // a selected object flashes yellow for a second
            AddNodes();
            for (var i = 0; i < 14; i++) Relate();
            InputCom.Get.UnSelectTargetObject();
            PlayHighlightAnim.canShow = true;
            return steps;
        }

        void AddNodes()
        {
            if (random.Next(3) == 0)
            {
                Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
                Frames();
            }
            // Two draws can give the same figure, so there are none, one or two different ones.
            foreach (var id in random.GetItems(figures, random.Next(3)).Distinct())
            {
                var figure = AddActor(id);
                PoseByHand(figure, random.Next(), Pick(poses));
                figure.rig.mpr.SetWeights(new Dictionary<string, float> { ["eyeBlinkLeft"] = random.Next(100) });
                nodes.Add(figure);
            }
            for (var i = random.Next(3, 7); i > 0; i--)
            {
                var id = Pick(props);
                // The counter keeps names apart when the same prop is drawn twice, as in "chair 5"
                // and "chair 2", which the keys in Places need.
                nodes.Add(AddProp("pro/" + id, name: $"{id} {i}"));
            }
            for (var i = random.Next(2); i > 0; i--) nodes.Add(AssetsCom.Get.AddLocator()!.Get<ArchiveBase>()!);
            for (var i = random.Next(3); i > 0; i--)
                nodes.Add(AssetsCom.Get.AddLight(Pick(Enum.GetValues<TXLightType>()))!.Get<ArchiveBase>()!);
            foreach (var node in nodes) Place(node);
            // Goes on to create a camera for one draw out of three.
            if (random.Next(3) > 0) return;
            Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = random.Next(2) == 0 });
            Frames(2);
        }

        void Place(ArchiveBase node)
        {
            node.Transform.LocalPosition = new(Next(-2, 2), Next(0, 2), Next(-2, 2));
            node.Transform.LocalEuler = new(Next(-60, 60), Next(0, 360), Next(-60, 60));
            // Half of the nodes get unequal scales, which shear rotated children once nodes are
            // bound to each other.
            node.Transform.LocalScale = random.Next(2) == 0 ? Vector3.One : new(Next(0.5f, 2), Next(0.5f, 2), Next(0.5f, 2));
        }

        void Relate()
        {
            // Both draws may give the same node. DependsOn counts a node as depending on itself,
            // so the guarded cases turn such a pair down.
            var node = Pick(nodes);
            var other = Pick(nodes);
            switch (random.Next(10))
            {
                // The new parent must not already move with the node, or the two would form a
                // loop.
                case < 3 when !DependsOn(other, node):
                    Step($"{node} is bound to {other}");
                    Edit(node, Edits.BindParent, value: other.index);
                    break;
                // Checked both ways, as neither member may move with the other.
                case 3 or 4 when !DependsOn(other, node) && !DependsOn(node, other):
                    Step($"{node} and {other} are grouped");
                    ObjSelectCom.Get.ClearAndAddSelectEntitys([node, other]);
                    Send(Method.EditGroup, new EditGroup());
                    Frames(2);
                    // The new group is recognised by having the highest index.
                    var group = All<ArchiveGroup>().MaxBy(static g => g.index)!;
                    Place(group);
                    nodes.Add(group);
                    break;
                // A figure can itself be a child of the prop, so the loop check is needed here
                // too.
                case 5 when other is ArchiveActor && node is ArchiveProp && !DependsOn(other, node):
                    var bone = Pick(bones);
                    Step($"{node} is attached to the {bone} of {other}");
                    var info = new ActorBoneInfo { ActorIndex = other.index, Path = $"{bone}", Name = $"{bone}" };
                    Send(Method.SetAdsorbNode, new SetAdsorbNode { PropIndex = node.index, Info = info });
                    Frames(2);
                    Place(node);
                    break;
                case 6 or 7 when !DependsOn(other, node):
                    var type = Pick(Enum.GetValues<ConstraintType>());
                    Step($"{node} is tied to {other} by {type}");
                    var source = new ConstraintSlider { CstIndex = other.index, Value = 100 };
                    Send(Method.EditConstraintNode, new EditConstraintNode
                    {
                        TargetIndex = node.index,
                        CstType = type,
                        OperType = EditConstraintNode.Types.OperType.AddSlider,
                        OptValue = other.index,
                        Node = new() { IsOn = true, CstType = type, Sliders = { source } },
                    });
                    Frames(2);
                    break;
                case 8:
                    // One call serves four edits: isOn is true just for the lock, so active state
                    // and shadow are switched off, while BindAlign reads the other node's index
                    // from the value.
                    var edit = Pick([Edits.SetActive, Edits.SetLock, Edits.SetCastShadow, Edits.BindAlign]);
                    Step($"{node}: {edit}");
                    Edit(node, edit, isOn: edit == Edits.SetLock, value: other.index);
                    break;
                case 9:
                    Step($"{node} joins a display layer");
                    Select(node);
                    Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdits.CreateSelected });
                    Frames();
                    break;
            }
        }

        /// <summary>Whether the node moves with the other one, or is the other one.</summary>
        static bool DependsOn(ArchiveBase node, ArchiveBase other) => node == other
            || node.ParentNode is { } parent && DependsOn(parent, other)
            || All<ArchiveConstraint>().Any(constraint => constraint.targetIndex == node.index
                && All<ArchiveBase>().Any(source => constraint.IsHasSlider(source.index) && DependsOn(source, other)));

        /// <summary>
        /// The command carries no node index and works on the selection, so the node has to be
        /// selected first.
        /// </summary>
        static void Edit(ArchiveBase node, Edits edit, bool isOn = false, float value = 0)
        {
            Select(node);
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = edit, OptBool = isOn, OptValue = value });
            Frames();
        }

        void Step(string text) => steps.Add(text);
        /// <summary>
        /// The list must not be empty, or the lookup at 0 throws. The nodes meet this because
        /// AddNodes adds at least three props.
        /// </summary>
        T Pick<T>(IReadOnlyList<T> from) => from[random.Next(from.Count)];
        float Next(float min, float max) => min + random.NextSingle() * (max - min);
    }
}
