using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Prepares a humanoid model for being driven through rig constraints. It belongs on the model's root object.</summary>
public sealed class ModelControl : Component
{
    static readonly string[] TrackedShapes = ["mouthFunnel", "eyeBlinkRight", "eyeBlinkLeft"];

    readonly Dictionary<HumanBone, Transform> boneTransformCache = [];

    [Template] public AnimatorController? m_defaultController;
    /// <summary>Provides the head mesh whose tracked shapes are reset.</summary>
    [Template] public TovixSolution? solution;

    public SceneObject? VrmModel { get; set; }
    public ModelAnimator? ModelAnimator { get; set; }
    public RigAnimator? RigAnimator { get; set; }
    public Humanoid? Animator { get; set; }

    public IReadOnlyDictionary<HumanBone, Transform> ModelBones => boneTransformCache;

    /// <summary>The constraint that rotates each bone. It is empty until the frame after <see cref="Init"/>.</summary>
    public IReadOnlyDictionary<HumanBone, OverrideTransform> Transforms => RigAnimator!.Transforms;

    public bool IsVisible
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            UpdateVisibility();
        }
    } = true;

    public bool IsPrepared() => VrmModel != null && ModelAnimator != null && RigAnimator != null && Animator != null;

    public void Init() => SetVRMModel();

    public bool SetVRMModel()
    {
        VrmModel = Object;
        ModelAnimator = Add<ModelAnimator>();
        RigAnimator = Add<RigAnimator>();
        Animator = Get<Humanoid>();
        Get<Animator>()?.Controller = m_defaultController;
        UpdateCaches();
        UpdateVisibility();
        ResetVRMAnimator();
        return true;
    }

    public void UpdateCaches()
    {
        boneTransformCache.Clear();
        foreach (var id in Enum.GetValues<HumanBone>())
            if (Animator?.Bone(id) is { } bone) boneTransformCache[id] = bone;
    }

    /// <summary>Moves the model and its active descendants to the default layer or to the hidden one.</summary>
    public void UpdateVisibility()
    {
        Object.Layer = IsVisible ? 0 : SceneLayers.Hidden;   // also while the model itself is inactive
        foreach (var part in Object.AllBelow<Transform>()) part.Object.Layer = Object.Layer;
    }

    public HumanPose GetHumanPose() => Animator?.Read() ?? new();

    /// <summary>Returns the skeleton to its T-pose, and all constraints and tracked face shapes to rest.</summary>
    public void ResetVRMAnimator()
    {
        Animator?.Write(new() { Position = Vector3.UnitY });
        for (var group = 0; group < BoneSettings.Count; group++) OnBoneUpdate(group);
    }

    /// <summary>Returns one group of <see cref="BoneSettings"/> to rest.</summary>
    public void OnBoneUpdate(int group)
    {
        foreach (var bone in BoneSettings.GetBones(group))
            Transforms.GetValueOrDefault(bone)?.Rotation = Maths.ToEuler(BoneSettings.GetDefaultRotation(bone));
        if (group != BoneSettings.FACE || solution?.headSkin is not { } head) return;
        // Imported avatars carry the name of their exporter's deformer before each shape.
        foreach (var shape in TrackedShapes)
            if (!head.SetShape("blendShape16." + shape, 0)) head.SetShape(shape, 0);
    }
}
