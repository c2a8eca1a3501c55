using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3.Tools;

/// <summary>Classifies where the main camera stands relative to the figures.</summary>
public static class AIUtils
{
    // Thresholds are cosines.
    const float Degrees30 = 0.866f;
    const float Degrees55 = 0.573f;
    const float Degrees60 = 0.5f;
    const float Degrees75 = 0.259f;
    const float MinLength = 0.00001f;

    /// <summary>With several figures, a flag is set if it holds for any of them. A struct, because one is made in every frame.</summary>
    public struct CameraDirType
    {
        public bool isFront;
        public bool isBack;
        public bool isSide;
        public bool isFrontSide;
        public bool isBackSide;
        public bool isAbove;
        public bool isBelow;

        public readonly void Dump()
        {
            Log.Info($"Front : {isFront} Back : {isBack} Side : {isSide}");
            Log.Info($"FrontSide : {isFrontSide} BackSide : {isBackSide}");
            Log.Info($"Above : {isAbove} Below : {isBelow}");
        }
    }

    /// <param name="xy">The vertical threshold, measured from each figure's up direction; 0 skips the test.</param>
    /// <param name="xz">The horizontal threshold, measured from the world's Z axis however the figure is turned; 0 skips the test.</param>
    public static CameraDirType GetCameraDir(float xy, float xz)
    {
        var result = new CameraDirType();
        foreach (var actor in Ring.Get.GetGoEntities<ArchiveActor>())
        {
            var toCamera = Normalize(LayerCom.Get.cameraMain.Transform.Position - actor.Transform.Position);
            if (xz > 0) AddHorizontal(ref result, Normalize(toCamera with { Y = 0 }).Z, xz);
            if (xy <= 0) continue;
            var cosine = toCamera == Vector3.Zero ? 1 : Vector3.Dot(toCamera, actor.Transform.Up);
            result.isAbove |= cosine > xy;
            result.isBelow |= cosine < -xy;
        }
        return result;
    }

    static void AddHorizontal(ref CameraDirType result, float cosine, float threshold)
    {
        if (cosine > threshold) result.isFront = true;
        else if (cosine < -threshold) result.isBack = true;
        else
        {
            result.isSide = true;
            result.isBackSide |= cosine < 0;
            result.isFrontSide |= cosine >= 0;
        }
    }

    static Vector3 Normalize(Vector3 vector) => vector.Length() > MinLength ? Vector3.Normalize(vector) : Vector3.Zero;

    /// <summary>Describes the view in words for an image generator. Empty without figures.</summary>
    public static string GetCameraPrompt()
    {
        var view = GetCameraDir(Degrees55, Degrees75);
        var height = view.isAbove ? ",from above" : view.isBelow ? ", from below" : "";
        var sideHeight = view.isAbove ? ",from the Side above" : view.isBelow ? ", from the Side below" : "";
        var prompt = view switch
        {
            { isFront: true } => "front" + height,
            { isBack: true } => "(from behind)" + height,
            { isSide: true } => (view.isFrontSide ? "front side" : "back side") + sideHeight + ",from side",
            _ => "",
        };
        Log.Info("##############################");
        view.Dump();
        Log.Info(prompt);
        Log.Info("##############################");
        return prompt;
    }

    /// <summary>Image generators cope with views near eye level, and with moderately high views from the front.</summary>
    public static bool CheckCameraSafeRegion()
    {
        var steep = GetCameraDir(Degrees30, Degrees75);
        if (steep.isAbove) return false;
        var raised = GetCameraDir(Degrees60, 0);
        return raised.isAbove ? steep.isFront : !raised.isBelow;
    }
}
