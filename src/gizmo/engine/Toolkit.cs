namespace Zarn;

/// <summary>The toolkit's only link to the program that hosts it.</summary>
public static class Toolkit
{
    internal static Func<Camera>? GetWorkingCamera { get; set; }

    /// <summary>The camera that the user currently looks through.</summary>
    internal static Camera WorkingCamera => GetWorkingCamera?.Invoke()!;

    /// <summary>
    /// Makes the toolkit's resources known, among them the template "Prefab/ZarnApp". It creates nothing in the scene: a living toolkit
    /// rewrites the camera's orthographic size.
    /// </summary>
    public static void Register(Func<Camera> getWorkingCamera)
    {
        GetWorkingCamera = getWorkingCamera;
        // The pools register the shaders and the label textures when they are created.
        _ = ShaderPool.Get;
        _ = TexturePool.Get;
        Resources.AddTemplate("Prefab/ZarnApp", static root =>
        {
            root.Add<ZarnInputDevice>();
            root.Add<ZarnScene>();
            root.Add<ZarnFocusCamera>();
            root.Add<ZarnCameraBackground>();
            root.Add<ZarnSceneGrid>();
            root.Add<ZarnUndoRedo>();
            root.Add<ZarnGizmosEngine>();
            root.Add<ZarnApp>();
        });
    }

    /// <summary>Returns the scene's application object, which is made from its template if there is none.</summary>
    public static ZarnApp FindOrCreateApp()
    {
        var root = SceneObject.Find("ZarnApp") ?? Resources.Load<SceneObject>("Prefab/ZarnApp")!.Copy();
        root.Name = "ZarnApp";
        return root.Get<ZarnApp>()!;
    }
}
