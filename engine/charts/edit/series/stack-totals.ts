// Shows and hides the sums above piled bars.
import { totalsExtension } from '#charts/read/stack-totals.ts';
import { ensureChild } from '#charts/stored/values.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';

export function showStackTotals(root: LosslessNode, shows: boolean): void {
  const list = first(root, 'extLst');
  const known = list && elements(list, 'ext').find(each => first(each, 'stackTotals'));
  if (shows === (known !== undefined)) return;
  if (known) {
    remove(list!, known);
    if (elements(list!).length === 0) remove(root, list!);
    return;
  }
  const { uri, namespace } = totalsExtension;
  const told = create('kesx:stackTotals', { 'xmlns:kesx': namespace, version: 1 });
  opened(ensureChild(root, 'extLst')).children.push(create(sameNamespace(root, 'ext'), { uri }, [told]));
}
