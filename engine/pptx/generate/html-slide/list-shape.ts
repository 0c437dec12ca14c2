// Lists: one text whose paragraphs have their marks.

import type { EditedLine } from '#pptx/edit/text/body/edited-line.ts';
import type { StyleMap } from '#pptx/generate/css/declarations.ts';
import { pxToPptx } from '#pptx/generate/css/declarations.ts';
import { pointsPerPixel } from '#types/units.ts';
import { decorationOf, edgesOf } from './decoration.ts';
import type { Box } from './layout/box.ts';
import { alignOf, paragraphsOf } from './text-shape.ts';

/** How far a mark stands before its text, at least and beside the text's size. */
const leastMarkPx = 14;
const markShare = { ul: 0.8, ol: 1.25 };

const listStyleSuppressesMarkers = (css: StyleMap): boolean =>
  /\bnone\b/.test(css['list-style'] ?? '') || css['list-style-type'] === 'none';

/** The text of an item within it, and the lists that follow on it. */
interface PlainItem {
  readonly own: Box;
  /** Of the text, from the item's corner. */
  readonly left: number;
  readonly bottom: number;
  readonly lists: readonly Box[];
}

/** The paragraphs of a list whose items are plain text; nothing for one that is a row of boxes. */
export function listLines(list: Box, opacity: number): EditedLine[] | undefined {
  if (!isPlainList(list)) return undefined;
  const lines: EditedLine[] = [];
  let bottom = list.inset.top;
  const addList = (each: Box, corner: { readonly left: number; readonly top: number }, level: number) => {
    let count = 0;
    for (const item of each.children) {
      const { own, left, bottom: end, lists } = plainItem(item)!;
      const place = { left: corner.left + item.left, top: corner.top + item.top };
      const spaceBeforePt = pxToPptx(lines.length === 0 ? 0 : Math.max(0, place.top - bottom));
      bottom = place.top + end;
      const paragraphs = paragraphsOf(own.text!, {
        align: alignOf(item.style.css),
        sizePx: item.style.look.sizePx,
        opacity,
      });
      const text = paragraphs.map(line => line.text).join('');
      if (text.trim() !== '') {
        count++;
        const indent = {
          marginLeftPt: Math.round(place.left + left) * pointsPerPixel,
          ...(level > 0 && { level }),
        };
        const [first, ...more] = paragraphs.map(line => ({ ...line, ...indent }));
        lines.push({ ...first!, spaceBeforePt, ...markOf(each, item, count, text, level) }, ...more);
      }
      for (const inner of lists)
        addList(inner, { left: place.left + inner.left, top: place.top + inner.top }, level + 1);
    }
  };
  addList(list, { left: 0, top: 0 }, 0);
  return lines;
}

const isList = ({ element }: Box): boolean => element?.tagName === 'ul' || element?.tagName === 'ol';

const isPlainList = (list: Box): boolean =>
  isList(list) && isStacked(list) && list.children.every(item => plainItem(item) !== undefined);

/** Items in a row or a grid can't be the paragraphs of one text. */
const isStacked = ({ children }: Box): boolean =>
  children.every((item, at) => {
    const above = children[at - 1];
    return !above || (item.top >= above.top + above.height - 1 && Math.abs(item.left - above.left) < 1);
  });

/** The text of an item that stands beside others, and the room that its mark needs before it; nothing for other boxes. */
export function itemBeside(
  list: Box,
  item: Box,
  opacity: number,
): { readonly lines: readonly EditedLine[]; readonly markPx: number } | undefined {
  if (!isList(list) || !item.text || !plainItem(item)) return undefined;
  const paragraphs = paragraphsOf(item.text, {
    align: alignOf(item.style.css),
    sizePx: item.style.look.sizePx,
    opacity,
  });
  const text = paragraphs.map(line => line.text).join('');
  const count = list.children.indexOf(item) + 1;
  const { bulletNumberingFormat, ...usual } = markOf(list, item, count, text, 0);
  // Each is a text of its own, and would begin anew.
  const mark = bulletNumberingFormat
    ? { ...usual, bulletNumberingFormat, bulletNumberingStartAt: count }
    : usual;
  const markPt = -(mark.indentPt ?? 0);
  const lines = paragraphs.map((line, at) => ({ ...line, marginLeftPt: markPt, ...(at === 0 && mark) }));
  return { lines, markPx: markPt / pointsPerPixel };
}

function plainItem(item: Box): PlainItem | undefined {
  if (item.element?.tagName !== 'li' || decorationOf(item, 1) || edgesOf(item, 1).length > 0)
    return undefined;
  if (item.text) return { own: item, left: item.inset.left, bottom: item.height, lists: [] };
  const [own, ...lists] = item.children;
  if (!own?.text || own.element || !lists.every(isPlainList)) return undefined;
  return { own, left: own.left, bottom: own.top + own.height, lists };
}

/** As browsers have them, from the outermost list on. */
const bullets = ['•', '◦', '▪'];

function markOf(
  { element }: Box,
  { style }: Box,
  count: number,
  text: string,
  level: number,
): Partial<EditedLine> {
  const tag = element!.tagName as 'ul' | 'ol';
  // Some authors type the mark itself.
  if (listStyleSuppressesMarkers(style.css) || /^[•◦▪‣·–-]\s/.test(text)) return {};
  const number = { bulletNumberingFormat: 'arabicPeriod', ...(count === 1 && { bulletNumberingStartAt: 1 }) };
  const indentPt = -Math.round(Math.max(leastMarkPx, markShare[tag] * style.look.sizePx)) * pointsPerPixel;
  return { indentPt, ...(tag === 'ul' ? { bulletChar: bullets[level] ?? bullets.at(-1)! } : number) };
}
