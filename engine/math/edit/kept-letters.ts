// Letters that are written anew, in a structure or on one line, keep the look that each of them had.
import { cloneTree, create, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, tagPrefix } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import type { TextPiece } from '#math/input/formula.ts';
import { bareLetter } from '#math/model/alphabets.ts';
import type { MathLetters } from '#math/model/letters.ts';
import {
  argumentsOf,
  formulaLook,
  isBold,
  isSameLook,
  itemsOf,
  lettersOf,
  type MathItem,
  runLike,
  styleOf,
} from './items.ts';

/** Writes the text of a run that was made for it. */
type Keeping = (run: LosslessNode, piece: TextPiece) => readonly LosslessNode[];

interface Letter {
  readonly sign: string;
  readonly stored: string;
  readonly run: LosslessNode;
}

/** Some letters that look like those of a run. */
interface Stretch {
  readonly like: LosslessNode;
  readonly text: string;
  /** The same as the document stores them. */
  readonly stored: string;
}

/** For a formula that is built of items: each letter looks as it did there. */
export function keptLetters(items: readonly MathItem[], letters: MathLetters): Keeping {
  const known = new KnownLetters(items.flatMap(letterOf), letters);
  return (run, { text, look }) =>
    known.stretches(text, run).map(({ like, text: signs, stored }) => {
      if (!look) return withoutBreak(runLike(like, stored));
      if (look === 'words') return restyled(runLike(run, signs), like, 'words');
      const style = isBold(like) ? 'b' : 'p';
      return restyled(runLike(run, letters.stored(signs, style)), like, style);
    });
}

/** For an equation that goes to one line, which says itself what stands upright there. */
export function keptOnLine(zone: LosslessNode, letters: MathLetters): Keeping {
  const known = new KnownLetters(lettersWithin(zone), letters);
  return (run, { text }) =>
    known.stretches(text, run).map(({ like, text: signs }) => {
      const style = isBold(like) ? 'bi' : 'i';
      return restyled(runLike(run, letters.stored(signs, style)), like, style);
    });
}

function letterOf({ node, at }: MathItem): readonly Letter[] {
  if (at === undefined) return [];
  const stored = lettersOf(node)[at]!;
  return [{ sign: bareLetter(stored), stored, run: node }];
}

const lettersWithin = (container: LosslessNode): readonly Letter[] =>
  itemsOf(container).flatMap(item =>
    item.at === undefined ? argumentsOf(item.node).flatMap(lettersWithin) : letterOf(item),
  );

/** Finds letters again, in their old order or another one: `x^2_1` has its lower script first. */
class KnownLetters {
  readonly #left: (Letter | undefined)[];
  readonly #letters: MathLetters;
  #next = 0;

  constructor(known: readonly Letter[], letters: MathLetters) {
    const isNamed = areInNames(known.map(({ sign }) => sign));
    this.#left = known.filter((_, at) => !isNamed[at]);
    this.#letters = letters;
  }

  /** New signs look like those before them; `run` is for those before all others. */
  stretches(text: string, run: LosslessNode): readonly Stretch[] {
    const signs = Array.from(text);
    const isNamed = areInNames(signs);
    const all: Stretch[] = [];
    signs.forEach((sign, at) => {
      const known = isNamed[at] ? undefined : this.#take(bareLetter(sign));
      const last = all.at(-1);
      const like = known?.run ?? last?.like ?? this.#left.find(each => each)?.run ?? run;
      const stored = known?.sign === sign ? known.stored : this.#letters.stored(sign, styleOf(like));
      if (last && (last.like === like || isSameLook(last.like, like)))
        all[all.length - 1] = { like: last.like, text: last.text + sign, stored: last.stored + stored };
      else all.push({ like, text: sign, stored });
    });
    return all;
  }

  #take(sign: string): Letter | undefined {
    const isIt = (each: Letter | undefined) => each?.sign === sign;
    const next = this.#left.findIndex((each, at) => at >= this.#next && isIt(each));
    const at = next < 0 ? this.#left.findIndex(isIt) : next;
    if (at < 0) return undefined;
    const [letter] = this.#left.splice(at, 1, undefined);
    this.#next = at + 1;
    return letter;
  }
}

/** The letters of names such as `\sqrt` stand for a sign together. */
function areInNames(signs: readonly string[]): readonly boolean[] {
  let isNamed = false;
  return signs.map((sign, at) => {
    isNamed = /^[A-Za-z]$/.test(sign) && (isNamed || signs[at - 1] === '\\');
    return isNamed;
  });
}

/** Gives a run the size and color of another one, in a style of formulas or as words. */
function restyled(run: LosslessNode, like: LosslessNode, style: string): LosslessNode {
  const look = elements(like, 'rPr')
    .filter(each => each !== formulaLook(like))
    .map(cloneTree);
  // Words have no style of formulas that could say that they are bold.
  if (style === 'words' && isBold(like))
    for (const each of look.filter(({ name }) => name !== 'a:rPr'))
      setProperty(each, sameNamespace(each, 'b'), {});
  const own = styleMark(tagPrefix(run), style);
  const formula = own ? [create(sameNamespace(run, 'rPr'), {}, [own])] : [];
  return { ...run, children: [...formula, ...look, ...elements(run, 't')] };
}

/** Nothing for italics, which formulas have anyway. */
function styleMark(prefix: string, style: string): LosslessNode | undefined {
  if (style === 'i') return undefined;
  return style === 'words' ? create(`${prefix}nor`) : create(`${prefix}sty`, { [`${prefix}val`]: style });
}

/** A line that breaks before a run breaks only once. */
function withoutBreak(run: LosslessNode): LosslessNode {
  const look = formulaLook(run);
  for (const name of ['brk', 'aln']) {
    const each = first(look, name);
    if (look && each) remove(look, each);
  }
  return run;
}
