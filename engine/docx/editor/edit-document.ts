// A list of edits on the file of a Word document, where no window shows it.
import { runEdits } from '#core/checks/edit-list.ts';
import { withoutNames } from '#core/save-stamp/anonymous.ts';
import { DocumentStamps } from '#core/save-stamp/document-stamps.ts';
import { removesPersonalInformation } from '#core/save-stamp/personal-information.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import { type ParagraphRange, withStep } from '#docx/edit/records/changed-paragraphs.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { asTyped } from '#types/typed-signs.ts';
import { WordEditorSession } from './editor-session.ts';
import { assertExact, runInTexts, runRecord } from './run-record.ts';

export interface EditedDocument {
  /** The new file. */
  readonly bytes: Uint8Array;
  readonly document: WordEditingDocument;
  /** Where its paragraphs are others now, in order. */
  readonly changed: readonly ParagraphRange[];
  /** A line for each edit that changed nothing. */
  readonly idle: readonly string[];
  /** Its paragraphs have other numbers now. */
  readonly isMoved: boolean;
  /** How many comments the given file has. */
  readonly commentsBefore: number;
}

const isIn = ({ paragraphs }: WordEditingDocument, find: string): boolean =>
  paragraphs.some(({ text }) => asTyped(text).includes(asTyped(find)));

/** The headers, footers, notes and text boxes that hold a text. */
const textsWith = ({ document }: WordEditorSession, find: string): readonly StoryName[] =>
  storiesOf(document.model).filter(
    story => !sameStory(story, document.story) && isIn(new WordEditingDocument(document.model, story), find),
  );

/** `by` signs tracked changes and the save. Fails with the first edit that can't be done; then there is no new file. */
export function editDocument(
  file: Uint8Array,
  edits: readonly WordEditRecord[],
  by: string,
  at = new Date(),
): EditedDocument {
  const model = parseDocx(file);
  const session = new WordEditorSession(model, { history: { steps: 1 }, author: () => by });
  const { length } = session.document.paragraphs;
  let changed: readonly ParagraphRange[] = [];
  const run = (edit: WordEditRecord) => {
    assertExact(edit);
    const { model: now } = session.document;
    const isTracked = tracksChanges(now) || protectionOf(now) === 'trackedChanges';
    const track = isTracked ? { author: by, date: `${at.toISOString().slice(0, 19)}Z` } : undefined;
    const sought = edit.op === 'replace_text' && !edit.within && edit.paragraph === undefined && edit.find;
    const isBeside = sought && textsWith(session, sought).length > 0;
    if (!isBeside || isIn(session.document, sought)) {
      const step = runRecord(session, edit, { isUnattended: true, ...(track && { track }) });
      if (step) changed = withStep(changed, step);
    }
    // Named anew: text boxes go by their places in the text.
    if (isBeside) runInTexts(session, edit, textsWith(session, sought), track);
  };
  const idle = runEdits('edits', edits, run, () => [session.document]);
  const { document } = session;
  const stored = packageForSave(document.package, document.model.part, model.package);
  const isNameless = removesPersonalInformation(stored, document.model.part);
  const named = isNameless ? withoutNames(stored) : stored;
  const stamped = new DocumentStamps().stamped(named, isNameless ? undefined : by, at);
  const isMoved = document.paragraphs.length !== length || edits.some(({ op }) => op.startsWith('move_'));
  const bytes = stamped.toBytesView();
  return { bytes, document, changed, idle, isMoved, commentsBefore: model.comments.length };
}
