// The workbook as a web page, with what lies over its cells as pictures.
import { pictureOf } from '#pages/sheet/objects/pictures/selected-picture.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { Box } from '#types/scene.ts';
import { pixelsPerPoint, pointsPerPixel } from '#types/units.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { PagePicture } from '#xlsx/web-page/sheet-page.ts';
import { webPage } from '#xlsx/web-page/web-page.ts';

/**
 * `main` is the text of the main file. `files` holds both what `webPage` wrote beside it and the
 * PNG pictures made here.
 */
export interface WrittenWebPage {
  readonly main: string;
  /** Those of the folder beside it, by their names. */
  readonly files: Readonly<Record<string, string | Uint8Array>>;
}

/**
 * Places and sizes change alike, so a picture keeps its proportions.
 */
const inPixels = ({ x, y, width, height }: Box): Box => ({
  x: x * pixelsPerPoint,
  y: y * pixelsPerPoint,
  width: width * pixelsPerPoint,
  height: height * pixelsPerPoint,
});

/** `file` is the name of the main file. */
export async function workbookAsWebPage(session: SheetSession, file: string): Promise<WrittenWebPage> {
  const { book, options } = session;
  const { locale, measure } = options;
  // Shared by all sheets, because names are numbered by how many pictures it holds already. With
  // two objects on the first visible sheet and one on the second, the latter gets `image003.png`.
  const images: Record<string, Uint8Array> = {};
  const pictures = new Map<number, readonly PagePicture[]>();
  for (const sheet of book.sheets.filter(({ state }) => state === 'visible')) {
    const places = { geometry: session.geometry(sheet), pointsPerUnit: pointsPerPixel };
    const own: PagePicture[] = [];
    for (const object of sheetObjects(book, sheet, { ...places, measure, locale })) {
      // One object after the other: the number is taken after this wait, and the picture is stored
      // after another. Objects handled at once could count the same number and overwrite each
      // other.
      const { picture, box } = await pictureOf(session, [object]);
      const name = `image${String(Object.keys(images).length + 1).padStart(3, '0')}.png`;
      images[name] = new Uint8Array(await picture.arrayBuffer());
      own.push({ file: name, box: inPixels(box) });
    }
    pictures.set(sheet.id, own);
  }
  const { main, files } = webPage(book, {
    file,
    locale,
    text: { date1904: book.date1904, locale, builtinDateLocale: locale },
    geometry: sheet => session.geometry(sheet),
    // Sheets that aren't visible were passed over above and have no entry.
    pictures: ({ id }: Sheet) => pictures.get(id) ?? [],
  });
  return { main, files: { ...files, ...images } };
}
