// How the sparklines of one group look, and which cells they are drawn in.
import { attr, booleanAttr, child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { readColor, usualPalette } from '#xlsx/read/styles/colors.ts';

/**
 * The list serves twice: the type below is derived from it, and `readGroup` checks stored names
 * against it at run time.
 */
export const sparklineKinds = ['line', 'column', 'stacked'] as const;
export type SparklineKind = (typeof sparklineKinds)[number];

/** Points that can be set off; each has a color of its own. */
export const pointKinds = ['markers', 'negative', 'first', 'last', 'high', 'low'] as const;
export type PointKind = (typeof pointKinds)[number];

export const axisLimits = ['individual', 'group', 'custom'] as const;
/** Where the vertical axis ends: by the sparkline's own numbers, by those of the whole group, or at a number. */
export type AxisLimit = (typeof axisLimits)[number];

export interface SparklineGroup {
  readonly kind: SparklineKind;
  /** The width of lines in points. */
  readonly weight: number;
  readonly colors: Readonly<Record<PointKind | 'series' | 'axis', string>>;
  /**
   * A color is read for each kind, whether or not it is shown; this alone decides whether
   * `drawSparkline` uses it.
   */
  readonly shown: Readonly<Record<PointKind, boolean>>;
  readonly showsAxis: boolean;
  /**
   * A gap breaks the line, a zero counts as a number, and a span joins the neighbors across the
   * empty cell.
   */
  readonly emptyCells: 'gap' | 'zero' | 'span';
  /**
   * Otherwise cells in hidden rows and columns drop out, and the remaining points close up.
   */
  readonly showsHidden: boolean;
  readonly rightToLeft: boolean;
  readonly least: AxisLimit;
  readonly most: AxisLimit;
  /**
   * Used only when `least` is `custom`, as `ownMost` is only when `most` is.
   */
  readonly ownLeast: number;
  readonly ownMost: number;
  /** The cells with the dates by which points are placed. */
  readonly dates: string | undefined;
  readonly sparklines: readonly StoredSparkline[];
}

/**
 * The position is the cell that the sparkline is drawn in, not where its numbers are.
 */
export interface StoredSparkline extends Position {
  /** The cells with its numbers. */
  readonly source: string;
}

/**
 * Groups read so far, by the XML node they came from. The theme is kept beside them because their
 * colors are already resolved with it.
 */
const lastGroups = new WeakMap<
  XmlNode,
  { readonly theme: Theme; readonly groups: readonly SparklineGroup[] }
>();

/** None for a sheet without sparklines. */
export function sparklineGroups(book: Workbook, sheet: Sheet): readonly SparklineGroup[] {
  const shell = storedShell(book.package, sheet.part);
  if (!shell) return [];
  const { theme } = book;
  let read = lastGroups.get(shell);
  // True when nothing was read yet as well as when the theme has changed. Otherwise callers get
  // the same array again.
  if (read?.theme !== theme) {
    const nodes = children(child(shell, 'extLst'), 'ext').flatMap(ext =>
      children(child(ext, 'sparklineGroups'), 'sparklineGroup'),
    );
    lastGroups.set(shell, (read = { theme, groups: nodes.map(node => readGroup(node, book)) }));
  }
  return read.groups;
}

function readGroup(node: XmlNode, { theme }: Workbook): SparklineGroup {
  const color = (name: string, usual: string) =>
    readColor(child(node, name), { theme, palette: usualPalette }) ?? usual;
  const flag = (name: string) => booleanAttr(node, name) ?? false;
  // A missing attribute and an unknown name both end at the usual value.
  const oneOf = <Name extends string>(names: readonly Name[], attribute: string, usual: Name): Name =>
    names.find(name => name === attr(node, attribute)) ?? usual;
  // Read ahead of the others, because each point color except the negative one falls back to it.
  const series = color('colorSeries', '#376092');
  // The formula counts only with the flag set; without it, or with an empty formula, `dates`
  // becomes undefined and points are spread evenly.
  const dates = flag('dateAxis') ? textContent(child(node, 'f')) : '';
  // Builds a record with an entry for each point kind. The kind is itself the attribute's name for
  // `shown`, and with a capital behind "color" the element's name: `high` reads the attribute
  // `high` and the element `colorHigh`.
  const ofPoints = <Value>(of: (kind: PointKind) => Value) =>
    Object.fromEntries(pointKinds.map(kind => [kind, of(kind)])) as Record<PointKind, Value>;
  return {
    kind: oneOf(sparklineKinds, 'type', 'line'),
    weight: numberAttr(node, 'lineWeight', 0.75),
    colors: {
      series,
      axis: color('colorAxis', '#000000'),
      ...ofPoints(kind =>
        color(`color${kind[0]!.toUpperCase()}${kind.slice(1)}`, kind === 'negative' ? '#D00000' : series),
      ),
    },
    shown: ofPoints(flag),
    showsAxis: flag('displayXAxis'),
    emptyCells: oneOf(['gap', 'zero', 'span'], 'displayEmptyCellsAs', 'zero'),
    showsHidden: flag('displayHidden'),
    rightToLeft: flag('rightToLeft'),
    least: oneOf(axisLimits, 'minAxisType', 'individual'),
    most: oneOf(axisLimits, 'maxAxisType', 'individual'),
    ownLeast: numberAttr(node, 'manualMin', 0),
    ownMost: numberAttr(node, 'manualMax', 0),
    dates: dates || undefined,
    sparklines: children(child(node, 'sparklines'), 'sparkline').flatMap(each => {
      // Only the top left cell of the first range counts. A sparkline whose place can't be read is
      // left out.
      const [place] = rangesIn(textContent(child(each, 'sqref')));
      return place ? [{ row: place.top, column: place.left, source: textContent(child(each, 'f')) }] : [];
    }),
  };
}
