// How lists show the sources of citations.
import type { BibliographySource } from '#docx/edit/references/citations/source.ts';

/**
 * Joins whichever of author, title and year aren't empty into one line, which is also what the
 * lists are sorted by.
 */
export const sourceLine = ({ author, title, year }: BibliographySource): string =>
  [author, title, year].filter(Boolean).join(', ');

export const byAuthor = (sources: readonly BibliographySource[]): readonly BibliographySource[] =>
  sources.toSorted((one, other) => sourceLine(one).localeCompare(sourceLine(other)));
