namespace Zarn;

/// <summary>One shared material for each shader. It keeps the values of its last user, so set all that matter before drawing.</summary>
public sealed class MaterialPool : Singleton<MaterialPool>
{
    public Material GizmoSolidHandle => field ??= new(ShaderPool.Get.GizmoSolidHandle);
    public Material CircleCull => field ??= new(ShaderPool.Get.CircleCull);
    public Material TorusCull => field ??= new(ShaderPool.Get.TorusCull);
    public Material CylindricalTorusCull => field ??= new(ShaderPool.Get.CylindricalTorusCull);
    public Material LinearGradientCameraBk => field ??= new(ShaderPool.Get.LinearGradientCameraBk);
    public Material XZGrid_Plane => field ??= new(ShaderPool.Get.XZGrid_Plane);
    public Material TintedTexture => field ??= new(ShaderPool.Get.TintedTexture);
    public Material SimpleColor => field ??= new(ShaderPool.Get.SimpleColor);
}
