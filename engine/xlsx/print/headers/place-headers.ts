// Headers and footers where they stand on a page.
import { picturePrimitives } from '#painting/shapes/picture-primitives.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { PageSetup } from '#xlsx/print/page-setup.ts';
import {
  type HeaderFields,
  type HeaderKind,
  type HeaderPiece,
  headerLines,
  type Section,
  splitHeaderFooter,
  variantOf,
} from './header-codes.ts';
import { type HeaderPicture, type HeaderPictures, headerPictures, pictureKey } from './header-pictures.ts';

/**
 * What the texts take from the book and the sheet; page numbers, names and dates come separately
 * as fields.
 */
export interface HeaderLook {
  readonly font: CellFont;
  readonly colors: readonly string[];
  readonly pictures: HeaderPictures;
  readonly measure: TextMeasurer;
  /** That of the page's cells. */
  readonly scale: number;
}

/** That of a sheet of any kind; `scale` is the one of its cells. */
export const headerLook = (
  book: Workbook,
  sheet: Pick<Sheet, 'part'>,
  measure: TextMeasurer,
  scale = 1,
): HeaderLook => ({
  font: book.normalFont,
  colors: book.theme.colors,
  pictures: headerPictures(book, sheet),
  measure,
  scale,
});

/** What of a page's setup headers and footers go by. */
export type HeaderPage = Pick<PageSetup, 'paper' | 'margins' | 'headerFooter'>;

export const headerSections: readonly Section[] = ['left', 'center', 'right'];
/**
 * Height of a line for each point of font size: 1 above the baseline and 0.22 below it, which has
 * to agree with the 0.22 in `placeLines`.
 */
const lineRatio = 1.22;

/** Both texts of a page in points; a header grows down from its margin, a footer up. */
export function headerFooterPrimitives(
  setup: HeaderPage,
  look: HeaderLook,
  fields: HeaderFields,
  isFirst: boolean,
): Primitive[] {
  const { headerFooter } = setup;
  // Even or odd goes by the printed number, but being first is told separately, as numbering may
  // start at another page than 1.
  const variant = variantOf(headerFooter, fields.page, isFirst);
  return (['Header', 'Footer'] as const).flatMap(kind => {
    const parts = splitHeaderFooter(headerFooter[`${variant}${kind}`]);
    return headerSections.flatMap(section => {
      // A picture needs its "&G" in the text, so a part without text draws none even if the
      // drawing holds one for this place.
      if (!parts[section]) return [];
      const scale = headerFooter.scaleWithDoc ? look.scale : 1;
      // The scale put in last replaces that of the look, so fonts and pictures follow the cells
      // only where the setup asks for it.
      const lines = headerLines(parts[section], { ...look, scale }, fields);
      const picture = look.pictures.get(pictureKey(section, kind, variant));
      return placeLines(lines, {
        kind,
        section,
        setup,
        measure: look.measure,
        scale,
        picture,
        font: look.font,
      });
    });
  });
}

interface Place {
  readonly kind: HeaderKind;
  readonly section: Section;
  readonly setup: HeaderPage;
  readonly measure: TextMeasurer;
  readonly scale: number;
  readonly picture: HeaderPicture | undefined;
  readonly font: CellFont;
}

/**
 * Measures all lines before placing any, since a footer can start only when its whole height is
 * known.
 */
function placeLines(lines: readonly HeaderPiece[][], place: Place): Primitive[] {
  const { kind, section, setup, measure, scale, picture, font } = place;
  const sizeOf = (piece: HeaderPiece): Pick<Box, 'width' | 'height'> =>
    piece === 'picture'
      ? { width: (picture?.width ?? 0) * scale, height: (picture?.height ?? 0) * scale }
      : { width: measure.measure(piece.text, piece.font), height: piece.font.size * lineRatio };
  // Among several lines, an empty one still takes the height of the usual font, 13.42 for size 11
  // at scale 1. A single line is as high as its highest piece.
  const heights = lines.map(line =>
    Math.max(
      lines.length > 1 ? font.size * scale * lineRatio : 0,
      ...line.map(piece => sizeOf(piece).height),
    ),
  );
  const total = heights.reduce((sum, height) => sum + height, 0);
  const { left, right } = headerSides(setup);
  // Starts at the upper edge of the block, and each line adds its height before it is placed. On
  // paper 792 high with a footer margin of 36, two lines of 13.42 start at 729.16 and end at 756.
  let bottom = kind === 'Header' ? setup.margins.header : setup.paper.height - setup.margins.footer - total;
  return lines.flatMap((line, index) => {
    const width = line.reduce((sum, piece) => sum + sizeOf(piece).width, 0);
    bottom += heights[index];
    const texts = line.flatMap(piece => (piece === 'picture' ? [] : [piece.font.size]));
    // The largest text sets the baseline for the whole line, so that pieces of different sizes
    // stand level.
    const baseline = bottom - 0.22 * Math.max(0, ...texts);
    // Nothing is wrapped or cut here: a long text runs past its side or into the next part.
    let x = { left, center: (left + right - width) / 2, right: right - width }[section];
    return line.flatMap((piece): readonly Primitive[] => {
      const at = x;
      const size = sizeOf(piece);
      x += size.width;
      if (piece !== 'picture') {
        // The y axis points down, so raised text is subtracted.
        return [{ kind: 'text', x: at, y: baseline - piece.raise, text: piece.text, font: piece.font }];
      }
      // Pictures stand on the bottom of the line, not on the baseline. "&G" without a picture
      // draws nothing and has no width.
      return picture ? picturePrimitives(picture, { x: at, y: bottom - size.height, ...size }) : [];
    });
  });
}

/** Between which places of the page headers and footers stand, in points. */
export function headerSides({ headerFooter, paper, margins }: HeaderPage): { left: number; right: number } {
  // Without alignment to the margins, both sides keep a fixed 0.7 inches, 50.4 points.
  const [left, right] = headerFooter.alignWithMargins ? [margins.left, margins.right] : [0.7 * 72, 0.7 * 72];
  return { left, right: paper.width - right };
}
