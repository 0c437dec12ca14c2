// An open workbook. It is a value: every step of the editor gives a new version that shares what stayed, so undo is
// the version before, and a save writes what differs from the version that the file holds.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { Position, Range } from './address.ts';
import type { Formats } from './formats.ts';
import type { FollowedPlaces, PlaceHistory } from './place-changes.ts';
import type { Sheet, TabEntry, Table } from './sheet.ts';
import type { Texts } from './strings.ts';
import type { CellFont } from './style.ts';
import type { Theme } from './theme.ts';

/** A tab that is no worksheet. Chart sheets show one chart; macro and dialog sheets are shown as they are. */
export interface OtherSheet extends TabEntry {
  readonly kind: 'chart' | 'macro' | 'dialog';
  /** A macro or dialog sheet, as the package holds it. It can only be looked at. */
  readonly read?: (source: OfficePackage) => Sheet;
}

export type Tab = Sheet | OtherSheet;

/** A name that stands for a formula, most often an area. */
export interface DefinedName {
  readonly name: string;
  /** The stored form, without the equals sign. */
  readonly formula: string;
  /** The id of the sheet that the name belongs to; nothing for a name of the whole workbook. */
  readonly sheet?: number;
  readonly comment?: string;
  /** Not listed for the user. */
  readonly hidden: boolean;
}

/** Cells of another workbook that a formula names, and that were never read. */
export interface UnreadArea extends Range {
  /** The link's number in formulas. */
  readonly book: number;
  /** In small letters. */
  readonly sheet: string;
}

/** A table of another workbook, as it was when that was read last. */
export interface LinkedTable {
  readonly name: string;
  /** Nothing where no table was called so. `sheet` is the name of its sheet. */
  readonly found?: { readonly sheet: string; readonly table: Table };
}

/** A cell of some worksheet. */
export interface CellPlace extends Position {
  /** The sheet's id. */
  readonly sheet: number;
}

export interface CalculationSettings {
  readonly mode: 'automatic' | 'automaticExceptTables' | 'manual';
  /** Whether circular references are calculated in rounds. */
  readonly iterate: boolean;
  readonly maxIterations: number;
  /** The rounds end when no value changes by more. */
  readonly maxChange: number;
  /** Calculate with the values as they are shown. */
  readonly precisionAsDisplayed: boolean;
  /** The office program shall calculate everything anew when it opens the file. */
  readonly calculateOnOpen: boolean;
  /** A workbook that is calculated by hand is calculated once more before it is saved. */
  readonly recalculateBeforeSave: boolean;
}

export interface Workbook {
  /** The stored parts. They change only through the editor's `replacePart`. */
  readonly package: OfficePackage;
  /** The name of the workbook's own part, such as "xl/workbook.xml". */
  readonly part: string;
  /** The worksheets in the order of their tabs. */
  readonly sheets: readonly Sheet[];
  readonly chartSheets: readonly OtherSheet[];
  readonly otherSheets: readonly OtherSheet[];
  /** The id of the sheet in front. */
  readonly activeSheet: number;
  readonly formats: Formats;
  readonly strings: Texts;
  readonly theme: Theme;
  /** The font of the Normal style: column widths are counted in its digits. */
  readonly normalFont: CellFont;
  readonly names: readonly DefinedName[];
  readonly date1904: boolean;
  /** Whether formulas count a character such as an emoji as one; in most workbooks it counts as two. */
  readonly wholeCharacters: boolean;
  /** The number of the paper that the person prints on, for sheets that name none; A4 without it. */
  readonly defaultPaper?: number;
  readonly calculation: CalculationSettings;
  /** Formulas that somebody keeps outside of the file. They follow cells as all others do, and are never saved. */
  readonly followed?: readonly string[];
  readonly unreadLinks?: readonly UnreadArea[];
  /** By the part of the link. Files keep no tables of others: they are known again once the other one is read. */
  readonly linkedTables?: ReadonlyMap<string, readonly LinkedTable[]>;
  /** What other workbooks that are open have to hear of. */
  readonly places?: PlaceHistory;
  /** The same the other way round: by the part of the link. */
  readonly followedPlaces?: ReadonlyMap<string, FollowedPlaces>;
  /** The formulas that depend on themselves, as far as calculations came across them, in reading order. */
  readonly circular: readonly CellPlace[];
}

const lookedAt = remembered((_version: object, read: () => Sheet) => read());

/** The macro or dialog sheet with that id, to be looked at. */
export function macroSheet({ otherSheets, package: source }: Workbook, id: number): Sheet | undefined {
  const found = otherSheets.find(each => each.id === id);
  const version = found?.read && source.partVersion(found.part);
  return version && lookedAt(version, () => found!.read!(source));
}

/** The worksheet of that name, whatever its case. */
export function sheetNamed(book: Workbook, name: string): Sheet | undefined {
  const wanted = name.toLowerCase();
  return book.sheets.find(sheet => sheet.name.toLowerCase() === wanted);
}
