namespace Zarn;

/// <summary>Sets the render state of the toolkit's materials. It takes effect at the next <see cref="Immediate.Use"/>.</summary>
public static class MaterialEx
{
    enum Compare { Less = 2, LessEqual = 4, NotEqual = 6, Always = 8 }
    enum Cull { Off, Front, Back }

    public static void SetZWriteEnabled(this Material material, bool enabled) => material.Set("_ZWrite", enabled);

    public static void SetZTestEnabled(this Material material, bool enabled) =>
        material.Set("_ZTest", (int)(enabled ? Compare.LessEqual : Compare.Always));

    public static void SetZTestAlways(this Material material) => material.Set("_ZTest", (int)Compare.Always);
    public static void SetZTestLess(this Material material) => material.Set("_ZTest", (int)Compare.Less);
    public static void SetCullModeBack(this Material material) => material.Set("_CullMode", (int)Cull.Back);
    public static void SetCullModeFront(this Material material) => material.Set("_CullMode", (int)Cull.Front);
    public static void SetCullModeOff(this Material material) => material.Set("_CullMode", (int)Cull.Off);
    public static void SetColor(this Material material, Vector4 color) => material.Set("_Color", color);

    // The stencil comparison is stored with the material, but no built-in shader reads it.
    public static void SetStencilCmpAlways(this Material material) => material.Set("_StencilComp", (int)Compare.Always);
    public static void SetStencilCmpNotEqual(this Material material) => material.Set("_StencilComp", (int)Compare.NotEqual);
}
