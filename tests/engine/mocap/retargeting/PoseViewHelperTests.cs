/*
 * Checks that a rotation between two pairs of vectors still maps the second pair when the first
 * one starts from zero.
 */
using System.Numerics;
using RuruzAdi;
using Xunit;

namespace Tovix.Tests;

public sealed class PoseViewHelperTests
{
    [Fact]
    public void Two_vectors_are_aligned_by_the_second_alone_if_the_first_has_no_direction()
    {
        var rotation = PoseViewHelper.RotateVectors(Vector3.Zero, Vector3.UnitX, Vector3.UnitZ, Vector3.UnitY);
        Assert.Equal(0, Vector3.Distance(Vector3.UnitY, Vector3.Transform(Vector3.UnitX, rotation)), 1e-5f);
    }
}
