/*
 * Copies a small tree whose Holder refers to objects in many ways, and checks where the references
 * of the copy lead. Those to objects inside the tree must lead to their twins, those to outside
 * objects stay as they are, and fields without [Template] start at their defaults.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public sealed class CopyTests
{
    /// <summary>
    /// Its fields carry no [Template] and are still copied, unlike those of the class Row, where
    /// only the marked ones are.
    /// </summary>
    public struct Link
    {
        public Transform? To;
        public float Weight;
    }

    public sealed class Row
    {
        [Template] public Component? Owner;
        [Template] public string Text = "";
        public int RunTime;
    }

    public sealed class Holder : Component
    {
        [Template] public SceneObject? Inside, Outside;
        [Template] public List<Transform> Many = [];
        [Template] public Link[] Links = [];
        [Template] public Dictionary<string, Component> Named = [];
        [Template] public Row? Row;
        [Template] public (Transform, int) Pair;
        public int RunTime;
        public SceneObject? SeenInCreated;

        /// <summary>
        /// Keeps what Inside was at this moment, to prove that the fields of a copy are filled and
        /// redirected before Created runs.
        /// </summary>
        protected override void Created() => SeenInCreated = Inside;
    }

    [Fact]
    public void References_inside_the_tree_point_into_the_copy() => Stage.Run(() =>
    {
        var outside = new SceneObject("outside");
        var source = new SceneObject("source") { Layer = 9 };
        var child = new SceneObject("child", source.Transform) { Active = false };
        child.Transform.LocalPosition = new(1, 2, 3);
        var holder = source.Add<Holder>(h =>
        {
            h.Inside = child;
            h.Outside = outside;
            h.RunTime = 5;
            h.Many = [child.Transform, outside.Transform];
            h.Links = [new() { To = child.Transform, Weight = 0.5f }];
            h.Row = new() { Owner = child.Transform, Text = "row", RunTime = 3 };
            h.Pair = (child.Transform, 4);
            h.Enabled = false;
        });
        // A reference to the component itself, which the copy must turn into one to its own
        // Holder.
        holder.Named["self"] = holder;

        // The new parent is itself referred to by the Holder and must still count as outside.
        var copy = source.Copy(outside.Transform);
        var twin = copy.Transform.Children[0];
        var made = copy.Get<Holder>()!;
        Assert.Equal(("source(Clone)", 9, "child", false), (copy.Name, copy.Layer, twin.Object.Name, twin.Object.Active));
        Assert.Equal(new Vector3(1, 2, 3), twin.LocalPosition);
        Assert.Same(twin.Object, made.Inside);
        Assert.Same(twin.Object, made.SeenInCreated);
        Assert.Same(outside, made.Outside);
        Assert.Equal([twin, outside.Transform], made.Many);
        Assert.Equal((twin, 0.5f), (made.Links[0].To, made.Links[0].Weight));
        Assert.Same(made, made.Named["self"]);
        Assert.Equal((twin, "row", 0), (made.Row!.Owner, made.Row.Text, made.Row.RunTime));
        Assert.Equal((twin, 4), made.Pair);
        Assert.Equal((0, false), (made.RunTime, made.Enabled));

        // The copy needs a list of its own; a shared one would now be empty in the source too.
        made.Many.Clear();
        Assert.Equal(2, holder.Many.Count);
    });
}
