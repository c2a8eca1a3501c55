using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3.Native;

/// <summary>
/// A command that is being carried out. A handler that cannot do what it is asked logs the reason and returns. If the sender has got no
/// answer by the end, it gets that reason, so that nobody waits in vain.
/// </summary>
/// <param name="fail">Receives the reason if the command fails without an answer; null if the sender does not care.</param>
public sealed class Request(Command command, Sender sender, Action<string>? fail)
{
    /// <summary>
    /// The answers that senders wait for. An answer under the command's own method counts, too; some commands report a failure that way.
    /// Commands that answer only some of their operations are not listed, because those operations cannot fail.
    /// </summary>
    static readonly Dictionary<Method, Method> answers = new()
    {
        [Method.OpenPainting] = Method.OpenComplete,
        [Method.LoadAsset] = Method.LoadAssetFinished,
        [Method.AddActor] = Method.GetProjectInfo,
        [Method.LoadTovixScene] = Method.LoadTovixSceneFinished,
        [Method.SaveTovixScene] = Method.SaveTovixSceneDone,
        [Method.AddProp] = Method.GetProjectInfo,
        [Method.SaveTovixPose] = Method.SaveTovixPoseDone,
        [Method.SetViewMode] = Method.SetViewMode,
        [Method.CapturePainting] = Method.UpdateGrid3D,
        [Method.SetSelectionMode] = Method.OnSelectChangeBy3D,
        [Method.LoadMangaBg] = Method.LoadMangaBg,
        [Method.CreateCamera] = Method.GetProjectInfo,
        [Method.CopyCamera] = Method.GetProjectInfo,
        [Method.CreateLight] = Method.GetProjectInfo,
        [Method.CopyLight] = Method.GetProjectInfo,
        [Method.ReplaceObject] = Method.ReplaceObject,
        [Method.SelectAllObj] = Method.OnSelectChangeBy3D,
        [Method.AddScene] = Method.GetProjectInfo,
        [Method.GetMaterialData] = Method.OnSelectChangeBy3D,
        [Method.CreateAipic] = Method.CreateAipic,
    };

    /// <summary>The commands that only ask for something. They are always answered, under their own method.</summary>
    static readonly HashSet<Method> queries =
    [
        Method.GetProjectInfo, Method.GetCameraNodeList, Method.GetLightNodeList, Method.GetArchiveNodeList, Method.GetAdsorbNode,
        Method.GetCurSelectArchiveNodes, Method.GetActorBoneInfos, Method.GetIkfkdata, Method.SceneSnapshot,
    ];

    [ThreadStatic] static Request? current;

    // Flows with the steps of an action that waits for something, such as a dialog.
    static readonly AsyncLocal<Sender?> actor = new();

    readonly Command command = command;
    readonly Sender sender = sender;
    MessageDescriptor? missingDetails;
    string? problem;
    bool isAnswered;
    int openSteps;

    static Request()
    {
        Log.WarningLogged += static text => Note(text);
        Log.ErrorLogged += static (text, exception) => Note(exception == null ? text : $"{text}: {exception.Message}");

        static void Note(string text)
        {
            if (current != null) current.problem = text;
        }
    }

    internal Method Method => command.Main;
    internal bool IsFromHost => sender == Sender.Host;

    /// <summary>Whether the command changes nothing. What moves by itself meanwhile, as in an animation, is no edit either.</summary>
    internal bool IsQuery => queries.Contains(Method) || Method is Method.SaveTovixScene or Method.CapturePainting;

    /// <summary>Who has sent the current command. Between commands, that is whoever has pressed the last key or button.</summary>
    public static Sender Sender => current?.sender ?? actor.Value ?? (Input.IsScripted ? Sender.Script : Sender.Person);

    /// <summary>Whether the current edit leaves out locked objects and tells so. Hosts edit them too, unless they ask not to.</summary>
    public static bool KeepsLocked => Sender != Sender.Host || current?.command.Details?.Unpack(MessageTypes.Registry) is { } details
        && details.Descriptor.FindFieldByName("keepLocked")?.Accessor.GetValue(details) is true;

    /// <summary>Sets who acts until the end of the calling async method.</summary>
    public static void ActFor(Sender sender) => actor.Value = sender;

    /// <summary>Why the current command has failed, for an answer that has a field for it; empty if no problem was logged.</summary>
    public static string Problem => current is { problem: not null } request ? request.Reason : "";

    /// <summary>Runs a step that may fail without making the current command fail.</summary>
    public static T Attempt<T>(Func<T> step)
    {
        var problem = current?.problem;
        var result = step();
        current?.problem = problem;
        return result;
    }

    /// <summary>Makes the action a part of the current command, which ends when the action has run. So it has to run some time.</summary>
    public static Action Later(Action step)
    {
        if (current is not { } request) return step;
        request.openSteps++;
        return () => request.Run(step);
    }

    /// <summary>Call this for each message to the host.</summary>
    internal static void NoteAnswer(Method answer)
    {
        if (current is not { Method: var asked } request) return;
        request.isAnswered |= answer == asked || answers.TryGetValue(asked, out var expected) && answer == expected;
    }

    /// <summary>An empty message for the handlers of a command that came without one. If they fail, that is the reason.</summary>
    internal static T MissingDetails<T>() where T : IMessage, new()
    {
        var empty = new T();
        // These two need none: an empty scene is loaded, and the selection is deleted.
        if (current is { Method: not (Method.LoadTovixScene or Method.DelObject) }) current.missingDetails = empty.Descriptor;
        return empty;
    }

    internal void Dispatch(ListenerList? handlers)
    {
        openSteps++;
        Run(() =>
        {
            if (handlers != null) handlers.Call(command.Details, static (Action<Any?> handler, Any? details) => handler(details));
            else problem = "it has no effect";
        });
    }

    void Run(Action step)
    {
        var outer = current;
        current = this;
        Guard.Run(ProtocalTools.NameOf(Method), step, static step => step());
        current = outer;
        if (--openSteps == 0 && !isAnswered && (problem != null || answers.ContainsKey(Method) || queries.Contains(Method))) Fail();
    }

    void Fail()
    {
        var name = ProtocalTools.NameOf(Method);
        fail?.Invoke(Reason.StartsWith(name, StringComparison.Ordinal) ? Reason : $"{name}: {Reason}");
    }

    string Reason => missingDetails == null
        ? problem ?? "there is nothing that it applies to"
        : $"{ProtocalTools.NameOf(Method)} needs \"details\": {Describe(missingDetails)}";

    static string Describe(MessageDescriptor message)
    {
        var fields = message.Fields.InDeclarationOrder().Select(static f => f.Name);
        return $$"""{"@type":"type.googleapis.com/{{message.FullName}}"} with {{string.Join(", ", fields)}}""";
    }
}
