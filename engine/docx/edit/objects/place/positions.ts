// Where a floating drawing stands: offsets and alignments, in both of its versions.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, tagPrefix } from '#core/lossless/node.ts';
import { type Drawing, isFloating } from '#docx/edit/objects/find-drawing.ts';
import { emu } from '#docx/edit/objects/namespaces.ts';
import { setVmlStyle, vmlPoints } from '#docx/edit/objects/vml-style.ts';
import { emuPerPoint } from '#types/units.ts';

/** Moves what stands at an offset; aligned drawings stay aligned. In points. */
export function moveBy(drawing: Drawing, dx: number, dy: number): void {
  if (!isFloating(drawing)) return;
  for (const [name, by] of [
    ['positionH', dx],
    ['positionV', dy],
  ] as const)
    if (first(plainPosition(drawing.position, name), 'posOffset')) moveAlong(drawing, name, by, 0);
}

/** An offset stays what it counts from; an alignment gives way to a place on the page. */
export function moveAlong(
  drawing: Drawing,
  name: 'positionH' | 'positionV',
  by: number,
  onPage: number,
): void {
  if (Math.abs(by) >= 0.01) placeAlong(drawing, name, by, onPage);
}

/** The same, but an alignment gives way also where the drawing stays: what it was aligned by isn't its own size any more. */
export function placeAlong(
  drawing: Drawing,
  name: 'positionH' | 'positionV',
  by: number,
  onPage: number,
): void {
  const stored = first(plainPosition(drawing.position, name), 'posOffset');
  const before = stored && Number(textContent(stored)) / emuPerPoint;
  if (before === undefined || Number.isNaN(before)) setPosition(drawing, name, 'page', onPage);
  else {
    stored!.children = [String(emu(before + by))];
    setVmlMargin(drawing, name, before + by);
  }
}

const setVmlMargin = ({ vml }: Drawing, name: string, points: number) =>
  setVmlStyle(vml, { [name === 'positionH' ? 'margin-left' : 'margin-top']: vmlPoints(points) });

/** Where the drawing stands, as it is stored. */
export function positionOf(
  position: LosslessNode,
  name: 'positionH' | 'positionV',
): { readonly from: string; readonly at: number | string } {
  const own = first(position, name) ?? walk(position, name).at(-1);
  const align = textContent(first(own, 'align') ?? none).trim();
  const offset = Number(textContent(first(own, 'posOffset') ?? none)) / emuPerPoint;
  const usual = name === 'positionH' ? 'column' : 'paragraph';
  return { from: attribute(own, 'relativeFrom') ?? usual, at: align || offset || 0 };
}

const none = create('none');

/** Sets an offset in points, or an alignment such as `center`, counted from `reference`. */
export function setPosition(
  drawing: Drawing,
  name: 'positionH' | 'positionV',
  reference: string,
  value: number | string,
): void {
  const { position } = drawing;
  const prefix = tagPrefix(position);
  let node = plainPosition(position, name);
  if (!node) {
    node = create(`${prefix}${name}`);
    const following = /^(?:extent|effectExtent|wrap\w*|docPr|graphic)$/;
    const after = name === 'positionH' ? [...elements(position, 'positionV')] : [];
    const at = position.children.findIndex(
      each =>
        typeof each !== 'string' &&
        (after.includes(each) || following.test(each.name.slice(each.name.indexOf(':') + 1))),
    );
    opened(position).children.splice(Math.max(0, at), 0, node);
  }
  setAttribute(node, 'relativeFrom', reference);
  const isOffset = typeof value === 'number';
  const text = isOffset ? String(emu(value)) : value;
  opened(node).children = [create(`${prefix}${isOffset ? 'posOffset' : 'align'}`, {}, [text])];
  const side = name === 'positionH' ? 'horizontal' : 'vertical';
  const from = reference === 'column' || reference === 'paragraph' ? 'text' : reference;
  setVmlStyle(drawing.vml, {
    [`mso-position-${side}`]: isOffset ? null : value,
    [`mso-position-${side}-relative`]: from,
  });
  if (isOffset) setVmlMargin(drawing, name, value);
}

/** A position in percent has a plain one beside it for older programs; only that one is kept and changed. */
function plainPosition(position: LosslessNode, name: string): LosslessNode | undefined {
  const own = first(position, name);
  if (own) return own;
  for (const alternate of elements(position, 'AlternateContent')) {
    const fallback = first(alternate, 'Fallback');
    const found = first(fallback, name);
    if (!found || !fallback) continue;
    position.children.splice(position.children.indexOf(alternate), 1, ...elements(fallback));
    return found;
  }
  return undefined;
}
