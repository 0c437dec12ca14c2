// The outline that text keeps to beside a drawing: it follows the drawing's form.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, tagPrefix } from '#core/lossless/node.ts';
import { type Drawing, frameTransform } from '#docx/edit/objects/find-drawing.ts';
import { turnIn } from '#docx/edit/objects/groups/change-member.ts';
import { pointsAround } from '#docx/edit/objects/room/turned-outline.ts';
import { numberOf, setNumbers } from '#docx/edit/objects/stored-numbers.ts';

/** The corners of a drawing without a form of its own, as shares of it. */
const frame = [
  [0, 0],
  [0, 1],
  [1, 1],
  [1, 0],
] as const;

/** The drawing's width and height in an outline. */
const whole = 21600;

/** Text keeps to the form of the drawing until somebody draws another outline. */
export function wrapOutline(drawing: Drawing, prefix: string): LosslessNode {
  const extent = first(drawing.position, 'extent');
  const [width, height] = [numberOf(extent, 'cx'), numberOf(extent, 'cy')];
  const around = pointsAround(drawing.properties, width, height);
  const [start, ...others] = around?.map(([x, y]) => [x / width, y / height] as const) ?? frame;
  const points = [...others, start!].map(([x, y]) => ({
    x: Math.round(x * whole),
    y: Math.round(y * whole),
  }));
  const made = create(`${prefix}wrapPolygon`, { edited: 0 }, [
    create(`${prefix}start`, points.at(-1)!),
    ...points.map(point => create(`${prefix}lineTo`, point)),
  ]);
  const transform = frameTransform(drawing);
  if (transform) mirror(made, turnIn(transform));
  return made;
}

/** After a change of the drawing's form; an outline that somebody drew stays. */
export function renewWrapOutline(drawing: Drawing): void {
  const { position } = drawing;
  for (const wrap of elements(position)) {
    const old = first(wrap, 'wrapPolygon');
    if (!old || /^(?:1|true|on)$/.test(attribute(old, 'edited') ?? '')) continue;
    wrap.children[wrap.children.indexOf(old)] = wrapOutline(drawing, tagPrefix(position));
  }
}

interface Flips {
  readonly flipH: boolean;
  readonly flipV: boolean;
}

/** After the drawing was mirrored. */
export function mirrorWrapOutline({ position }: Drawing, before: Flips, after: Flips): void {
  const flips = { flipH: before.flipH !== after.flipH, flipV: before.flipV !== after.flipV };
  for (const wrap of elements(position)) {
    const outline = first(wrap, 'wrapPolygon');
    if (outline) mirror(outline, flips);
  }
}

function mirror(outline: LosslessNode, { flipH, flipV }: Flips): void {
  if (!flipH && !flipV) return;
  for (const point of elements(outline)) {
    const [x, y] = [numberOf(point, 'x'), numberOf(point, 'y')];
    setNumbers(point, { x: flipH ? whole - x : x, y: flipV ? whole - y : y });
  }
}
