// Lists: one text whose paragraphs have their marks.
import type { EditedLine } from '#pptx/edit/text/body/edited-line.ts';
import type { StyleMap } from '#pptx/generate/css/declarations.ts';
import { pxToPptx } from '#pptx/generate/css/declarations.ts';
import { decorationOf, edgesOf } from './decoration.ts';
import type { Box } from './layout/box.ts';
import { alignOf, paragraphsOf } from './text-shape.ts';

/** How far a mark stands before its text, at least and beside the text's size. */
const leastMarkPx = 14;
const markShare = { ul: 0.8, ol: 1.25 };

const listStyleSuppressesMarkers = (css: StyleMap): boolean =>
  /\bnone\b/.test(css['list-style'] ?? '') || css['list-style-type'] === 'none';

/** The paragraphs of a list whose items are plain text; nothing for one that is a row of boxes. */
export function listLines(list: Box, opacity: number): EditedLine[] | undefined {
  const tag = list.element?.tagName;
  if ((tag !== 'ul' && tag !== 'ol') || !list.children.every(isPlainItem)) return undefined;
  let count = 0;
  let bottom = list.inset.top;
  return list.children.flatMap(item => {
    const spaceBeforePt = pxToPptx(count === 0 ? 0 : Math.max(0, item.top - bottom));
    bottom = item.top + item.height;
    const lines = paragraphsOf(item.text!, {
      align: alignOf(item.style.css),
      sizePx: item.style.look.sizePx,
      opacity,
    });
    const text = lines.map(line => line.text).join('');
    if (text.trim() === '') return [];
    count++;
    const marginLeftPx = Math.round(item.left + item.inset.left);
    const [first, ...more] = lines.map(line => ({ ...line, marginLeftPx }));
    return [{ ...first!, spaceBeforePt, ...markOf(tag, item, count, text) }, ...more];
  });
}

function markOf(tag: 'ul' | 'ol', { style }: Box, count: number, text: string) {
  // Some authors type the mark itself.
  if (listStyleSuppressesMarkers(style.css) || /^[•◦▪‣·–-]\s/.test(text)) return {};
  const number = { bulletNumberingFormat: 'arabicPeriod', ...(count === 1 && { bulletNumberingStartAt: 1 }) };
  const indentPx = -Math.round(Math.max(leastMarkPx, markShare[tag] * style.look.sizePx));
  return { indentPx, ...(tag === 'ul' ? { bulletChar: '•' } : number) };
}

const isPlainItem = (item: Box): boolean =>
  item.element?.tagName === 'li' &&
  item.text !== undefined &&
  !decorationOf(item, 1) &&
  edgesOf(item, 1).length === 0;
