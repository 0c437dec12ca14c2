// The conditional formats of a worksheet as its part stores them.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  childElements,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { splitSheet } from '#xlsx/read/sheet-shell.ts';
import { type ColorSource, readColor, usualPalette } from '#xlsx/read/styles/colors.ts';
import {
  type DifferentialFormat,
  differentialFormats,
  readDifferential,
} from '#xlsx/read/styles/differential-formats.ts';

/** Where a scale, bar or set of icons changes. */
export interface Stop {
  readonly type: string;
  /**
   * A number or a formula, still as text; `Statistics.threshold` turns it into a number.
   */
  readonly value: string;
  /** The stop itself still belongs to what comes before it. */
  readonly above: boolean;
}

export interface OwnIcon {
  readonly set: string;
  readonly place: number;
}

/**
 * One shape serves all types of rule, and fields that a type has no use for still hold their
 * defaults: an `expression` rule has a `rank` of 10 as well. Look at `type` before relying on any
 * of them.
 */
export interface Rule {
  readonly type: string;
  readonly ranges: readonly Range[];
  /** The lowest counts first. */
  readonly priority: number;
  /** Rules of a higher number don't count where this one holds. */
  readonly stops: boolean;
  /**
   * Nothing when the rule names no format or one outside the list.
   */
  readonly format: DifferentialFormat | undefined;
  /**
   * In the order of the part, which matters for `between`: the bounds are the formulas 0 and 1.
   */
  readonly formulas: readonly string[];
  readonly operator: string;
  readonly text: string;
  readonly period: string;
  /**
   * A count of values, or a percentage of them when `percent` is set.
   */
  readonly rank: number;
  readonly percent: boolean;
  readonly bottom: boolean;
  readonly above: boolean;
  readonly orEqual: boolean;
  /**
   * How many standard deviations the edge lies away from the average; 0 puts it on the average
   * itself.
   */
  readonly deviations: number;
  readonly scale?: { readonly stops: readonly Stop[]; readonly colors: readonly string[] };
  readonly bar?: {
    readonly stops: readonly Stop[];
    readonly color: string;
    readonly gradient: boolean;
    readonly showsValue: boolean;
    /** What the least and the largest value cover of the cell, from 0 to 1. */
    readonly lengths: readonly [number, number];
    /** Bars of negative values lead away from an axis, in a color of their own; nothing without an axis. */
    readonly negative?: string;
    /** The color of that axis. */
    readonly axis?: string;
  };
  readonly icons?: {
    readonly set: string;
    /** Where each place has an icon of its own; nothing in a place stands for no icon. */
    readonly own?: readonly (OwnIcon | undefined)[];
    readonly stops: readonly Stop[];
    readonly reversed: boolean;
    readonly showsValue: boolean;
  };
}

/**
 * Keyed by the version object of the part, so rules of a version that nobody holds any more can be
 * collected. The theme is kept beside them because colors are resolved through it while reading.
 */
const lastRules = new WeakMap<object, { readonly theme: Theme; readonly rules: readonly Rule[] }>();

/** By priority. They are read once for each version of the sheet's part and theme. */
export function conditionalRules(book: Workbook, sheet: Sheet): readonly Rule[] {
  const source = book.package;
  const version = source.has(sheet.part) ? source.partVersion(sheet.part) : undefined;
  if (!version) return [];
  const { theme } = book;
  let read = lastRules.get(version);
  // True both when nothing was read yet and when the theme is another object; the new entry then
  // replaces the old one for this version.
  if (read?.theme !== theme) {
    const { shell } = splitSheet(source.partPeek(sheet.part));
    read = { theme, rules: readRules(shell, differentialFormats(book), { theme, palette: usualPalette }) };
    lastRules.set(version, read);
  }
  return read.rules;
}

/**
 * Joins two sources: the sheet's own blocks and those in its extension list. An extension rule
 * that a main rule points to by id only completes that rule; the others count as rules of their
 * own.
 */
function readRules(
  shell: XmlNode,
  formats: readonly DifferentialFormat[],
  colors: ColorSource,
): readonly Rule[] {
  const extensions = extensionRules(shell);
  // Filled while `main` is built, so `main` has to come before `own`; otherwise a linked rule
  // would appear twice.
  const completed = new Set<XmlNode>();
  const main = children(shell, 'conditionalFormatting').flatMap(block => {
    const ranges = rangesIn(attr(block, 'sqref'));
    return children(block, 'cfRule').map(node => {
      const id = descendantText(node, 'id');
      const extension = id ? extensions.linked.get(id) : undefined;
      if (extension) completed.add(extension);
      // A missing `dxfId` becomes -1, which finds no format in the list.
      return readRule(node, ranges, formats[numberAttr(node, 'dxfId', -1)], colors, extension);
    });
  });
  const own = extensions.blocks.flatMap(({ ranges, rules }) =>
    rules
      .filter(node => !completed.has(node))
      .map(node => {
        // Rules in the extension list carry their format inside them instead of pointing into the
        // shared list by number.
        const format = child(node, 'dxf');
        return readRule(node, ranges, format && readDifferential(format, colors), colors, undefined);
      }),
  );
  // The sort is stable, so among equal priorities the main rules stay ahead of the extension's,
  // each in the order of the part.
  return [...main, ...own].sort((one, other) => one.priority - other.priority);
}

interface ExtensionBlock {
  readonly ranges: readonly Range[];
  readonly rules: readonly XmlNode[];
}

/**
 * `linked` and `blocks` hold the same node objects, which lets `readRules` recognize a completed
 * rule by identity. Where an id comes twice, the last rule with it wins.
 */
function extensionRules(shell: XmlNode): {
  readonly linked: ReadonlyMap<string, XmlNode>;
  readonly blocks: readonly ExtensionBlock[];
} {
  // Here the ranges stand in a child element `sqref`, while the main blocks have them in an
  // attribute.
  const blocks = children(child(shell, 'extLst'), 'ext')
    .flatMap(ext => children(child(ext, 'conditionalFormattings'), 'conditionalFormatting'))
    .map(block => ({
      ranges: rangesIn(textContent(child(block, 'sqref'))),
      rules: children(block, 'cfRule'),
    }));
  const linked = new Map(blocks.flatMap(({ rules }) => rules.map(rule => [attr(rule, 'id'), rule] as const)));
  return { linked, blocks };
}

/**
 * Searches depth first in document order. An empty text found deeper down doesn't end the search,
 * and an empty result means that there is none.
 */
function descendantText(node: XmlNode, name: string): string {
  for (const each of childElements(node)) {
    if (each.name === name) return textContent(each);
    const found = descendantText(each, name);
    if (found) return found;
  }
  return '';
}

/**
 * A stop without `gte` includes its own value, so `above` is false; only an explicit false such as
 * `gte="0"` makes it true.
 */
function readStops(node: XmlNode | undefined): readonly Stop[] {
  return children(node, 'cfvo').map(each => ({
    type: attr(each, 'type', 'num'),
    value: attrIfAny(each, 'val') ?? textContent(child(each, 'f')),
    above: !(booleanAttr(each, 'gte') ?? true),
  }));
}

function readRule(
  node: XmlNode,
  ranges: readonly Range[],
  format: DifferentialFormat | undefined,
  colors: ColorSource,
  extension: XmlNode | undefined,
): Rule {
  const scale = child(node, 'colorScale');
  const bar = child(node, 'dataBar');
  const icons = child(node, 'iconSet');
  // Main rules name these elements `formula`, extension rules `f`. Only direct children count, so
  // the `f` inside a `cfvo` stays with its stop.
  const formulas = childElements(node).filter(each => each.name === 'formula' || each.name === 'f');
  // Without a bar in the extension this is the rule's own bar, and `readBar` tells the two cases
  // apart by identity.
  const wider = child(extension, 'dataBar') ?? bar;
  return {
    type: attr(node, 'type'),
    ranges,
    priority: numberAttr(node, 'priority', 0),
    stops: booleanAttr(node, 'stopIfTrue') ?? false,
    format,
    formulas: formulas.map(each => textContent(each)),
    operator: attr(node, 'operator'),
    text: attr(node, 'text'),
    period: attr(node, 'timePeriod'),
    rank: numberAttr(node, 'rank', 10),
    percent: booleanAttr(node, 'percent') ?? false,
    bottom: booleanAttr(node, 'bottom') ?? false,
    above: booleanAttr(node, 'aboveAverage') ?? true,
    orEqual: booleanAttr(node, 'equalAverage') ?? false,
    deviations: numberAttr(node, 'stdDev', 0),
    ...(scale && {
      scale: {
        stops: readStops(scale),
        colors: children(scale, 'color').map(each => readColor(each, colors) ?? '#FFFFFF'),
      },
    }),
    ...(bar && {
      bar: readBar(bar, wider ?? bar, colors),
    }),
    ...(icons && {
      icons: {
        set: attr(icons, 'iconSet', '3TrafficLights1'),
        stops: readStops(icons),
        ...(booleanAttr(icons, 'custom') && { own: children(icons, 'cfIcon').map(readOwnIcon) }),
        reversed: booleanAttr(icons, 'reverse') ?? false,
        showsValue: booleanAttr(icons, 'showValue') ?? true,
      },
    }),
  };
}

/** `wider` is what newer programs go by: the bar itself, or the one that completes it. */
function readBar(bar: XmlNode, wider: XmlNode, colors: ColorSource): Rule['bar'] {
  // Stored as percentages: a `minLength` of 10 becomes 0.1.
  const length = (name: string, usual: number) => numberAttr(wider, name, usual) / 100;
  const stops = readStops(wider);
  // A bar counts as new when an extension completes it or when it has a `fillColor` itself. Others
  // get neither `negative` nor `axis`.
  const isNew = wider !== bar || child(bar, 'fillColor') !== undefined;
  const color = readColor(child(bar, 'color') ?? child(bar, 'fillColor'), colors) ?? '#638EC6';
  const isSameColor = booleanAttr(wider, 'negativeBarColorSameAsPositive') ?? false;
  const negative = isSameColor ? color : (readColor(child(wider, 'negativeFillColor'), colors) ?? '#FF0000');
  // Stops come from `wider` only if it has at least two; otherwise the bar's own are used.
  // `showsValue` is read from the bar itself, while gradient and lengths come from `wider`.
  return {
    stops: stops.length > 1 ? stops : readStops(bar),
    color,
    gradient: booleanAttr(wider, 'gradient') ?? true,
    showsValue: booleanAttr(bar, 'showValue') ?? true,
    lengths: [length('minLength', 10), length('maxLength', 90)],
    ...(isNew &&
      attr(wider, 'axisPosition') !== 'none' && {
        negative,
        axis: readColor(child(wider, 'axisColor'), colors) ?? '#000000',
      }),
  };
}

function readOwnIcon(node: XmlNode): OwnIcon | undefined {
  const set = attr(node, 'iconSet');
  // Returning nothing instead of dropping the entry keeps the later icons at their places in the
  // list.
  return set === 'NoIcons' ? undefined : { set, place: numberAttr(node, 'iconId', 0) };
}
