namespace Zarn;

/// <summary>Lookups on a terrain that has data and is neither rotated nor scaled.</summary>
public static class TerrainEx
{
    /// <summary>The point's X and Z as fractions of the terrain's size.</summary>
    public static Vector2 ToNormCoords(this Terrain terrain, Vector3 worldPoint)
    {
        var offset = worldPoint - terrain.Transform.Position;
        var size = terrain.Data!.Size;
        return new(offset.X / size.X, offset.Z / size.Z);
    }

    public static Vector3 GetInterpolatedNormal(this Terrain terrain, Vector3 worldPoint) =>
        terrain.Data!.GetInterpolatedNormal(terrain.ToNormCoords(worldPoint));
}
