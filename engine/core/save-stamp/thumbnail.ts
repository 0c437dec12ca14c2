// The small picture of a document that file managers show.
import { changedPackage } from '#core/package/changed-package.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';

/** Without the picture: after an edit, it would go on showing what somebody may have deleted. */
export function withoutThumbnail(pkg: OfficePackage): OfficePackage {
  const pictures = pkg
    .relationships('')
    .filter(({ type, external }) => !external && /\/thumbnail$/.test(type));
  if (pictures.length === 0) return pkg;
  const parts = new StagedParts(pkg);
  parts.unlink('', new Set(pictures.map(({ id }) => id)));
  return changedPackage(pkg, parts);
}
