// What is drawn for a series beside its points: trendlines and error bars.

import type { ErrorBars, TrendKind, TrendLabel, Trendline } from '#charts/model/series.ts';
import { child, children, textContent, type XmlNode } from '#core/xml/node.ts';
import type { SceneFont } from '#types/scene.ts';
import { tr, withValues } from '#types/tr.ts';
import { readNumbers } from './chart-data.ts';
import {
  choiceOf,
  flagOf,
  numberOf,
  type ReadContext,
  readLineLook,
  readLook,
  readPlace,
  stated,
  textOf,
} from './looks.ts';
import { readFormat } from './read-axis.ts';
import { linkedText, linkIn, readFont, readRich, readRotation } from './texts.ts';

/**
 * Reads the trendlines and error bars of a series, each through its own entry point. A trendline
 * type is matched against this list, with linear as the fallback, and the kind then picks the
 * usual name for a line that has none. That name contains the name of the series, which the caller
 * must therefore settle first. Labels are read only for trendlines that show their equation or R
 * squared. Error bars are kept to the first of each direction.
 */
const trendKinds: readonly TrendKind[] = ['linear', 'exp', 'log', 'poly', 'power', 'movingAvg'];

export interface TrendRules {
  /**
   * The label of a trendline starts from it and changes what its own text properties state.
   */
  readonly font: SceneFont;
  readonly seriesName: string;
}

export function readTrendlines(series: XmlNode, rules: TrendRules, context: ReadContext): Trendline[] {
  return children(series, 'trendline').map((node): Trendline => {
    const kind = choiceOf(node, 'trendlineType', trendKinds, 'linear');
    // Worked out ahead of the object because the usual name needs it, too. Fractions are cut off
    // and 2 is the least: 3.7 gives 3, and 1 gives 2.
    const period = Math.max(Math.trunc(numberOf(node, 'period') ?? 2), 2);
    // The order is held between 2 and 6, so 9 becomes 6, and lines never reach back by a negative
    // amount. `isNamed` is set only for a name from the file, as `name` alone doesn't tell it from
    // a usual one.
    return {
      kind,
      name:
        textContent(child(node, 'name')).trim() ||
        withValues(usualNames[kind], { period, series: rules.seriesName }),
      order: Math.min(Math.max(Math.trunc(numberOf(node, 'order') ?? 2), 2), 6),
      period,
      forward: Math.max(numberOf(node, 'forward') ?? 0, 0),
      backward: Math.max(numberOf(node, 'backward') ?? 0, 0),
      line: readLineLook(node, context, { line: { widthPt: 1 } })!,
      ...stated({
        isNamed: textContent(child(node, 'name')).trim() !== '' || undefined,
        intercept: numberOf(node, 'intercept'),
        label: readTrendLabel(node, rules.font, context),
      }),
    };
  });
}

/**
 * The type asks for an entry for each kind, so a new kind doesn't compile without a name.
 * Untranslated, a moving average over 3 points of "Sales" reads "3 per. Mov. Avg. (Sales)".
 */
const usualNames: Readonly<Record<TrendKind, string>> = {
  linear: tr('Linear ({series})'),
  exp: tr('Expon. ({series})'),
  log: tr('Log. ({series})'),
  poly: tr('Poly. ({series})'),
  power: tr('Power ({series})'),
  movingAvg: tr('{period} per. Mov. Avg. ({series})'),
};

/**
 * The two flags decide whether there is a label, not the `trendlineLbl` element. If that is
 * absent, the label is made from the given font and the usual look.
 */
function readTrendLabel(trend: XmlNode, font: SceneFont, context: ReadContext): TrendLabel | undefined {
  const [equation, rSquared] = [flagOf(trend, 'dispEq'), flagOf(trend, 'dispRSqr')];
  if (!equation && !rSquared) return undefined;
  const node = child(trend, 'trendlineLbl');
  const own = readFont(child(node, 'txPr'), font, context);
  const body = child(child(node, 'tx'), 'rich');
  const rich = body && readRich(body, own, context);
  const format = readFormat(node);
  return {
    equation,
    rSquared,
    font: rich?.font ?? own,
    look: readLook(node, context),
    ...stated({
      format: format === 'General' ? undefined : format,
      text: rich?.text || linkedText(child(node, 'tx'), context) || undefined,
      link: linkIn(child(node, 'tx')),
      rotation: readRotation(body ?? child(node, 'txPr')),
      place: readPlace(node),
    }),
  };
}

/** At most one for each direction; bars over categories have only upright ones. */
export function readErrorBars(series: XmlNode, context: ReadContext): ErrorBars[] {
  // Lives for one call, so each series starts afresh. Bars that state no direction count as 'y',
  // and a second such element is passed over.
  const known = new Set<string>();
  return children(series, 'errBars').flatMap((node): ErrorBars[] => {
    const direction = choiceOf(node, 'errDir', ['x', 'y'], 'y');
    if (known.has(direction)) return [];
    known.add(direction);
    // Read whatever `errValType` says, so custom amounts are present even when another kind of
    // amount is chosen.
    const custom = (name: string) => readNumbers(child(node, name), context.cells)?.values;
    // Gives the reference itself, next to the numbers that `custom` reads. An empty one is left
    // out below.
    const cellsOf = (name: string) => textContent(child(child(child(node, name), 'numRef'), 'f')).trim();
    return [
      {
        direction,
        ends: choiceOf(node, 'errBarType', ['both', 'plus', 'minus'], 'both'),
        amount: choiceOf(
          node,
          'errValType',
          ['fixedVal', 'percentage', 'stdDev', 'stdErr', 'cust'],
          'fixedVal',
        ),
        hasCaps: textOf(node, 'noEndCap') === '0' || !flagOf(node, 'noEndCap'),
        line: readLineLook(node, context, { line: { color: '#000000', widthPt: 0.75 } })!,
        ...stated({
          value: numberOf(node, 'val'),
          plus: custom('plus'),
          minus: custom('minus'),
          plusCells: cellsOf('plus') || undefined,
          minusCells: cellsOf('minus') || undefined,
        }),
      },
    ];
  });
}
