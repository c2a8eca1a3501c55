namespace Zarn;

/// <summary>Builds triangle trees ahead of time, so that the first pick does not have to.</summary>
public static class ZarnMeshCompiler
{
    public static void CompileEntireScene()
    {
        foreach (var item in ZarnScene.Get?.GetSceneObjects() ?? []) CompileForObject(item);
    }

    /// <summary>Returns false for static objects and those without a mesh.</summary>
    public static bool CompileForObject(SceneObject item)
    {
        if (item.Static || ZarnMeshDb.Get.GetRTMesh(item.GetMesh()) is not { } mesh) return false;
        mesh.BuildTree();
        return true;
    }
}
