using Tovix.Platform;

namespace Tovix3;

/// <summary>One blend shape of one of the figure's meshes.</summary>
public sealed class ShapeNode(SkinnedRenderer skin, int index)
{
    public string shape_name { get; } = skin.Mesh!.Shapes[index].Name;
    public SkinnedRenderer bindSkin => skin;
    /// <summary>The weight last set through this node, from 0 to 100. Motion capture may have changed the shape since.</summary>
    public float weight { get; private set; } = skin.GetShape(index);
    public float defaultWeight { get; set; }

    /// <summary>How far a blink closes the eye at this moment, from 0 to 100. It is shown, but the face's own weight is kept.</summary>
    public float Blink
    {
        get;
        set
        {
            weight = GetValue();
            field = value;
            Show();
        }
    }

    /// <summary>What the body's pose makes of the shape, until the next pose or an edit. The face's own weight is kept.</summary>
    public float? Posed
    {
        get;
        set
        {
            weight = GetValue();
            field = value;
            Show();
        }
    }

    public float GetValue() => Blink > 0 || Posed != null ? weight : skin.GetShape(index);

    /// <summary>Adds half of the value to the weight that is seen, or subtracts it if <paramref name="isReverse"/> is true.</summary>
    public void SetValue(float value, bool isReverse) => Set((Posed ?? weight) + (isReverse ? -value : value) / 2);

    public void Set(float to)
    {
        Posed = null;
        weight = Math.Clamp(to, 0, 100);
        Show();
    }

    void Show() => skin.SetShape(index, Math.Max(Posed ?? weight, Blink));
}
