using System.Numerics;
using RuruzAdi;
using Tovix.Benchmarks;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Tests;

/// <summary>Base of tests that photograph a figure and compare what is detected with its true joints.</summary>
public abstract class StudioTest : FigureTest
{
    /// <summary>A camera at the height of the target, moved from the figure's front towards its right side by that angle.</summary>
    protected static Camera Aim(ArchiveActor actor, Vector3 target, float distance, float degrees)
    {
        var camera = Studio.NewCamera();
        camera.Aim(actor, target, distance, degrees);
        return camera;
    }

    protected static Camera AimAtBody(ArchiveActor actor, float degrees)
    {
        var camera = Studio.NewCamera();
        camera.AimAtBody(actor, degrees);
        return camera;
    }

    protected static Pixels Photograph(Camera camera, int width = 640, int height = 480) => camera.Photograph(width, height);

    /// <summary>Shows a black picture first, so that the finder forgets the previous person.</summary>
    protected static Detection FindAfresh(ILandmarkFinder finder, Pixels picture)
    {
        finder.Find(new(16, 16), 1);
        finder.Find(picture, 1);
        return finder.Find(picture, 1);
    }
}
