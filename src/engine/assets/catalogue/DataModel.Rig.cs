using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

// The built-in name tables of the bones and IK handles, read on first use.
public sealed partial class DataModel : SceneSingleton<DataModel>
{
    sealed class RigTables
    {
        public List<fkconfig> fkconfig = [];
        public List<ikconfig> ikconfig = [];
    }

    const string RigTablesPath = "config/ik/config";

    RigTables Tables => field ??= Json.Read<RigTables>(Resources.Load<string>(RigTablesPath) ?? "{}", RigTablesPath) ?? new();

    public fkconfig? GetFkConfig(string name) => Tables.fkconfig.FindLast(row => row.fk_name == name);
    public ikconfig? GetIkConfig(string name) => Tables.ikconfig.FindLast(row => row.ik_name == name);
}

/// <summary>A bone's name and its comma-separated paths.</summary>
public sealed class @fkconfig
{
    public string fk_name = "";
    public string bone_path = "";

    public string[] paths => bone_path.Split(',', StringSplitOptions.RemoveEmptyEntries);
}

/// <summary>A handle's name and the comma-separated paths of the transforms that are keyed with it.</summary>
public sealed class @ikconfig
{
    public string ik_name = "";
    public string extra_ik = "";
    public bool isIk;

    public string[] extra_iks => extra_ik.Split(',', StringSplitOptions.RemoveEmptyEntries);
}
