// Where the words of a paragraph may be divided. A word can go on from run to run, and hold optional hyphens of its own.
import { patternsOf } from '#docx/layout/text/hyphenation.ts';
import type { LayoutRun } from '#docx/layout/text/layout-run.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { Atom } from '#lines/prepared-text.ts';
import { wordPoints } from './word-points.ts';

export type HyphenationSettings = Pick<
  WordDocumentModel,
  | 'autoHyphenation'
  | 'hyphenateCaps'
  | 'hyphenateWord'
  | 'hyphenationZone'
  | 'consecutiveHyphenLimit'
  | 'defaultLanguage'
  | 'compatibilityMode'
>;

type Atoms = readonly Atom<LayoutRun>[];

/** The places in an atom behind which its word may go on in the next line, by the atom's index. */
export function dividedWords(
  { source, style }: WordParagraph,
  atoms: Atoms,
  settings: HyphenationSettings,
): ((atom: number) => readonly number[]) | undefined {
  if (!settings.autoHyphenation || style.suppressAutoHyphens) return undefined;
  const isOlder = (settings.compatibilityMode ?? 0) < 15;
  return at => {
    const { from, to } = wordAround(atoms, at);
    const word = atoms.slice(from, to);
    const hasOwn = word.some(atom => atom.kind === 'softHyphen');
    if (hasOwn && isOlder) return [];
    const { run, start } = word[0]!;
    if (run.of.noProof) return [];
    if (settings.hyphenateWord?.(source, (run.offset ?? 0) + start) === false) return [];
    const before = lettersOf(atoms.slice(from, at)).length;
    const length = atoms[at]!.text.length;
    // An optional hyphen behind the atom divides the word there already.
    const most = atoms[at + 1]?.kind === 'softHyphen' ? length - 1 : length;
    return pointsOf(word, settings, isOlder)
      .map(point => point - before)
      .filter(point => point > 0 && point <= most);
  };
}

function wordAround(atoms: Atoms, at: number): { readonly from: number; readonly to: number } {
  const goesOn = (index: number) => {
    const [one, next] = [atoms[index], atoms[index + 1]];
    if (!one || !next || !isPart(one) || !isPart(next)) return false;
    return one.kind === 'softHyphen' || !one.breaksAfter;
  };
  let from = at;
  while (goesOn(from - 1)) from--;
  let to = at;
  while (goesOn(to)) to++;
  return { from, to: to + 1 };
}

const isPart = ({ kind }: Atom): boolean => kind === 'word' || kind === 'softHyphen';

const lettersOf = (atoms: Atoms): string =>
  atoms.map(({ kind, text }) => (kind === 'softHyphen' ? '' : text)).join('');

/** Signs around a word and inside it divide it from what is looked up. */
function pointsOf(word: Atoms, settings: HyphenationSettings, isOlder: boolean): number[] {
  const text = lettersOf(word);
  const language = word[0]!.run.of.language ?? settings.defaultLanguage;
  const patterns = patternsOf(language);
  if (!patterns) return [];
  const points: number[] = [];
  for (const { 0: letters, index } of text.matchAll(/[\p{L}\p{M}]+/gu)) {
    if (!settings.hyphenateCaps && isCapitals(letters)) continue;
    for (const point of wordPoints(letters, patterns.key, patterns.hyphenate, isOlder))
      points.push(index + point);
  }
  return points;
}

const isCapitals = (word: string): boolean => word === word.toUpperCase() && word !== word.toLowerCase();
