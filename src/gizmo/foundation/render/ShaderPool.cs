namespace Zarn;

/// <summary>The toolkit's shaders. The first four are its own; the others belong to the platform.</summary>
public sealed class ShaderPool : Singleton<ShaderPool>
{
    public ShaderPool() => Shader.AddFrom(typeof(ShaderPool).Assembly);

    public Shader? GizmoSolidHandle => Shader.Find("Gizmo/Solid");
    public Shader? CircleCull => Shader.Find("Gizmo/Circle");
    public Shader? TorusCull => Shader.Find("Gizmo/Torus");
    public Shader? CylindricalTorusCull => Shader.Find("Gizmo/CylindricalTorus");
    public Shader? LinearGradientCameraBk => Shader.Find("Tovix/Gradient");
    public Shader? XZGrid_Plane => Shader.Find("tovix3/XZGrid_Plane");
    public Shader? TintedTexture => Shader.Find("Tovix/Picture");
    public Shader? SimpleColor => Shader.Find("Custom/Lines");
}
