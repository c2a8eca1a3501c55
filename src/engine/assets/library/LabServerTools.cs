using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Sends requests to the asset library server. By default, <see cref="BuiltInLibrary"/> answers them.</summary>
public static class LabServerTools
{
    const string AddressKey = "libraryAddress";
    const double LibraryTimeoutSeconds = 10;   // for a list or an address; what was shipped serves afterwards
    const double GeneratorTimeoutSeconds = 300;

    static string Address => Prefs.Get(AddressKey, BuiltInLibrary.Address);

    /// <summary>Whether the library is the one that came with the program, so that the cache holds nothing newer.</summary>
    internal static bool IsBuiltIn => Address == BuiltInLibrary.Address;

    /// <summary>Passes the response text to the callback. A failure is logged, and then calls only <paramref name="failed"/>.</summary>
    public static void LabServerReqN(string api, Dictionary<string, string> body, Action<string> cb, Action? failed = null)
    {
        LogTools.Log($"LabServerReqN : [{api}]");
        Http.PostForm($"{Address}/{api}", body, reply =>
        {
            if (reply.Status is >= 200 and < 300 or 304)
            {
                cb(reply.Text);
                return;
            }
            LogTools.LogError($"[{api}] Req Failed : {(reply.Status == 0 ? reply.Error : reply.Status)}");
            failed?.Invoke();
        }, LibraryTimeoutSeconds);
    }

    /// <summary>Posts JSON to an image generator, which may take minutes to answer.</summary>
    /// <inheritdoc cref="Http.PostJson{T}"/>
    public static HttpCall LabAIServerReq<T>(string url, string json, Func<HttpReply, T> read, Action<T> done)
    {
        LogTools.Log("LabAIServerReq");
        return Http.PostJson(url, json, read, done, GeneratorTimeoutSeconds);
    }
}
