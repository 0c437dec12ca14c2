// A list that begins while somebody types: "1. " or "* " at a paragraph's beginning.
import { opened } from '#core/lossless/edit.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel, writtenLanguage } from '#docx/edit/document/paragraph-models.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { formatCounter } from '#docx/read/numbering/counters/list-counters.ts';
import { listMarker } from '#types/list-marker.ts';
import { putInList } from './list-levels.ts';
import { bulletLooks, type ListLook, numberLooks } from './list-looks.ts';
import { type ListKind, newList } from './new-list.ts';
import { listOf } from './paragraph-list.ts';

export interface TypedMarker {
  readonly kind: ListKind;
  readonly look: ListLook;
  /** The number that was typed. */
  readonly start: number;
  /** What the label of the item before it would be. */
  readonly before?: string;
}

/** The typed number is the next one of this list. */
interface Continued {
  readonly goesOnWith: string;
}

function markerOf(text: string, language: string | undefined): TypedMarker | undefined {
  const marker = listMarker(text, language);
  if (!marker) return undefined;
  if (marker.kind === 'bullet')
    return { kind: 'bullet', look: bulletLooks.find(({ id }) => id === marker.look)!, start: 1 };
  const { format, open, end, start } = marker;
  const usual = numberLooks[0]!;
  const first = { format, text: `${open}%1${end}` };
  return {
    kind: 'number',
    look: { ...usual, levels: [first, ...usual.levels.slice(1)] },
    start,
    ...(start > 1 && { before: `${open}${start - 1}${end}` }),
  };
}

/** The marker that somebody has just typed a blank behind: all that stands before the caret, outside lists. */
export function typedMarker({ document, selection }: Pick<WordEdit, 'document' | 'selection'>) {
  const { paragraph, offset } = selection.focus;
  const { text, node } = document.paragraph(paragraph)!;
  if (!isCaret(selection) || offset < 2 || offset > 5 || text[offset - 1] !== ' ') return undefined;
  if (listOf(document, node)) return undefined;
  const typed = text.slice(0, offset - 1);
  const language = writtenLanguage(document, selection.focus);
  return laterLetter(document, paragraph, typed) ?? markerOf(typed, language);
}

const letterFormats = ['upperLetter', 'lowerLetter', 'upperRoman', 'lowerRoman'];

/** "B." behind a list that has come to "A.", also with other lists between them; elsewhere it may be an initial. */
function laterLetter(document: WordEditingDocument, paragraph: number, typed: string): Continued | undefined {
  const [, open, letters, end] = /^(\(?)([a-z]|[ivx]{2,3})([.)])$/i.exec(typed) ?? [];
  if (letters === undefined || (open !== '' && end !== ')')) return undefined;
  const before = letterFormats.flatMap(format => {
    const value = numbersBefore.find(each => formatCounter(each + 1, format) === letters);
    return value === undefined ? [] : `${open}${formatCounter(value, format)}${end}`;
  });
  for (const { label, numId } of before.length > 0 ? lastItems(document, paragraph) : [])
    if (label !== undefined && before.includes(label)) return { goesOnWith: numId };
  return undefined;
}

/** As many as there are letters, without the last one. */
const numbersBefore = Array.from({ length: 25 }, (_, index) => index + 1);

/** Makes the paragraph a list item in place of its typed marker; a number that follows on from a list goes on with it. */
export const listFromMarker: WordCommand = edit => {
  const marker = typedMarker(edit);
  if (!marker) return undefined;
  const { focus } = edit.selection;
  const numId =
    'goesOnWith' in marker ? marker.goesOnWith : (listBefore(edit, marker) ?? begun(edit, marker));
  const style = ensureStyle(edit, 'ListParagraph');
  const { caret } = replaceWith(edit, { start: { ...focus, offset: 0 }, end: focus }, [{ content: [] }]);
  const { prefix } = edit;
  const properties = opened(ensure(caret.paragraph, `${prefix}:pPr`));
  const model = paragraphModel(edit.document, focus.paragraph);
  if (style && (model?.style.styleId ?? 'Normal') === 'Normal')
    setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: style });
  putInList(edit, properties, numId, 0);
  return { anchor: caret };
};

const begun = (edit: WordEdit, { kind, look, start }: TypedMarker) => newList(edit, kind, look, start);

/** The last list above, if its last number is the one before the typed one. */
function listBefore({ document, selection }: WordEdit, { before }: TypedMarker): string | undefined {
  if (before === undefined) return undefined;
  const [last] = lastItems(document, selection.focus.paragraph);
  return last?.label === before ? last.numId : undefined;
}

/** The last item of each list above a paragraph, the nearest first. */
function* lastItems(document: WordEditingDocument, paragraph: number) {
  const seen = new Set<string>();
  for (let index = paragraph - 1; index >= 0; index--) {
    const list = listOf(document, document.paragraph(index)!.node);
    if (!list || list.level > 0 || seen.has(list.numId)) continue;
    seen.add(list.numId);
    const marker = paragraphModel(document, index)?.runs.find(run => run.numberingMarker);
    yield { numId: list.numId, label: marker?.text.trim() };
  }
}
