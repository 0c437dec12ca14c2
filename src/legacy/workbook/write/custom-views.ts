// Custom views: what the sheets of a workbook look like under a name. Hidden names beside them tell their hidden lines and
// printed areas, and come over with all other names.
import { escapeXml } from '#core/xml/entities.ts';
import { f64, guidText, tried, u16, u32 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { OldBook, OldView } from '#legacy/workbook/read/book.ts';
import { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import type { StoredView } from '#legacy/workbook/records/biff-records.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { autoFilter } from './filters.ts';
import { viewPageElements } from './page.ts';
import { selections } from './view.ts';

/** The options of a sheet's view, by their bits. */
const option = {
  breaks: 1,
  formulas: 2,
  gridLines: 4,
  headings: 8,
  outline: 0x10,
  zeros: 0x20,
  fitsPage: 0x400,
  filterButtons: 0x4000,
  frozen: 0x8000,
} as const;

/** `front` gives the number of the sheet that a view has in front. */
export function workbookViews(views: readonly OldView[], front: (view: OldView) => number): string {
  const elements = views.map(view => {
    const values = attributes({
      guid: view.id,
      personalView: view.isPersonal,
      maximized: 1,
      windowWidth: 1920,
      windowHeight: 1080,
      activeSheetId: front(view),
    });
    return `<customWorkbookView name="${escapeXml(escapedText(view.name))}"${values}/>`;
  });
  return elements.length > 0 ? `<customWorkbookViews>${elements.join('')}</customWorkbookViews>` : '';
}

/** The part of hidden names that belong to a view. */
const stemOf = (id: string) => `z_${id.slice(1, -1).replaceAll('-', '_')}_.wvu.`.toLowerCase();

/** `areaOf` gives the cells that a name of the sheet stands for, by its name in small letters. */
export function sheetViewsByName(
  stored: readonly StoredView[],
  { views }: Pick<OldBook, 'views'>,
  areaOf: (name: string) => string | undefined,
): string {
  const elements = stored.flatMap(view => {
    const id = guidText(view.begin, 0);
    // What the workbook doesn't name, nobody can ask for.
    const isKnown = views.some(each => each.id === id);
    return (isKnown && tried(() => viewMarkup(view, id, areaOf))) || [];
  });
  return elements.length > 0 ? `<customSheetViews>${elements.join('')}</customSheetViews>` : '';
}

function viewMarkup(
  { begin, records }: StoredView,
  id: string,
  areaOf: (name: string) => string | undefined,
): string {
  const part = new PartRecords(records);
  const flags = u32(begin, 32);
  const has = (bit: number) => (flags & bit) !== 0;
  const [scale, top, left] = [u32(begin, 20), u16(begin, 36), u16(begin, 40)];
  const named = (name: string) => areaOf(stemOf(id) + name);
  const area = named('filterdata');
  const filter = autoFilter(part, /^[A-Z]+\d+:[A-Z]+\d+$/.test(area ?? '') ? area : undefined);
  const values = attributes({
    guid: id,
    scale: scale === 100 || scale < 10 || scale > 400 ? undefined : scale,
    showPageBreaks: has(option.breaks),
    showFormulas: has(option.formulas),
    showGridLines: has(option.gridLines) ? undefined : 0,
    showRowCol: has(option.headings) ? undefined : 0,
    outlineSymbols: has(option.outline) ? undefined : 0,
    zeroValues: has(option.zeros) ? undefined : 0,
    fitToPage: has(option.fitsPage),
    printArea: named('printarea') !== undefined,
    showAutoFilter: has(option.filterButtons) && filter !== '',
    hiddenRows: named('rows') !== undefined,
    hiddenColumns: named('cols') !== undefined,
    topLeftCell: top > 0 || left > 0 ? cellAddress(top + 1, left + 1) : undefined,
  });
  const pane = has(option.frozen) ? frozenPane(begin) : { markup: '', names: ['topLeft'] as const };
  const page = viewPageElements(part)
    .map(write => tried(write) ?? '')
    .join('');
  const content = pane.markup + selections(part, pane.names) + page + filter;
  return `<customSheetView${values}>${content}</customSheetView>`;
}

function frozenPane(begin: Uint8Array) {
  const [columns, rows] = [Math.round(f64(begin, 44)), Math.round(f64(begin, 52))];
  if (!(columns > 0 || rows > 0)) return { markup: '', names: ['topLeft'] as const };
  const first = (at: number, usual: number) => (u16(begin, at) === 0xffff ? usual : u16(begin, at));
  const active = columns > 0 ? (rows > 0 ? 'bottomRight' : 'topRight') : 'bottomLeft';
  const values = attributes({
    xSplit: columns || undefined,
    ySplit: rows || undefined,
    topLeftCell: cellAddress(first(62, rows) + 1, first(60, columns) + 1),
    activePane: active,
    state: 'frozen',
  });
  return { markup: `<pane${values}/>`, names: ['topLeft', active] as const };
}
