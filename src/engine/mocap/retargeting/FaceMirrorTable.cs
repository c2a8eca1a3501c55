namespace RuruzAdi;

/// <summary>Pairs the face landmarks of the outline, lips and eyes with their counterparts on the other side.</summary>
static class FaceMirrorTable
{
    // Each contour runs from one side of the face to the other: the outline, then the outer and inner edges of the lips.
    static readonly int[][] Contours =
    [
        [
            338, 297, 332, 284, 251, 389, 356, 454, 323, 361, 288, 397, 365, 379, 378, 400, 377, 152, 148, 176, 149, 150, 136, 172,
            58, 132, 93, 234, 127, 162, 21, 54, 103, 67, 109,
        ],
        [61, 185, 40, 39, 37, 0, 267, 269, 270, 409, 291],
        [61, 146, 91, 181, 84, 17, 314, 405, 321, 375, 291],
        [78, 191, 80, 81, 82, 13, 312, 311, 310, 415, 308],
        [78, 95, 88, 178, 87, 14, 317, 402, 318, 324, 308],
    ];

    static readonly int[] RightSide =
    [
        246, 161, 160, 159, 158, 157, 173, 33, 7, 163, 144, 145, 153, 154, 155, 133, 247, 30, 29, 27, 28, 56, 190, 130, 25, 110, 24,
        23, 22, 26, 112, 243, 226, 31, 228, 229, 230, 231, 232, 233, 244, 143, 111, 117, 118, 119, 120, 121, 128, 245, 156, 70, 63,
        105, 66, 107, 55, 193, 35, 124, 46, 53, 52, 65, 98, 205,
    ];

    static readonly int[] LeftSide =
    [
        466, 388, 387, 386, 385, 384, 398, 263, 249, 390, 373, 374, 380, 381, 382, 362, 467, 260, 259, 257, 258, 286, 414, 359, 255,
        339, 254, 253, 252, 256, 341, 463, 342, 445, 444, 443, 442, 441, 413, 446, 261, 448, 449, 450, 451, 452, 453, 464, 372, 340,
        346, 347, 348, 349, 350, 357, 465, 383, 300, 293, 334, 296, 336, 285, 417, 265,
    ];

    static readonly int[] Table = Build();

    /// <summary>Points without a counterpart map to themselves.</summary>
    public static int Mirror(int index) => Table[index];

    static int[] Build()
    {
        var table = Enumerable.Range(0, Detection.FacePoints).ToArray();
        foreach (var contour in Contours) FlipOnCenter(table, contour);
        MergeTwoArray(table, RightSide, LeftSide);
        return table;
    }

    static void FlipOnCenter(int[] table, int[] contour)
    {
        for (var i = 0; i < contour.Length; i++) table[contour[i]] = contour[^(i + 1)];
    }

    static void MergeTwoArray(int[] table, int[] rightSide, int[] leftSide)
    {
        foreach (var (right, left) in rightSide.Zip(leftSide))
        {
            table[right] = left;
            table[left] = right;
        }
    }
}
