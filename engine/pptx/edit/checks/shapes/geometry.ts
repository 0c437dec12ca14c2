// Checks places and sizes of operations.
import {
  type Check,
  isRecord,
  optional,
  requireBoolean,
  requireNonNegative,
  requireNumber,
  requireTrue,
} from '#core/checks/value-checks.ts';
import { geometryKeys } from '#pptx/edit/shapes/transform.ts';

/** The fields that place a shape on its slide. */
export const geometryFields = {
  left: optional(requireNumber),
  top: optional(requireNumber),
  width: optional(requireNonNegative),
  height: optional(requireNonNegative),
  rotation: optional(requireNumber),
  flipH: optional(requireBoolean),
  flipV: optional(requireBoolean),
} as const;

/** A placeholder that goes back to its layout's place can't be given another one in the same breath. */
export const validateInheritPlaceholderGeometry: Check = (errors, value, path) => {
  if (!isRecord(value) || value.inheritPlaceholderGeometry === undefined) return;
  if (value.inheritPlaceholderGeometry !== true) {
    requireTrue(errors, value.inheritPlaceholderGeometry, `${path}.inheritPlaceholderGeometry`);
    return;
  }
  for (const key of geometryKeys) {
    if (value[key] !== undefined)
      errors.push(`${path}.${key} cannot be combined with inheritPlaceholderGeometry`);
  }
};
