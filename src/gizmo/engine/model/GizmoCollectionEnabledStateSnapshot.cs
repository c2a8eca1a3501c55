/*
 * Snapshot replaces whatever was held before, and Apply forgets the states once it has set them,
 * so a second Apply does nothing until the next Snapshot.
 */
namespace Zarn;

/// <summary>Remembers which gizmos are enabled, to restore that once.</summary>
public sealed class GizmoCollectionEnabledStateSnapshot
{
    readonly Dictionary<Gizmo, bool> wasEnabled = [];

    public void Snapshot(IEnumerable<Gizmo> gizmos)
    {
        wasEnabled.Clear();
        foreach (var gizmo in gizmos) wasEnabled[gizmo] = gizmo.IsEnabled;
    }

    public void Apply()
    {
        foreach (var (gizmo, enabled) in wasEnabled) gizmo.SetEnabled(enabled);
        wasEnabled.Clear();
    }
}
