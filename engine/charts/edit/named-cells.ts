// The names that a chart shows of its series and categories, with the cells from which it has them.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

export interface NamedCell {
  /** The cells of all names that stand together, such as `Sheet1!$A$2:$A$5`. */
  readonly reference: string;
  /** Which of them it is, from 0. */
  readonly place: number;
  readonly text: string;
}

/** The same list for the same chart, whatever its names are. */
export function namedCells(root: LosslessNode): readonly NamedCell[] {
  const holders = ['strRef', 'strDim', 'txData'].flatMap(name => walk(root, name));
  return holders.flatMap(holder => {
    const reference = textIn(first(holder, 'f'));
    return reference === '' ? [] : namesIn(holder).map(name => ({ reference, ...name }));
  });
}

const textIn = (node: LosslessNode | undefined) => (node ? textContent(node) : '');

function namesIn(holder: LosslessNode): Omit<NamedCell, 'reference'>[] {
  const alone = first(holder, 'v');
  if (alone) return [{ place: 0, text: textIn(alone) }];
  const lists = [...elements(holder, 'strCache'), ...elements(holder, 'lvl')];
  // Names of several levels fill several rows or columns.
  if (lists.length !== 1) return [];
  return elements(lists[0], 'pt').map(point => ({
    place: Number(attribute(point, 'idx')),
    text: textIn(first(point, 'v') ?? point),
  }));
}
