// The words and letters of equations: a search finds them, and a replacement leaves the form of the equation as it is.
import { walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StoryParagraph } from '#docx/edit/document/story-paragraphs.ts';
import { equationsIn } from '#docx/edit/equations/stored-equations.ts';
import { changeEquation, writingIn } from '#docx/edit/equations/write-equation.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { insertNodes, removeItems } from '#math/edit/change-items.ts';
import { argumentsOf, itemsOf, lettersOf, runLike } from '#math/edit/items.ts';
import { type FoundText, findIn } from './searched-text.ts';

/** Stands for a fraction, a root and the like between letters; no text has it. */
const structureSign = '\uFFFF';

/** Items of an equation, or of the part with this number in it, such as a numerator. */
export interface EquationStretch {
  readonly part: number;
  readonly from: number;
  readonly to: number;
}

/** The place is that of the whole equation. */
export interface FoundInEquation extends FoundText {
  readonly letters: EquationStretch;
}

export function findInEquations(
  paragraphs: readonly StoryParagraph[],
  pattern: RegExp,
): readonly FoundInEquation[] {
  return paragraphs.flatMap((own, paragraph) => {
    if (walkShared(own.node, 'oMath').length === 0) return [];
    return equationsIn(own.node).flatMap(({ node, offset, isDeleted }) => {
      if (isDeleted) return [];
      const place = { start: { paragraph, offset }, end: { paragraph, offset: offset + 1 } };
      return partsOf(node).flatMap((holder, part) =>
        findIn([{ ...own, text: textsOf(holder).join('') }], pattern, false)
          .filter(({ groups: [found = ''] }) => !found.includes(structureSign))
          .map(({ start, end, groups }) => {
            const [from, to] = [start, end].map(each => itemAt(holder, each.offset)) as [number, number];
            return { ...place, groups, letters: { part, from, to } };
          }),
      );
    });
  });
}

/** Puts a text in the place of each stretch; they are in the order in which they were found. */
export const replaceInEquations =
  (found: readonly (Pick<FoundInEquation, 'start' | 'letters'> & { readonly text: string })[]): WordCommand =>
  edit => {
    // From the last one on: those before it keep their places.
    for (const { start, letters, text } of found.toReversed()) {
      const { track } = writingIn(edit, start);
      changeEquation(edit, start, equation => {
        const { part, from, to } = letters;
        const holder = partsOf(equation)[part]!;
        const written = runLike(itemsOf(holder)[from]!.node, text.replace(/\s+/g, ' '));
        removeItems(holder, from, to, track);
        if (text !== '') insertNodes(holder, from, [written], track);
      });
    }
    const last = found.at(-1)?.start;
    return last && { anchor: { paragraph: edit.paragraph(last.paragraph), offset: last.offset + 1 } };
  };

/** An equation, and all parts of its fractions, roots and other structures. */
const partsOf = (holder: LosslessNode): readonly LosslessNode[] => [
  holder,
  ...itemsOf(holder).flatMap(({ node, at }) => (at === undefined ? argumentsOf(node).flatMap(partsOf) : [])),
];

const textsOf = (holder: LosslessNode): readonly string[] =>
  itemsOf(holder).map(({ node, at }) => (at === undefined ? structureSign : lettersOf(node)[at]!));

/** Some letters take two places in a text. */
function itemAt(holder: LosslessNode, offset: number): number {
  let left = offset;
  const at = textsOf(holder).findIndex(text => (left -= text.length) < 0);
  return at < 0 ? itemsOf(holder).length : at;
}
