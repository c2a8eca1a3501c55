namespace Zarn;

/// <summary>The toolkit's only link to the program that hosts it.</summary>
public static class Toolkit
{
    static Func<Camera>? workingCamera;

    /// <summary>The camera that the user currently looks through.</summary>
    internal static Camera WorkingCamera => workingCamera?.Invoke()!;

    /// <summary>Creates nothing in the scene.</summary>
    public static void Register(Func<Camera> getWorkingCamera) => workingCamera = getWorkingCamera;
}
