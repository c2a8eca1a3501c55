namespace Tovix.Content;

// What a figure's package tells of itself; the program reads it by these names.

sealed record PoseConfigInfo(string display_name, string name, string id, string[] pose_lib);
sealed record SkinConfig(string skin_type, string name);
sealed record FaceShapeConfig(string shape_name, string map_name);
sealed record BoneMask(string bone_name);

/// <summary>Materials and textures by their names in the package.</summary>
sealed record TovixActorMaterialProfile(string resourceName, TovixActorPartsConfig[] partsConfig, TovixMaterialProfile[] materialProfiles);
sealed record TovixActorPartsConfig(string partName, string[] jointsName);
sealed record TovixMaterialProfile(string profileName, TovixMaterialPartConfig[] partMatConfig, string[] texs);
sealed record TovixMaterialPartConfig(string partName, string[] mats);
