// The new package: the workbook's own part, and those of its sheets, texts and looks.
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { tried } from '#legacy/shared/bytes.ts';
import { EmbeddedFiles } from '#legacy/shared/embedded-files.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { OldFile } from '#legacy/shared/old-file.ts';
import { PartRelations } from '#legacy/shared/part-relations.ts';
import { carryProperties } from '#legacy/shared/property-sets.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import { formulaText } from '#legacy/workbook/formula/formula-text.ts';
import { SheetDrawings } from '#legacy/workbook/objects/sheet-drawings.ts';
import { digitOf } from '#legacy/workbook/objects/sheet-grid.ts';
import type { BookSheet, OldBook } from '#legacy/workbook/read/book.ts';
import { SheetRecords } from '#legacy/workbook/read/sheet-records.ts';
import { partRecords } from '#legacy/workbook/records/biff-records.ts';
import { insertControls, type NewControl } from '#xlsx/edit/controls/insert-control.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { rangeText } from '#xlsx/model/address.ts';
import { parseXlsx, readWorkbook } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { writingChartCaches } from '#xlsx/save/workbook/chart-caches.ts';
import { sharedTexts } from './cells.ts';
import { workbookViews } from './custom-views.ts';
import { addOtherBooks } from './other-books.ts';
import { worksheet } from './sheet.ts';
import { Styles } from './styles.ts';
import { themeMarkup } from './theme.ts';

const types = 'application/vnd.openxmlformats-officedocument.spreadsheetml.';
const bookPart = 'xl/workbook.xml';
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

/** As bytes: a sheet's tree would take many times the room. */
const part = (markup: string) => new TextEncoder().encode(xmlHead + markup);

interface WrittenSheet extends BookSheet {
  readonly index: number;
  readonly relationship: string;
}

/**
 * The blank package supplies the starting parts, and the old book's content is staged over them.
 * Sheets are written before everything that sums them up: each gets the same Styles and LeftOut
 * objects, so the styles part, the workbook markup and its recalculation flag have to wait until
 * the last sheet is done. Chart values and form controls come last, because both work on a
 * finished package that is read back.
 */
export function writeWorkbook(
  book: OldBook,
  stream: Uint8Array,
  streams: Streams,
  blank: Uint8Array,
  leftOut: LeftOut,
  converted: OldFile['converted'],
): Uint8Array {
  const source = new OfficePackage(blank);
  const parts = new StagedParts(source);
  // The blank's own worksheets are cut from the workbook part first, so that only the sheets
  // written below are related to it. The filter yields a separate array, which the unlinking can't
  // disturb.
  for (const old of parts.relationships(bookPart).filter(({ type }) => type.endsWith('/worksheet'))) {
    parts.unlink(bookPart, new Set([old.id]));
  }
  const styles = new Styles(book);
  const files = new EmbeddedFiles(parts, 'xl', converted);
  const sheetDrawings = new SheetDrawings(book, parts, { streams, files }, leftOut);
  // The index is attached before macro sheets are filtered out, so it stays the position in
  // book.sheets, which names and the window refer to. With a macro sheet at 0, the first kept
  // sheet has index 1.
  const kept = book.sheets
    .map((sheet, index) => ({ ...sheet, index }))
    .filter(({ kind }) => kind !== 'macros');
  // If the front sheet was a macro sheet, or there is no window, the first kept sheet takes its
  // place. With no sheet kept, this is undefined.
  const front = kept.find(({ index }) => index === book.window?.front)?.index ?? kept[0]?.index;
  // Keyed by sheet name, since withControls meets the sheets again only after the package has been
  // parsed anew.
  const controls = new Map<string, readonly NewControl[]>();
  const sheets = kept.flatMap((sheet): WrittenSheet[] => {
    const isFrontTab = sheet.index === front;
    if (sheet.kind === 'chart') {
      // A chart sheet that yields no part name gets no tab either. What refers to its index later
      // finds no written sheet and is handled in place and definedNames.
      const name = tried(
        () => sheetDrawings.addChartSheet(partRecords(stream, sheet.at) ?? [], isFrontTab),
        () => leftOut.add('charts'),
      );
      return name ? [{ ...sheet, relationship: parts.relate(bookPart, 'chartsheet', name) }] : [];
    }
    // The callsMacro callback is there only if macros were already counted as left out when this
    // sheet's turn comes, so that count has to be made before the book is written.
    const records = new SheetRecords(
      stream,
      sheet.at,
      {
        ...book.context,
        sheet: sheet.index,
        ...(leftOut.count('macros') > 0 && { callsMacro: () => leftOut.add('macroFormulas') }),
      },
      () => leftOut.add('formulas'),
    );
    const relations = new PartRelations();
    // This has to run before the controls are looked up, which are found by the same records
    // object. The relations are shared with the worksheet markup, and can be stored only once the
    // sheet's part has a name.
    const drawings = sheetDrawings.add(records, relations);
    controls.set(sheet.name, sheetDrawings.controls.get(records) ?? []);
    const markup = worksheet(records, {
      book,
      styles,
      isFront: isFrontTab,
      relations,
      leftOut,
      drawings,
      filteredArea: filteredAreaOf(book, sheet.index),
      areaOf: name => areaOf(book, sheet.index, name),
    });
    // Each worksheet asks for the same name, so the name that comes back is the one to use from
    // here on.
    const name = parts.add('xl/worksheets/sheet1.xml', part(markup), `${types}worksheet+xml`);
    relations.store(parts, name);
    return [{ ...sheet, relationship: parts.relate(bookPart, 'worksheet', name) }];
  });
  if (book.texts.length > 0) {
    const name = parts.add('xl/sharedStrings.xml', part(sharedTexts(book)), `${types}sharedStrings+xml`);
    parts.relate(bookPart, 'sharedStrings', name);
  }
  parts.take('xl/styles.xml', part(styles.written()));
  carryProperties(streams, parts);
  const themePart = parts.related(bookPart, 'theme');
  if (themePart) {
    // The usual theme is read from the untouched blank, and themeMarkup gets it together with the
    // old book's theme.
    const usual = new TextDecoder().decode(source.bytes(themePart));
    parts.take(themePart, new TextEncoder().encode(themeMarkup(book.theme, usual)));
  }
  // Formulas name other workbooks by their number in the list of external references, [1] being
  // the first, so the order of these ids has to be kept.
  const otherBooks = addOtherBooks(book.links, parts).map(name =>
    parts.relate(bookPart, 'externalLink', name),
  );
  parts.take(bookPart, part(workbookMarkup(book, sheets, otherBooks, leftOut)));
  const made = withChartValues(changedPackage(source, parts)).toBytesView().slice();
  return withControls(made, controls, digitOf(book.fonts[0]), leftOut);
}

/** Each control stands in several parts, which those who edit workbooks know how to make. */
function withControls(
  made: Uint8Array,
  controls: ReadonlyMap<string, readonly NewControl[]>,
  digitWidth: number,
  leftOut: LeftOut,
): Uint8Array {
  // Without controls the bytes go back as they are, which spares a full parse and save.
  if ([...controls.values()].every(list => list.length === 0)) return made;
  const editor = new WorkbookEditor(parseXlsx(made), { digitWidth });
  for (const sheet of editor.book.sheets) {
    const list = controls.get(sheet.name) ?? [];
    const { protection } = sheet;
    // Each sheet is tried by itself: a failure costs only the controls of that sheet, and its
    // whole list is counted as left out. Protection is lifted for the insertion and put back
    // within the same transaction.
    tried(
      () =>
        editor.transact('', () => {
          if (protection) editor.changeSheet(sheet, { protection: undefined });
          insertControls(editor, sheet, '', list);
          if (protection) editor.changeSheet(sheet, { protection });
        }),
      () => leftOut.add('objects', list.length),
    );
  }
  return saveWorkbook(editor.book, editor.saved);
}

/** Charts keep the values of their cells, for programs that don't look into these. */
function withChartValues(made: OfficePackage): OfficePackage {
  if (!made.partNames().some(name => name.startsWith('xl/charts/'))) return made;
  const parts = new StagedParts(made);
  const workbook = readWorkbook(made);
  tried(() => {
    // The body is empty on purpose: going through the generator is what drives its work to the
    // end. Should it throw midway, the parts staged until then are still packed below.
    for (const _ of writingChartCaches(parts, workbook, workbook.sheets));
  });
  return changedPackage(made, parts);
}

function workbookMarkup(
  book: OldBook,
  sheets: readonly WrittenSheet[],
  otherBooks: readonly string[],
  leftOut: LeftOut,
): string {
  const { window, protection } = book;
  // Turns an index of the old book into a position among the written sheets. With a macro sheet at
  // 0 and worksheets at 1 and 2, index 2 becomes position 1. An index that is undefined or was not
  // written gives 0, the first tab.
  const place = (index: number | undefined) =>
    Math.max(
      sheets.findIndex(sheet => sheet.index === index),
      0,
    );
  // Values equal to the format's defaults become undefined and are left out, such as a tab ratio
  // of 600 or a first or active tab at position 0.
  const view = attributes({
    showSheetTabs: window?.hidesTabs ? 0 : undefined,
    xWindow: 0,
    yWindow: 0,
    windowWidth: 28_800,
    windowHeight: 15_000,
    tabRatio: window && window.tabRatio !== 600 ? window.tabRatio : undefined,
    firstSheet: place(window?.firstTab) || undefined,
    activeTab: place(window?.front) || undefined,
  });
  // The hash is written as at least four hexadecimal digits, so 0x1ab becomes 01AB. A hash of zero
  // counts as no password. If nothing is set, the text is empty and the element is dropped below.
  const guard = attributes({
    workbookPassword: protection?.hash
      ? protection.hash.toString(16).toUpperCase().padStart(4, '0')
      : undefined,
    lockStructure: protection?.structure,
    lockWindows: protection?.windows,
  });
  const calculation = attributes({
    fullPrecision: book.fullPrecision ? undefined : 0,
    // Calls of macros, which are left behind, would lose their values.
    fullCalcOnLoad: !book.isCalculated && leftOut.count('macroFormulas') === 0,
  });
  // Sheet ids count from 1 in the order of the written tabs, chart sheets included. The custom
  // views below name their front sheet by the same number, as place plus one.
  const tabs = sheets.map(({ name, state, relationship }, index) => {
    const values = attributes({ sheetId: index + 1, state: state === 'visible' ? undefined : state });
    return `<sheet name="${escapeXml(escapedText(name))}"${values} r:id="${relationship}"/>`;
  });
  // The schema fixes the order of these elements, so a new one has to go in at its own place.
  return [
    '<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">',
    `<workbookPr${attributes({ date1904: book.date1904 })}/>`,
    guard && `<workbookProtection${guard}/>`,
    `<bookViews><workbookView${view}/></bookViews>`,
    `<sheets>${tabs.join('')}</sheets>`,
    otherBooks.length > 0
      ? `<externalReferences>${otherBooks.map(id => `<externalReference r:id="${id}"/>`).join('')}</externalReferences>`
      : '',
    definedNames(book, sheets, leftOut),
    `<calcPr calcId="191029"${calculation}/>`,
    book.shownCells ? `<oleSize ref="${rangeText(book.shownCells)}"/>` : '',
    workbookViews(book.views, ({ front }) => place(front) + 1),
    '</workbook>',
  ].join('');
}

/** A hidden name tells the list that a sheet's AutoFilter is on. */
function filteredAreaOf(book: OldBook, index: number): string | undefined {
  // Only a plain area of two corners such as A1:C20 passes. Whole columns, single cells and lists
  // of areas give undefined.
  const area = areaOf(book, index, '_xlnm._filterdatabase');
  return area && /^[A-Z]+\d+:[A-Z]+\d+$/.test(area) ? area : undefined;
}

/** What a name of that sheet stands for, without the sheet. */
function areaOf({ names, context }: OldBook, index: number, wanted: string): string | undefined {
  // Only names that belong to this very sheet match, not those of the whole workbook. The wanted
  // name must come in lower case, as only the stored one is converted.
  const name = names.find(({ name, sheet }) => sheet === index && name.toLowerCase() === wanted);
  const text = name && tried(() => formulaText(name.rgce, name.rgcb, context));
  // Sheet1!$A$1:$C$9 becomes A1:C9. Without an exclamation mark the search gives -1, so the cut
  // starts at 0 and the text stays whole.
  return text?.slice(text.lastIndexOf('!') + 1).replaceAll('$', '');
}

/** Names of functions that were new to the old workbook are no names. */
const standsForFunction = /^_xl(?:fn|ws|pm)\./i;

/** Left behind by sheets that went elsewhere, such names belong to none: Excel takes the workbook for damaged. */
const isOfSheet = /^_xlnm\.(?:Print_Area|Print_Titles|_FilterDatabase)$/;

function definedNames(book: OldBook, sheets: readonly WrittenSheet[], leftOut: LeftOut): string {
  const taken = new Set<string>();
  const elements = book.names.flatMap(({ name, sheet, hidden, isFunction, rgce, rgcb }) => {
    // Undefined means a name of the whole workbook, and -1 one whose sheet was not written. The
    // file counts tabs from 0 as written, while the formula's context below still takes the old
    // index.
    const localSheetId = sheet === undefined ? undefined : sheets.findIndex(({ index }) => index === sheet);
    // The same name may stand once for the workbook and once for each sheet, but case makes no
    // difference: Tax and TAX on one sheet share a key, and the first wins.
    const key = `${localSheetId} ${name.toLowerCase()}`;
    const isGone = name === '' || localSheetId === -1 || rgce.length === 0 || taken.has(key);
    if (isGone || isFunction || standsForFunction.test(name)) return [];
    if (localSheetId === undefined && isOfSheet.test(name)) return [];
    // Taken before the formula is turned into text, so a later duplicate doesn't step in for a
    // name whose formula fails.
    taken.add(key);
    // Relative references count from the first cell, round the whole new sheet.
    const base = { base: { row: 0, col: 0 }, rows: 1_048_576, cols: 16_384 };
    const text = tried(
      () => formulaText(rgce, rgcb, sheet === undefined ? book.context : { ...book.context, sheet }, base),
      () => leftOut.add('names'),
    );
    if (text === undefined) return [];
    const values = attributes({ localSheetId, hidden });
    return [
      `<definedName name="${escapeXml(escapedText(name))}"${values}>${escapeText(escapedText(text))}</definedName>`,
    ];
  });
  return elements.length > 0 ? `<definedNames>${elements.join('')}</definedNames>` : '';
}
