namespace Tovix.Content;

// Rows of the rig's tables; the program reads them by these names.

sealed record BoneMapper(string bonePath, int human);
sealed record FingerConfig(string name, int[] fingers);
sealed record MuscleMirror(int m_index, int mirror);
sealed record IKMirror(string iktype, string mirror);
sealed record FK2IKConfig(string fkpath, string[] iktype);
sealed record BoneLimitData(string fkpath, bool is_open, float x_min, float x_max, float y_min, float y_max, float z_min, float z_max, bool x_lock, bool y_lock, bool z_lock);
sealed record BoneLimitInfo(float upLimit, float leftLimit, float downLimit, float rightLimit, float twistLimit, string path);
sealed record ShapeConfig(int index, string name, bool is_reverse);
sealed record FkName(string fk_name, string bone_path);
sealed record IkName(string ik_name, string extra_ik, bool isIk);
