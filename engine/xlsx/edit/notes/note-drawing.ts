// The drawing that holds the boxes of a sheet's notes, in the markup of shapes that is older than the file format.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, tagPrefix } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { Box } from '#types/scene.ts';
import { anchorBox, anchorForBox, anchorText, parseAnchor } from '#xlsx/edit/older-shapes/shape-anchor.ts';
import type { ShapeNumbers } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import { placeStyle, setStyle } from '#xlsx/edit/older-shapes/shape-place.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Position } from '#xlsx/model/address.ts';
import { noteKey } from '#xlsx/read/notes.ts';

/** What all boxes of notes are, which a drawing tells once. */
export const noteType = {
  id: '_x0000_t202',
  markup:
    '<v:shapetype xmlns:v="v" xmlns:o="o" id="_x0000_t202" coordsize="21600,21600" o:spt="202" path="m,l,21600r21600,l21600,xe"><v:stroke joinstyle="miter"/><v:path gradientshapeok="t" o:connecttype="rect"/></v:shapetype>',
};

/** The usual yellow box, for a note that came without one. */
const plainBox =
  '<v:shape xmlns:v="v" xmlns:o="o" xmlns:x="x" type="#_x0000_t202" style="position:absolute;z-index:1;visibility:hidden" fillcolor="#ffffe1 [80]" strokecolor="none [81]" o:insetmode="auto"><v:fill color2="#ffffe1 [80]"/><v:shadow color="none [81]" obscured="t"/><v:path o:connecttype="none"/><v:textbox style="mso-direction-alt:auto"><div style="text-align:left"/></v:textbox><x:ClientData ObjectType="Note"><x:MoveWithCells/><x:SizeWithCells/><x:AutoFill>False</x:AutoFill></x:ClientData></v:shape>';

/** A box as a drawing of its own part can take it over. */
export function plainShape(): LosslessNode {
  const shape = parseElement(plainBox);
  for (const prefix of ['v', 'o', 'x']) removeAttribute(shape, `xmlns:${prefix}`);
  return shape;
}

/** The boxes of notes by their cells, as `noteKey` names these. */
export function shapesOfNotes(root: LosslessNode): ReadonlyMap<string, LosslessNode> {
  const shapes = new Map<string, LosslessNode>();
  for (const shape of elements(root, 'shape')) {
    const data = first(shape, 'ClientData');
    if (attribute(data, 'ObjectType') !== 'Note') continue;
    const [row, column] = ['Row', 'Column'].map(name => textContent(first(data, name)).trim());
    if (/^\d+$/.test(row) && /^\d+$/.test(column)) shapes.set(noteKey(+row + 1, +column + 1), shape);
  }
  return shapes;
}

/** How a note lies that somebody just made, counted from its cell's top right corner. */
const usualBox: Box = { x: 15, y: -10, width: 139, height: 92 };

/** The top right corner of a cell: boxes stand beside it. */
const cornerOf = ({ row, column }: Position, { columns, rows }: SheetGeometry) => ({
  x: columns.start(column + 1),
  y: rows.start(row),
});

/** Where a box lies in pixels, counted from the corner of its cell. */
export function boxBeside(place: Position, shape: LosslessNode | undefined, geometry: SheetGeometry): Box {
  const anchor = parseAnchor(textContent(first(first(shape, 'ClientData'), 'Anchor')));
  if (!anchor) return usualBox;
  const { x, y, width, height } = anchorBox(anchor, geometry);
  const corner = cornerOf(place, geometry);
  return {
    x: x - corner.x,
    y: y - corner.y,
    width: width || usualBox.width,
    height: height || usualBox.height,
  };
}

/** Where a box lies on the sheet that `boxBeside` has told for a cell; it stays within the sheet. */
export function boxOnSheet(place: Position, { x, y, ...size }: Box, geometry: SheetGeometry): Box {
  const corner = cornerOf(place, geometry);
  const { columns, rows } = geometry;
  const within = (at: number, length: number, end: number) => Math.max(Math.min(at, end - length), 0);
  return {
    x: within(corner.x + x, size.width, columns.start(columns.last + 1)),
    y: Math.max(within(corner.y + y, size.height, rows.start(rows.last + 1)), 2),
    ...size,
  };
}

/** A drawing that gets and loses boxes. */
export class NoteDrawing {
  readonly #root: LosslessNode;
  readonly #numbers: ShapeNumbers;

  constructor(root: LosslessNode, numbers: ShapeNumbers) {
    this.#root = root;
    this.#numbers = numbers;
  }

  /** Takes the boxes of these cells away. */
  remove(keys: ReadonlySet<string>): void {
    const gone = new Set(
      [...shapesOfNotes(this.#root)].flatMap(([key, shape]) => (keys.has(key) ? [shape] : [])),
    );
    keepChildren(this.#root, shape => !gone.has(shape));
  }

  /** Adds a box, which nobody else holds, for a cell. Its place is in pixels from the sheet's corner. */
  add(shape: LosslessNode, row: number, column: number, box: Box, geometry: SheetGeometry): void {
    removeAttribute(shape, 'o:spid');
    setAttribute(shape, 'id', `_x0000_s${this.#numbers.next()}`);
    placeShape(shape, row, column, box, geometry);
    this.#root.children.push(shape);
  }

  /** Gives boxes to other cells, in the same distance from them; `places` has the new cell by that of the old one. */
  move(places: ReadonlyMap<string, Position>, geometry: SheetGeometry): void {
    for (const [key, shape] of shapesOfNotes(this.#root)) {
      const place = places.get(key);
      if (!place) continue;
      const [row, column] = key.split(',').map(Number);
      const box = boxOnSheet(place, boxBeside({ row, column }, shape, geometry), geometry);
      placeShape(shape, place.row, place.column, box, geometry);
    }
  }

  /** Puts the box of a cell elsewhere; nothing happens where the cell has none. */
  place({ row, column }: Position, box: Box, geometry: SheetGeometry): void {
    const shape = shapesOfNotes(this.#root).get(noteKey(row, column));
    if (shape) placeShape(shape, row, column, box, geometry);
  }

  /** Whether the boxes of cells show all the time. */
  show(places: readonly Position[], shown: boolean): void {
    const shapes = shapesOfNotes(this.#root);
    for (const { row, column } of places) {
      const shape = shapes.get(noteKey(row, column));
      const data = first(shape, 'ClientData');
      if (!shape || !data) continue;
      setStyle(shape, { visibility: shown ? 'visible' : 'hidden' });
      keepChildren(data, ({ name }) => !name.endsWith('Visible'));
      const prefix = tagPrefix(data);
      if (shown) data.children.push(create(`${prefix}Visible`));
    }
  }
}

function placeShape(
  shape: LosslessNode,
  row: number,
  column: number,
  box: Box,
  geometry: SheetGeometry,
): void {
  const data = first(shape, 'ClientData')!;
  const prefix = tagPrefix(data);
  const place = { Anchor: anchorText(anchorForBox(geometry, box)), Row: row - 1, Column: column - 1 };
  const kept = elements(data).filter(({ name }) => !(name.slice(prefix.length) in place));
  const size = kept.findLastIndex(({ name }) => /(?:Move|Size)WithCells$/.test(name));
  const [anchor, ...cell] = Object.entries(place).map(([name, value]) =>
    create(prefix + name, {}, [escapeText(String(value))]),
  );
  const fill = kept.findIndex(({ name }) => name.endsWith('AutoFill'));
  kept.splice(Math.max(fill, size) + 1, 0, ...cell);
  kept.splice(size + 1, 0, anchor);
  data.children = kept;
  placeStyle(shape, box);
}

/** Whether a box needs nothing else of its drawing, as a picture that fills it would be. */
export const needsNoPart = (shape: LosslessNode): boolean =>
  [shape, ...elements(shape).flatMap(child => [child, ...walk(child, 'fill')])].every(
    each => !attributeEntries(each).some(([name]) => name.endsWith(':relid') || name === 'src'),
  );
