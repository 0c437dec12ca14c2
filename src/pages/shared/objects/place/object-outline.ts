// The outline of a drawn object as paths where it is seen, and back. Lengths are points, as objects have them.
import { pathMarks, readPathMarks } from '#drawing/geometry/path-marks.ts';
import { type FreeformPath, freeformPaths, type Point } from '#drawing/outlines/outline.ts';
import { placedPaths } from '#drawing/outlines/write-outline.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import type { PlacedBox } from '#shapes/place/group-transform.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { outlineIn, placedIn } from '#shapes/place/placed-outline.ts';
import { reshaped } from '#shapes/place/reshaped.ts';
import type { PathCommand } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';

/** The object's box before it is turned and mirrored. */
export const boxOf = ({ frame, format: { flipH = false, flipV = false } }: FormedObject): PlacedBox => {
  const { x, y, width: cx, height: cy, rotation } = frame;
  return { x, y, cx, cy, rotation, flipH, flipV };
};

/** Nothing for objects without an outline whose points could be edited, such as lines and tables. */
export function outlineOf(object: DrawnObject): readonly FreeformPath[] | undefined {
  const { kind } = object;
  if (kind !== 'shape' && kind !== 'textBox' && kind !== 'picture') return undefined;
  const paths = formOf(object);
  return paths.length === 0 ? undefined : paths;
}

type FormedObject = Pick<DrawnObject, 'frame' | 'format'>;

/** The lines of any object, as far as its format tells them. */
export function formOf(object: FormedObject): readonly FreeformPath[] {
  const { format } = object;
  const box = boxOf(object);
  const { autoShapeType: preset, shapeAdjustments, geometryPaths = [] } = format;
  return preset
    ? outlineIn(box, { kind: 'preset', preset }, shapeAdjustments)
    : placedIn(
        box,
        geometryPaths.flatMap(path => ownPaths(path, box)),
      );
}

/** A path that counts in a box of 1 by 1. */
function ownPaths(path: string, { cx, cy }: PlacedBox): readonly FreeformPath[] {
  const { data, ...paint } = readPathMarks(path);
  const commands = [...data.matchAll(/([MLCQZ])([^MLCQZ]*)/g)].map(([, letter, text = '']) => {
    const numbers = text
      .trim()
      .split(/[\s,]+/)
      .filter(Boolean)
      .map(Number);
    return [
      letter,
      ...numbers.map((value, at) => value * (at % 2 === 0 ? cx : cy)),
    ] as unknown as PathCommand;
  });
  return freeformPaths([{ commands, ...paint }]);
}

/** The object with another outline, for documents that take its frame and its form apart. */
export function reshapedObject(
  object: DrawnObject,
  paths: readonly FreeformPath[],
): { readonly frame: ObjectFrame; readonly geometryPaths: readonly string[] } {
  const scaled = ({ x, y, cx, cy, ...turn }: PlacedBox, by: number): PlacedBox => ({
    ...turn,
    x: x * by,
    y: y * by,
    cx: cx * by,
    cy: cy * by,
  });
  const inEmu = placedPaths(paths, ({ x, y }) => ({ x: x * emuPerPoint, y: y * emuPerPoint }));
  const next = reshaped(scaled(boxOf(object), emuPerPoint), inEmu);
  const { x, y, cx: width, cy: height, rotation } = scaled(next.box, 1 / emuPerPoint);
  const unit = placedPaths(next.paths, point => ({
    x: point.x / (next.box.cx || 1),
    y: point.y / (next.box.cy || 1),
  }));
  return { frame: { x, y, width, height, rotation }, geometryPaths: unit.map(textOf) };
}

/** A path with the marks in front that say how it is painted. */
const textOf = (path: FreeformPath): string =>
  `${pathMarks({ fill: path.fill ?? 'norm', stroke: !path.unstroked })}${pathData(path)}`;

/** Without an exponent, whose letter would be a command. */
const plain = (value: number) => Math.round(value * 1e6) / 1e6 || 0;

/** As SVG takes it. */
export function pathData({ start, segments, closed }: FreeformPath): string {
  const text = ({ x, y }: Point) => `${plain(x)} ${plain(y)}`;
  const drawn = segments.map(segment =>
    segment.kind === 'line'
      ? `L ${text(segment.to)}`
      : `C ${text(segment.c1)} ${text(segment.c2)} ${text(segment.to)}`,
  );
  return [`M ${text(start)}`, ...drawn, ...(closed ? ['Z'] : [])].join(' ');
}
