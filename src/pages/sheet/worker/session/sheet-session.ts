// One open workbook with its window: the editor, the sheet in front, what is selected and where it is scrolled to. It
// runs in a worker, knows no page, and does everything in the order in which it is asked.

import type { DocumentProperties } from '#core/document-properties/package-properties.ts';
import { ContrastWatch } from '#pages/sheet/checks/contrast-watch.ts';
import { HeardSteps } from '#pages/sheet/formulas/links/heard-steps.ts';
import type { OuterChart, OuterVersion } from '#pages/sheet/objects/charts/outer-chart.ts';
import { ObjectSelection } from '#pages/sheet/objects/object-selection.ts';
import { outlineMargin } from '#pages/sheet/outline/group-signs.ts';
import { maySelect } from '#pages/sheet/protection/may-select.ts';
import { type Ground, withOpenCell } from '#pages/sheet/selection/moves.ts';
import {
  amongMerges,
  type GridSelection,
  selectedCell,
  selectedRange,
} from '#pages/sheet/selection/selection.ts';
import type { SelectionMode } from '#pages/sheet/selection/selection-mode.ts';
import type { Afterwards } from '#pages/sheet/worker/actions/clipboard/afterwards.ts';
import type { MarkedRange } from '#pages/sheet/worker/painting/paint-marks.ts';
import type { DecodePicture } from '#pages/sheet/worker/painting/picture-store.ts';
import { SheetDrawings } from '#pages/sheet/worker/painting/sheet-drawings.ts';
import { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import { SplitAxis } from '#pages/sheet/worker/window/split-axis.ts';
import { type Split, twipSize } from '#pages/sheet/worker/window/split-bars.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { WatchedCell } from '#xlsx/calculation/audit/watched-cells.ts';
import type { RowsRead } from '#xlsx/calculation/calculator.ts';
import { type CellLook, lookFor } from '#xlsx/display/cell-text.ts';
import type { CopiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import type { Selection, Step } from '#xlsx/edit/history/history.ts';
import { refitChangedRows } from '#xlsx/edit/lines/fitting/refit-rows.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { lineHeight } from '#xlsx/grid/geometry/row-heights.ts';
import { digitWidth, type SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { screenLook } from '#xlsx/grid/sheet-look.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import type { PlaceHistory } from '#xlsx/model/place-changes.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { tabsInOrder } from '#xlsx/model/tabs.ts';
import { macroSheet, type OtherSheet, type Workbook } from '#xlsx/model/workbook.ts';
import type { PageGrid } from '#xlsx/print/page-grid.ts';
import { firstSheet } from '#xlsx/read/empty-sheet.ts';
import { type CopiedArea, copiedAfterChange } from './copied-area.ts';
import type { Done, LongWork } from './requests/long-work.ts';
import { lastRowLeft, type SeenPlace, SeenPlaces } from './seen-places.ts';
import { SheetGeometries } from './sheet-geometries.ts';
import { SheetPages } from './sheet-pages.ts';

/** How the person writes numbers, dates and formulas. */
export interface SessionWriting {
  /** The region, as a BCP 47 tag. */
  readonly locale: string;
  /** The language of functions; English without one. */
  readonly formulaLanguage?: string;
}

export interface SessionOptions extends SessionWriting {
  readonly measure: TextMeasurer;
  readonly readOnly: boolean;
  readonly decode: DecodePicture;
  /** What all decoded pictures may take; without it, as much as there are. */
  readonly pictureBytes?: () => number;
  /** Something that the window shows has changed. */
  readonly changed: () => void;
  /** So long the window waits for a change, in milliseconds, before it goes on beside it. */
  readonly sliceMs?: number;
}

/** In device pixels; `scale` is their number for one CSS pixel. */
export interface WindowSize {
  readonly width: number;
  readonly height: number;
  readonly scale: number;
}

export class SheetSession {
  readonly editor: WorkbookEditor;
  /** As the file was read; its package holds the stored form of what stayed. */
  readonly opened: Workbook;
  options: SessionOptions;
  readonly drawings: SheetDrawings;
  size: WindowSize = { width: 0, height: 0, scale: 1 };
  dark = false;
  /** The first rows show while the others are read: they can be selected, and take what `enterEarly` runs. */
  reading: LongWork | undefined;
  #entersEarly = false;
  /** Another record once fonts came or went: whatever was painted or measured before is old. */
  fonts: object = {};
  /** Rises with every change of the content. */
  generation = 0;
  /** Marks that belong to what the person does right now. */
  references: readonly MarkedRange[] = [];
  target: Range | undefined;
  /** While a formula is typed: the last of the sheets whose cells it names at once, from the one in front on. */
  spanEnd: number | undefined;
  /** How the target came about, where keys named it for a formula. */
  pointed: GridSelection | undefined;
  copied: CopiedArea | undefined;
  /** The last step by which cut cells came from another workbook, or went there. */
  moveBetweenBooks: Step | undefined;
  /** The last step can be had in another way, until something else is done. */
  afterwards: Afterwards | undefined;
  /** What a person has to agree to before it is done. */
  question: { readonly kind: 'replace'; readonly go: () => Done } | undefined;
  /** The look that the next selected cells get; with `stays`, all those after them too. */
  painter: { readonly cells: CopiedCells; readonly taken: number; readonly stays: boolean } | undefined;
  /** A change that takes a while is under way. */
  work: LongWork | undefined;
  /** The cell into which somebody types. */
  typing: (Position & { readonly sheet: number }) | undefined;
  /** The sheet that an open dialog is about, while cells are pointed at for it. */
  pointingFrom: number | undefined;
  outerChart: OuterChart | undefined;
  toldOuter: OuterVersion | undefined;
  /** How keys and clicks select, while a key has changed it. */
  mode: SelectionMode | undefined;
  /** The End key was pressed: the next key goes to an end. */
  ending = false;
  readonly objects = new ObjectSelection();
  readonly contrast = new ContrastWatch();
  /** All notes show, whether they are under the pointer or not. */
  showsNotes = false;
  watched: readonly WatchedCell[] = [];
  /** The sheet on which entries are circled that their rules don't take. */
  circled: number | undefined;
  /** By the part of a link: how far its workbook was when this one first heard of it. Older versions mean that. */
  readonly firstFollowed = new Map<string, string>();
  readonly heardSteps = new HeardSteps();
  /** What other workbooks know this one by while nothing has moved in it since it was opened. */
  readonly openedPlaces = crypto.randomUUID() as string;
  /** Changes of places up to which other workbooks were told. */
  readonly toldPlaces = new Map<string, PlaceHistory | undefined>();
  /** The version up to which the files were read that its formulas name. */
  linksRead: Workbook;
  /** What headers, footers and formulas call the document. */
  names = { file: '', path: '' };
  /** Adds what the last save wrote to what the workbook says of itself. */
  told = (properties: DocumentProperties): DocumentProperties => properties;
  /** Where a row of entries with Tab began: Enter leads back below it. */
  tabStart: Position | undefined;
  #worksheet = 0;
  #repeated: { readonly again: () => unknown; readonly behind: Step | undefined } | undefined;
  #group: readonly number[] = [];
  #acting: { readonly sheet: number; readonly selection: GridSelection } | undefined;
  readonly #seen = new SeenPlaces(() => this.ground);
  readonly #geometries = new SheetGeometries();
  readonly #pages = new SheetPages();
  #rules: RuleKeeper;
  #text: CellLook;
  #look: GridLook | undefined;
  /** The workbook before its last change. */
  #before: Workbook;

  constructor(book: Workbook, options: SessionOptions) {
    this.options = options;
    this.opened = this.linksRead = this.#before = book;
    this.#rules = new RuleKeeper(options.locale);
    this.#text = lookFor(book, options);
    const now = () => this.options;
    const filePath = () => this.names.path;
    const isLookedAt = () => this.reading !== undefined && !this.#entersEarly;
    const rowsRead = () => this.rowsRead;
    this.editor = new WorkbookEditor(book, {
      get filePath() {
        return filePath();
      },
      get locale() {
        return now().locale;
      },
      get formulaLanguage() {
        return now().formulaLanguage;
      },
      get viewOnly() {
        return now().readOnly || isLookedAt();
      },
      get rowsRead() {
        return rowsRead();
      },
      digitWidth: digitWidth(book, options.measure),
      lineHeight: font => lineHeight(font, options.measure),
      selection: () => this.#selectionRecord(),
      keepViews: () => this.keepViews(),
    });
    this.drawings = new SheetDrawings(
      options.measure,
      options.decode,
      () => options.changed(),
      options.pictureBytes,
    );
    this.editor.subscribe(notice => {
      if (notice === 'change') {
        this.generation++;
        this.afterwards = undefined;
        const tabs = new Set(tabsInOrder(this.book).map(({ id }) => id));
        this.#geometries.keep(tabs);
        this.#seen.keep(tabs);
        this.#seen.followViews(this.book.sheets);
        this.#leaveHiddenCells(this.#before);
        this.#before = this.book;
        if (this.copied && this.copied.book !== this.book) {
          this.copied = copiedAfterChange(this.copied, this.book);
        }
      }
      options.changed();
    });
  }

  get book(): Workbook {
    return this.editor.book;
  }

  /** What there is of the sheet in front while its rows are read; nothing once all are there. */
  get rowsRead(): RowsRead | undefined {
    if (!this.reading) return undefined;
    const { id, cells } = this.sheet;
    return { sheet: id, last: cells.usedBounds().rows };
  }

  /** Runs a change of the first rows, which will be made again in the whole workbook. */
  enterEarly<T>(change: () => T): T {
    this.#entersEarly = true;
    const end = () => {
      this.#entersEarly = false;
    };
    let result: T | undefined;
    try {
      result = change();
      return result;
    } finally {
      if (result instanceof Promise) result.then(end, end);
      else end();
    }
  }

  /**
   * The worksheet or macro sheet in front; the worksheet that was there last while another kind of sheet is. Behind chart
   * sheets without any worksheet lies an empty one that the workbook doesn't have.
   */
  get sheet(): Sheet {
    const { sheets, activeSheet } = this.book;
    const wanted = this.#acting?.sheet ?? activeSheet;
    const of = (id: number) => sheets.find(sheet => sheet.id === id);
    return of(wanted) ?? macroSheet(this.book, wanted) ?? of(this.#worksheet) ?? firstSheet(this.book);
  }

  /** Its cells can only be looked at. */
  get showsMacros(): boolean {
    return !this.book.sheets.includes(this.sheet);
  }

  /** The sheet in front, and those that are edited with it. */
  get group(): { readonly front: number; readonly others: readonly number[] } {
    const [front, ...others] = this.groupOf(this.sheet.id);
    return { front, others };
  }

  /** The other sheets whose cells the formula that is being typed names with those in front. */
  get spanned(): readonly number[] {
    const { spanEnd } = this;
    if (spanEnd === undefined) return [];
    const shown = this.book.sheets.filter(({ state }) => state === 'visible').map(({ id }) => id);
    const ends = [shown.indexOf(this.sheet.id), shown.indexOf(spanEnd)];
    return shown.slice(Math.min(...ends), Math.max(...ends) + 1).filter(id => id !== this.sheet.id);
  }

  /** The sheets that are edited together with that one, which comes first. */
  groupOf(id: number): readonly number[] {
    if (!this.#group.includes(id)) return [id];
    const isThere = (other: number) => this.book.sheets.some(sheet => sheet.id === other);
    return [id, ...this.#group.filter(other => other !== id && isThere(other))];
  }

  groupWith(others: readonly number[]): void {
    this.#group = [...new Set([this.sheet.id, ...others])];
    this.options.changed();
  }

  /** Runs an action as if that sheet were in front, with what is selected now. */
  actOn<T>(sheet: number, run: () => T): T {
    this.#acting = { sheet, selection: this.selection };
    try {
      return run();
    } finally {
      this.#acting = undefined;
    }
  }

  /** The chart sheet in front of all worksheets. */
  get chart(): OtherSheet | undefined {
    return this.book.chartSheets.find(sheet => sheet.id === this.book.activeSheet);
  }

  get selection(): GridSelection {
    return this.#acting?.selection ?? this.#place.selection;
  }

  get ground(): Ground {
    const { sheet } = this;
    return { sheet, geometry: this.geometry(sheet), merges: this.look().cells.merges };
  }

  /** Shows the active cell unless `stay` is given. Cells that a protected sheet keeps from being selected stay so. */
  select(wanted: GridSelection, stay = false): void {
    const selection = withOpenCell(wanted, this.ground);
    const { active, focus } = selection;
    if (![active, focus].every(place => maySelect(this.sheet, this.book.formats, place))) return;
    this.#seen.change(this.sheet.id, { selection });
    this.tabStart = undefined;
    this.objects.clear();
    if (stay) this.options.changed();
    else this.reveal(selection.focus);
  }

  /** Selected objects stay so, and nothing scrolls. */
  selectBehind(selection: GridSelection): void {
    this.#seen.change(this.sheet.id, { selection });
    this.options.changed();
  }

  selectCell(row: number, column: number): void {
    this.select(selectedCell({ row, column }, this.look().cells.merges));
  }

  /** Numbers, dates and formulas are written in another way from now on. */
  writeAs(writing: SessionWriting): void {
    const { formulaLanguage, ...options } = this.options;
    this.options = { ...options, ...writing };
    this.#text = lookFor(this.book, writing);
    this.#rules = new RuleKeeper(writing.locale);
    this.forgetWidths();
  }

  /** From now on, the workbook has a file that may be changed. */
  allowEdits(): void {
    this.options = { ...this.options, readOnly: false };
    this.options.changed();
  }

  /** Takes the place of the session that showed the first rows, also for somebody who is typing into them. */
  follow(early: SheetSession): void {
    const { typing } = early;
    this.generation += early.generation;
    this.takeWindow(early);
    const { merges } = this.look().cells;
    this.#seen.change(this.sheet.id, { selection: amongMerges(this.#place.selection, merges) });
    if (typing) this.typing = { ...typing, ...selectedCell(typing, merges).active };
  }

  /**
   * Shows what another session showed of the same workbook, in its window: the sheet in front, and each as it was zoomed.
   * Whoever is typing into a cell there goes on.
   */
  takeWindow(other: SheetSession): void {
    const { size, dark, names, book, typing, references, target, tabStart } = other;
    Object.assign(this, { size, dark, names });
    if (!typing || this.book.sheets.some(({ id }) => id === typing.sheet))
      Object.assign(this, { typing, references, target, tabStart });
    this.#seen.takeOver(other.#seen);
    for (const { id, view } of this.book.sheets) {
      const seen = book.sheets.find(sheet => sheet.id === id)?.view;
      if (!seen || (seen.zoom === view.zoom && seen.mode === view.mode)) continue;
      this.editor.changeView(id, { zoom: seen.zoom, zooms: seen.zooms, mode: seen.mode });
    }
    const isThere = [...this.book.sheets, ...this.book.chartSheets].some(({ id }) => id === book.activeSheet);
    if (isThere) this.editor.showSheet(book.activeSheet);
    this.options.changed();
  }

  /** Somebody else wrote the workbook that `other` showed here anew: its cells stay selected where they stand now. */
  followCells({ book }: SheetSession): void {
    if (this.typing) return;
    this.#seen.followCells(book, this.book);
    this.options.changed();
  }

  /** Scrolls as little as it takes to show the cell; not at all before there is a window. */
  reveal({ row, column }: Position): void {
    if (this.size.height === 0) return;
    const { columns, rows, headings } = this.window();
    this.scrollTo(columns.scrollFor(column), rows.scrollFor(row));
    // Longer numbers of rows leave the cells less room.
    const now = this.window();
    if (now.headings.width !== headings.width)
      this.scrollTo(now.columns.scrollFor(column), now.rows.scrollFor(row));
  }

  scrollTo(x: number, y: number): void {
    const { columns, rows } = this.window();
    const corner = { row: rows.cornerAt(y), column: columns.cornerAt(x) };
    this.#seen.change(this.sheet.id, { corner });
    this.options.changed();
  }

  /** Splits the window where its lines stand: nothing seems to move. */
  splitAt(split: Split): void {
    const { rows, columns, headings, place } = this.window();
    const { corner } = this.#place;
    const unit = twipSize(place, this.sheet.view);
    const behind = {
      row: split.y > 0 ? rows.lineAt(Math.round(split.y * unit) - headings.height + 1) : corner.row,
      column: split.x > 0 ? columns.lineAt(Math.round(split.x * unit) - headings.width + 1) : corner.column,
    };
    this.#seen.change(this.sheet.id, { head: corner, corner: behind });
    this.editor.changeView(this.sheet, { split });
    this.options.changed();
  }

  /** Takes the split away: what stood first in the window stays there, unless the active cell would be out of sight. */
  joinSplit(): void {
    const { split } = this.sheet.view;
    const { corner, head, selection } = this.#place;
    const first = { row: split?.y ? head.row : corner.row, column: split?.x ? head.column : corner.column };
    this.#seen.change(this.sheet.id, { corner: first, head: first });
    this.editor.changeView(this.sheet, { split: undefined });
    this.reveal(selection.active);
    this.options.changed();
  }

  /** Of a split window, the part scrolls that lies under the point. */
  scrollBy(x: number, y: number, at?: { readonly x: number; readonly y: number }): void {
    if (this.chart) return;
    const window = this.window();
    const { scroll, headings, columns, rows } = window;
    const before = {
      row: at && rows instanceof SplitAxis && at.y - headings.height < rows.frozenSize && rows,
      column:
        at &&
        columns instanceof SplitAxis &&
        window.mirror(at.x) - headings.width < columns.frozenSize &&
        columns,
    };
    const { head } = this.#place;
    const next = {
      row: before.row ? before.row.headAfter(y) : head.row,
      column: before.column ? before.column.headAfter(x) : head.column,
    };
    this.#seen.change(this.sheet.id, { head: next });
    this.scrollTo(before.column ? scroll.x : scroll.x + x, before.row ? scroll.y : scroll.y + y);
  }

  /** Runs a change as one step; rows whose height follows their content are fitted with it. */
  change<T>(label: string, change: () => T): T {
    return this.editor.transact(label, () => {
      const before = this.book;
      const result = change();
      refitChangedRows(this.editor, before, this.options.measure);
      return result;
    });
  }

  /** F4 does this again on what is selected then, until another step is made. Called right before it is done. */
  repeatBy(again: () => unknown): void {
    this.#repeated = { again, behind: this.editor.history.done.at(-1) };
  }

  /** Nothing behind a step that can't be repeated, rather than an older one. */
  repeat(): unknown {
    if (!this.#repeated) return undefined;
    const { again, behind } = this.#repeated;
    const { done } = this.editor.history;
    // Some edits make no step, as where all was so already.
    if (done.at(-2) !== behind && done.at(-1) !== behind) return undefined;
    this.repeatBy(again);
    return again();
  }

  undo(): void {
    this.#step(() => this.editor.undo());
  }

  redo(): void {
    const before = this.book;
    this.#step(() => this.editor.redo());
    this.#leaveHiddenCells(before);
  }

  /** Selected objects stay so where the step changed no cells beside them. */
  #step(take: () => Selection | undefined): void {
    const { sheet } = this;
    const objects = this.objects.selected(this.book, sheet, this.geometry(sheet));
    this.#show(take());
    if (this.sheet.id !== sheet.id || this.sheet.cells !== sheet.cells) return;
    this.objects.select(
      sheet,
      objects.map(({ id }) => id),
    );
  }

  /** The sheet as it is drawn now; the same record until something about it changes. */
  look(): GridLook {
    const { sheet, book } = this;
    const geometry = this.geometry(sheet);
    // Cells that are printed smaller are smaller on their pages, too.
    const printed = this.#showsPaper ? this.pages().plan.scale / 100 : 1;
    const scale = this.#scale * printed;
    const last = this.#look;
    if (last?.sheet === sheet && last.scale === scale && last.book === book) return last;
    const { measure } = this.options;
    if (this.#text.date1904 !== book.date1904) this.#text = lookFor(book, this.options);
    this.#look = screenLook(book, sheet, scale, {
      geometry,
      measure,
      text: this.#text,
      rules: this.#rules.of(book, sheet),
    });
    return this.#look;
  }

  window(): GridWindow {
    const margin = outlineMargin(this.sheet, this.size.scale);
    const { corner, head } = this.#place;
    const place = { ...this.size, scale: this.#scale, corner, head, margin };
    return new GridWindow(this.look(), place, this.#showsPaper ? this.pages() : undefined);
  }

  /** How the sheet in front is cut into pages. */
  pages(): PageGrid {
    const { book, sheet, options, showsNotes } = this;
    return this.#pages.of(book, sheet, this.geometry(sheet), options.measure, showsNotes);
  }

  /** Device pixels for one pixel at 100 %. */
  get #scale(): number {
    return (this.size.scale * this.sheet.view.zoom) / 100;
  }

  get #showsPaper(): boolean {
    return this.sheet.view.mode === 'pageLayout';
  }

  /** Where the lines of a sheet lie, in pixels at 100 %. */
  geometry(sheet: Sheet): SheetGeometry {
    return this.#geometries.of(this.book, sheet, this.options.measure);
  }

  /** Fonts came or went: everything is measured again. */
  forgetWidths(): void {
    this.fonts = {};
    this.#geometries.clear();
    this.#look = undefined;
    this.options.changed();
  }

  /** Writes into the sheets' views what their windows show, so that a save holds it. */
  keepViews(): void {
    this.#seen.writeInto(this.editor);
  }

  #leaveHiddenCells(before: Workbook): void {
    if (this.typing) return;
    const { selection, corner } = this.#place;
    this.#seen.leaveHiddenCells(before, this.book, sheet => this.geometry(sheet));
    const { active } = this.#place.selection;
    if (this.#place.selection === selection) {
      const row = lastRowLeft(before, this.sheet, corner.row);
      if (row !== undefined) this.#revealEnd({ row, column: corner.column });
      return;
    }
    this.reveal(active);
    if (this.#place.corner.row === corner.row && this.#place.corner.column === corner.column) return;
    this.#revealEnd(active);
  }

  /** What was in sight is hidden: the cell comes with as many as there is room for before it. */
  #revealEnd(cell: Position): void {
    this.reveal({ row: 1, column: 1 });
    this.reveal(cell);
  }

  get #place(): SeenPlace {
    return this.#seen.of(this.sheet.id);
  }

  #selectionRecord(): Selection | undefined {
    const { active, ranges } = this.selection;
    return { sheet: this.sheet.id, activeCell: active, ranges };
  }

  #show(selection: Selection | undefined): void {
    if (!selection || !this.book.sheets.some(sheet => sheet.id === selection.sheet)) return;
    this.showSheet(selection.sheet);
    const { ranges, activeCell } = selection;
    this.select({ ...selectedRange(ranges.at(-1)!, activeCell), ranges, focus: activeCell });
  }

  /** A sheet of any kind. */
  showSheet(id: number): void {
    if (!this.chart) this.#worksheet = this.sheet.id;
    const isAll = this.#group.length >= this.book.sheets.filter(({ state }) => state === 'visible').length;
    const isOther = id !== this.sheet.id && !this.typing && this.pointingFrom === undefined;
    // One that was just made may be in front, and belongs to none of them.
    const isApart = ![id, this.sheet.id].every(each => this.#group.includes(each));
    if (isOther && (isAll || isApart)) this.#group = [];
    this.spanEnd = undefined;
    this.editor.showSheet(id);
  }
}
