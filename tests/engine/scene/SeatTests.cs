using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

public sealed class SeatTests : FigureTest
{
    [Theory]
    [InlineData("lyingSide", "sofa", true), InlineData("crossLegged", "sofa", true), InlineData("onChair", "sofa", false, true)]
    [InlineData("sleeping", "sofa", true, false, "piko"), InlineData("sleeping", "bed", true, false, "tomo")]
    [InlineData("crossLegged", "stool", true), InlineData("onChair", "stool"), InlineData("onChair", "chair")]
    [InlineData("writing", "table", true, false, "mira", 0.456f)]
    [InlineData("kneesHugged", "bed", true), InlineData("relaxed", "bookshelf")]
    public void People_aligned_with_furniture_are_on_it_not_in_it(
        string pose, string prop, bool isLifted = false, bool slides = false, string id = "mira", float hipHeight = 0) =>
        Run(() =>
        {
            var furniture = AddProp("pro/furniture/" + prop, at: new(2, 0, 1));
            var above = new Ray(new(2, 3, 1), -Vector3.UnitY);
            Assert.True(Physics.Ray(above, [.. furniture.Object.AllBelow<MeshCollider>()], out var seat));
            var figure = AddActor(id);
            Play(pose, actors: figure);
            Select(figure);
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = Edits.BindAlign, OptValue = furniture.index });
            Align(Send);
            Assert.Equal(new(2, 0, 1), figure.Transform.Position);
            figure.Transform.Position = new(1.8f, 0, 0.7f);   // in the backrest of the sofa
            Align(SendByPerson);
            var position = figure.Transform.Position;
            Near(new(2, isLifted ? seat.Point.Y - hipHeight : 0, position.Z), position, 0.05f);
            if (isLifted && hipHeight == 0) Assert.InRange(LeastGap(figure, furniture, seat.Point.Y), -0.003f, 0.01f);
            Assert.InRange(position.Z - 1, slides ? 0.05f : 0, slides ? 0.3f : 0);   // the figure faces forward
            Align(SendByPerson);
            Near(position, figure.Transform.Position);
        });

    /// <summary>The distance between the body and the seat where they are nearest, or minus the depth to which it is in the seat.</summary>
    static float LeastGap(ArchiveActor figure, ArchiveProp furniture, float seatHeight)
    {
        const float Step = 0.01f;
        List<Collider> skin = [.. figure.Object.AllBelow<SkinCollider>()];
        List<Collider> seat = [.. furniture.Object.AllBelow<MeshCollider>()];
        var least = float.PositiveInfinity;
        for (var x = -1f; x < 1; x += Step)
            for (var z = -1f; z < 1; z += Step)
            {
                var place = furniture.Transform.Position + new Vector3(x, 0, z);
                if (Physics.Ray(new(place, Vector3.UnitY), skin, out var underside)
                    && Physics.Ray(new(place with { Y = seatHeight + 0.1f }, -Vector3.UnitY), seat, out var top) && top.Normal.Y > 0.9f)
                    least = Math.Min(least, underside.Point.Y - top.Point.Y);
            }
        return least;
    }

    static void Align(Action<Method, EditCurSelectNodes> send)
    {
        foreach (var operation in new[] { Edits.AlignX, Edits.AlignZ }) send(Method.EditCurSelectNodes, new() { OperType = operation });
        Frames(3);
    }
}
