using Microsoft.ML.OnnxRuntime;
using RuruzAdi.Vision;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The whole-body ONNX model that capturing fingers needs. The user chooses it; a copy is kept in the data folder.</summary>
public static class HandModelFile
{
    public const string Extension = "onnx";
    public const string MissingNotice = "捕捉手指需要 RTMW 或 DWPose 的 ONNX 模型";

    public static bool IsInstalled => File.Exists(InstalledPath);

    static string InstalledPath => Path.Combine(Paths.Data, "mocap", "hands.onnx");

    /// <summary>
    /// Tries the model and keeps a copy for the detectors that start from now on. Returns one line for the user if it is refused,
    /// otherwise null. A large model takes seconds, so call this off the frame loop.
    /// </summary>
    public static string? Install(string path)
    {
        var model = Files.Read(path);
        using var network = Open(model, out var error);
        if (network == null) return error;
        return Files.Write(InstalledPath, model) ? null : "无法保存手指模型";
    }

    internal static HandNetwork? Load(out string? error) => Open(Files.Read(InstalledPath), out error);

    static HandNetwork? Open(byte[]? model, out string? error)
    {
        try
        {
            error = null;
            return new(model is { Length: > 0 } ? model : throw new InvalidDataException("文件无法读取"));
        }
        catch (Exception e) when (e is InvalidDataException or OnnxRuntimeException or ArgumentException or NotSupportedException)
        {
            Log.Warn($"The hand model was refused: {e.Message}");
            error = $"手指模型不可用：{(e is InvalidDataException ? e.Message : "不是可以运行的 ONNX 模型")}";
            return null;
        }
    }
}
