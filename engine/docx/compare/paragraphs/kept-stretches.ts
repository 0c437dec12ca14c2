// What two texts share, stretch by stretch: there, only the looks of letters can differ.
import type { ComparedParagraph } from './compared-paragraph.ts';
import type { TextEdit } from './text-edits.ts';

export interface Stretch {
  readonly start: number;
  readonly at: number;
  readonly length: number;
}

/** What both texts share, as stretches of one length: blanks that aren't compared may differ between them. */
export function keptStretches(from: string, to: string, edits: readonly TextEdit[]): readonly Stretch[] {
  const stretches: Stretch[] = [];
  let [start, at] = [0, 0];
  for (const edit of [...edits, { start: from.length, end: 0, at: to.length, atEnd: 0 }]) {
    const [own, theirs] = [from.slice(start, edit.start), to.slice(at, edit.at)];
    if (own.length === theirs.length) stretches.push({ start, at, length: own.length });
    else {
      const words = [...theirs.matchAll(/\S+/g)];
      for (const [index, word] of [...own.matchAll(/\S+/g)].entries())
        if (words[index]?.[0] === word[0])
          stretches.push({ start: start + word.index, at: at + words[index].index, length: word[0].length });
    }
    [start, at] = [edit.end, edit.atEnd];
  }
  return stretches.filter(({ length }) => length > 0);
}

/** The same letters by the offsets of carets, for which what floats beside the text has no width. */
export function inCarets(
  { start, at, length }: Stretch,
  own: ComparedParagraph,
  theirs: ComparedParagraph,
): readonly Stretch[] {
  const lettersIn = ({ items }: ComparedParagraph, from: number, to: number) =>
    items.filter(each => each.from < to && each.to > from && each.item.text !== '');
  return lettersIn(own, start, start + length).flatMap(mine => {
    const [from, to] = [Math.max(mine.from, start), Math.min(mine.to, start + length)];
    const shift = at - start;
    return lettersIn(theirs, from + shift, to + shift).map((other): Stretch => {
      const begin = Math.max(from, other.from - shift);
      return {
        start: mine.item.start + begin - mine.from,
        at: other.item.start + begin + shift - other.from,
        length: Math.min(to, other.to - shift) - begin,
      };
    });
  });
}
