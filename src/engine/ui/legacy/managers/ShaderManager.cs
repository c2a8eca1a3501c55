namespace RuruzAdi;

/// <summary>Notes that the basic shaders have been downloaded. It does not load them, because <see cref="LabAssetsTools"/> does.</summary>
public sealed class ShaderManager : BaseManager
{
    public override void BindEvent() =>
        this.Listen(SHADER_EVENT.LOAD_BASIC_SHADER, static () => LogTools.Log("The basic shaders are in the download cache"));
}
