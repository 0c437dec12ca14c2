// A document with what a command changed.
import { OfficePackage } from './office-package.ts';
import type { StagedParts } from './staged-parts.ts';

/** The next version of a document's package; the package itself when nothing was changed. */
export function changedPackage(pkg: OfficePackage, parts: StagedParts): OfficePackage {
  const changes = parts.changes();
  if (changes.size === 0) return pkg;
  const versions = pkg.partVersions();
  for (const [part, version] of changes) {
    if (version === undefined) delete versions[part];
    else versions[part] = version;
  }
  return OfficePackage.fromParts(versions, { template: pkg });
}
