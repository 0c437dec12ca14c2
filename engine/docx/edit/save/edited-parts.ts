// Which parts of a document with text of their own an edit has changed.
import type { OfficePackage } from '#core/package/office-package.ts';

const stories = /\/(?:header|footer|footnotes|endnotes|comments)$/;

/** `opened` is the package as it was read from the file; the main part comes first. */
export function editedParts(pkg: OfficePackage, main: string, opened: OfficePackage): readonly string[] {
  const related = pkg.relationships(main).filter(({ external, type }) => !external && stories.test(type));
  return [main, ...new Set(related.map(({ target }) => target))].filter(
    part => pkg.has(part) && !(opened.has(part) && opened.partVersion(part) === pkg.partVersion(part)),
  );
}
