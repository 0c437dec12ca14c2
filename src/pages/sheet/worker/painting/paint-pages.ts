// The paper below the cells, where a sheet is looked at as pages: its margins with headers and footers.
import type { GridWindow, PageAxes } from '#pages/sheet/worker/window/grid-window.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Primitive } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { HeaderFields } from '#xlsx/print/headers/header-codes.ts';
import { type HeaderLook, headerFooterPrimitives } from '#xlsx/print/headers/place-headers.ts';
import { pageNumberAt } from '#xlsx/print/page-grid.ts';
import { pageCount } from '#xlsx/print/plan-pages.ts';
import type { PictureStore } from './picture-store.ts';

export interface PageLook {
  readonly header: HeaderLook;
  /**
   * The two left out differ from page to page and are filled in when a page's margins are made.
   */
  readonly fields: Omit<HeaderFields, 'page' | 'pages'>;
  readonly pictures: PictureStore;
  /** Around the pages. */
  readonly background: string;
}

/**
 * Does nothing unless the sheet is shown as pages. It fills the whole window, so it has to run
 * before anything that should stay visible.
 */
export function paintPages(context: PaintContext, window: GridWindow, look: PageLook): void {
  const { pages, headings, place } = window;
  if (!pages) return;
  context.fillStyle = look.background;
  context.fillRect(0, 0, place.width, place.height);
  const { setup } = pages.grid.plan;
  for (const row of pages.rows.shownPages()) {
    for (const column of pages.columns.shownPages()) {
      const { x, y, width, height } = window.mirrorBox({
        x: headings.width + pages.columns.startOf(column),
        y: headings.height + pages.rows.startOf(row),
        width: setup.paper.width * pages.unit,
        height: setup.paper.height * pages.unit,
      });
      // A faint shadow that shows 1 pixel at the left and top and 2 at the right and bottom; the
      // white paper covers the rest.
      context.fillStyle = '#00000030';
      context.fillRect(x - 1, y - 1, width + 3, height + 3);
      context.fillStyle = '#FFFFFF';
      context.fillRect(x, y, width, height);
      context.save();
      // Headers and footers are placed in the paper's own units from its corner; `pages.unit`
      // scales them to pixels.
      context.translate(x, y);
      const primitives = pageMargins(pages, look, row, column);
      // Pictures that aren't decoded yet are missing from this painting. Asking for them starts
      // the decoding, and the store reports when they are ready.
      paintScene(context, { primitives }, pages.unit, look.pictures.of(primitives));
      context.restore();
    }
  }
}

/** Headers and footers of a page, or where to click for one. */
function pageMargins(
  { grid }: PageAxes,
  { header, fields }: PageLook,
  row: number,
  column: number,
): readonly Primitive[] {
  const { setup } = grid.plan;
  // Counts from 0, whatever number is printed: with a first page number of 5, index 2 shows 7. The
  // first page is therefore known by its index, not by its number.
  const index = pageNumberAt(grid, row, column);
  const numbers = { page: (setup.firstPageNumber ?? 1) + index, pages: Math.max(pageCount(grid.plan), 1) };
  const texts = headerFooterPrimitives(setup, header, { ...fields, ...numbers }, index === 0);
  // The invitation appears only where neither a header nor a footer gives anything to draw.
  return texts.length > 0 ? texts : [invitation(setup.paper.width, setup.margins.header, header)];
}

function invitation(width: number, top: number, { font, measure }: HeaderLook): Primitive {
  const text = tr('Click to add a header');
  const shown = { family: font.family, size: 10, color: '#9AA0A6' };
  // Centered by its measured width: a text 100 wide on paper 600 wide starts at 250. The 10 added
  // to `top` is the font size, as `y` is the baseline.
  return { kind: 'text', text, font: shown, x: (width - measure.measure(text, shown)) / 2, y: top + 10 };
}
