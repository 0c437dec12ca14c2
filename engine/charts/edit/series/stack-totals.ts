// Shows and hides the sums above piled bars, and says what their letters look like.
import type { LabelChange } from '#charts/edit/element-change.ts';
import { writeFont } from '#charts/edit/looks.ts';
import { totalsExtension } from '#charts/read/stack-totals.ts';
import { writeFormatCode } from '#charts/stored/values.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';

/**
 * Changes only the mark at the root and the settings in it; `writePiledTexts` later makes the
 * visible sums from them. Null takes the mark away, and the list too once it is empty.
 */
export function changeStackTotals(
  root: LosslessNode,
  change: Pick<LabelChange, 'font' | 'numberFormat'> | null,
): void {
  const list = first(root, 'extLst');
  // Found by its content, not by its uri.
  const known = list && elements(list, 'ext').find(each => first(each, 'stackTotals'));
  if (change === null) {
    if (!known) return;
    remove(list!, known);
    if (elements(list!).length === 0) remove(root, list!);
    return;
  }
  const told = opened(first(known, 'stackTotals') ?? addTotals(root));
  writeFont(told, change.font);
  // Without a format of their own the sums are shown in that of the first series, as `writeSums`
  // falls back to it.
  if (change.numberFormat === null) removeChildren(told, 'numFmt');
  else writeFormatCode(told, change.numberFormat);
}

function addTotals(root: LosslessNode): LosslessNode {
  const { uri, namespace } = totalsExtension;
  const told = create('kesx:stackTotals', { 'xmlns:kesx': namespace, version: 1 });
  opened(ensureChild(root, 'extLst')).children.push(create(sameNamespace(root, 'ext'), { uri }, [told]));
  return told;
}
