// Shapes that a person draws on a chart. They lie in a part of their own, with their corners as fractions of the chart.
import { isNewerRoot } from '#charts/data/newer-data.ts';
import type { ChartEdit, DrawnForm } from '#charts/edit/chart-edit.ts';
import type { DrawnChange } from '#charts/edit/element-change.ts';
import { type LookWriting, writeLetters, writeLook } from '#charts/edit/looks.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove, renamed } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeText } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';

const drawings = 'http://schemas.openxmlformats.org/drawingml/2006';
const contentType = 'application/vnd.openxmlformats-officedocument.drawingml.chartshapes+xml';

/**
 * A new shape carries these too, not just the root of its part, because its markup is parsed on
 * its own before it is hung in there.
 */
const declared = `xmlns:cdr="${drawings}/chartDrawing" xmlns:a="${drawings}/main"`;

/** What of an edit is about drawn shapes, and the rest of it. */
export function partedEdit({ draw, elements: all = {}, ...rest }: ChartEdit) {
  const isDrawn = ([name]: readonly [string, unknown]) => name.startsWith('drawing:');
  const entries = Object.entries(all);
  return {
    drawn: { draw, changes: entries.filter(isDrawn) },
    edit: { ...rest, elements: Object.fromEntries(entries.filter(entry => !isDrawn(entry))) } as ChartEdit,
  };
}

/** `root` is that of the chart's part. */
export function editDrawnShapes(
  parts: StagedParts,
  part: string,
  root: LosslessNode,
  { draw, changes }: ReturnType<typeof partedEdit>['drawn'],
  writing: LookWriting,
): void {
  // An edit that isn't about shapes ends here, before a drawing part is made or opened for
  // writing.
  if (!draw && changes.length === 0) return;
  const known = parts.related(part, 'chartUserShapes');
  // Changes need shapes that are there already; only drawing a new one may start a part.
  if (!known && !draw) throw cannotChange();
  const shapes = first(parts.write(known ?? addDrawing(parts, part, root)))!;
  // Listed once, before anything changes: when one edit removes `drawing:0` and moves `drawing:2`,
  // the second number still means the shape that it meant before the removal.
  const anchors = elements(shapes);
  for (const [name, change] of changes) {
    // The number after the colon counts anchors from 0. One beyond the last, or a name with more
    // behind the number, finds nothing and is refused.
    const anchor = anchors[Number(name.slice(name.indexOf(':') + 1))];
    if (!anchor) throw cannotChange();
    if (change === null) remove(shapes, anchor);
    else changeShape(anchor, change, writing);
  }
  if (draw) opened(shapes).children.push(newShape(draw, walk(shapes, 'cNvPr'), writing));
}

/** The newer kinds don't show them, but keep them for whoever goes back. */
export function takeDrawnShapes(parts: StagedParts, from: string, to: string): void {
  const shapes = parts.related(from, 'chartUserShapes');
  if (shapes === undefined) return;
  // Both charts then refer to the same part of shapes. The relationship belongs to `to`, so its id
  // may differ from the one that `from` uses.
  const id = parts.relate(to, 'chartUserShapes', shapes);
  const root = first(parts.write(to))!;
  if (!isNewerRoot(root)) setChild(root, create(sameNamespace(root, 'userShapes'), { 'r:id': id }));
}

function addDrawing(parts: StagedParts, part: string, root: LosslessNode): string {
  const folder = part.slice(0, part.indexOf('/'));
  const chart = `${drawings}/chart`;
  const made = parts.add(
    `${folder}/drawings/drawing1.xml`,
    `<c:userShapes xmlns:c="${chart}" ${declared}></c:userShapes>`,
    contentType,
  );
  // The relationship has to exist before the chart can name it, as `userShapes` holds its id.
  // `made` is what `add` answered, and is used from there on in place of the name asked for.
  const id = parts.relate(part, 'chartUserShapes', made);
  setChild(root, create(sameNamespace(root, 'userShapes'), { 'r:id': id }));
  return made;
}

function changeShape(anchor: LosslessNode, change: DrawnChange, writing: LookWriting): void {
  const { place, ...rest } = change;
  // Moving needs nothing but the anchor, so it works for a group too. Everything after it needs a
  // child with an `spPr` of its own, which a group lacks.
  if (place) movePlace(anchor, place);
  if (Object.keys(rest).length === 0) return;
  const shape = elements(anchor).find(each => first(each, 'spPr'));
  if (!shape) throw cannotChange();
  const { text, flipH, flipV, font, ...look } = rest;
  // Text goes before the font, because `writeLines` replaces the paragraphs whose letters
  // `writeLetters` then changes. Null leaves a single empty line.
  if (text !== undefined) writeLines(shape, text ?? '');
  const body = first(shape, 'txBody');
  if (font && body) writeLetters(body, font);
  // A flip that the change doesn't mention stays as it is; false is written as 0.
  const transform = first(first(shape, 'spPr'), 'xfrm');
  for (const [name, isFlipped] of Object.entries({ flipH, flipV }))
    if (transform && isFlipped !== undefined) setAttribute(transform, name, String(Number(isFlipped)));
  writeLook(shape, look, writing);
}

/** Its other corner goes along, unless the size is told. */
function movePlace(anchor: LosslessNode, { x, y, w, h }: NonNullable<DrawnChange['place']>): void {
  const from = first(anchor, 'from');
  if (!from) throw cannotChange();
  // Has to happen before `to` is looked up, since it may be what creates that corner. One length
  // alone isn't enough to replace a fixed size.
  if (w !== undefined && h !== undefined) growWithChart(anchor, from);
  const to = first(anchor, 'to');
  for (const [axis, start, length] of [
    ['x', x, w],
    ['y', y, h],
  ] as const) {
    const before = Number(textContent(first(from, axis) ?? '0'));
    // Without a `to`, this is zero or less and so holds nothing back: a shape of fixed size that
    // is just moved has its first corner kept between 0 and 1, and no other is written.
    const size = Number(textContent(first(to, axis) ?? '0')) - before;
    const next = start ?? before;
    // Nothing stands beside the chart: what is moved further stops at its edge, and what is pulled larger ends there.
    const begin = within(length === undefined ? Math.min(next, 1 - size) : next);
    // From 0.35 to 0.65, a move to 0.9 begins at 0.7 and ends at 1, with the size kept. With a
    // length, the end counts from the place asked for: 0.7 with a width of 0.5 would reach 1.2 and
    // is cut to 1.
    setNumber(from, axis, begin);
    if (to) setNumber(to, axis, within(length === undefined ? begin + size : next + length));
  }
}

const within = (place: number) => Math.min(Math.max(place, 0), 1);

/** A shape whose size was told in lengths of its own gets another corner instead, as all others have it. */
function growWithChart(anchor: LosslessNode, from: LosslessNode): void {
  const size = first(anchor, 'ext');
  if (!size || first(anchor, 'to')) return;
  // The new corner takes the place of `ext` among the children and starts as a copy of `from`;
  // `movePlace` then writes its real numbers.
  anchor.children.splice(anchor.children.indexOf(size), 1, renamed(cloneTree(from), 'to'));
  // The anchor's own object is changed, because the tree of shapes and the caller hold on to it.
  Object.assign(anchor, renamed(anchor, 'relSizeAnchor'));
}

function setNumber(corner: LosslessNode, axis: 'x' | 'y', value: number): void {
  const node = first(corner, axis);
  // Five decimals hide what binary fractions add: 0.1 + 0.2 is stored as 0.3.
  if (node) opened(node).children = [String(Math.round(value * 1e5) / 1e5)];
}

/** The first letters and the first paragraph say how all lines look. */
function writeLines(shape: LosslessNode, text: string): void {
  const body = first(shape, 'txBody');
  if (!body) throw cannotChange();
  const [paragraph] = elements(body, 'p');
  const rest = body.children.filter(child => typeof child === 'string' || localName(child) !== 'p');
  const properties = first(paragraph, 'pPr');
  // A shape without letters so far has its look in `endParaRPr`. Where neither is found,
  // `lettersAs` falls back to a plain look.
  const [letters = walk(body, 'endParaRPr')[0]] = walk(body, 'rPr');
  // Cloned at each call, so that no two lines share a node.
  const lettersAs = (name: string) =>
    letters ? cloneTree(renamed(letters, name)) : create(`a:${name}`, { lang: 'en-US', sz: 1100 });
  // An empty line gets no run, just the look of its end: `One`, an empty line and `Two` become
  // three paragraphs, the middle one without text.
  const lines = text.split('\n').map(line => {
    const run = create('a:r', {}, [lettersAs('rPr'), create('a:t', {}, [escapeText(line)])]);
    const content = line === '' ? lettersAs('endParaRPr') : run;
    return create('a:p', {}, [...(properties ? [cloneTree(properties)] : []), content]);
  });
  body.children = [...rest, ...lines];
}

const usualLine = '<a:ln w="12700"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill></a:ln>';
const arrowLine = usualLine.replace('</a:ln>', '<a:tailEnd type="triangle"/></a:ln>');
const presets: Readonly<Record<DrawnForm, string>> = {
  textBox: 'rect',
  rect: 'rect',
  roundRect: 'roundRect',
  ellipse: 'ellipse',
  callout: 'wedgeRoundRectCallout',
  blockArrow: 'rightArrow',
  line: 'line',
  arrow: 'line',
};

/** In the middle of the chart. */
function newShape(
  form: DrawnForm,
  named: readonly LosslessNode[],
  { letterScale = 1 }: LookWriting,
): LosslessNode {
  // Ids inside groups count too, since `walk` goes down the tree. Without any the first is 2;
  // after 2 and 9 comes 10, and an id that is no number counts as 0.
  const id = Math.max(1, ...named.map(each => Number(attribute(each, 'id')) || 0)) + 1;
  const isText = form === 'textBox';
  const isLine = form === 'line' || form === 'arrow';
  const name = isText ? `TextBox ${id}` : `Shape ${id}`;
  const corner = (at: string, x: number, y: number) =>
    `<cdr:${at}><cdr:x>${x}</cdr:x><cdr:y>${y}</cdr:y></cdr:${at}>`;
  const text = isText ? tr('Text') : '';
  // Sizes are in hundredths of a point, rounded to whole points: 11 gives 1100, and at a scale of
  // 4/3 it gives 1500.
  const size = Math.round(11 * letterScale) * 100;
  const letters = `<a:p><a:r><a:rPr lang="en-US" sz="${size}"/><a:t>${escapeText(text)}</a:t></a:r></a:p>`;
  const noLetters = isLine
    ? `<a:p><a:endParaRPr lang="en-US" sz="${size}"/></a:p>`
    : `<a:p><a:pPr algn="ctr"/><a:endParaRPr lang="en-US" sz="${size}"><a:solidFill><a:schemeClr val="lt1"/></a:solidFill></a:endParaRPr></a:p>`;
  // An arrow begins below what it leads to.
  const turn = form === 'arrow' ? ' flipV="1"' : '';
  // Offset and extent are zero because the corners of the anchor say where the shape stands. The
  // transform still has to be there, as `changeShape` writes flips into it.
  const geometry = `<a:xfrm${turn}><a:off x="0" y="0"/><a:ext cx="0" cy="0"/></a:xfrm><a:prstGeom prst="${presets[form]}"><a:avLst/></a:prstGeom>`;
  const look = isText || isLine ? '<a:noFill/>' : '<a:solidFill><a:schemeClr val="accent1"/></a:solidFill>';
  // A line ends at the height where it begins, 0.4, and so lies flat. The other forms reach down
  // to 0.55, and the flipped arrow rises through that box from its lower left to its upper right.
  const markup = `<cdr:relSizeAnchor ${declared}>${corner('from', 0.35, 0.4)}${corner('to', 0.65, form === 'line' ? 0.4 : 0.55)}<cdr:sp macro="" textlink=""><cdr:nvSpPr><cdr:cNvPr id="${id}" name="${name}"/><cdr:cNvSpPr${isText ? ' txBox="1"' : ''}/></cdr:nvSpPr><cdr:spPr>${geometry}${look}${isText ? '' : form === 'arrow' ? arrowLine : usualLine}</cdr:spPr><cdr:txBody><a:bodyPr vertOverflow="clip" wrap="square"${isText || isLine ? '' : ' anchor="ctr"'}/><a:lstStyle/>${isText ? letters : noLetters}</cdr:txBody></cdr:sp></cdr:relSizeAnchor>`;
  return parseElement(markup);
}
