// Page setup of the sheet in front.
import type { HeaderPlace } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import {
  formatHeaderPicture,
  type HeaderPictureChange,
  headerPictureAt,
  type NewHeaderPicture,
  placeHeaderPicture as placePicture,
} from '#xlsx/edit/page-setup/place-header-picture.ts';
import { type ChartSetupPatch, updateChartSetup } from '#xlsx/edit/page-setup/update-chart-setup.ts';
import { absoluteRange, updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import type { ViewMode } from '#xlsx/model/sheet.ts';
import { type ChartPage, chartPage } from '#xlsx/print/chart-sheet-page.ts';
import {
  type HeaderCode,
  joinHeaderFooter,
  type Section,
  splitHeaderFooter,
  storedFields,
} from '#xlsx/print/headers/header-codes.ts';
import { type PageSetup, readPageSetup } from '#xlsx/print/page-setup.ts';

/** A part of a header or footer as a person typed it. */
export function editHeader(
  { editor, sheet }: Pick<SheetSession, 'editor' | 'sheet'>,
  { name, section }: Pick<HeaderPlace, 'name' | 'section'>,
  text: string,
): void {
  const { headerFooter } = readPageSetup(editor.book, sheet);
  // The stored text holds left, center and right in one string, so it is split, the one section
  // replaced and all joined again. Writing the typed text alone would lose the other two sections.
  const parts = { ...splitHeaderFooter(headerFooter[name]), [section]: storedFields(text) };
  const label = name.endsWith('Header') ? tr('Header') : tr('Footer');
  updatePageSetup(editor, sheet, { headerFooter: { [name]: joinHeaderFooter(parts) } }, label);
}

/** What the dialog begins with; areas and titles are references as a person types them. */
export interface AskedPageSetup {
  readonly setup: PageSetup;
  readonly sheet: string;
  readonly file: string;
  /**
   * Several print areas are joined by commas; the text is empty where none is set.
   */
  readonly areas: string;
  /**
   * Empty when no rows repeat, and likewise for the columns below.
   */
  readonly repeatedRows: string;
  readonly repeatedColumns: string;
}

/** Without a picture, the one that stands there goes. */
export const placeHeaderPicture = (
  { editor, sheet }: SheetSession,
  name: HeaderCode,
  section: Section,
  picture?: NewHeaderPicture,
): void => placePicture(editor, sheet, name, section, picture);

/**
 * The order here is also the order in which headerPicturesToAsk lists the pictures.
 */
const headerCodes = [
  'oddHeader',
  'oddFooter',
  'firstHeader',
  'firstFooter',
  'evenHeader',
  'evenFooter',
] as const;

/**
 * Nothing is optional here, unlike in a change: a picture that isn't cropped carries a crop of
 * four zeros.
 */
export interface PlacedHeaderPicture extends Required<HeaderPictureChange> {
  readonly name: HeaderCode;
  readonly section: Section;
}

export interface AskedHeaderPictures {
  readonly pictures: readonly PlacedHeaderPicture[];
  readonly paper: PageSetup['paper'];
  /** Between the margins. */
  readonly width: number;
}

/**
 * Looks through six codes with three sections each, 18 places in all. A place without a picture
 * adds no entry, so the list may be empty.
 */
export function headerPicturesToAsk({ book, sheet }: SheetSession): AskedHeaderPictures {
  const { paper, margins } = readPageSetup(book, sheet);
  const none = { left: 0, top: 0, right: 0, bottom: 0 };
  const pictures = headerCodes.flatMap(name =>
    (['left', 'center', 'right'] as const).flatMap(section => {
      const found = headerPictureAt(book, sheet, name, section);
      return found
        ? [{ name, section, width: found.width, height: found.height, crop: found.crop ?? none }]
        : [];
    }),
  );
  // Paper width less both side margins: 8.5 with margins of 0.7 each leaves 7.1.
  return { pictures, paper, width: paper.width - margins.left - margins.right };
}

export const resizeHeaderPicture = (
  { editor, sheet }: SheetSession,
  name: HeaderCode,
  section: Section,
  change: HeaderPictureChange,
): void => formatHeaderPicture(editor, sheet, name, section, change);

/**
 * Title rows and columns are kept only as a first and last line. To be written as references they
 * are stretched over the full sheet: rows 1 to 3 become a range from column 1 to lastColumn.
 */
export function pageSetupToAsk({ editor, sheet, names }: SheetSession): AskedPageSetup {
  const setup = readPageSetup(editor.book, sheet);
  const { printArea, titleRows: rows, titleColumns: columns } = setup;
  return {
    setup,
    sheet: sheet.name,
    file: names.file,
    areas: printArea.map(absoluteRange).join(','),
    repeatedRows: rows
      ? absoluteRange({ top: rows.first, bottom: rows.last, left: 1, right: lastColumn })
      : '',
    repeatedColumns: columns
      ? absoluteRange({ top: 1, bottom: lastRow, left: columns.first, right: columns.last })
      : '',
  };
}

/** The same for the chart sheet in front. */
export interface AskedChartSetup {
  readonly setup: ChartPage;
  readonly sheet: string;
  readonly file: string;
}

export function chartSetupToAsk({ book, chart, names }: SheetSession): AskedChartSetup {
  // Reading the setup needs a chart sheet in front and throws without one, whereas setUpChartSheet
  // then does nothing.
  if (!chart) throw new Error('No chart sheet is in front');
  return { setup: chartPage(book, chart), sheet: chart.name, file: names.file };
}

export function setUpChartSheet({ editor, chart }: SheetSession, patch: ChartSetupPatch): void {
  if (chart) updateChartSetup(editor, chart, patch);
}

/** Each way of looking at a sheet brings its own zoom back. */
export function viewAs({ editor, sheet }: SheetSession, mode: ViewMode): void {
  const { view } = sheet;
  // The zoom in use is filed under the mode being left before the new mode is looked up. Leaving
  // one mode at 120 for another last seen at 80 stores 120 and shows 80. A mode with no stored
  // zoom goes on with 120, and choosing the present mode again keeps its zoom.
  const zooms = { ...view.zooms, [view.mode]: view.zoom };
  // Mode, stored zooms and zoom go into a single change, so the view never has the new mode with
  // the old mode's zoom.
  editor.changeView(sheet, { mode, zooms, zoom: zooms[mode] ?? view.zoom });
}
