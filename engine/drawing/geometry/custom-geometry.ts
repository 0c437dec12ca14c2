// Shapes that a file draws itself: read from their markup, and turned into paths in a box of 1 by 1.
import { attr, attrIfAny, child, childElements, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { CompactPath, CustomGeometry, ShapeGeometry } from '#drawing/model/geometry.ts';
import type { Guide } from './guides.ts';
import { SizedShape, svgPath } from './outline-paths.ts';
import { pathMarks } from './path-marks.ts';

/** The geometry that shape properties state, for a shape of that size in EMU. */
export function readGeometry(
  properties: XmlNode | undefined,
  widthEmu: number,
  heightEmu: number,
  emuPerUnit: number,
): ShapeGeometry {
  // `attr` gives an empty text for what is missing, hence the comparison below. A named preset
  // takes precedence over a custom geometry beside it.
  const preset = attr(child(properties, 'prstGeom'), 'prst');
  if (preset !== '') return { kind: 'preset', preset };
  const custom = child(properties, 'custGeom');
  if (custom === undefined) return { kind: 'none' };
  const paths = children(child(custom, 'pathLst'), 'path');
  const rect = child(custom, 'rect');
  // Tells how many of the path's own units make one unit of the caller. A path 200 wide on a shape
  // of 1270000 EMU, at 12700 EMU per unit, gives 200 / 100 = 2. Without a positive length or size
  // the path is taken to be drawn in EMU. Only the first path is asked, so its scale stands for
  // all.
  const scale = (name: string, size: number) => {
    const length = numberAttr(paths[0], name, 0);
    return length > 0 && size > 0 ? length / (size / emuPerUnit) : emuPerUnit;
  };
  return {
    kind: 'custom',
    av: readGuides(child(custom, 'avLst')),
    gd: readGuides(child(custom, 'gdLst')),
    sites: children(child(custom, 'cxnLst'), 'cxn').map(site => {
      // Angle and position stay as texts, because they may be names of guides instead of numbers.
      const at = child(site, 'pos');
      return [attr(site, 'ang'), attr(at, 'x'), attr(at, 'y')];
    }),
    ...(rect && { textRect: [attr(rect, 'l'), attr(rect, 't'), attr(rect, 'r'), attr(rect, 'b')] }),
    paths: paths.map(compactPath),
    coordinateScaleX: scale('w', widthEmu),
    coordinateScaleY: scale('h', heightEmu),
  };
}

/** The adjust values that a preset shape states. */
export function readAdjustments(preset: XmlNode | undefined): Readonly<Record<string, number>> | undefined {
  // Only plain values count: `val 50000` gives 50000, while a formula that calculates, or a guide
  // without a name, is skipped. If a name occurs twice, the last value wins.
  const found = readGuides(child(preset, 'avLst')).flatMap(([name, formula]) => {
    const value = /^\s*val\s+(-?\d+(?:\.\d+)?)\s*$/.exec(formula)?.[1];
    return name === '' || value === undefined ? [] : [[name, Number(value)] as const];
  });
  return found.length > 0 ? Object.fromEntries(found) : undefined;
}

function readGuides(list: XmlNode | undefined): Guide[] {
  return children(list, 'gd').map(guide => [attr(guide, 'name'), attr(guide, 'fmla')]);
}

/**
 * The letter that each command becomes and how many points it must have.
 */
const pointCommands: Readonly<Record<string, readonly [string, number]>> = {
  moveTo: ['M', 1],
  lnTo: ['L', 1],
  quadBezTo: ['Q', 2],
  cubicBezTo: ['C', 3],
};

/**
 * The result is one flat list: width, height, fill and stroke first, with null for what isn't
 * stated, then letters each followed by their operands as texts. A move to 0, 0 and a close give
 * 'M', '0', '0', 'Z'.
 */
function compactPath(path: XmlNode): CompactPath {
  const values: (string | null)[] = ['w', 'h', 'fill', 'stroke'].map(name => attrIfAny(path, name) ?? null);
  for (const command of childElements(path)) {
    const points = children(command, 'pt');
    const known = pointCommands[command.name];
    // A command that is unknown, or has the wrong number of points, ends the path at once: what
    // was read so far is kept, and '!' marks where it broke off.
    if (command.name === 'close') values.push('Z');
    else if (command.name === 'arcTo')
      values.push('A', ...['wR', 'hR', 'stAng', 'swAng'].map(name => attrIfAny(command, name) ?? null));
    else if (known !== undefined && points.length === known[1])
      values.push(known[0], ...points.flatMap(point => [attr(point, 'x'), attr(point, 'y')]));
    else return [...values, '!'];
  }
  return values;
}

/** The paths as SVG texts in a box of 1 by 1, with marks in front that tell how they are painted. */
export function unitPaths(geometry: CustomGeometry, widthEmu: number, heightEmu: number): string[] {
  // A line may have no width or no height; 1 then stands in, so that the division below never
  // divides by zero.
  const [width, height] = [widthEmu || 1, heightEmu || 1];
  return new SizedShape(geometry, width, height)
    .paths()
    .filter(path => path.commands.length > 0)
    .map(path => {
      // The numbers after a letter are taken as pairs of x and y, so even places are divided by
      // the width and odd ones by the height. In a box of 200 by 100, `L 50 25` becomes `L 0.25
      // 0.25`. A command with operands other than such pairs would be scaled wrongly. The cast
      // restores the tuple types that `map` loses.
      const scaled = path.commands.map(([letter, ...numbers]) => [
        letter,
        ...numbers.map((value, index) => value / (index % 2 === 0 ? width : height)),
      ]) as unknown as typeof path.commands;
      return `${pathMarks(path)}${svgPath(scaled)}`;
    });
}
