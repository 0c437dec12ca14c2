// Opens a workbook: the list of its sheets, its names and settings, and what all sheets share.
import { remembered } from '#core/lists/remembered.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { Formats } from '#xlsx/model/formats.ts';
import { changedSheet, type SheetVisibility } from '#xlsx/model/sheet.ts';
import { type StoredText, Texts } from '#xlsx/model/strings.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import type { CalculationSettings, DefinedName, OtherSheet, Workbook } from '#xlsx/model/workbook.ts';
import { checkboxNumbers } from './cells/cell-controls.ts';
import { dynamicArrayMarks } from './cells/dynamic-arrays.ts';
import { type RunFonts, readSharedStrings } from './cells/shared-strings.ts';
import { spillErrors } from './cells/spill-errors.ts';
import type { CellSource } from './cells/stored-cells.ts';
import { isEssentialPart } from './repair/package-damage.ts';
import { readSheet, type SheetEntry } from './sheet.ts';
import { type ColorSource, readColor } from './styles/colors.ts';
import { readStyles, type Stylesheet } from './styles/styles.ts';
import { readWorkbookTheme } from './styles/theme.ts';

/** Opens a workbook from the bytes of its file. */
export function parseXlsx(bytes: Uint8Array): Workbook {
  return readWorkbook(new OfficePackage(bytes));
}

/** Opens the workbook of a package. Sheets are read when somebody first asks for their content. */
export function readWorkbook(source: OfficePackage): Workbook {
  // Has to come before the first part is read. Essential parts are left out of it.
  source.readAroundDamage(part => !isEssentialPart(part));
  const part = source.related('', 'officeDocument');
  if (!part || !source.has(part)) throw new Error('The file has no workbook');
  const root = source.xml(part);
  if (root.name !== 'workbook') throw new Error(`${part} is no workbook but <${root.name}>`);
  const { theme, ...styles } = readLooks(source, part);
  const formats = new Formats(styles.formats);
  // Rich text in cells starts from the Normal style's font, so the looks have to be read before
  // the strings.
  const fonts: RunFonts = { colors: styles.colors, base: styles.normalFont };
  const strings = new Texts(readStrings(source, part, fonts));
  const properties = child(root, 'workbookPr');
  const date1904 = booleanAttr(properties, 'date1904') ?? false;
  // Filled when a cell first asks, and then shared by all sheets, since they get the same `cells`.
  let spills: ReadonlySet<number> | undefined;
  const cells: CellSource = {
    tables: { formats, strings },
    fonts,
    date1904,
    dynamicArrays: dynamicArrayMarks(source, part),
    isSpillError: number => (spills ??= spillErrors(source, part)).has(number),
  };
  // Holds every kind of sheet in the order of the file; the two lists below divide it by kind.
  const tabs = readTabs(root, source, part);
  const sheets = tabs
    .filter(tab => tab.kind === 'worksheet')
    .map(tab => readSheet(entryOf(tab), source, cells));
  const others = tabs.flatMap((tab): OtherSheet[] => {
    const { kind } = tab;
    if (kind === 'worksheet') return [];
    // Nobody can change these sheets, so that it would help nobody to take their protection away.
    const read = (now: OfficePackage) =>
      changedSheet(readSheet(entryOf(tab), now, cells), { protection: undefined });
    const tabColor = readTabColor(source, tab.part, styles.colors);
    return [{ kind, ...entryOf(tab), tabColor, ...(kind !== 'chart' && { read }) }];
  });
  // `activeTab` counts all sheets that the file lists, also those that `readTabs` leaves out, so
  // it is compared with `tab.tab` and not used as an index. If the second of three sheets is left
  // out, `activeTab` 2 still finds the third, which is then at index 1.
  const active = numberAttr(children(child(root, 'bookViews'), 'workbookView')[0], 'activeTab', 0);
  const front = tabs.find(tab => tab.tab === active && tab.state === 'visible');
  // If the active sheet is hidden or left out, the first visible one takes its place, then the
  // first of any state. A workbook without tabs gets 0.
  return {
    package: source,
    part,
    sheets,
    chartSheets: others.filter(each => each.kind === 'chart'),
    otherSheets: others.filter(each => each.kind !== 'chart'),
    activeSheet: (front ?? tabs.find(tab => tab.state === 'visible') ?? tabs[0])?.id ?? 0,
    formats,
    strings,
    theme,
    normalFont: styles.normalFont,
    names: readNames(root, tabs),
    date1904,
    wholeCharacters: rulesVersion(root) > 1,
    calculation: readCalculation(child(root, 'calcPr')),
    circular: [],
  };
}

/** What the theme and the stylesheet say of cells; `part` is the workbook's. */
export function readLooks(source: OfficePackage, part: string): Stylesheet & { readonly theme: Theme } {
  // Comes first, because fonts and colors of the stylesheet refer to the theme.
  const theme = readWorkbookTheme(source, part);
  const styles = source.related(part, 'styles');
  // Without a stylesheet the root stays undefined, and `readStyles` still gives one plain format.
  const root = styles && source.has(styles) ? source.xml(styles) : undefined;
  return { theme, ...readStyles(root, theme, checkboxNumbers(source, part)) };
}

/**
 * In capitals, because the stored `uri` is turned into capitals before the two are compared.
 */
const rulesExtension = '{D14903EA-33C4-47F7-8F05-3474C54BE107}';

/** By which rules formulas are calculated: 1 unless the workbook says more. */
function rulesVersion(root: XmlNode): number {
  const own = children(child(root, 'extLst'), 'ext').find(
    extension => attr(extension, 'uri').toUpperCase() === rulesExtension,
  );
  return numberAttr(child(own, 'version'), 'setVersion', 1);
}

/** These parts are small. One that can't be read is still listed. */
function readTabColor(source: OfficePackage, part: string, colors: ColorSource): string | undefined {
  // Only malformed XML costs the tab its color. Any other error goes on to the caller.
  try {
    return readColor(child(child(source.xml(part), 'sheetPr'), 'tabColor'), colors);
  } catch (error) {
    if (error instanceof MalformedXmlError) return undefined;
    throw error;
  }
}

function readStrings(source: OfficePackage, workbookPart: string, fonts: RunFonts) {
  const part = source.related(workbookPart, 'sharedStrings');
  if (!part || !source.has(part)) return [];
  // The version goes first so that the strings are remembered for this state of the part;
  // `readSharedStrings` itself doesn't get it. It exists here, since the line above has made sure
  // of the part.
  return stringsIn(source.partVersion(part)!, source, part, fonts);
}

/** A workbook that is shown before all of it is read is read twice; these take long and never change. */
const stringsIn = remembered(
  (_version: object, source: OfficePackage, part: string, fonts: RunFonts): readonly StoredText[] =>
    readSharedStrings(new TextDecoder().decode(source.partPeek(part)), fonts),
);

/**
 * What `readSheet` needs, and the kind that decides who reads the sheet. `entryOf` takes the kind
 * off again.
 */
interface Tab extends SheetEntry {
  readonly kind: OtherSheet['kind'] | 'worksheet';
}

/**
 * By the last piece of the relationship's type: one that ends in `/chartsheet` is a chart. A type
 * that isn't listed here leaves its sheet out of the workbook.
 */
const kinds: Readonly<Record<string, Tab['kind']>> = {
  worksheet: 'worksheet',
  chartsheet: 'chart',
  dialogsheet: 'dialog',
  xlMacrosheet: 'macro',
  xlIntlMacrosheet: 'macro',
};

function readTabs(root: XmlNode, source: OfficePackage, workbookPart: string): Tab[] {
  const links = new Map(source.relationships(workbookPart).map(each => [each.id, each]));
  // `tab` is the place in the file's list, counted before any sheet is left out. `activeTab` and
  // `localSheetId` refer to this place, so it must not be counted again afterwards.
  return children(child(root, 'sheets'), 'sheet').flatMap((sheet, tab): Tab[] => {
    const link = links.get(attr(sheet, 'id'));
    const kind = link && kinds[link.type.slice(link.type.lastIndexOf('/') + 1)];
    if (!kind || link.external || !source.has(link.target)) return [];
    const state = attr(sheet, 'state', 'visible') as SheetVisibility;
    // A sheet without an id gets its place counted from 1, so the first one gets 1.
    const id = numberAttr(sheet, 'sheetId', tab + 1);
    return [{ kind, id, name: attr(sheet, 'name'), part: source.partName(link.target), tab, state }];
  });
}

function entryOf({ id, name, part, tab, state }: Tab): SheetEntry {
  return { id, name, part, tab, state };
}

function readNames(root: XmlNode, tabs: readonly Tab[]): DefinedName[] {
  return children(child(root, 'definedNames'), 'definedName').map(each => {
    // The scope is a place in the file's list of sheets, while the model names a sheet by its id.
    // A name without a scope belongs to the whole workbook.
    const scope = numberAttr(each, 'localSheetId');
    return {
      name: attr(each, 'name'),
      formula: textContent(each),
      sheet: scope === undefined ? undefined : tabs.find(tab => tab.tab === scope)?.id,
      comment: attrIfAny(each, 'comment'),
      hidden: booleanAttr(each, 'hidden') ?? false,
    };
  });
}

/**
 * Only the modes that differ from the usual one; any other value, and none, gives `automatic`.
 */
const modes: Readonly<Record<string, CalculationSettings['mode']>> = {
  manual: 'manual',
  autoNoTable: 'automaticExceptTables',
};

function readCalculation(node: XmlNode | undefined): CalculationSettings {
  // The file says whether to calculate with full precision and the model says the opposite, hence
  // the negation: without the attribute, `precisionAsDisplayed` is false. Limits that are zero or
  // negative count as missing, so an `iterateCount` of 0 gives 100.
  return {
    mode: modes[attr(node, 'calcMode')] ?? 'automatic',
    iterate: booleanAttr(node, 'iterate') ?? false,
    maxIterations: positive(numberAttr(node, 'iterateCount')) ?? 100,
    maxChange: positive(numberAttr(node, 'iterateDelta')) ?? 0.001,
    precisionAsDisplayed: !(booleanAttr(node, 'fullPrecision') ?? true),
    calculateOnOpen: booleanAttr(node, 'fullCalcOnLoad') ?? false,
    recalculateBeforeSave: booleanAttr(node, 'calcOnSave') ?? true,
  };
}

/**
 * Gives undefined and not 0, so that `??` in the caller moves on to the default.
 */
const positive = (value: number | undefined) => (value !== undefined && value > 0 ? value : undefined);
