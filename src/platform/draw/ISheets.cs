namespace Tovix.Platform;

/// <summary>
/// What the interface does for the drawing: it paints its canvases and lays them into a picture.
/// Each call names the interface camera whose canvases are meant; null stands for those of the window itself.
/// </summary>
interface ISheets
{
    /// <summary>
    /// Repaints what is marked. Answers the change number of the newest thing shown, 0 without a canvas;
    /// <paramref name="changed"/> is the rectangle in pixels that has to be laid anew since the last call.
    /// </summary>
    long Paint(Camera? camera, out Rect changed);

    /// <summary>
    /// Lays all sheets, back to front, premultiplied, into the frame buffer that is bound. View port and scissor are set:
    /// nothing outside the changed rectangle is written.
    /// </summary>
    void Composite(Camera? camera);
}
