using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

// The mask that darkens the view outside a camera's frame.
public sealed partial class PaintingCom
{
    /// <summary>
    /// Creates a black mask with a transparent rectangle in its centre. The mask has the size of the screen when
    /// <paramref name="isDefault"/> is set or no page is open, otherwise that of the page.
    /// </summary>
    public Texture CreateHollowOutImage(int width, int height, bool isDefault, float opacity)
    {
        var size = !isDefault && tempPaintingMsg?.PageSize is { } page ? new(page.Width, page.Height) : Screen.Size;
        var frame = new PipelineContext();
        frame.Init((int)size.X, (int)size.Y);
        var node = new TovixLayer2D { Shape = ShapeType.Quad, BgColor = ProtocalTools.Color32ToColor256(new(0, 0, 0, opacity)) };
        SetHollowMaskNode(node, frame.width, frame.height, width, height);
        new BlendHollowOutImage().Blend(frame, node);
        var mask = new Texture(Utils.CreateTex2DWithRtByHDR(frame.rtDstBlend), name: "HollowOutMask");
        frame.Release();
        return mask;
    }

    /// <summary>Gives the node the mask of a rectangle that is centred in a frame.</summary>
    public static void SetHollowMaskNode(TovixLayer2D node, int frameWidth, int frameHeight, int width, int height)
    {
        var left = (frameWidth - width) * 0.5f;
        var bottom = (frameHeight - height) * 0.5f;
        node.Mask.Clear();
        node.Mask.Add([left, bottom, left + width, bottom, left + width, bottom + height, left, bottom + height]);
    }
}
