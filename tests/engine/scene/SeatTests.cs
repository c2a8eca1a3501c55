using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

public sealed class SeatTests : FigureTest
{
    [Theory]
    [InlineData("lyingSide", "furniture/sofa", true), InlineData("crossLegged", "furniture/sofa", true)]
    [InlineData("crossLegged", "furniture/stool", true), InlineData("kneesHugged", "furniture/bed", true)]
    [InlineData("onChair", "furniture/chair", false), InlineData("onChair", "furniture/stool", false)]
    [InlineData("relaxed", "furniture/bookshelf", false)]
    public void Somebody_aligned_with_furniture_is_put_onto_it_if_the_pose_is_made_for_the_floor(string pose, string prop, bool isLifted) =>
        Run(() =>
        {
            var furniture = AddProp("pro/" + prop, at: new(2, 0, 1));
            var above = new Ray(new(2, 3, 1), -Vector3.UnitY);
            Assert.True(Physics.Ray(above, [.. furniture.Object.AllBelow<MeshCollider>()], out var seat));
            var figure = AddActor();
            Play(pose, actors: figure);
            Select(figure);
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = Edits.BindAlign, OptValue = furniture.index });
            Align(Send);
            Assert.Equal(new(2, 0, 1), figure.Transform.Position);
            Align(SendByPerson);
            Near(new(2, isLifted ? seat.Point.Y : 0, 1), figure.Transform.Position, 0.03f);
            var height = figure.Transform.Position.Y;
            Align(SendByPerson);
            Assert.Equal(height, figure.Transform.Position.Y);
        });

    static void Align(Action<Method, EditCurSelectNodes> send)
    {
        foreach (var operation in new[] { Edits.AlignX, Edits.AlignZ }) send(Method.EditCurSelectNodes, new() { OperType = operation });
        Frames(3);
    }
}
