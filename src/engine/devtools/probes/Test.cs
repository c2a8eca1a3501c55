using Tovix.Platform;
using Tovix3.Painting;

namespace Tovix3.Probes;

/// <summary>Runs the blend and mask kernels of the painting pages on their own, and tries a volume profile from a package.</summary>
public sealed class Test : Component
{
    const int SizePx = 1024;

    public enum Mode
    {
        kNormal, kDarken, kMultiply, kColorBurn, kLinearBurn, kDarkerColor, kLighten, kScreen, kColorDodge, kLinearDodge, kLighterColor,
        kOverlay, kSoftLight, kHardLight, kVividLight, kLinearLight, kPinLight, kHardMix, kDifference, kExclusion, kSubtract, kDivide,
        kHue, kSaturation, kColor, kLuminosity,
    }

    readonly Kernel blendModeShader = new("BlendMode", "Blend");
    readonly Kernel createMaskShader = new("CreateMask", "Quad");
    RenderTexture? result;

    public SceneObject rightBar = null!;
    /// <summary>Shows the result of the latest kernel.</summary>
    public Image img = null!;
    /// <summary>The upper layer of a blend.</summary>
    public Texture a = Texture.White;
    /// <summary>The lower layer of a blend.</summary>
    public Texture b = Texture.White;
    public Mode blendMode;
    /// <summary>0 while <see cref="rightBar"/> is hidden, 1 while it is shown.</summary>
    public int rpState;
    public string bundlePath = Path.Combine(Paths.App, "AssetBundles", "background.txb");

    protected override void Started() => LoadAB();
    protected override void Destroyed() => result?.Release();

    /// <summary>Gives this object's volume the profile in the package at <see cref="bundlePath"/>.</summary>
    public void LoadAB()
    {
        Log.Info(bundlePath);
        if (!File.Exists(bundlePath) || Package.Open(bundlePath) is not { } package)
        {
            Log.Warn("Cant Load Ab!!");
            return;
        }
        foreach (var name in package.Assets) Log.Info(name);
        var profile = package.Load<VolumeProfile>("global volume profile.asset");
        package.Close();
        if (Get<Volume>() is not { } volume)
        {
            Log.Warn("Cant find Volume");
            return;
        }
        volume.OwnProfile = profile;
        AddDefaultSkybox("cayley_interior_1k");
    }

    public static void AddDefaultSkybox(string name) => AssetsCom.Get.AddDefaultSkybox(name);

    public void CreateMask() => createMaskShader.With("ab", 0, 0, 512, 0).With("cd", 200, 512, 0, 512).Run(ShowResult());

    public void BlendMode()
    {
        // The kernel reads all of its inputs pixel for pixel.
        RenderTexture[] inputs = [Stretched(a), Stretched(b), Stretched(Texture.White)];
        blendModeShader.Blending(1, (int)blendMode).Run(ShowResult(), src: inputs[0], dst: inputs[1], mask: inputs[2]);
        foreach (var input in inputs) input.Release();
    }

    public void BtnRedPoint()
    {
        if (rpState is not (0 or 1)) return;
        rpState = 1 - rpState;
        rightBar.Active = rpState == 1;
    }

    RenderTexture ShowResult()
    {
        img.Texture = result ??= RenderTexture.Take(SizePx, SizePx, Format.Half, "kernel result");
        return result;
    }

    static RenderTexture Stretched(Texture texture)
    {
        var copy = RenderTexture.Take(SizePx, SizePx, Format.Half);
        Drawing.Blit(texture, copy);
        return copy;
    }
}
