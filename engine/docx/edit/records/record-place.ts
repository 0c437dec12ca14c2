// Where a record acts: paragraphs by their index in the open story, or a piece of text in one.
import type { FieldChecks } from '#core/checks/edit-record.ts';
import { must, optional, requireNonNegativeInteger } from '#core/checks/value-checks.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { toldText } from '#docx/edit/document/object-names.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { asTyped } from '#types/typed-signs.ts';

/** Fields that every edit may have. Without any, it acts on what is selected. */
export interface RecordPlace {
  /** An index into `WordEditingDocument.paragraphs`. */
  readonly paragraph?: number;
  /** The last paragraph, where several are meant. */
  readonly through?: number;
  /** A piece of the paragraph's text that is there once; without it, all of the text is meant. */
  readonly within?: string;
}

export const placeChecks: FieldChecks = {
  paragraph: optional(requireNonNegativeInteger),
  through: optional(requireNonNegativeInteger),
  within: optional(must(value => typeof value === 'string' && value !== '', 'must be a text')),
};

/** Nothing for a record that names no place. */
export function placeOf(
  document: WordEditingDocument,
  { paragraph, through = paragraph, within }: RecordPlace,
): WordSelection | undefined {
  if (paragraph === undefined || through === undefined) {
    if (through !== undefined || within !== undefined) throw new Error('Name the paragraph, too.');
    return undefined;
  }
  const last = textOf(document, through);
  if (through < paragraph) throw new Error(`Paragraph ${through} comes before paragraph ${paragraph}.`);
  if (within === undefined)
    return { anchor: { paragraph, offset: 0 }, focus: { paragraph: through, offset: last.length } };
  if (through !== paragraph) throw new Error('A piece of text lies in one paragraph.');
  const note = noteMark(document, paragraph, within);
  if (note !== undefined)
    return { anchor: { paragraph, offset: note }, focus: { paragraph, offset: note + 1 } };
  const [from, to] = pieceIn(document, paragraph, within);
  return { anchor: { paragraph, offset: from }, focus: { paragraph, offset: to } };
}

/** Where a piece of text stands, as the paragraph has it or as models read it: "[x] with insurance". */
function pieceIn(document: WordEditingDocument, paragraph: number, within: string): [number, number] {
  const own = textOf(document, paragraph);
  const told = toldText(own, own.includes(OBJECT_CHARACTER) ? paragraphModel(document, paragraph)?.runs : []);
  const isOwn = asTyped(own).includes(asTyped(within));
  const whole = isOwn ? own : told.text;
  const [text, sought] = whole.includes(within) ? [whole, within] : [asTyped(whole), asTyped(within)];
  const from = text.indexOf(sought);
  if (from < 0) throw new Error(`Paragraph ${paragraph} does not hold “${within}”.`);
  if (text.indexOf(sought, from + 1) >= 0)
    throw new Error(`Paragraph ${paragraph} holds “${within}” more than once. Name more of the text.`);
  const to = from + within.length;
  return isOwn ? [from, to] : [told.offsetOf(from), told.offsetOf(to)];
}

const namedNote = /^\[note ?(.*)\]$/;

/** Whether a text is how models read the mark of a note, such as "[note 1]". */
export const isNoteMark = (text: string): boolean => namedNote.test(text);

/** Where the mark stands in the paragraph; nothing for any other text. */
function noteMark(document: WordEditingDocument, paragraph: number, text: string): number | undefined {
  const [, label] = namedNote.exec(text) ?? [];
  if (label === undefined) return undefined;
  const run = paragraphModel(document, paragraph)?.runs.find(
    ({ noteReference, display = '' }) => noteReference && display.trim() === label,
  );
  return run?.source.offset;
}

/** Fails for a paragraph that isn't there. */
export function textOf({ paragraphs }: WordEditingDocument, index: number): string {
  const paragraph = paragraphs[index];
  if (!paragraph) throw new Error(`Paragraph ${index} does not exist.`);
  return paragraph.text;
}

export function wholeStory({ paragraphs }: WordEditingDocument): WordSelection {
  const last = paragraphs.length - 1;
  return {
    anchor: { paragraph: 0, offset: 0 },
    focus: { paragraph: last, offset: paragraphs[last]!.text.length },
  };
}
