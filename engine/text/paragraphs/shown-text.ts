// What stands on the slide for a stretch of stored text.
import { symbolText } from '#drawing/text/symbol-characters.ts';
import type { TextSpan } from '#text/model/text-layout.ts';

/** Stands for a drawing among letters. */
const objectCharacter = '\ufffc';

/** The shown text of a part of the span; offsets count in the paragraph. A field shows all or nothing. */
export function shownText({ text, start, shownAs }: TextSpan, from: number, to: number): string {
  const part = from <= start && to >= start + text.length ? text : text.slice(from - start, to - start);
  switch (shownAs?.kind) {
    case 'capitals':
      return part.toUpperCase();
    case 'symbols':
      return symbolText(part, shownAs.font) ?? part;
    case 'field':
      return part.length === text.length ? shownAs.text : '';
    case 'equation':
      return part.length === text.length ? objectCharacter : '';
    default:
      return part;
  }
}
