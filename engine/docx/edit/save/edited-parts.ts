// Which parts of a document have text of their own, and which of them an edit has changed.
import type { OfficePackage } from '#core/package/office-package.ts';

const texts = /\/(?:header|footer|footnotes|endnotes|comments)$/;
const stories = /\/(?:header|footer|footnotes|endnotes)$/;

const partsOf = (pkg: OfficePackage, main: string, kinds: RegExp): readonly string[] => {
  const related = pkg.relationships(main).filter(({ external, type }) => !external && kinds.test(type));
  return [main, ...new Set(related.map(({ target }) => target))].filter(part => pkg.has(part));
};

/** The main part, headers, footers and notes. */
export const storyParts = (pkg: OfficePackage, main: string): readonly string[] =>
  partsOf(pkg, main, stories);

/** `opened` is the package as it was read from the file; the main part comes first, comments count too. */
export const editedParts = (pkg: OfficePackage, main: string, opened: OfficePackage): readonly string[] =>
  partsOf(pkg, main, texts).filter(
    part => !(opened.has(part) && opened.partVersion(part) === pkg.partVersion(part)),
  );
