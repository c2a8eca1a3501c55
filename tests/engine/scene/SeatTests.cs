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
    [InlineData("crossLegged", "stool", true), InlineData("onChair", "stool"), InlineData("onChair", "chair")]
    [InlineData("kneesHugged", "bed", true), InlineData("relaxed", "bookshelf")]
    public void People_aligned_with_furniture_are_on_it_not_in_it(string pose, string prop, bool isLifted = false, bool slides = false) =>
        Run(() =>
        {
            var furniture = AddProp("pro/furniture/" + prop, at: new(2, 0, 1));
            var above = new Ray(new(2, 3, 1), -Vector3.UnitY);
            Assert.True(Physics.Ray(above, [.. furniture.Object.AllBelow<MeshCollider>()], out var seat));
            var figure = AddActor();
            Play(pose, actors: figure);
            Select(figure);
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = Edits.BindAlign, OptValue = furniture.index });
            Align(Send);
            Assert.Equal(new(2, 0, 1), figure.Transform.Position);
            Align(SendByPerson);
            var position = figure.Transform.Position;
            Near(new(2, isLifted ? seat.Point.Y : 0, position.Z), position, 0.03f);
            Assert.InRange(position.Z - 1, slides ? 0.05f : 0, slides ? 0.3f : 0);   // the figure faces forward
            Align(SendByPerson);
            Near(position, figure.Transform.Position);
        });

    static void Align(Action<Method, EditCurSelectNodes> send)
    {
        foreach (var operation in new[] { Edits.AlignX, Edits.AlignZ }) send(Method.EditCurSelectNodes, new() { OperType = operation });
        Frames(3);
    }
}
