// Paints what the window of a session shows: cells, objects, marks and the signs beside them.
import { activeArray } from '#pages/sheet/formulas/formula-state.ts';
import { chartRanges } from '#pages/sheet/objects/charts/chart-ranges.ts';
import { paintSigns } from '#pages/sheet/outline/paint-signs.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { printedMoment } from '#pages/sheet/worker/session/told-to-page/printed-sheets.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { headerPictures } from '#xlsx/print/headers/header-pictures.ts';
import { setBreaks } from '#xlsx/print/page-setup.ts';
import { invalidCells } from '#xlsx/validation/invalid-cells.ts';
import { CellsLayer } from './cells-layer.ts';
import { paintChartSheet } from './chart-sheet.ts';
import { darkMarks, lightMarks } from './mark-colors.ts';
import { paintEdges, paintMarks } from './paint-marks.ts';
import { type PageLook, paintPages } from './paint-pages.ts';
import { PictureStore } from './picture-store.ts';
import type { NewCanvas } from './scrolled-layer.ts';

/**
 * Each painting reads the session's state anew; what is held here between paintings is the cells
 * layer, the pictures for page headers and the fonts last seen. A change of the session shows only
 * once paint is called again.
 */
export class SheetPainter {
  readonly #session: SheetSession;
  readonly #newCanvas: NewCanvas;
  /**
   * For the headers of pages only; the objects of the sheet bring the store of the session's
   * drawings with them.
   */
  readonly #pictures: PictureStore;
  #cells: CellsLayer;
  /** The fonts by which the painted cells were measured. */
  #fonts: unknown;

  constructor(session: SheetSession, newCanvas: NewCanvas) {
    const { decode, pictureBytes } = session.options;
    this.#session = session;
    this.#newCanvas = newCanvas;
    this.#pictures = new PictureStore(decode, () => session.options.changed(), pictureBytes);
    this.#cells = new CellsLayer(newCanvas);
    this.#fonts = session.fonts;
  }

  /** The next painting begins anew. */
  forget(): void {
    this.#cells = new CellsLayer(this.#newCanvas);
  }

  paint(context: PaintContext): void {
    const session = this.#session;
    // Fonts are compared by identity, before anything is painted, so that cells measured by other
    // fonts aren't taken over. As this comes before the way out for chart sheets, a change made
    // while one is in front counts too.
    if (this.#fonts !== session.fonts) this.forget();
    this.#fonts = session.fonts;
    const { book, sheet, chart, size, options } = session;
    const colors = session.dark ? darkMarks : lightMarks;
    if (chart) {
      const geometry = session.geometry(sheet);
      // Geometry and color stand last, so they win over fields of the same name in the size or the
      // options.
      paintChartSheet(context, book, chart, { ...size, ...options, geometry, color: colors.desk });
      return;
    }
    const window = session.window();
    const objects = session.drawings.of(window.look, session.showsNotes);
    if (window.pages) paintPages(context, window, this.#pageLook(colors.desk));
    this.#cells.paintCells(context, window, objects?.background);
    const { references, copied } = session;
    // What belongs to one sheet is given only while that sheet is in front: circles and copied
    // ranges are empty lists elsewhere. The page plan is asked for only in the page break preview
    // and set breaks only in the normal view; in another mode both are undefined. Ranges of charts
    // are left out while something is typed.
    const marks = {
      selection: session.selection,
      references: session.typing ? references : [...references, ...chartRanges(session)],
      circled: session.circled === sheet.id ? invalidCells(book, sheet, options.locale) : [],
      target: session.target,
      array: activeArray(session)?.range,
      pages: sheet.view.mode === 'pageBreakPreview' ? session.pages().plan : undefined,
      breaks: sheet.view.mode === 'normal' ? setBreaks(book, sheet) : undefined,
      copied: copied?.isMarked && copied.sheet === sheet.id ? copied.ranges : [],
      typing: session.typing !== undefined,
    };
    // The order decides what covers what: objects lie over the marks, the edges of the selection
    // over the objects, and the signs come last.
    paintMarks(context, window, marks, colors);
    this.#cells.paintObjects(context, window, objects);
    paintEdges(context, window, marks.selection, colors);
    paintSigns(context, window, size.scale, colors);
  }

  #pageLook(background: string): PageLook {
    const { book, sheet, names, options } = this.#session;
    const { measure, locale } = options;
    // The plan's scale is in percent: 80 becomes 0.8 here.
    const header = {
      font: book.normalFont,
      colors: book.theme.colors,
      pictures: headerPictures(book, sheet),
      measure,
      scale: this.#session.pages().plan.scale / 100,
    };
    // The moment is taken at each painting of pages, and the sheet's own name replaces any field
    // called sheet before it.
    const fields = { ...names, ...printedMoment(locale), sheet: sheet.name };
    return { header, fields, pictures: this.#pictures, background };
  }
}
