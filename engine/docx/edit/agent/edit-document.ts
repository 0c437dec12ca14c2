// A list of edits on the file of a Word document, where no window shows it.
import { runEdits } from '#core/checks/edit-list.ts';
import { withoutNames } from '#core/save-stamp/anonymous.ts';
import { DocumentStamps } from '#core/save-stamp/document-stamps.ts';
import { removesPersonalInformation } from '#core/save-stamp/personal-information.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { ChangedParagraphs } from '#docx/edit/records/changed-paragraphs.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { assertExact, runRecord } from '#docx/edit/records/run-record.ts';
import { protectionOf } from '#docx/edit/review/protection.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { WordEditorSession } from '#docx/edit/session/editor-session.ts';
import type { ParagraphRange } from '#docx/output/text/word-text.ts';
import { parseDocx } from '#docx/read/open-document.ts';

export interface EditedDocument {
  /** The new file. */
  readonly bytes: Uint8Array;
  readonly document: WordEditingDocument;
  /** Where its paragraphs are others now, in order. */
  readonly changed: readonly ParagraphRange[];
}

/** `by` signs tracked changes and the save. Fails with the first edit that can't be done; then there is no new file. */
export function editDocument(
  file: Uint8Array,
  edits: readonly WordEditRecord[],
  by: string,
  at = new Date(),
): EditedDocument {
  const model = parseDocx(file);
  const session = new WordEditorSession(model, { history: { steps: 1 }, author: () => by });
  let changed: readonly ParagraphRange[] = [];
  runEdits('edits', edits, edit => {
    assertExact(edit);
    const { model: now } = session.document;
    const isTracked = tracksChanges(now) || protectionOf(now) === 'trackedChanges';
    const track = isTracked ? { author: by, date: `${at.toISOString().slice(0, 19)}Z` } : undefined;
    const step = runRecord(session, edit, { isUnattended: true, ...(track && { track }) });
    if (step) changed = withStep(changed, step);
  });
  const { document } = session;
  const stored = packageForSave(document.package, document.model.part, model.package);
  const isNameless = removesPersonalInformation(stored, document.model.part);
  const named = isNameless ? withoutNames(stored) : stored;
  const stamped = new DocumentStamps().stamped(named, isNameless ? undefined : by, at);
  return { bytes: stamped.toBytesView(), document, changed };
}

/** The ranges after another step, which moved those behind it and may join some. */
export function withStep(
  ranges: readonly ParagraphRange[],
  { from, removed, added }: ChangedParagraphs,
): readonly ParagraphRange[] {
  if (removed === 0 && added === 0) return ranges;
  const follow = (paragraph: number) =>
    paragraph <= from ? paragraph : Math.max(from + added, paragraph - removed + added);
  const moved = ranges.map(range => ({ from: follow(range.from), to: follow(range.to) }));
  return joined([...moved, { from, to: from + added }]);
}

/** In order, with those that touch as one. */
export function joined(ranges: readonly ParagraphRange[]): readonly ParagraphRange[] {
  const all: ParagraphRange[] = [];
  for (const range of ranges.toSorted((a, b) => a.from - b.from)) {
    const last = all.at(-1);
    if (last && range.from <= last.to)
      all[all.length - 1] = { from: last.from, to: Math.max(last.to, range.to) };
    else all.push(range);
  }
  return all;
}
