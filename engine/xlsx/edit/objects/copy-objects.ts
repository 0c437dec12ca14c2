// Copies of a worksheet's objects, with the pictures and charts that they show: on the same sheet or another one, also of
// another workbook.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { copyPart, copyPicture } from '#core/package/copy-part.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import type { PartStore } from '#core/package/part-store.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { carrySavedDrawing } from '#smartart/edit/own-parts.ts';
import type { Box } from '#types/scene.ts';
import type { CopiedEmbedded } from '#xlsx/edit/controls/copy-embedded.ts';
import type { NewControl } from '#xlsx/edit/controls/insert-control.ts';
import { type CarriedFrame, carriedFrames, placeFrame } from '#xlsx/edit/slicers/carried-frames.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { OtherSheet } from '#xlsx/model/workbook.ts';
import { followCells } from './anchors/follow-cells.ts';
import { placeAnchor } from './anchors/place-anchor.ts';
import { renameEnds } from './connectors/renamed-ends.ts';
import { anchorsOf, drawingPart, editDrawing, sheetDrawnOn } from './drawing-edit.ts';
import { ensureDrawing } from './ensure-drawing.ts';

/** Objects as they were when somebody copied them: later edits of the workbook make another package. */
export interface CopiedObjects {
  readonly source: PartStore;
  /** Nothing where only controls or objects of other programs were copied. */
  readonly drawing: string | undefined;
  /** What each covers, in points. */
  readonly boxes: ReadonlyMap<string, Box>;
  /** Form controls among them, which have parts of another kind. */
  readonly controls?: readonly NewControl[];
  /** What other programs made. */
  readonly embedded?: readonly CopiedEmbedded[];
  /** Slicers and timelines among them. */
  readonly frames?: readonly CarriedFrame[];
  /** Nothing where they come from a document of another kind. */
  readonly home?: HomeOfObjects | undefined;
}

/** The workbook whose cells charts among copied objects read. */
export interface HomeOfObjects {
  /** Of the workbook while it is open. */
  readonly id: string;
  /** Empty for one that was never saved. */
  readonly filePath: string;
  readonly sheets: readonly string[];
}

const nowhere: Box = { x: Number.NaN, y: Number.NaN, width: Number.NaN, height: Number.NaN };

/** Puts copies in front of all objects, each `by` so many points aside; gives their ids. `geometry` is in points. */
export function pasteObjects(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: string,
  { source, drawing, boxes, frames = [] }: CopiedObjects,
  by: { readonly x: number; readonly y: number },
  geometry: SheetGeometry,
): readonly string[] {
  if (drawing === undefined) return [];
  const from = new StagedParts(source);
  const sourceRoot = first(from.read(drawing))!;
  const made: string[] = [];
  editor.transact(name, () => {
    ensureDrawing(editor, ref);
    const names = new Map(frames.map(frame => [frame.name, placeFrame(editor, ref, frame)]));
    editDrawing(editor, ref, name, (root, parts, part) => {
      let free = Math.max(0, ...walk(root, 'cNvPr').map(numberOf)) + 1;
      const renamed = new Map<string, string>();
      const copies: LosslessNode[] = [];
      for (const [id, box] of boxes) {
        for (const original of anchorsOf(sourceRoot, new Set([id]))) {
          const anchor = cloneTree(original);
          if (!renameFrames(anchor, names)) continue;
          keepPrefixes(anchor, sourceRoot, root);
          relink(anchor, from, drawing, parts, part);
          made.push(String(free));
          for (const named of walk(anchor, 'cNvPr')) {
            renamed.set(attribute(named, 'id') ?? '', String(free));
            renumber(named, free++);
          }
          copies.push(anchor);
          const place = { ...box, x: box.x + by.x, y: box.y + by.y };
          if (fillsSheet(anchor)) followCells(anchor, 'moveAndSize', place, geometry);
          else placeAnchor(anchor, nowhere, place, geometry);
          root.children.push(anchor);
        }
      }
      // Copied connectors are attached to copies.
      for (const copy of copies) renameEnds(copy, id => renamed.get(id));
    });
  });
  return made;
}

/** A chart on a sheet of its own begins at its corner, and names no cells. */
const fillsSheet = (anchor: LosslessNode): boolean => {
  const corner = first(anchor, 'pos');
  return corner !== undefined && attribute(corner, 'x') === '0' && attribute(corner, 'y') === '0';
};

/** Whether the object can be here: slicers need something that they filter. */
function renameFrames(anchor: LosslessNode, names: ReadonlyMap<string, string | undefined>): boolean {
  return frameNodes(anchor).every(node => {
    const name = names.get(attribute(node, 'name') ?? '');
    if (name !== undefined) setAttribute(node, 'name', name);
    return name !== undefined;
  });
}

const frameNodes = (anchor: LosslessNode) => [...walk(anchor, 'slicer'), ...walk(anchor, 'timeslicer')];

/** The names of the slicers and timelines that anchors show. */
export const namesOfFrames = (anchors: readonly LosslessNode[]): ReadonlySet<string> =>
  new Set(anchors.flatMap(frameNodes).map(node => attribute(node, 'name') ?? ''));

/** A name that ends with a number gets the new one, so that lists tell the copy from its original. */
function renumber(named: LosslessNode, id: number): void {
  setAttribute(named, 'id', String(id));
  setAttribute(named, 'name', (attribute(named, 'name') ?? '').replace(/\d+$/, String(id)));
}

const numberOf = (named: LosslessNode) =>
  Number(attributeEntries(named).find(([name]) => name === 'id')?.[1]) || 0;

/** A prefix that means something else in the other drawing is declared again. */
function keepPrefixes(anchor: LosslessNode, before: LosslessNode, after: LosslessNode): void {
  const [known, wanted] = [bindingsAt(after), bindingsAt(before)];
  for (const [prefix, address] of Object.entries(wanted))
    if (known[prefix] !== address) setAttribute(anchor, prefix ? `xmlns:${prefix}` : 'xmlns', address);
}

/** Links of the copy lead from its own drawing; pictures that the other document has are shared. */
export function relink(
  element: LosslessNode,
  from: StagedParts,
  drawing: string,
  parts: StagedParts,
  part: string,
): void {
  const links = new Map(from.relationships(drawing).map(link => [link.id, link]));
  const visit = (node: LosslessNode) => {
    for (const [name, value] of attributeEntries(node)) {
      const link = name.includes(':') ? links.get(value) : undefined;
      if (!link) continue;
      const isShared =
        /\/(?:image|hyperlink)$/.test(link.type) &&
        from.partVersion(link.target) === parts.partVersion(link.target);
      const copy = link.type.endsWith('/image') ? copyPicture : copyPart;
      const target = link.external || isShared ? link.target : copy(parts, from, link.target);
      const id = link.external
        ? parts.relateOutside(part, link.type, target)
        : parts.relate(part, link.type, target);
      setAttribute(node, name, id);
      if (link.type.endsWith('/diagramData'))
        carrySavedDrawing(target, { parts: from, owner: drawing }, { parts, owner: part });
    }
    for (const child of elements(node)) visit(child);
  };
  visit(element);
}

/** Objects of a sheet as they are now, to be pasted at once or later. */
export const copiedObjects = (
  editor: Pick<WorkbookEditor, 'book' | 'sheet'>,
  ref: SheetRef | OtherSheet,
  objects: readonly { readonly id: string; readonly box: Box }[],
): CopiedObjects => {
  const { book } = editor;
  const sheet = sheetDrawnOn(editor, ref);
  const drawing = objects.length > 0 ? drawingPart(editor, sheet) : undefined;
  const root = drawing && first(new StagedParts(book.package).read(drawing));
  const anchors = root ? anchorsOf(root, new Set(objects.map(({ id }) => id))) : [];
  return {
    source: book.package,
    drawing,
    boxes: new Map(objects.map(({ id, box }) => [id, box])),
    frames: carriedFrames(book, sheet, namesOfFrames(anchors)),
  };
};

const utf8 = new TextEncoder();
const placesPart = 'places.json';
const controlsPart = 'controls.json';
const embeddedPart = 'embedded.json';
const framesPart = 'frames.json';
const homePart = 'home.json';
const emptyPackage = {
  '[Content_Types].xml':
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/></Types>',
  '_rels/.rels':
    '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"></Relationships>',
};

/** The objects with all that they show as a package of their own, for the clipboard. */
export function packObjects({
  source,
  drawing,
  boxes,
  controls = [],
  embedded = [],
  frames = [],
  home,
}: CopiedObjects): Uint8Array {
  const pkg = OfficePackage.fromParts(
    Object.fromEntries(Object.entries(emptyPackage).map(([name, text]) => [name, utf8.encode(text)])),
  );
  const parts = new StagedParts(pkg);
  if (drawing !== undefined) packDrawing(parts, source, drawing, boxes);
  parts.add(placesPart, utf8.encode(JSON.stringify([...boxes])), 'application/json');
  parts.add(controlsPart, utf8.encode(JSON.stringify(controls)), 'application/json');
  parts.add(embeddedPart, utf8.encode(JSON.stringify(embedded)), 'application/json');
  parts.add(framesPart, utf8.encode(JSON.stringify(frames)), 'application/json');
  if (home) parts.add(homePart, utf8.encode(JSON.stringify(home)), 'application/json');
  return changedPackage(pkg, parts).toBytesView();
}

function packDrawing(
  parts: StagedParts,
  source: PartStore,
  drawing: string,
  boxes: CopiedObjects['boxes'],
): void {
  const from = new StagedParts(source);
  const tree = from.read(drawing);
  const root = first(tree)!;
  const copy = { ...root, children: anchorsOf(root, new Set(boxes.keys())).map(cloneTree) };
  const whole = { ...tree, children: tree.children.map(each => (each === root ? copy : each)) };
  const name = parts.add(packedDrawing, whole, 'application/vnd.openxmlformats-officedocument.drawing+xml');
  parts.relate('', 'drawing', name);
  for (const anchor of copy.children) relink(anchor, from, drawing, parts, name);
}

const packedDrawing = 'xl/drawings/drawing1.xml';

/** What `packObjects` wrote; fails when something else wrote it. */
export function unpackObjects(bytes: Uint8Array): CopiedObjects {
  const source = new OfficePackage(bytes);
  const told = (part: string) => JSON.parse(new TextDecoder().decode(source.bytes(part)));
  return {
    source,
    drawing: source.has(packedDrawing) ? packedDrawing : undefined,
    boxes: new Map(told(placesPart) as readonly (readonly [string, Box])[]),
    controls: told(controlsPart) as readonly NewControl[],
    embedded: told(embeddedPart) as readonly CopiedEmbedded[],
    frames: told(framesPart) as readonly CarriedFrame[],
    ...(source.has(homePart) && { home: told(homePart) as HomeOfObjects }),
  };
}
