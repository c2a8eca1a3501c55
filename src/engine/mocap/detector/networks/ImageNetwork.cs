using System.Numerics;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using Microsoft.ML.OnnxRuntime;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>An ONNX model whose input is a crop of a picture, as three colour planes. Not thread-safe.</summary>
sealed class ImageNetwork : IDisposable
{
    const int MaxInputSide = 2048;

    readonly InferenceSession session;
    readonly Vector3 mean;
    readonly Vector3 deviation;
    readonly int width;
    readonly int height;
    readonly float[] planes;
    readonly (long[] Shape, float[] Values)[] outputs;

    /// <summary>A colour from 0 to 255 enters the network as (colour - <paramref name="mean"/>) / <paramref name="deviation"/>.</summary>
    public ImageNetwork(byte[] model, Vector3 mean, Vector3 deviation)
    {
        this.mean = mean;
        this.deviation = deviation;
        session = OpenSession(model);
        var shape = session.InputMetadata.Values.FirstOrDefault()?.Dimensions ?? [];
        if (shape is not [_, 3, > 0 and <= MaxInputSide, > 0 and <= MaxInputSide])
        {
            session.Dispose();
            throw new InvalidDataException($"输入是 [{string.Join(", ", shape)}]，应为 [1, 3, H, W]");
        }
        height = shape[2];
        width = shape[3];
        planes = new float[3 * width * height];
        outputs = new (long[], float[])[session.OutputNames.Count];
    }

    public float Aspect => (float)width / height;

    public static float Sigmoid(float x) => 1 / (1 + MathF.Exp(-x));

    /// <summary>The next run overwrites the returned arrays.</summary>
    public (long[] Shape, float[] Values)[] Run(Pixels picture, Crop crop)
    {
        FillPlanes(picture, crop);
        using var input = OrtValue.CreateTensorValueFromMemory(planes, [1, 3, height, width]);
        using var options = new RunOptions();
        using var results = session.Run(options, session.InputNames, [input], session.OutputNames);
        for (var i = 0; i < outputs.Length; i++)
        {
            var values = results[i].GetTensorDataAsSpan<float>();
            if (outputs[i].Values?.Length != values.Length)
                outputs[i] = (results[i].GetTensorTypeAndShape().Shape, new float[values.Length]);
            values.CopyTo(outputs[i].Values);
        }
        return outputs;
    }

    public void Dispose() => session.Dispose();

    // One thread that sleeps between pictures: the other cores are needed for drawing.
    static InferenceSession OpenSession(byte[] model)
    {
        OrtEnv.Instance().DisableTelemetryEvents();
        using var options = new SessionOptions { IntraOpNumThreads = 1, InterOpNumThreads = 1 };
        options.AddSessionConfigEntry("session.intra_op.allow_spinning", "0");
        return new(model, options);
    }

    void FillPlanes(Pixels picture, Crop crop)
    {
        // Supersampled when the crop shrinks the picture: aliasing would make the detected points flicker.
        var taps = Math.Clamp((int)MathF.Round(crop.Size.Y / height), 1, 3);
        var corner = crop.ToPicture(Vector2.Zero);
        var right = (crop.ToPicture(Vector2.UnitX) - corner) / (width * taps);
        var down = (crop.ToPicture(Vector2.UnitY) - corner) / (height * taps);
        var planeSize = width * height;
        for (var i = 0; i < planeSize; i++)
        {
            var first = corner + right * (i % width * taps + 0.5f) + down * (i / width * taps + 0.5f);
            var sum = Vector4.Zero;
            for (var y = 0; y < taps; y++)
                for (var x = 0; x < taps; x++)
                    sum += SampleBilinear(picture, first + right * x + down * y);
            var color = (sum.AsVector3() / (taps * taps) - mean) / deviation;
            planes[i] = color.X;
            planes[planeSize + i] = color.Y;
            planes[2 * planeSize + i] = color.Z;
        }
    }

    // Not Pixels.Sample: the networks were trained with black around the picture, not with its edge repeated.
    public static Vector4 SampleBilinear(Pixels picture, Vector2 position)
    {
        position -= new Vector2(0.5f);
        var x = (int)MathF.Floor(position.X);
        var y = (int)MathF.Floor(position.Y);
        var upper = Vector4.Lerp(Texel(picture, x, y), Texel(picture, x + 1, y), position.X - x);
        var lower = Vector4.Lerp(Texel(picture, x, y + 1), Texel(picture, x + 1, y + 1), position.X - x);
        return Vector4.Lerp(upper, lower, position.Y - y);
    }

    /// <summary>All four bytes are converted at once, which takes a third of the time.</summary>
    static Vector4 Texel(Pixels picture, int x, int yFromTop)
    {
        if ((uint)x >= picture.Width || (uint)yFromTop >= picture.Height) return Vector4.Zero;
        var rgba = MemoryMarshal.Cast<byte, uint>(picture.Bytes)[(picture.Height - 1 - yFromTop) * picture.Width + x];
        var bytes = Vector128.CreateScalar(rgba).AsByte();
        return Vector128.ConvertToSingle(Vector128.WidenLower(Vector128.WidenLower(bytes)).AsInt32()).AsVector4();
    }
}
