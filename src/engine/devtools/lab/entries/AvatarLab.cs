/*
 * Lets a tester check the safe area and load VRM avatars. SafeArea only tints a rectangle that
 * SafeAreaChecker controls. Vrm chains a file dialog to a loading routine on the lab, which swaps
 * the avatar, rebuilds its preset toggles and turns its eyes to the main camera in each frame.
 */
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The lab entries for the avatar loader and the safe area.</summary>
static class AvatarLab
{
    public static void SafeArea(LabScene lab)
    {
        var area = lab.Root.New("safeArea");
        area.AddImage(Look.White with { W = 0.25f });
        area.Add<SafeAreaChecker>();
    }

    public static void Vrm(LabScene lab)
    {
        var loader = lab.Add<VrmLoader>();
        var open = lab.Panel.Button("Open VRM", cells: 5);
        var presetList = lab.Panel.Row(column: true);
        SceneObject? avatar = null;
        open.Clicked += () => Dialogs.Open("vrm", path =>
        {
            // The path is null when no file was chosen, and the entry may have ended while the
            // dialog was open.
            if (path != null && lab.Alive()) lab.Start(Load(path));
        });

        IEnumerator<Wait> Load(string path)
        {
            loader.vrmPath = path;
            var loading = loader.LoadVrm();
            while (!loading.IsCompleted) yield return Wait.Frame;
            // Checked before Result, which would throw for a failed task. On failure the previous
            // avatar and its toggles stay.
            if (loading.Exception is { } failure)
            {
                EventManager.Tips($"{Path.GetFileName(path)} cannot be loaded: {failure.GetBaseException().Message}");
                yield break;
            }
            // The old avatar goes only once its successor has loaded.
            if (avatar != null) VrmLoader.DestroyVrm(avatar);
            avatar = loading.Result;
            ListPresets(presetList, avatar.Get<FacePresets>()!);
            var eyes = avatar.Get<LookAtHead>()!;
            lab.EachFrame(avatar.Get<Humanoid>()!, () => eyes.LookAt(LayerCom.Get.mainCamera.Transform.Position));
        }
    }

    static void ListPresets(RectNode list, FacePresets presets)
    {
        // Iterates over a copy, because destroying rows can change the list's children.
        foreach (var row in list.Children.ToArray()) row.Object.Destroy();
        // Twelve names, for example, make rows of 5, 5 and 2. A toggle sets its own preset alone,
        // so several can be on together.
        foreach (var names in presets.Names.Chunk(5))
        {
            var row = list.Row();
            foreach (var name in names) row.Toggle(name).Changed += isOn => presets.Set(name, isOn ? 1 : 0);
        }
    }
}
