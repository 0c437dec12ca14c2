// Which script a character belongs to, for the faces that a run and the theme name by script.

export type FontSlot = 'eastAsia' | 'cs';
type Range = readonly [first: number, last: number, script: string, slot: FontSlot];

/** Sorted; characters in no range take the Latin faces. */
const RANGES: readonly Range[] = [
  [0x0590, 0x05ff, 'Hebr', 'cs'],
  [0x0600, 0x06ff, 'Arab', 'cs'],
  [0x0700, 0x074f, 'Syrc', 'cs'],
  [0x0750, 0x077f, 'Arab', 'cs'],
  [0x0780, 0x07bf, 'Thaa', 'cs'],
  [0x0870, 0x08ff, 'Arab', 'cs'],
  [0x0900, 0x097f, 'Deva', 'cs'],
  [0x0980, 0x09ff, 'Beng', 'cs'],
  [0x0a00, 0x0a7f, 'Guru', 'cs'],
  [0x0a80, 0x0aff, 'Gujr', 'cs'],
  [0x0b00, 0x0b7f, 'Orya', 'cs'],
  [0x0b80, 0x0bff, 'Taml', 'cs'],
  [0x0c00, 0x0c7f, 'Telu', 'cs'],
  [0x0c80, 0x0cff, 'Knda', 'cs'],
  [0x0d00, 0x0d7f, 'Mlym', 'cs'],
  [0x0d80, 0x0dff, 'Sinh', 'cs'],
  [0x0e00, 0x0e7f, 'Thai', 'cs'],
  [0x0e80, 0x0eff, 'Laoo', 'cs'],
  [0x0f00, 0x0fff, 'Tibt', 'cs'],
  [0x1000, 0x109f, 'Mymr', 'cs'],
  [0x1100, 0x11ff, 'Hang', 'eastAsia'],
  [0x1780, 0x17ff, 'Khmr', 'cs'],
  [0x1800, 0x18af, 'Mong', 'cs'],
  [0x2e80, 0x2fdf, 'Hani', 'eastAsia'],
  [0x3000, 0x303f, 'Hani', 'eastAsia'],
  [0x3040, 0x30ff, 'Jpan', 'eastAsia'],
  [0x3100, 0x312f, 'Hant', 'eastAsia'],
  [0x3130, 0x318f, 'Hang', 'eastAsia'],
  [0x3190, 0x319f, 'Jpan', 'eastAsia'],
  [0x31a0, 0x31bf, 'Hant', 'eastAsia'],
  [0x31c0, 0x31ef, 'Hani', 'eastAsia'],
  [0x31f0, 0x31ff, 'Jpan', 'eastAsia'],
  [0x3200, 0x4dbf, 'Hani', 'eastAsia'],
  [0x4e00, 0x9fff, 'Hani', 'eastAsia'],
  [0xa000, 0xa4cf, 'Yiii', 'eastAsia'],
  [0xa960, 0xa97f, 'Hang', 'eastAsia'],
  [0xac00, 0xd7ff, 'Hang', 'eastAsia'],
  [0xf900, 0xfaff, 'Hani', 'eastAsia'],
  [0xfb1d, 0xfb4f, 'Hebr', 'cs'],
  [0xfb50, 0xfdff, 'Arab', 'cs'],
  [0xfe30, 0xfe4f, 'Hani', 'eastAsia'],
  [0xfe70, 0xfeff, 'Arab', 'cs'],
  [0xff00, 0xffef, 'Hani', 'eastAsia'],
  [0x1b000, 0x1b16f, 'Jpan', 'eastAsia'],
  [0x20000, 0x323af, 'Hani', 'eastAsia'],
];

export interface CharacterScript {
  readonly script: string;
  readonly slot: FontSlot;
}

/** The script of a code point; nothing for those that the Latin faces draw. */
export function scriptOf(codePoint: number): CharacterScript | undefined {
  if (codePoint < 0x0590) return undefined;
  let low = 0;
  let high = RANGES.length - 1;
  while (low <= high) {
    const middle = (low + high) >> 1;
    const [first, last, script, slot] = RANGES[middle]!;
    if (codePoint < first) high = middle - 1;
    else if (codePoint > last) low = middle + 1;
    else return { script, slot };
  }
  return undefined;
}

/** The scripts whose theme faces could draw the text's characters of one slot, in the order they are met. */
export function candidateScripts(text: string, slot: FontSlot): string[] {
  const found = new Set<string>();
  for (const character of text) {
    const script = scriptOf(character.codePointAt(0)!);
    if (script?.slot !== slot) continue;
    // An ideograph alone doesn't tell which of these languages it is in.
    for (const each of script.script === 'Hani' ? ['Jpan', 'Hans', 'Hant'] : [script.script]) found.add(each);
  }
  return [...found];
}
