// The places of a form that ask for something, in the order in which Tab leads to them.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt, type WordPosition } from '#docx/edit/document/positions.ts';
import { type ControlInfo, controlsAt, inlineControls } from '#docx/edit/forms/controls.ts';
import { formFields } from '#docx/edit/forms/form-fields.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';

export interface FormStop {
  readonly paragraph: number;
  readonly start: number;
  readonly end: number;
  readonly kind: 'text' | 'checkbox' | 'list' | 'date';
  readonly checked: boolean;
  /** What a list offers: how it is shown, and what is chosen by it. */
  readonly choices: readonly { readonly label: string; readonly value: string }[];
  /** What shows: a choice, or a day as `yyyy-MM-dd`. */
  readonly value: string;
}

const CONTROL_KINDS: Readonly<Partial<Record<ControlInfo['kind'], FormStop['kind']>>> = {
  richText: 'text',
  text: 'text',
  date: 'date',
  checkbox: 'checkbox',
  dropDown: 'list',
  comboBox: 'list',
};

/** Those of a paragraph; a control around it comes once, with its text. */
export function stopsIn(document: WordEditingDocument, paragraph: number): readonly FormStop[] {
  const { node } = document.paragraph(paragraph)!;
  const fields = formFields(node).flatMap((field): FormStop[] => {
    const { enabled, textType, kind, start, end, checked, entries, selected } = field;
    if (!enabled || textType === 'calculated') return [];
    return [
      {
        paragraph,
        start,
        end,
        kind: kind === 'dropdown' ? 'list' : kind,
        checked,
        choices: entries.map(entry => ({ label: entry, value: entry })),
        value: entries[selected] ?? field.shown,
      },
    ];
  });
  const places = [0, ...inlineControls(node).map(({ start }) => start)];
  const controls = places.flatMap(offset => controlsAt(document, { paragraph, offset }));
  const byElement = new Map(controls.map(found => [found.control, found]));
  const asked = [...byElement.values()].flatMap(({ info, start, end }): FormStop[] => {
    const kind = CONTROL_KINDS[info.kind];
    if (!kind || info.contentLocked) return [];
    const choices = info.choices.map(({ displayText, value }) => ({ label: displayText, value }));
    return [{ paragraph, start, end, kind, checked: info.checked, choices, value: info.date || info.value }];
  });
  return [...fields, ...asked].sort((a, b) => a.start - b.start);
}

/** The text around a protected form's fields can't be written in: what begins in a field stays there. */
export function withinField(
  document: WordEditingDocument,
  from: WordPosition,
  place: WordPosition,
): WordPosition {
  if (protectionOf(document.model) !== 'forms') return place;
  const stop = stopsIn(document, from.paragraph).find(
    ({ start, end }) => start <= from.offset && from.offset <= end,
  );
  if (!stop) return place;
  const { paragraph, start, end } = stop;
  if (place.paragraph !== paragraph) return { paragraph, offset: place.paragraph < paragraph ? start : end };
  return { paragraph, offset: Math.min(Math.max(place.offset, start), end) };
}

export function firstStop(document: WordEditingDocument): FormStop | undefined {
  for (let paragraph = 0; paragraph < document.paragraphCount; paragraph++) {
    const [first] = stopsIn(document, paragraph);
    if (first) return first;
  }
  return undefined;
}

/** The next one behind a place, or the last one before it; around the document's end from its beginning. */
export function nextStop(
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
  by: 1 | -1,
): FormStop | undefined {
  const { length } = document.paragraphs;
  for (let step = 0; step <= length; step++) {
    const index = (paragraph + by * step + length) % length;
    const stops = stopsIn(document, index).filter(({ start, end }) => {
      if (step === 0) return by > 0 ? start > offset : end < offset;
      return step < length || (by > 0 ? start <= offset : end >= offset);
    });
    const found = by > 0 ? stops[0] : stops.at(-1);
    if (found) return found;
  }
  return undefined;
}

export const selectionOf = ({ paragraph, start, end }: FormStop) => ({
  anchor: caretAt(paragraph, start).anchor,
  focus: caretAt(paragraph, end).focus,
});
