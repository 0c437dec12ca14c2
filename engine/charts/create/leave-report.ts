// A PivotChart on its way to a document without its PivotTable: a plain chart there.
import { areasOf, areaText } from '#charts/data/area.ts';
import { referenceOf } from '#charts/data/caches.ts';
import { showFieldButtons } from '#charts/edit/field-buttons.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { elements, first, textContent, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

/** Whether the cells that it names hold what it shows, and nothing else: subtotals stand between those of many reports. */
export function leaveReport(root: LosslessNode, cells: ReadCells): boolean {
  if (!first(root, 'pivotSource')) return true;
  showFieldButtons(root, false);
  removeChildren(root, 'pivotSource');
  removeChildren(first(root, 'chart')!, 'pivotFmts');
  for (const name of walk(root, 'tx')) nameLastCell(name, cells);
  const sources = walk(root, 'f').length;
  const plain = ['strRef', 'numRef'].flatMap(name => walk(root, name));
  return sources === plain.length && plain.every(source => isWhole(source, cells));
}

const cacheOf = (source: LosslessNode) => elements(source).find(each => /Cache$/.test(localName(each)));

function isWhole(source: LosslessNode, cells: ReadCells): boolean {
  const count = Number(valueIn(cacheOf(source), 'ptCount') ?? 0);
  return cells(referenceOf(source))?.length === count;
}

/** What stands above the name of a series says what all of them are. */
function nameLastCell(name: LosslessNode, cells: ReadCells): void {
  const source = first(name, 'strRef');
  const [area] = (source && areasOf(referenceOf(source))) ?? [];
  if (!source || !area || isWhole(source, cells)) return;
  const last = areaText({ ...area, top: area.bottom, left: area.right });
  if (cells(last)?.[0]?.text === walk(cacheOf(source)!, 'v').map(textContent).join(' '))
    first(source, 'f')!.children = [last];
}
