// Who changed the text at a place, as long as pages show the change.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import type { LookChange, RevisionMark } from '#docx/model/run.ts';
import type { MarkupOptions } from '#docx/views/markup-options.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';
import type { ReviewNote } from './review-note.ts';

/** What became of changed text. */
export const changeNames: Readonly<Record<RevisionMark['type'], () => string>> = {
  // The names are functions, so `tr` runs when a note is made and not when this module loads.
  insertion: () => tr('Inserted'),
  deletion: () => tr('Deleted'),
  moveFrom: () => tr('Moved away'),
  moveTo: () => tr('Moved here'),
};

/** Whether pages show this reviewer's changes as changes. */
export const isChangeShown = (
  { view, insertionsAndDeletions, authors }: MarkupOptions,
  author: string,
): boolean => view === 'all' && insertionsAndDeletions !== false && (!authors || authors.includes(author));

/**
 * Finds the run that covers the place and lists its insertion, deletion or move first, then
 * changes to its formatting, then those to the paragraph's settings. Reviewers are sorted out at
 * the end, by the author of each single change, so one place can keep Ann's note and lose Bob's.
 */
export function changesAt({ session, options }: WordEditor, place: WordPosition): readonly ReviewNote[] {
  const { markup } = options;
  if (!markup) return [];
  const paragraph = paragraphModel(session.document, place.paragraph);
  // Ends are exclusive: a run at 3 with four letters covers 3 to 6, and 7 belongs to the next one.
  const run = paragraph?.runs.find(
    ({ source: { offset: start = -1 }, text, numberingMarker }) =>
      !numberingMarker && start <= place.offset && place.offset < start + text.length,
  );
  // Behind the last letter stands the paragraph's mark.
  const revision = run ? run.revision : paragraph?.markRevision;
  const change = run?.formatChange;
  const setting = paragraph?.settingChange;
  return [
    ...(revision ? [{ of: revision, ...signed(revision), text: changeNames[revision.type]() }] : []),
    ...eachOf(change).map(of => ({ of, ...signed(of), text: tr('Formatted') })),
    ...eachOf(setting).map(of => ({ of, ...signed(of), text: tr('Paragraph formatted') })),
  ].filter(({ of }) => isChangeShown(markup, of.author));
}

/**
 * Later changes to the same formatting hang on the first one; each becomes a note of its own.
 */
const eachOf = (change: LookChange | undefined) => (change ? [change, ...(change.later ?? [])] : []);

/**
 * An empty author counts as unknown too. Filtering goes by the author of the change itself, not by
 * this label.
 */
const signed = ({ author, date }: { readonly author: string; readonly date?: string }) => ({
  author: author || tr('Unknown'),
  ...(date && { date }),
});
