// Where the text of a paragraph belongs to a link that is a field around it.
import { codeText } from '#docx/edit/references/fields/scan-fields.ts';
import { halfOf } from './half-fields.ts';
import type { InlineItem, PlacedItem } from './inline-items.ts';

interface Stretch {
  readonly start: number;
  readonly end: number;
}

/** Whether an item begins a link whose text stands behind it, up to a mark of its own. */
export const beginsLink = (item: InlineItem): boolean =>
  halfOf(item) === 'begin' && /^\s*HYPERLINK\b/i.test(codeText(item.node));

/** The links of a paragraph that are fields; one whose end is in a later paragraph reaches to the end. */
export function linkStretches(items: readonly PlacedItem[]): readonly Stretch[] {
  const stretches: Stretch[] = [];
  const open: (PlacedItem | undefined)[] = [];
  for (const item of items) {
    const half = halfOf(item);
    if (half === 'begin') open.push(beginsLink(item) ? item : undefined);
    const begin = half === 'end' ? open.pop() : undefined;
    if (begin) stretches.push({ start: begin.end, end: item.start });
  }
  return [
    ...stretches,
    ...open.flatMap(begin => (begin ? [{ start: begin.end, end: items.at(-1)!.end }] : [])),
  ];
}

/** Whether text that replaces a range, or comes in at a caret, becomes part of a link: not at its very edges. */
export const isInLink = (links: readonly Stretch[], lo: number, hi: number): boolean =>
  links.some(({ start, end }) => (lo < hi ? start <= lo && hi <= end : start < lo && lo < end));
