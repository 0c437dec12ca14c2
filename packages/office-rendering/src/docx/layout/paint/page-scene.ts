// A laid-out page as a scene, for every painter.

import type { LaidPage, PlacedItem } from '#docx/layout/page.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import { translatePrimitive } from '#painting/scene/move-primitive.ts';
import type { ParagraphAnchor, Primitive, Scene } from '#types/scene.ts';
import { paintLine } from './paint-line.ts';

export function pageScene(page: LaidPage, measure: WordMeasurer): Scene {
  const primitives: Primitive[] = [];
  const paragraphAnchors: ParagraphAnchor[] = [];
  // Offsets add up through nested frames: a line at x 5 inside a frame at x 72 is painted at 77.
  const paint = (items: readonly PlacedItem[], x: number, y: number) => {
    for (const item of items) {
      const [left, top] = [x + item.x, y + item.y];
      if (item.kind === 'frame') paint(item.items, left, top);
      else if (item.kind === 'paint') {
        for (const primitive of item.primitives) primitives.push(translatePrimitive(primitive, left, top));
      } else {
        primitives.push(...paintLine(item, left, top, measure));
        const { paragraph, line } = item;
        const last = paragraphAnchors.at(-1);
        // Consecutive lines with the same source share one anchor that reaches down to the newest
        // line: lines at 100 and 114, each 14 high, give 114 + 14 - 100 = 28. Only the latest
        // anchor is compared, so a paragraph interrupted by another one's lines gets a second
        // anchor.
        if (last?.source === paragraph.source) {
          const height = top + line.height - last.y;
          // The anchor only grows; a line that ends higher than the recorded bottom leaves it as
          // it was.
          if (height > last.height) paragraphAnchors[paragraphAnchors.length - 1] = { ...last, height };
        } else
          paragraphAnchors.push({ source: paragraph.source, x: left + line.x, y: top, height: line.height });
      }
    }
  };
  paint(page.items, 0, 0);
  const { width, height } = page;
  return { width, height, units: 'pt', primitives, diagnostics: [], paragraphAnchors };
}
