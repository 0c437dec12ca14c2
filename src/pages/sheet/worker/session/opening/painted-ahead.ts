// A worker that waits for a workbook paints an empty one that nobody sees: new canvases, fonts that never drew a letter and
// code that never ran make up most of the time until the first picture of a small workbook.
import { addFontFaces, pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { SheetPainter } from '#pages/sheet/worker/painting/sheet-painter.ts';
import {
  type SessionWriting,
  SheetSession,
  type WindowSize,
} from '#pages/sheet/worker/session/sheet-session.ts';
import { sheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { emptyWorkbook } from '#xlsx/embedded/empty-workbook.ts';
import { firstFaces } from './first-faces.ts';

export interface Preparation {
  readonly faces: readonly FontFaceAddress[];
  readonly writing: SessionWriting;
  /** How large the window's canvas will probably be. */
  readonly size: WindowSize;
}

const letters = 'The quick brown fox jumps over the lazy dog';

/**
 * Leaves the canvas white, and answers the one on which the session painted the cells: whoever needs another of that size
 * can have it. `isNeeded` says after the wait for fonts whether the worker still has nothing else to do.
 */
export async function paintAhead(
  canvas: OffscreenCanvas,
  { faces, writing, size }: Preparation,
  isNeeded: () => boolean,
): Promise<OffscreenCanvas | undefined> {
  const book = emptyWorkbook('Sheet1');
  await addFontFaces([...firstFaces(faces, book)]);
  if (!isNeeded()) return undefined;
  let cells: OffscreenCanvas | undefined;
  const session = new SheetSession(book, {
    measure: pageMeasurer(),
    ...writing,
    readOnly: false,
    decode: () => Promise.reject(new Error('An empty workbook has no pictures')),
    changed: () => {},
  });
  session.size = size;
  const [{ id }] = book.sheets;
  for (const [row, text] of [letters, letters.toUpperCase(), '1234567.89'].entries())
    setInput(session.editor, id, row + 1, 1, text);
  sheetState(session);
  Object.assign(canvas, { width: size.width, height: size.height });
  const context = canvas.getContext('2d', { alpha: false })!;
  const painter = new SheetPainter(session, (...size) => (cells = new OffscreenCanvas(...size)));
  painter.paint(context as unknown as PaintContext);
  // Browsers draw a picture only when somebody looks at it.
  context.getImageData(0, 0, 1, 1);
  context.fillStyle = '#FFFFFF';
  context.fillRect(0, 0, size.width, size.height);
  return cells;
}
