// What a cell says, for formulas and sorting: neither the code of its fields nor what a reviewer struck out.
import type { LosslessNode } from '#core/lossless/node.ts';
import { keptText } from '#docx/edit/text/kept-text.ts';
import { paragraphsBelow } from './table-at.ts';

export const cellText = (cell: LosslessNode): string =>
  paragraphsBelow(cell)
    .map(each => keptText(each))
    .join(' ')
    .trim();
