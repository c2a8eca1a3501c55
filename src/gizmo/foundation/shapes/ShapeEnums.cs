/*
 * Options for hit tests, borders and extent points; an unset option is the first member, such as
 * InsideArea.
 */
namespace Zarn;

public enum Shape2DPtContainMode { InsideArea, OnBorder }

public enum Shape2DBorderType { Thin, Thick }

public enum Shape2DBorderDirection { Inward, Outward }

public enum Shape2DExtentPoint { Left, Top, Right, Bottom }

public enum Shape3DRaycastMode { Solid, Wire }
