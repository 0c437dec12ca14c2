// What people type at the beginning of a line to make it a list: `1.`, `2)`, `(3)`, `a)`, `*` or `-`.

export type ListMarker =
  | { readonly kind: 'bullet'; readonly look: 'bullet' | 'dash' | 'arrow' }
  | {
      readonly kind: 'number';
      readonly format: 'decimal' | 'lowerLetter' | 'upperLetter' | 'lowerRoman' | 'upperRoman';
      /** What stands around the number. */
      readonly open: string;
      readonly end: string;
      readonly start: number;
    };

const bullets: Readonly<Record<string, 'bullet' | 'dash' | 'arrow'>> = {
  '*': 'bullet',
  '-': 'dash',
  '–': 'dash',
  '>': 'arrow',
};

/** Letters begin a list only as its first item: anything else may be somebody's initial. */
const letters = new Map([
  ['a', 'lowerLetter'],
  ['A', 'upperLetter'],
  ['i', 'lowerRoman'],
  ['I', 'upperRoman'],
] as const);

/** The list that a text stands for; nothing for any other text. German letters are signed "i. A." and "i. V.". */
export function listMarker(text: string, language = ''): ListMarker | undefined {
  if (text === 'i.' && /^de\b/i.test(language)) return undefined;
  const look = bullets[text];
  if (look) return { kind: 'bullet', look };
  const [, open = '', label = '', end = ''] = /^(\(?)(\d{1,2}|[aAiI])([.)])$/.exec(text) ?? [];
  if (label === '' || (open !== '' && end !== ')')) return undefined;
  const format = letters.get(label as 'a');
  return { kind: 'number', format: format ?? 'decimal', open, end, start: format ? 1 : Number(label) };
}
