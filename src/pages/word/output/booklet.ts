// Pages side by side on sheets that are folded in the middle and laid into each other.
import type { PrintedPages } from '#pages/output/printed-pages.ts';
import type { Scene } from '#types/scene.ts';
import { fittedBox, sceneWithin } from '#viewer/handouts/place-scene.ts';

type Size = Pick<Scene, 'width' | 'height'>;

/** Points. Two pages no higher than this lie on a sheet that common printers take: half a sheet of Letter or A4. */
const highestHalf = 612;

/** The document's pages by their size. Those of a document that reads from right to left are bound at their right. */
export function booklet(whole: PrintedPages, paper: Size, isRightToLeft = false): PrintedPages {
  const sheet = sheetFor(paper);
  const half = { y: 0, width: sheet.width / 2, height: sheet.height };
  const placed = async (page: number, x: number) => {
    if (page >= whole.count) return [];
    const scene = await whole.page(page);
    return sceneWithin(scene, fittedBox(scene, { ...half, x }));
  };
  const sides = bookletSides(whole.count);
  return {
    count: sides.length,
    async page(index) {
      const [left, right] = isRightToLeft ? sides[index]!.toReversed() : sides[index]!;
      const primitives = [...(await placed(left!, 0)), ...(await placed(right!, half.width))];
      return { ...sheet, units: 'pt', primitives, diagnostics: [] };
    },
  };
}

/** The two pages on each side of the sheets, counted from 0. Those past the last one stay empty. */
function bookletSides(count: number): readonly (readonly [left: number, right: number])[] {
  const places = 4 * Math.ceil(count / 4);
  return Array.from({ length: places / 2 }, (_, side) => {
    const other = places - 1 - side;
    return side % 2 === 0 ? [other, side] : [side, other];
  });
}

/** Small pages keep their size. Larger ones are made smaller, so that the document's own paper takes two of them. */
function sheetFor({ width, height }: Size): Size {
  if (Math.max(width, height) <= highestHalf) return { width: 2 * width, height };
  return { width: Math.max(width, height), height: Math.min(width, height) };
}
