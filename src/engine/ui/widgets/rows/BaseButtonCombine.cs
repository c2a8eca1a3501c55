using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A composite cell: several controls that are placed in a row as one item.</summary>
public abstract partial class BaseButtonCombine : Component, IRowCell
{
    public int curRow { get; private set; }

    public abstract float GetWidth();
    public virtual void SetRow(int row) => curRow = row;
    public abstract void Clear();
    public abstract void RefeshButton(string btnName, ButtonParams parms);

    public void Hide() => Object.Active = false;
    public void Show() => Object.Active = true;

    protected static void Refesh(IEnumerable<CommonButton> buttons, string name, ButtonParams parms)
    {
        foreach (var button in buttons)
            if (button.Object.Name == name) button.Refesh(parms);
    }

    /// <summary>Gives the cell its size and a rounded background.</summary>
    protected static RectNode Strip(RectNode root, float width)
    {
        root.Fix(width, Grid.Cell);
        root.AddImage(Look.Plate, Look.Corner, hitTarget: true);
        return root;
    }

    protected static Label Title(RectNode root, float x, int cells = 1)
    {
        const float Inset = 4;
        var box = root.New("title").Fix(Grid.Wide(cells), Grid.Cell);
        box.Anchored = new(x, 0);
        return box.New("text").Fill(Inset).Add<Label>(l => l.BestFit = (ButtonDefines.fontSize18, ButtonDefines.fontSize24));
    }

    /// <summary>Adds an uninitialized button at a grid position.</summary>
    protected static CommonButton Place(RectNode root, int cell)
    {
        var button = CommonButton.Bare(root);
        ((RectNode)button.Transform).Anchored = new(cell * Grid.Step, 0);
        return button;
    }
}
