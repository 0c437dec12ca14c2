// Blocks that came or went while changes were tracked.
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';

function hasMarkRecord(block: LosslessNode, ...kinds: readonly string[]): boolean {
  const properties = hasLocalName(block, 'p') ? first(first(block, 'pPr'), 'rPr') : first(block, 'trPr');
  return properties !== undefined && elements(properties).some(each => anyLocalName(each, kinds));
}

/** Somebody put in this paragraph, row or table while changes were tracked: who reviewed another copy never saw it. */
export const cameTracked = (block: LosslessNode): boolean =>
  hasLocalName(block, 'tbl') ? tableRows(block).every(cameTracked) : hasMarkRecord(block, 'ins', 'moveTo');

/** Somebody deleted it while changes were tracked. */
export const wentTracked = (block: LosslessNode): boolean =>
  hasLocalName(block, 'tbl') ? tableRows(block).every(wentTracked) : hasMarkRecord(block, 'del', 'moveFrom');
