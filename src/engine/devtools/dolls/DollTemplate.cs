/*
 * Assembles an inactive doll from two built-in packages: a copy of the figure gets a solver, a
 * controller with two clip sets, and a handle object under each listed bone. Bake turns a library
 * pose into a clip by posing a temporary copy of the model and reading its bones. The layer and
 * state names are a contract with TestAnimationController, which plays "p_1_2" and finds "lh_1_1"
 * on the layer "lh".
 */
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3.Dolls;

/// <summary>Makes the test doll from a built-in figure, and its animator's clips from built-in poses.</summary>
static class DollTemplate
{
    const string FigureId = "mira";
    const string PosesId = "basic";

    /// <summary>The effectors that have a handle.</summary>
    public static readonly (End Effector, HumanBone Bone, bool IsIK)[] Handles =
    [
        (End.Body, HumanBone.Hips, true),
        (End.LeftHand, HumanBone.LeftHand, true),
        (End.RightHand, HumanBone.RightHand, true),
        (End.LeftShoulder, HumanBone.LeftUpperArm, false),
        (End.RightShoulder, HumanBone.RightUpperArm, false),
    ];

    /// <summary>The result is inactive.</summary>
    public static SceneObject Build(Transform parent)
    {
        var model = Load(FigureId, "ch/movable").GetModelResource()!;
        var poses = ProtocalTools.Decode<PoseLib>(Load(PosesId, "pose/ch/movable").bundle.Load<byte[]>(PosesId + ".bytes")!);
        var doll = model.Copy(parent);
        doll.SetLayer(SceneLayers.Actor, deep: true);
        doll.Active = false;
        doll.Add<BodySolver>();
        var ctrl = doll.Add<TestAnimationController>();
        ctrl.animator = TovixUtils.CheckGetComponent<Animator>(doll.Transform);
        ctrl.clipInfos = [ClipSet("relaxed", "waving"), ClipSet("handsOnHips", "dancing")];
        // Each handle is a child of its bone, because TestHandlerTrigger rotates a shoulder
        // through the parent of the doll's own handle.
        ctrl.handlers = Array.ConvertAll(Handles, handle =>
            new SceneObject($"{handle.Effector} handle", doll.Get<Humanoid>()!.Bone(handle.Bone))
                .Add<TestHandlerTrigger>(trigger => trigger.effector = handle.Effector));
        return doll;

        // RandomPose leaves out the last name: with three entries Next(2) gives 0 or 1, so the
        // caption shows p_1_1 or p_1_2. The state it plays is p_1_2 either way, which holds
        // testPose.
        PoseInfos ClipSet(string restPose, string testPose) => new()
        {
            poses = [new() { stateName = "p_1_1" }, new() { stateName = "p_1_2" }, new() { stateName = "p_1_3" }],
            animatorCTRL = new()
            {
                Layers =
                [
                    new() { States = [State("p_1_1", restPose), State("p_1_2", testPose)] },
                    new() { Name = "lh", Weight = 0, States = [State("lh_1_1", "lpeace", TovixPoseConfig.IsLeftPalm)] },
                    new() { Name = "rh", Weight = 0 },
                ],
            },
        };

        // Without a filter the clip covers the whole figure. The "lh" state passes one, so its
        // clip has no curves for the bones the filter rejects.
        AnimatorState State(string name, string pose, Func<HumanBone, bool>? includes = null) =>
            new(name, Bake(model, poses.List[pose].Pose, includes ?? (static _ => true)));
    }

    static TovixAsset Load(string id, string folder)
    {
        AssetsCom.Get.LoadAsset(id, $"{folder}/{id}");
        return AssetsCom.Get.GetAsset(id) ?? throw new FileNotFoundException($"The test doll needs the built-in package {folder}/{id}");
    }

    /// <summary>Library poses belong to the reference skeleton, so a rigged copy of the model has to take the pose first.</summary>
    static Clip Bake(SceneObject model, Frame pose, Func<HumanBone, bool> includes)
    {
        // PlayPose moves the bones and the rig adds a component, so this works on a copy and
        // leaves the model unchanged for the next bake.
        var copy = model.Copy();
        var rig = copy.Add<IKComponent>();
        rig.InitIk();
        TovixActor.PlayPose(rig, pose);
        var clip = new Clip();
        for (HumanBone id = 0; (int)id < HumanBones.Count; id++)
        {
            // A figure may lack some of the bones; those get no curves.
            if (!includes(id) || copy.Get<Humanoid>()!.Bone(id) is not { } bone) continue;
            var path = TovixUtils.GetPathNameInParent(bone, copy.Transform);
            // One key at time 0 makes each curve a constant, so the clip is a still pose. A bone
            // gets seven curves, four for rotation and three for position.
            for (var i = 0; i < 4; i++) clip.Bind(path, $"localRotation.{"xyzw"[i]}", new([new(0, bone.LocalRotation[i])]));
            for (var i = 0; i < 3; i++) clip.Bind(path, $"localPosition.{"xyz"[i]}", new([new(0, bone.LocalPosition[i])]));
        }
        // Comes after the loop, which still reads the bones of the copy. A build bakes six clips,
        // three for each set, and so makes six such copies.
        copy.DestroyNow();
        return clip;
    }
}
