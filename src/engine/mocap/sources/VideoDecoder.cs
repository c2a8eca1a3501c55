using System.Diagnostics;
using System.Globalization;
using System.Text;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Reads a video once, from an ffmpeg child process. Reading blocks.</summary>
sealed class VideoDecoder : IDisposable
{
    public const int PicturesPerSecond = 30;

    readonly Process process;
    readonly Stream output;
    readonly StringBuilder line = new();

    /// <summary>Throws <see cref="System.ComponentModel.Win32Exception"/> if ffmpeg is not installed.</summary>
    public VideoDecoder(string path)
    {
        // "sar" is the aspect ratio of the video's pixels.
        var shrink = $"min(1,{ImageSource.MaxSide}/max(iw*sar,ih))";
        string[] arguments =
        [
            "-nostdin", "-v", "error", "-threads", "2",
            // Neither the name nor a playlist in the file can make ffmpeg open anything but files.
            "-protocol_whitelist", "file", "-i", $"file:{Path.GetFullPath(path)}",
            "-map", "0:v:0", "-vf", $"fps={PicturesPerSecond}:eof_action=pass,scale=w='iw*sar*{shrink}':h='ih*{shrink}',vflip",
            // PAM rather than raw video: each picture states its size, so the file need not be probed first.
            "-pix_fmt", "rgba", "-c:v", "pam", "-threads", "1", "-f", "image2pipe", "-",
        ];
        process = Process.Start(new ProcessStartInfo(Program, arguments)
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            CreateNoWindow = true,
        })!;
        // Left unread, the errors of a damaged video would fill the pipe and stall the child.
        process.ErrorDataReceived += (_, e) => FirstError ??= e.Data;
        process.BeginErrorReadLine();
        output = new BufferedStream(process.StandardOutput.BaseStream);
    }

    public static string Program { get; set; } = "ffmpeg";

    /// <summary>The first error that ffmpeg reported. Reliable once <see cref="Read"/> has returned false.</summary>
    public string? FirstError { get; private set; }

    /// <summary>Reads the next picture into the buffer, replacing a buffer of another size. Returns false at the end.</summary>
    public bool Read(ref Pixels? buffer)
    {
        if (ReadHeader() is var (width, height))
        {
            if (buffer?.Width != width || buffer.Height != height) buffer = new(width, height);
            if (output.ReadAtLeast(buffer.Bytes, buffer.Bytes.Length, throwOnEndOfStream: false) == buffer.Bytes.Length) return true;
        }
        process.WaitForExit();
        return false;
    }

    /// <summary>Ends the child, which also ends a blocked <see cref="Read"/>. May be called from another thread.</summary>
    public void Kill() => process.Kill();

    public void Dispose()
    {
        Kill();
        process.WaitForExit();
        output.Dispose();
        process.Dispose();
    }

    (int Width, int Height)? ReadHeader()
    {
        var width = 0;
        var height = 0;
        while (ReadLine() is { } text)
        {
            if (text == "ENDHDR") return (width, height);
            if (text.Split(' ') is not [var name, var value]) continue;
            if (name == "WIDTH") width = int.Parse(value, CultureInfo.InvariantCulture);
            if (name == "HEIGHT") height = int.Parse(value, CultureInfo.InvariantCulture);
        }
        return null;
    }

    string? ReadLine()
    {
        line.Clear();
        for (var next = output.ReadByte(); next != '\n'; next = output.ReadByte())
        {
            if (next < 0) return null;
            line.Append((char)next);
        }
        return line.ToString();
    }
}
