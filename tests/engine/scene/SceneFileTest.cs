/*
 * Wraps the commands for adding props, selecting nodes, and saving and loading scenes, so that
 * tests can call them like ordinary methods. A save or load first empties the list of received
 * messages, then sends its command and waits for the matching reply. Scenes can also be read and
 * written as raw messages, which lets a test inspect or alter a file without the engine.
 */
using System.Numerics;
using Google.Protobuf;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

/// <summary>Base of tests that add nodes to the scene, save it and check what is loaded.</summary>
public abstract class SceneFileTest : EngineTest
{
    /// <summary>
    /// Static, so the test classes derived from this one share the folder within a process, and the
    /// same file name means the same file.
    /// </summary>
    protected static readonly string Folder = Directory.CreateTempSubdirectory("tovix-scenes-").FullName;

    /// <summary>
    /// Hides System.IO.File in derived classes, which is why file access there is written with the
    /// full name.
    /// </summary>
    protected static string File(string name = "scene") => Path.Combine(Folder, name);

    protected static IEnumerable<T> All<T>() where T : ArchiveBase => Ring.Get.GetGoEntities<T>().Select(static e => e.Get<T>()!);

    protected static T Node<T>(GoEntity? entity) where T : ArchiveBase => entity!.Get<T>()!;

    /// <summary>Adds a prop through the command, as hosts and menus do.</summary>
    protected static ArchiveProp AddProp(string path, Vector3 at = default, string? name = null)
    {
        var before = All<ArchiveProp>().ToArray();
        // The id is the last part of the path: "pro/furniture/chair" gives "chair". A path without
        // a slash is used whole, as LastIndexOf then returns -1.
        Send(Method.AddProp, new AddProp { Id = path[(path.LastIndexOf('/') + 1)..], Path = path });
        Frames();
        var added = All<ArchiveProp>().Except(before).Single();
        added.Transform.Position = at;
        if (name != null) added.Object.Name = name;
        return added;
    }

    protected static void Select(ArchiveBase node)
    {
        Send(Method.SelectObject, new SelectObject { Object = node.index });
        Frames(2);
    }

    protected static void SaveAndReload()
    {
        // Checked before loading, so that a failed save is not mistaken for a fault in loading.
        Assert.Equal(0, Save(File()).ErrCode);
        Load(File());
    }

    protected static SaveTovixSceneDone Save(string path)
    {
        Received.Clear();
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = path });
        return WaitFor<SaveTovixSceneDone>(Method.SaveTovixSceneDone);
    }

    protected static void Load(string path)
    {
        Received.Clear();
        Send(Method.LoadTovixScene, new LoadTovixScene { Path = path });
        WaitFor(Method.LoadTovixSceneFinished);
        Frames();
    }

    protected static TovixScene Read(string path) => TovixScene.Parser.ParseFrom(System.IO.File.ReadAllBytes(path));

    protected static void Write(string path, TovixScene scene) => System.IO.File.WriteAllBytes(path, scene.ToByteArray());

    /// <summary>
    /// Fails unless exactly one node has the name, so tests must name their nodes uniquely.
    /// </summary>
    protected static ArchiveBase Named(string name) => All<ArchiveBase>().Single(n => n.Object.Name == name);
}
