// The axes that a kind of chart needs: those that stand there are kept as far as they fit.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { ChartForm } from './kinds.ts';

/**
 * Includes serAx, so that the search for a free id sees the axes of rows as well.
 */
const isAxis = (node: LosslessNode) => /^(?:cat|val|date|ser)Ax$/.test(localName(node));
const idOf = (axis: LosslessNode) => attribute(first(axis, 'axId'), 'val') ?? '';

/**
 * Both shares are whole percents, written in thousandths of a percent: gray(15, 85) gives 15000
 * and 85000.
 */
const gray = (lumMod: number, lumOff: number) =>
  `<a:solidFill><a:schemeClr val="tx1"><a:lumMod val="${lumMod}000"/><a:lumOff val="${lumOff}000"/></a:schemeClr></a:solidFill>`;

export const paleLine = `<c:spPr><a:ln w="9525" cap="flat" cmpd="sng" algn="ctr">${gray(15, 85)}<a:round/></a:ln></c:spPr>`;
const noLine = '<c:spPr><a:noFill/><a:ln><a:noFill/></a:ln></c:spPr>';
/**
 * The size is in points and is stored in hundredths, so 9 becomes 900. The two shares of the gray
 * add up to 100: a darkness of 65 gives 65 and 35.
 */
export const grayText = (size: number, darkness = 65): string =>
  `<c:txPr><a:bodyPr/><a:lstStyle/><a:p><a:pPr><a:defRPr sz="${size * 100}" b="0">${gray(darkness, 100 - darkness)}</a:defRPr></a:pPr><a:endParaRPr lang="en-US"/></a:p></c:txPr>`;

/**
 * The axes of a pair name each other: what is id in one is crosses in the other.
 */
interface NewAxis {
  readonly element: 'catAx' | 'valAx';
  readonly id: number;
  readonly crosses: number;
  readonly position: 'b' | 'l';
  readonly hasGridlines: boolean;
}

function newAxis({ element, id, crosses, position, hasGridlines }: NewAxis): LosslessNode {
  const lines = hasGridlines ? `<c:majorGridlines>${paleLine}</c:majorGridlines>` : '';
  const own =
    element === 'catAx'
      ? '<c:auto val="1"/><c:lblAlgn val="ctr"/><c:lblOffset val="100"/><c:noMultiLvlLbl val="0"/>'
      : '<c:crossBetween val="between"/>';
  // A value axis with gridlines draws no line of its own; a category axis keeps its pale line even
  // with gridlines, as in a radar chart.
  const isBare = element === 'valAx' && hasGridlines;
  return first(
    parseLossless(
      `<c:${element}><c:axId val="${id}"/><c:scaling><c:orientation val="minMax"/></c:scaling><c:delete val="0"/><c:axPos val="${position}"/>${lines}<c:numFmt formatCode="General" sourceLinked="1"/><c:majorTickMark val="none"/><c:minorTickMark val="none"/><c:tickLblPos val="nextTo"/>${isBare ? noLine : paleLine}${grayText(9)}<c:crossAx val="${crosses}"/><c:crosses val="autoZero"/>${own}</c:${element}>`,
    ),
  )!;
}

/** Gives a new group its axes; `before` are those on which its series stood. */
export function placeAxes(
  plot: LosslessNode,
  group: LosslessNode,
  form: ChartForm,
  before: readonly string[],
): void {
  // Pies get no axId at all.
  if (form.axes === 'none') return;
  const axes = elements(plot).filter(isAxis);
  // Keeps the order of the ids and skips those for which the plot has no axis.
  const own = before.flatMap(id => axes.find(axis => idOf(axis) === id) ?? []);
  // The axis of names or dates goes across. Where both are value axes, as in a scatter chart, the
  // first one does.
  const across = own.find(axis => localName(axis) !== 'valAx') ?? own[0];
  const values = own.find(axis => axis !== across && localName(axis) === 'valAx');
  const isPlaced = form.axes === 'placed';
  // Placed kinds need a valAx across, all others must not have one. A column chart that becomes a
  // scatter chart therefore gets two new axes, while one that becomes a line chart keeps its own.
  const fits = across && values && (localName(across) === 'valAx') === isPlaced;
  const shared = fits && axes.length > 0;
  // One above the highest id in the plot, but at least 111111111. An id that isn't a number counts
  // as 0, so it can't turn the result into NaN.
  const free = Math.max(111_111_110, ...axes.map(axis => Number(idOf(axis)) || 0)) + 1;
  const [acrossId, valuesId] = shared ? [idOf(across), idOf(values)] : [String(free), String(free + 1)];
  // The old axes stay in the plot here, as other groups may still stand on them; changeForm calls
  // dropUnusedAxes afterwards.
  if (!shared) {
    const [id, crosses] = [free, free + 1];
    const made = newAxis({
      element: isPlaced ? 'valAx' : 'catAx',
      id,
      crosses,
      position: 'b',
      hasGridlines: isPlaced || form.element === 'radarChart',
    });
    const upright = newAxis({
      element: 'valAx',
      id: crosses,
      crosses: id,
      position: 'l',
      hasGridlines: true,
    });
    for (const [from, to] of [
      [across, made],
      [values, upright],
    ] as const) {
      // Runs on the finished axis, so letters that were kept take the place of the gray default.
      carryOver(from, to);
      insertInOrder(plot, to);
    }
  }
  // The new pair has to be in the plot by now: rowAxis counts on from the highest id there and
  // copies the letters of the axis across. In a plot without axes the three ids are 111111111,
  // 111111112 and 111111113.
  const ids = [acrossId, valuesId, ...(form.hasRows ? [rowAxis(plot, acrossId)] : [])];
  for (const val of ids) insertInOrder(group, create('c:axId', { val }));
  turnAxes(plot, acrossId, valuesId, form);
}

/** Along which series stand behind each other. */
function rowAxis(plot: LosslessNode, acrossId: string): string {
  const axes = elements(plot).filter(isAxis);
  // A plot has one such axis at most from here: a known one is used again.
  const known = axes.find(axis => localName(axis) === 'serAx');
  if (known) return idOf(known);
  const id = String(Math.max(111_111_110, ...axes.map(axis => Number(idOf(axis)) || 0)) + 1);
  // Its names look as those of the categories do.
  const letters = first(
    axes.find(axis => idOf(axis) === acrossId),
    'txPr',
  );
  const made = first(
    parseLossless(
      `<c:serAx><c:axId val="${id}"/><c:scaling><c:orientation val="minMax"/></c:scaling><c:delete val="0"/><c:axPos val="b"/><c:majorTickMark val="none"/><c:minorTickMark val="none"/><c:tickLblPos val="nextTo"/>${paleLine}<c:crossAx val="${acrossId}"/><c:crosses val="autoZero"/></c:serAx>`,
    ),
  )!;
  if (letters) setChild(made, cloneTree(letters));
  insertInOrder(plot, made);
  return id;
}

/** A title and a look of letters that a person chose stay. */
function carryOver(from: LosslessNode | undefined, to: LosslessNode): void {
  for (const name of ['title', 'txPr']) {
    const kept = first(from, name);
    if (kept) setChild(to, cloneTree(kept));
  }
}

/**
 * Swaps b with l and t with r, so turning twice leads back to the first side.
 */
const oppositeSide: Readonly<Record<string, string>> = { b: 'l', l: 'b', t: 'r', r: 't' };

/** Names stand beside level bars and below upright ones. */
function turnAxes(plot: LosslessNode, acrossId: string, valuesId: string, form: ChartForm): void {
  const axis = (id: string) => elements(plot).find(each => isAxis(each) && idOf(each) === id);
  const [across, values] = [axis(acrossId), axis(valuesId)];
  if (!across || !values) return;
  const side = attribute(first(across, 'axPos'), 'val') ?? 'b';
  const isLevel = side === 'l' || side === 'r';
  // Both axes turn together or not at all. When columns become bars, the names go from b to l and
  // the values from l to b; a second call finds them right and leaves them.
  if (isLevel !== (form.isLevel === true)) {
    for (const each of [across, values]) {
      const now = attribute(first(each, 'axPos'), 'val') ?? 'b';
      const next = oppositeSide[now] ?? 'b';
      setChild(each, create('c:axPos', { val: next }));
      turnTitle(each, next === 'l' || next === 'r');
    }
  }
  // With midCat, areas and points begin right on the axis; with between, half a category stays
  // free at both ends, which bars need.
  const between = /^(?:area|scatter|bubble)Chart$/.test(form.element) ? 'midCat' : 'between';
  // Only value axes have crossBetween, and in placed kinds both are value axes.
  for (const each of form.axes === 'placed' ? [across, values] : [values])
    setChild(each, create('c:crossBetween', { val: between }));
  if (form.axes === 'placed') removeChildren(across, 'auto');
  writeShares(values, form);
}

/**
 * Angles are in 60000ths of a degree, so this is -90°: the text reads from bottom to top.
 */
const upwards = '-5400000';

/** A title runs along its axis, unless a person turned it. */
function turnTitle(axis: LosslessNode, isUpright: boolean): void {
  const title = first(axis, 'title');
  // A title with text of its own has its bodyPr in tx and rich, an automatic one in txPr.
  const body = first(first(first(title, 'tx'), 'rich') ?? first(title, 'txPr'), 'bodyPr');
  const turned = attribute(body, 'rot') ?? '0';
  // Turns only a title that still has the usual angle of the other direction. One at 45° matches
  // neither and stays.
  if (!body || turned !== (isUpright ? '0' : upwards)) return;
  setAttribute(body, 'rot', isUpright ? upwards : '0');
  setAttribute(body, 'vert', 'horz');
}

/** Shares have a format of their own, unless a person chose one. */
function writeShares(values: LosslessNode, { head }: ChartForm): void {
  const isShare = head.some(([, value]) => value === 'percentStacked');
  const format = first(values, 'numFmt');
  const [from, to] = isShare ? ['General', '0%'] : ['0%', 'General'];
  // Only a format that is linked to its source and is exactly the expected one changes: General
  // becomes 0% for full columns and goes back with plain ones, while 0.0% stays.
  if (attribute(format, 'sourceLinked') === '1' && attribute(format, 'formatCode') === from)
    setAttribute(format!, 'formatCode', to);
}
