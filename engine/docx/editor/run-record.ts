// Runs edits that came as records: the one door for the window, the agent, scripts and tests.
import { checkedRecord, describedKinds } from '#core/checks/edit-record.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import type { StoryName } from '#docx/edit/document/story-name.ts';
import { type ChangedParagraphs, changedParagraphs } from '#docx/edit/records/changed-paragraphs.ts';
import { type WordEditRecord, wordEditKinds } from '#docx/edit/records/edit-kinds.ts';
import { placeChecks, placeOf, wholeStory } from '#docx/edit/records/record-place.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { StepOptions, WordEditorSession } from './editor-session.ts';

export interface RecordStep extends StepOptions {
  /** Nobody has selected anything: a record has to say where it acts. */
  readonly isUnattended?: boolean;
}

/**
 * Runs an edit as a step of its own, on what it names or else on what is selected. Tells what it changed; nothing when the
 * document is as it was.
 * Fails before anything is changed, with what is wrong with the record or what the document forbids.
 */
export function runRecord(
  session: WordEditorSession,
  record: WordEditRecord,
  { isUnattended = false, ...step }: RecordStep = {},
): ChangedParagraphs | undefined {
  const { kind, fields } = checkedRecord(wordEditKinds, record, placeChecks);
  const { document } = session;
  const named = placeOf(document, record) ?? kind.place?.(fields, document);
  if (!named && isUnattended && !kind.anywhere?.(fields)) throw new Error('Name the paragraph.');
  const on = named && kind.before ? { anchor: named.anchor, focus: named.anchor } : named;
  const name = kind.step(fields);
  if (kind.follow) session.closeStep();
  const own = kind.follow ? { joins: record.op, ...step } : step;
  const isChanged = session.run(name, kind.command(fields, document), {
    ...own,
    ...(on && { on }),
    ...(kind.liftsProtection && { liftsProtection: true }),
    ...(kind.staysOnUndo && { staysOnUndo: true }),
  });
  if (isChanged && kind.follow) {
    const { selection, document: written } = session;
    session.run(name, kind.follow(fields, document), { ...own, on: wholeStory(written) });
    // A number that is longer now stands before what was written last.
    const moved = ({ paragraph, offset }: WordPosition): WordPosition => {
      const [old, now] = [written, session.document].map(each => each.paragraph(paragraph)?.text ?? '');
      const isBehind = now!.endsWith(old!.slice(offset));
      return { paragraph, offset: isBehind ? Math.max(0, offset + now!.length - old!.length) : offset };
    };
    session.select({ ...selection, anchor: moved(selection.anchor), focus: moved(selection.focus) });
  }
  return isChanged ? changedParagraphs(document, session.document) : undefined;
}

/** Runs an edit on all text of several stories, such as those of text boxes, as one step. */
export function runInTexts(
  session: WordEditorSession,
  record: WordEditRecord,
  stories: readonly StoryName[],
  track?: TrackingStamp,
): boolean {
  const { kind, fields } = checkedRecord(wordEditKinds, record, placeChecks);
  const command = kind.command(fields, session.document);
  const edits = stories.map(story => ({ story, command, isWhole: true }) as const);
  return session.runInStories(kind.step(fields), edits, track);
}

/** Fails for whatever a model or a script can have misspelled. */
export function assertExact(record: WordEditRecord): void {
  checkedRecord(wordEditKinds, record, placeChecks, { isStrict: true });
}

/** What the undo button calls the edit. */
export const stepName = (record: WordEditRecord): string => wordEditKinds[record.op].step(record);

/** F4 may do it again on another selection. */
export const isRepeatable = ({ op }: WordEditRecord): boolean => wordEditKinds[op].repeats === true;

/** The edits that the agent is offered, a line for each. */
export const describedWordEdits = (): readonly string[] => [
  'Every edit may name “paragraph” (an index), the last one with “through”, or a piece of its text with “within”.',
  ...describedKinds(wordEditKinds),
];
