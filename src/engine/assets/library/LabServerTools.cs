using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Calls of the server that offers the asset library. By itself the program answers them from its own folder.</summary>
public static class LabServerTools
{
    const string AddressKey = "libraryAddress";

    static string Address => Prefs.Get(AddressKey, BuiltInLibrary.Address);

    /// <summary>Hands over the text of the answer; after a failure nobody is called.</summary>
    public static void LabServerReqN(string api, Dictionary<string, string> body, Action<string> cb)
    {
        LogTools.Log($"LabServerReqN : [{api}]");
        Http.PostForm($"{Address}/{api}", body, reply =>
        {
            if (reply.Status is >= 200 and < 300 or 304) cb(reply.Text);
            else LogTools.LogError($"[{api}] Req Failed : {(reply.Status == 0 ? reply.Error : reply.Status)}");
        });
    }
}
