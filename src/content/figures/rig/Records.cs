namespace Tovix.Content;

// Rows of the rig tables that have no record in the engine. The others are declared in engine/assets/records.

sealed record FkName(string fk_name, string bone_path);
sealed record IkName(string ik_name, string extra_ik, bool isIk);
