// The free families that the application brings along, and the families whose lines they break alike.

/** What a face says of its lines, in ems. */
export interface FaceLines {
  readonly ascent: number;
  readonly descent: number;
  readonly lineGap: number;
  readonly strikeoutPosition: number;
  readonly strikeoutSize: number;
}

interface FontPackage {
  /** The name under which every host registers it; no installed family has it, so all hosts show the same face. */
  readonly family: string;
  /** Names its package and the beginning of its files. */
  readonly id: string;
}

export interface BroughtFamily extends FontPackage {
  /** The families that are exactly as wide, in lower case. */
  readonly as: readonly string[];
  /** The brought family that shows the characters which this one lacks. */
  readonly beyond?: string;
  readonly lines: FaceLines;
}

const lines = (
  ascent: number,
  descent: number,
  lineGap: number,
  strikeoutPosition: number,
  strikeoutSize: number,
) => ({ ascent, descent, lineGap, strikeoutPosition, strikeoutSize });

const sans: BroughtFamily = {
  family: 'Kestro Arimo',
  id: 'arimo',
  as: ['arial', 'helvetica', 'liberation sans', 'arimo'],
  lines: lines(0.9053, 0.2119, 0.0327, 0.2588, 0.0498),
};
const serif: BroughtFamily = {
  family: 'Kestro Tinos',
  id: 'tinos',
  as: ['times new roman', 'times', 'liberation serif', 'tinos'],
  lines: lines(0.8911, 0.2163, 0.0425, 0.2588, 0.0498),
};
const fixed: BroughtFamily = {
  family: 'Kestro Cousine',
  id: 'cousine',
  as: ['courier new', 'courier', 'liberation mono', 'cousine'],
  lines: lines(0.8325, 0.3003, 0, 0.2588, 0.0498),
};
const narrow: BroughtFamily = {
  family: 'Kestro Carlito',
  id: 'carlito',
  as: ['calibri', 'carlito'],
  beyond: sans.family,
  lines: lines(0.9521, 0.2686, 0, 0.25, 0.0654),
};
const book: BroughtFamily = {
  family: 'Kestro Caladea',
  id: 'caladea',
  as: ['cambria', 'caladea'],
  beyond: serif.family,
  // Lines as high as those of the family it stands in for; its own are a little lower.
  lines: lines(0.95, 0.2222, 0, 0.2588, 0.0498),
};

export const broughtFamilies: readonly BroughtFamily[] = [narrow, book, sans, serif, fixed];

/** A brought family for letters that the others lack. */
export interface LetterFamily extends FontPackage {
  /** The one part of its files that holds them. */
  readonly subset: string;
}

export const arabicFamily = 'Kestro Arabic';
export const mathFamily = 'Kestro Math';

/** In the order in which they are asked for a letter, after every family that a text names. */
export const letterFamilies: readonly LetterFamily[] = [
  { family: arabicFamily, id: 'noto-sans-arabic', subset: 'arabic' },
  { family: mathFamily, id: 'noto-sans-math', subset: 'latin' },
  // What bullets and signs of symbol fonts are shown as.
  { family: 'Kestro Symbols', id: 'noto-sans-symbols-2', subset: 'symbols' },
];

/** The writing systems into which each brought family's files are divided; a family may lack some. */
export const fontSubsets = [
  'latin',
  'latin-ext',
  'cyrillic',
  'cyrillic-ext',
  'greek',
  'greek-ext',
  'vietnamese',
  'hebrew',
] as const;

const byName = new Map(broughtFamilies.flatMap(brought => brought.as.map(name => [name, brought])));

const fixedNames = /mono|courier|consolas|console|typewriter|menlo|monaco|fixed/;
const narrowNames = /calibri|candara|corbel|gill sans|segoe/;
const serifNames =
  /cambria|times|(?<!sans[ -])serif|georgia|garamond|palatino|antiqua|bookman|century(?! gothic)|constantia|baskerville|bodoni|didot|minion|roman|caslon|perpetua|rockwell|sylfaen|charter|song|simsun|ming|mincho|batang/;

/** The brought family that is exactly as wide as this one, if there is one. */
export function twinOf(family: string): BroughtFamily | undefined {
  return byName.get(family.trim().toLowerCase());
}

/** The brought family that shows texts of a family that this machine lacks: its twin, or the nearest by name. */
export function substituteOf(family: string): BroughtFamily {
  const twin = twinOf(family);
  if (twin) return twin;
  const name = family.toLowerCase();
  if (fixedNames.test(name)) return fixed;
  if (narrowNames.test(name)) return narrow;
  return serifNames.test(name) ? serif : sans;
}

/** What to name behind a family where only fonts of the machine show, such as in pictures. */
export const kindOf = (family: string): 'serif' | 'sans-serif' =>
  serifNames.test(family.toLowerCase()) ? 'serif' : 'sans-serif';

const ours = new Set([...broughtFamilies, ...letterFamilies].map(({ family }) => family));

/** Nothing needs to be looked for where a family comes with the application, or one that is exactly as wide. */
export const isBrought = (family: string): boolean => ours.has(family) || twinOf(family) !== undefined;
