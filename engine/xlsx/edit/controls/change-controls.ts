// What is done with controls as objects of the sheet: moved, sized, hidden, named and deleted. Objects of other programs, which
// stand in the file in the same way, go along.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { emuPerPixel, pixelsPerPoint } from '#types/units.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { editOlderDrawing } from '#xlsx/edit/older-shapes/older-drawing.ts';
import { anchorForBox, anchorText, type ShapeAnchor } from '#xlsx/edit/older-shapes/shape-anchor.ts';
import { shapeNumber } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import { placeStyle } from '#xlsx/edit/older-shapes/shape-place.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { changeEntries, changeShapes, changeTwins, entriesOf } from './control-markup.ts';
import { controlsOf } from './set-control.ts';

/** The cells under the corners of a box in points. */
export const anchorOfBox = ({ options }: WorkbookEditor, sheet: Sheet, box: Box): ShapeAnchor =>
  anchorForBox(sheetGeometry(sheet, options.digitWidth ?? usualDigit), inPixels(box));

/**
 * Sizes are scaled like positions, with no rounding. Both the search for the cells under a box and
 * the style of the older shape take their numbers from here.
 */
export const inPixels = ({ x, y, width, height }: Box): Box => ({
  x: x * pixelsPerPoint,
  y: y * pixelsPerPoint,
  width: width * pixelsPerPoint,
  height: height * pixelsPerPoint,
});

/** Boxes are in points of the sheet; nothing stands beside it. */
export function placeControls(editor: WorkbookEditor, ref: SheetRef, boxes: ReadonlyMap<string, Box>): void {
  // Nothing to move makes no step, and what is locked is refused before a step begins.
  if (boxes.size === 0) return;
  guarded(editor, ref, [...boxes.keys()]);
  editor.transact(tr('Move Object'), () => putControls(editor, ref, boxes));
}

/** The same within a step, also where nobody may move them. */
export function putControls(editor: WorkbookEditor, ref: SheetRef, boxes: ReadonlyMap<string, Box>): void {
  const sheet = editor.sheet(ref);
  const ids = new Set(boxes.keys());
  // Worked out once for each control, so that the sheet's entry, the older shape and the twin all
  // get the same place.
  const places = new Map(
    [...boxes].map(([id, wanted]) => {
      // A box pushed over the edge keeps its size: one 50 wide at -10 ends up from 0 to 50, not
      // from 0 to 40.
      const box = { ...wanted, x: Math.max(wanted.x, 0), y: Math.max(wanted.y, 0) };
      return [id, { box, anchor: anchorOfBox(editor, sheet, box) }];
    }),
  );
  // Controls keep their anchor in controlPr and other objects in objectPr; an entry without one is
  // left as it is.
  changeEntries(editor, ref, ids, (entry, id) => {
    const anchor = first(first(entry, 'controlPr') ?? first(entry, 'objectPr'), 'anchor');
    if (anchor) writeMarkers(anchor, places.get(id)!.anchor);
  });
  // The older shape tells its place twice, as cells in its Anchor and as a box in its style. Both
  // are written, or they would contradict each other.
  changeShapes(editor, ref, ids, (shape, id) => {
    const { box, anchor } = places.get(id)!;
    const stored = first(first(shape, 'ClientData'), 'Anchor');
    if (stored) stored.children = [escapeText(anchorText(anchor))];
    placeStyle(shape, inPixels(box));
  });
  changeTwins(editor, ref, ids, (holder, id) => {
    for (const anchor of anchorsIn(holder)) writeMarkers(anchor, places.get(id)!.anchor);
  });
}

/**
 * Goes down only until it meets something with a from marker, so it works whether the holder is
 * the anchor itself or wraps one or several.
 */
const anchorsIn = (holder: LosslessNode): readonly LosslessNode[] =>
  first(holder, 'from') ? [holder] : elements(holder).flatMap(anchorsIn);

/**
 * Fills in elements that are there already and adds none: a marker or number that is missing stays
 * missing.
 */
function writeMarkers(anchor: LosslessNode, place: ShapeAnchor): void {
  const write = (name: 'from' | 'to', values: Readonly<Record<string, number>>) => {
    for (const [child, value] of Object.entries(values)) {
      const element = first(first(anchor, name), child);
      if (element) element.children = [escapeText(String(value))];
    }
  };
  // The place counts its offsets in pixels, while the markers are written in EMU, so they are
  // converted first.
  const markers = markersOf(place);
  write('from', markers.from);
  write('to', markers.to);
}

/** The numbers of both markers, as newer drawings count them. */
export const markersOf = (place: ShapeAnchor) => ({
  from: {
    col: place.left,
    colOff: place.leftOffset * emuPerPixel,
    row: place.top,
    rowOff: place.topOffset * emuPerPixel,
  },
  to: {
    col: place.right,
    colOff: place.rightOffset * emuPerPixel,
    row: place.bottom,
    rowOff: place.bottomOffset * emuPerPixel,
  },
});

/** Whether a control shows is told by its older shape alone: its twin is always hidden. */
export function hideControls(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  hidden: boolean,
): void {
  if (ids.length === 0) return;
  guarded(editor, ref, ids);
  editor.transact(hidden ? tr('Hide Objects') : tr('Show Objects'), () =>
    changeShapes(editor, ref, new Set(ids), entry => {
      // Drops any earlier visibility, so that hiding twice doesn't write it twice. To show a
      // control it is enough to leave it out: "position:absolute;visibility:hidden" becomes
      // "position:absolute".
      const kept = (attribute(entry, 'style') ?? '')
        .split(';')
        .filter(each => each.trim() && !/^\s*visibility\s*:/i.test(each));
      setAttribute(entry, 'style', [...kept, ...(hidden ? ['visibility:hidden'] : [])].join(';'));
    }),
  );
}

export function renameControl(editor: WorkbookEditor, ref: SheetRef, id: string, name: string): void {
  guarded(editor, ref, [id]);
  const ids = new Set([id]);
  editor.transact(tr('Rename Object'), () => {
    // Only entries of controls take the name; those of other objects pass through unchanged.
    changeEntries(editor, ref, ids, each => {
      if (localName(each) === 'control') setAttribute(each, 'name', name);
    });
    changeTwins(editor, ref, ids, holder => {
      // A twin can hold several of these, and all of them get the new name.
      for (const each of walk(holder, 'cNvPr')) setAttribute(each, 'name', name);
    });
  });
}

/** The new text looks as the old one began. */
export function labelControl(editor: WorkbookEditor, ref: SheetRef, id: string, text: string): void {
  guarded(editor, ref, [id]);
  const ids = new Set([id]);
  editor.transact(tr('Edit Text'), () => {
    changeShapes(editor, ref, ids, shape => {
      const box = first(shape, 'textbox');
      const holder = first(box, 'div') ?? box;
      // The first font is reused with its attributes, and what else the text box held goes. The
      // font made here serves only a box without any.
      const font = walk(box, 'font')[0] ?? create('font', { face: 'Segoe UI', size: 160 });
      if (holder) holder.children = [{ ...font, children: [escapeText(text)] }];
    });
    changeTwins(editor, ref, ids, holder => {
      // The whole text goes into the first run, which keeps its look. The others are emptied but
      // stay, so that the structure around them is untouched.
      const [firstText, ...others] = walk(holder, 't');
      if (firstText) firstText.children = [escapeText(text)];
      for (const each of others) each.children = [];
    });
  });
}

/** With their parts, and all that only older programs see. */
export function deleteControls(editor: WorkbookEditor, ref: SheetRef, gone: readonly string[]): void {
  if (gone.length === 0) return;
  const sheet = guarded(editor, ref, gone);
  const ids = new Set(gone);
  const links = new Set<string>();
  editor.transact(tr('Delete'), () => {
    // The holder is compared as the node itself, so only the one found for these ids leaves the
    // drawing.
    changeTwins(editor, ref, ids, (holder, _, root) => keepChildren(root, each => each !== holder));
    editSheetMarkup(editor, ref, root => {
      const entries = entriesOf(root, ids);
      // Links have to be gathered before the entries are dropped: afterwards, nothing in the sheet
      // tells which parts were theirs.
      for (const entry of entries) for (const link of linksIn(entry)) links.add(link);
      dropEntries(root, ids);
      return entries.length > 0;
    });
    editOlderDrawing(editor, ref, drawing => {
      // A shape without a number counts as an empty id, which matches no control, and so it stays.
      if (drawing.exists) keepChildren(drawing.root, shape => !ids.has(shapeNumber(shape) ?? ''));
    });
    // Comes last because the links are filled in by the step on the sheet above, and by now its
    // entries no longer name them.
    changeParts(editor, staged => staged.unlink(sheet.part, links));
  });
}

/** The ids of the parts that it names, such as that of its properties. */
const linksIn = (entry: LosslessNode): readonly string[] =>
  [entry, ...elements(entry)].flatMap(each =>
    attributeEntries(each).flatMap(([name, value]) => (name.endsWith(':id') ? [value] : [])),
  );

/**
 * Elements that may go once their last control is gone. They are also the only ones searched for
 * controls further down.
 */
const around = new Set(['controls', 'oleObjects', 'AlternateContent', 'Choice', 'Fallback']);

/** Takes controls out of the sheet's list, with what stood around them alone; whether the parent itself lost something. */
function dropEntries(parent: LosslessNode, ids: ReadonlySet<string>): boolean {
  // Works from the inside out: when a Choice loses its only control it goes too, and then the
  // AlternateContent around it, if nothing else is left there.
  return keepChildren(parent, each => {
    const name = localName(each);
    if (name === 'control' || name === 'oleObject') return !ids.has(attribute(each, 'shapeId') ?? '');
    // An element around controls goes only if it lost something just now and has no elements left.
    // One that was empty before stays.
    return !around.has(name) || !dropEntries(each, ids) || elements(each).length > 0;
  });
}

/** The sheet, if its protection lets these controls change. */
export function guarded(editor: WorkbookEditor, ref: SheetRef, ids: readonly string[]): Sheet {
  const sheet = editor.sheet(ref);
  // An id that isn't among the sheet's controls counts as locked, too. Protection is asked about
  // only if at least one is locked, so unlocked controls can change on a protected sheet as well.
  const free = new Set(controlsOf(editor, ref).flatMap(each => (each.locked ? [] : [each.shapeId])));
  const isLocked = ids.some(id => !free.has(id));
  if (isLocked) assertAllowed(sheet, 'objects');
  return sheet;
}
