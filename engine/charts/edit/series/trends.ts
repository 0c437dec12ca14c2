// Trendlines and error bars of a series.
import { setSource } from '#charts/data/series-sources.ts';
import { grayText } from '#charts/design/axes-for-form.ts';
import { ownColor } from '#charts/design/series-paint.ts';
import type { ErrorBarsChange, TrendChange, TrendLabelChange } from '#charts/edit/element-change.ts';
import { type LookWriting, writeFont, writeLook, writePlace, writeRotation } from '#charts/edit/looks.ts';
import { newElement, writeTextOrLink } from '#charts/edit/titles.ts';
import { canHaveTrends } from '#charts/model/trends.ts';
import { ChartEditError, notThere } from '#charts/stored/refused.ts';
import { writeFormatCode, writeValue } from '#charts/stored/values.ts';
import { insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';

const gray =
  '<a:solidFill><a:schemeClr val="tx1"><a:lumMod val="65000"/><a:lumOff val="35000"/></a:schemeClr></a:solidFill>';

/**
 * Asked only when something is added. Lines and bars that already exist can still be changed or
 * removed in any group.
 */
function assertTrends(group: LosslessNode): void {
  if (!canHaveTrends(localName(group), valueIn(group, 'grouping')))
    throw new ChartEditError(tr('Series of this kind of chart have no trendlines or error bars.'));
}

export function changeTrendline(
  group: LosslessNode,
  series: LosslessNode,
  index: number,
  change: TrendChange | null,
  writing: LookWriting,
): void {
  const lines = elements(series, 'trendline');
  const found = lines[index];
  if (change === null) {
    if (found) series.children.splice(series.children.indexOf(found), 1);
    return;
  }
  // The index just behind the last line adds a new one. With two lines, 2 adds a third and 3 is
  // refused.
  if (!found && index !== lines.length) throw notThere();
  if (!found) assertTrends(group);
  const line = found ?? newTrendline(ownColor(series));
  if (!found) insertInOrder(series, line);
  writeValue(line, 'trendlineType', change.trend);
  // Read back after writing, so that a change which doesn't name a kind goes by the one the line
  // already has. A line made `poly` without an order keeps its own or gets 2.
  const kind = valueIn(line, 'trendlineType');
  // Numbers that belong to other kinds make a file that not every program opens.
  writeValue(line, 'order', kind === 'poly' ? (change.order ?? valueIn(line, 'order') ?? 2) : null);
  writeValue(line, 'period', kind === 'movingAvg' ? (change.period ?? valueIn(line, 'period') ?? 2) : null);
  writeValue(line, 'forward', change.forward);
  writeValue(line, 'backward', change.backward);
  // Only these three kinds can be made to cross the axis at a set value. Asking it of another kind
  // throws, while a line that turns into another kind just passes null for the intercept it had.
  const canBePinned = kind === 'linear' || kind === 'poly' || kind === 'exp';
  if (change.intercept != null && !canBePinned)
    throw new ChartEditError(tr('Trendlines of this kind have no intercept to set.'));
  writeValue(line, 'intercept', canBePinned ? change.intercept : null);
  if (change.name === null) removeChildren(line, 'name');
  else if (change.name !== undefined)
    setChild(line, create(sameNamespace(line, 'name'), {}, [escapeText(change.name)]));
  writeValue(line, 'dispRSqr', change.showRSquared);
  writeValue(line, 'dispEq', change.showEquation);
  writeLook(line, change, writing);
}

/** In the color of its series, where that has one. */
const newTrendline = (color: LosslessNode | undefined) =>
  parseElement(
    `<c:trendline><c:spPr><a:ln w="19050" cap="rnd">${color ? `<a:solidFill>${serialize(color)}</a:solidFill>` : gray}<a:prstDash val="sysDot"/></a:ln></c:spPr><c:trendlineType val="linear"/><c:dispRSqr val="0"/><c:dispEq val="0"/></c:trendline>`,
  );

/** What the line tells of itself; without it, it tells nothing. */
export function changeTrendLabel(
  series: LosslessNode,
  index: number,
  change: TrendLabelChange | null,
  writing: LookWriting,
): void {
  const line = elements(series, 'trendline')[index];
  if (!line) throw notThere();
  // Null stays null; any other change uses the label already there or makes one from the template.
  const label = change && (first(line, 'trendlineLbl') ?? newElement(trendLabel, writing));
  if (!label) {
    // Both flags go off together with the label, as they are what makes the line show its equation
    // and R squared.
    for (const name of ['dispRSqr', 'dispEq']) writeValue(line, name, false);
    removeChildren(line, 'trendlineLbl');
    return;
  }
  if (!first(line, 'trendlineLbl')) setChild(line, label);
  writeTextOrLink(label, change.text);
  writePlace(label, change.place, 'label');
  writeFormatCode(label, change.numberFormat);
  writeFont(label, change.font);
  writeRotation(label, change.rotation);
  writeLook(label, change, writing);
}

/**
 * General numbers and a box without fill or border, until a change says otherwise.
 */
const trendLabel = `<c:trendlineLbl><c:layout/><c:numFmt formatCode="General" sourceLinked="0"/><c:spPr><a:noFill/><a:ln><a:noFill/></a:ln></c:spPr>${grayText(9)}</c:trendlineLbl>`;

export function changeErrorBars(
  group: LosslessNode,
  series: LosslessNode,
  direction: 'x' | 'y',
  change: ErrorBarsChange | null,
  writing: LookWriting,
): void {
  // Only these two kinds have values along both axes, so only their error bars state a direction.
  const hasBoth = /^(?:scatter|bubble)Chart$/.test(localName(group));
  // Bars without `errDir` count as vertical, which also finds those that this function makes for
  // other kinds of chart.
  const isMeant = (bars: LosslessNode) => (valueIn(bars, 'errDir') ?? 'y') === direction;
  const found = elements(series, 'errBars').find(isMeant);
  if (change === null) {
    if (found) series.children.splice(series.children.indexOf(found), 1);
    return;
  }
  if (!found) assertTrends(group);
  if (!found && !hasBoth && direction === 'x')
    throw new ChartEditError(tr('Only scatter and bubble charts have error bars along the horizontal axis.'));
  // New bars start with both ends, caps and the standard error; the change is then written over
  // that as for bars already there.
  const bars =
    found ??
    parseElement(
      `<c:errBars>${hasBoth ? `<c:errDir val="${direction}"/>` : ''}<c:errBarType val="both"/><c:errValType val="stdErr"/><c:noEndCap val="0"/><c:spPr><a:ln w="9525" cap="flat">${gray}<a:round/></a:ln></c:spPr></c:errBars>`,
    );
  if (!found) insertInOrder(series, bars);
  writeValue(bars, 'errBarType', change.ends);
  // The stored flag says the opposite: caps shown means `noEndCap` is false.
  if (change.hasCaps !== undefined) writeValue(bars, 'noEndCap', !change.hasCaps);
  const { plus, minus } = change;
  // Amounts of one's own for either end make the bars custom, whatever `amount` says. Undefined
  // leaves the type as it is.
  const amount = plus === undefined && minus === undefined ? change.amount : 'cust';
  if (amount) writeValue(bars, 'errValType', amount);
  // Sources for the two ends belong to custom bars only, just as the single `val` belongs only to
  // the others.
  if (amount && amount !== 'cust') removeChildren(bars, 'plus', 'minus');
  if (amount === 'cust') {
    removeChildren(bars, 'val');
    // Bars that turn custom need both ends, so the one that isn't given gets `{1}`. On bars that
    // already have a source, the end that isn't mentioned keeps what it had.
    const isNew = !first(bars, 'plus') && !first(bars, 'minus');
    for (const [name, text] of [
      ['plus', plus],
      ['minus', minus],
    ] as const)
      if (text !== undefined || isNew) setSource(bars, name, text === undefined ? '{1}' : text, 'numRef');
  }
  // Also runs when the type didn't change, since the value may have. The standard error has no
  // value of its own.
  const kind = valueIn(bars, 'errValType');
  if (kind === 'stdErr') removeChildren(bars, 'val');
  else if (kind !== 'cust') {
    const usual = kind === 'percentage' ? 5 : 1;
    // A value already there outlives a change of type: 5 percent turned into a fixed value stays
    // 5. Coming from custom bars, whose `val` was removed, a fixed value starts at 1 and a
    // percentage at 5.
    const val = change.value ?? valueIn(bars, 'val') ?? usual;
    setChild(bars, create(sameNamespace(bars, 'val'), { val }));
  }
  writeLook(bars, change, writing);
}
