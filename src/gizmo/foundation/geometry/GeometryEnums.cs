namespace Zarn;

// Most of these name the entries of a point list, so their order matters.

public enum BoxFace { Front, Back, Left, Right, Bottom, Top }

/// <summary>The back corners are named as seen from behind the box.</summary>
public enum BoxCorner
{
    FrontTopLeft, FrontTopRight, FrontBottomRight, FrontBottomLeft,
    BackTopLeft, BackTopRight, BackBottomRight, BackBottomLeft,
}

public enum BoxFaceAreaType { Invalid, Quad, Line }

public enum SphereRightUpExtent { Left, Up, Right, Down }

public enum CylinderExtent { Right, Back, Left, Forward }

public enum ConeBaseExtent { Right, Back, Left, Forward }

public enum TriangularPrismCorner { BaseLeft, BaseRight, BaseForward, TopLeft, TopForward, TopRight }

public enum PyramidBaseCorner { RightForward, RightBack, LeftBack, LeftForward }

public enum TorusExtent { Left, Forward, Right, Back }

public enum QuadCorner { TopLeft, TopRight, BottomRight, BottomLeft }

public enum EqTrianglePoint { Left, Top, Right }

public enum EqTriangleEdge { LeftTop, TopRight, RightLeft }
