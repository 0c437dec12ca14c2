// Equations in drawn text, on slides as in the boxes of sheets, as the markup that their text holds.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { applyMathEdit, type MathInput } from '#math/edit/apply-edit.ts';
import type { MathSelection } from '#math/edit/places.ts';
import { readFormula } from '#math/input/new-equation.ts';
import { type DrawnLetters, drawingLetters, promptRun } from '#math/model/letters.ts';
import { checkedEquation } from '#text/reading/equation-markup.ts';
import { typedFormulas } from './equation-syntax.ts';

/** The last equation that was read: all questions of one moment are about the same. */
let last: { readonly markup: string; readonly tree: LosslessNode } | undefined;

function treeOf(markup: string): LosslessNode {
  if (last?.markup !== markup) last = { markup, tree: parseElement(markup) };
  return last.tree;
}

const zoneIn = (tree: LosslessNode): LosslessNode =>
  tree.name === 'm:oMath' ? tree : walk(tree, 'oMath')[0]!;

/** The equation's `oMath` element, to be read only. */
export const zoneOf = (markup: string): LosslessNode => zoneIn(treeOf(markup));

/** The markup of a new equation, which may stand alone on its line; without a formula, it asks for one. */
export function newDrawnEquation(
  formula: string | undefined,
  isAlone: boolean,
  look: DrawnLetters = {},
): string {
  const letters = drawingLetters(look);
  const content = formula ? readFormula(formula, { letters }) : [promptRun(letters)];
  const zone = create('m:oMath', {}, content);
  const place = create('m:oMathParaPr', {}, [create('m:jc', { 'm:val': 'centerGroup' })]);
  return checkedEquation(serialize(isAlone ? create('m:oMathPara', {}, [place, zone]) : zone));
}

export interface WrittenEquation {
  /** The same where only the caret moved. */
  readonly markup: string;
  readonly selection: MathSelection;
}

/** What a key makes of an equation; nothing where it means nothing there. */
export function writtenEquation(
  markup: string,
  selection: MathSelection,
  input: MathInput,
  letters: DrawnLetters,
): WrittenEquation | undefined {
  const tree = cloneTree(treeOf(markup));
  const options = { letters: drawingLetters(letters), ...typedFormulas() };
  const result = applyMathEdit(zoneIn(tree), selection, input, options);
  if (!result) return undefined;
  return {
    markup: result.isChanged ? checkedEquation(serialize(tree)) : markup,
    selection: result.selection,
  };
}
