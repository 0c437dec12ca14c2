// The part that a Word package begins with.
import type { OfficePackage } from '#core/package/office-package.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** The main part's name. Fails for a package that holds no document. */
export function mainDocumentPart(pkg: OfficePackage): string {
  const part = pkg.related('', 'officeDocument');
  if (part !== undefined && pkg.has(part)) return part;
  if (pkg.has('word/document.xml')) return 'word/document.xml';
  throw new UserFacingError(tr('This file holds no Word document.'));
}
