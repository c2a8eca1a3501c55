using System.Numerics;
using Tovix.Platform;
using VuVOD;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix3;

// Adding figures. They are created like props, and also get a rig.
public sealed partial class AssetsCom
{
    const float ViewDistanceMetres = 4;
    const float ArmSpanMetres = 2;
    const int FiguresPerRow = 5;
    const string AnimationTest = "animatetest";   // the package whose figures play an animation

    void AddActor(AddActor request)
    {
        if (AddActorCheckLoad(request.Id, request.Path) is not { } entity) return;
        PlaceFigure(entity);
        ArchiveCom.Get.SceneSnapshot();
    }

    static void PlaceFigure(GoEntity entity)
    {
        entity.Transform.Position = FindActorPosition(entity.Transform);
        PlaceNew(entity, () => FocusNewActor(entity));
    }

    /// <summary>Finds room for a new figure: in rows that start at the origin, or in the picture of a shot camera.</summary>
    static Vector3 FindActorPosition(Transform figure) =>
        FreePlace.ForFigure(figure, LayerCom.Get.IsViewModeCamera ? null : static n => ArmSpanMetres * RowPosition(n));

    static Vector3 RowPosition(int n)
    {
        var (row, i) = Math.DivRem(n, FiguresPerRow);
        return new((i + 1) / 2 * (i % 2 == 0 ? -1 : 1), 0, -row);   // 0, 1, -1, 2, -2
    }

    /// <summary>
    /// Selects the new figure and brings it into the free view. Only the first object of an empty scene is looked at from close by,
    /// because later the user has composed a picture. A shot camera is left where it is.
    /// </summary>
    static void FocusNewActor(GoEntity entity)
    {
        if (!entity.Alive()) return;
        var position = entity.Transform.Position;
        var isFirst = Ring.Get.GetGoEntities<ArchiveBase>().All(other =>
            other == entity || other.Get<ArchiveBase>() is not (ArchiveActor or ArchiveProp or ArchiveQuad { Transform: not RectNode }
                or ArchiveScene { isFileRoot: false }));
        if (isFirst) Framing.LookAt(position + Vector3.UnitY, ViewDistanceMetres, Framing.FigureBox(position));
        else Framing.Reveal(Framing.FigureBox(position));
        SelectNew(entity);
    }

    /// <summary>Loads the package if needed and adds its figure. Returns null on failure.</summary>
    public GoEntity? AddActorCheckLoad(string id, string path, int index = -1) =>
        AddCheckLoad(nameof(AddActor), AddActor, id, path, index);

    public GoEntity? AddActor(string id, int index)
    {
        if (GetAsset(id) is not { } asset)
        {
            Log.Warn("AddActor Cant Find : " + id);
            return null;
        }
        Log.Info(id);
        if (InstanceAsset(asset) is not { } model) return null;
        if (model.Get<Humanoid>()?.Bone(HumanBone.Hips) == null)
        {
            asset.ReportUnreadable("is no figure");
            model.Destroy();
            return null;
        }
        model.SetLayer(SceneLayers.Actor, deep: true);
        var rig = model.Add<IKComponent>();
        rig.InitIk();
        var parent = new SceneObject(model.Name + "_parent");
        model.Transform.SetParent(parent.Transform);
        var node = parent.Add<ArchiveActor>();
        node.defaultPose = rig.ArchivePose(OperTarget.Pose);
        if (id == AnimationTest) parent.Add<TovixPlayer>();
        return RegisterNode(node, index, id);
    }

    /// <summary>Returns null if the package is not loaded or has no material profile.</summary>
    public TovixActorMaterialProfile? GetTovixActorMaterialProfile(string id) =>
        GetAsset(id)?.bundle.Load<TovixActorMaterialProfile>(id + "@tovixActorMat.asset");

    /// <summary>Reloads the default joint limits, so that edits made in one scene do not carry over to the next.</summary>
    static void OnReadBoneLimited()
    {
        const string Table = "Configs/BoneLitmited";
        if (Resources.Load<string>(Table) is not { } text || Json.Read<Dictionary<BonePath, BoneLimitInfo>>(text, Table) is not { } limits)
            return;
        foreach (var (bone, info) in limits) LimitJointAngle.SetBoneLimitInfo(bone, info);
    }

    /// <summary>Instantiates the package's model and links it to the package. Returns null if there is no model.</summary>
    static SceneObject? InstanceAsset(TovixAsset asset)
    {
        if (asset.GetModelResource()?.Copy() is not { } model) return null;
        model.Add<TovixActor>().InitData(asset);
        return model;
    }
}
