// Copies of what other programs made for a sheet, with the files behind them: on the same sheet or another one.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { indexInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { type LosslessNode, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { attr, descendants } from '#core/xml/node.ts';
import type { Box } from '#types/scene.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { editOlderDrawing, lenientRoot } from '#xlsx/edit/older-shapes/older-drawing.ts';
import { shapeNumber } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { olderDrawingPart } from '#xlsx/read/note-shapes.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { putControls } from './change-controls.ts';

/**
 * Copies embedded objects in two halves. `copiedEmbedded` gathers what belongs to an object from
 * the sheet, the older drawing and the linked parts into text and Base64, so a copy can be put on
 * another sheet. `pasteEmbedded` builds each object anew from that: `pasteOne` first takes a fresh
 * shape number in the older drawing, then stores the file and lists the object in the sheet under
 * that number. Only then are the new objects moved to their places together.
 */
interface CarriedPart {
  readonly name: string;
  readonly type: string;
  /** In Base64. */
  readonly bytes: string;
  /** How it is linked. */
  readonly kind: string;
}

export interface CopiedEmbedded {
  /** In points of the sheet. */
  readonly box: Box;
  /** What the sheet says of it, such as the program that made it. */
  readonly entry: Readonly<Record<string, string>>;
  readonly file: CarriedPart;
  /**
   * An object whose picture can't be found is still copied, whereas one without its file is left
   * out.
   */
  readonly picture?: CarriedPart;
  /** The markup of its shape, and of the kind of shapes to which that belongs. */
  readonly shape: string;
  readonly shapeType?: string;
}

/** Those whose files lie in the workbook, by the numbers of their shapes. */
export function copiedEmbedded(
  editor: WorkbookEditor,
  ref: SheetRef,
  boxes: ReadonlyMap<string, Box>,
): readonly CopiedEmbedded[] {
  const { package: source } = editor.book;
  const { part } = editor.sheet(ref);
  const drawing = boxes.size > 0 ? olderDrawingPart(source, part) : undefined;
  if (!drawing) return [];
  const parts = new StagedParts(source);
  // Follows a relationship of the part `from` by its id. Links to places outside the workbook, and
  // those whose target isn't in it, give undefined.
  const carried = (from: string, id: string | undefined): CarriedPart | undefined => {
    const link = parts.relationships(from).find(each => each.id === id && !each.external);
    if (!link || !source.has(link.target)) return undefined;
    const type = parts.contentType(link.target) ?? 'application/octet-stream';
    return { name: link.target, type, bytes: toBase64(source.bytes(link.target)), kind: lastWord(link.type) };
  };
  const root = lenientRoot(new TextDecoder().decode(source.partPeek(drawing)));
  const entries = descendants(storedShell(source, part), 'oleObject');
  // The result keeps the order of `boxes` but may be shorter, as objects without a shape or a
  // stored file are skipped.
  return [...boxes].flatMap(([id, box]): CopiedEmbedded[] => {
    const entry = entries.find(each => attr(each, 'shapeId') === id);
    const shape = walk(root, 'shape').find(each => shapeNumber(each) === id);
    const file = entry && carried(part, attr(entry, 'id'));
    if (!shape || !file) return [];
    const picture = carried(drawing, pictureLink(shape)?.[1]);
    // A shape names its type as `#` and the id of that element.
    const shapeType = elements(root).find(each => `#${attribute(each, 'id')}` === attribute(shape, 'type'));
    // The shape number and the link to the file are not carried along, since pasting gives new
    // ones.
    const told = ['progId', 'dvAspect'].map(name => [name, attr(entry, name)] as const);
    return [
      {
        box,
        entry: Object.fromEntries(told.filter(([, value]) => value)),
        file,
        ...(picture && { picture }),
        shape: standing(shape, root),
        ...(shapeType && { shapeType: standing(shapeType, root) }),
      },
    ];
  });
}

/**
 * A relationship type ending in `/oleObject` gives `oleObject`, the short form that `relate` takes
 * when pasting.
 */
const lastWord = (address: string) => address.slice(address.lastIndexOf('/') + 1);

/** How the shape names its picture. */
const pictureLink = (shape: LosslessNode) =>
  attributeEntries(walk(shape, 'imagedata')[0]).find(([name]) => /:(?:relid|id)$/.test(name));

/** The element's markup with the meanings of its prefixes. */
function standing(element: LosslessNode, root: LosslessNode): string {
  const copy = cloneTree(element);
  // The shape is parsed on its own when pasted, so it has to declare the prefixes that were
  // declared on the root. The default namespace has no prefix and is passed over.
  for (const [prefix, address] of Object.entries(bindingsAt(root)))
    if (prefix) setAttribute(copy, `xmlns:${prefix}`, address);
  return serialize(copy);
}

/** Puts copies so many points aside, in front of the others; gives the numbers of their shapes. */
export function pasteEmbedded(
  editor: WorkbookEditor,
  ref: SheetRef,
  name: string,
  objects: readonly CopiedEmbedded[],
  by: { readonly x: number; readonly y: number },
): readonly string[] {
  // Nothing to paste means no step and no complaint about a protected sheet.
  if (objects.length === 0) return [];
  assertAllowed(editor.sheet(ref), 'objects');
  return editor.transact(name, () => {
    // All objects are made before any is placed, because `putControls` finds them by their new
    // numbers. Until then each shape still carries the anchor of its original.
    const ids = objects.map(object => pasteOne(editor, ref, object));
    const places = objects.map(({ box }, at) => {
      return [ids[at]!, { ...box, x: box.x + by.x, y: box.y + by.y }] as const;
    });
    putControls(editor, ref, new Map(places));
    return ids;
  });
}

function pasteOne(editor: WorkbookEditor, ref: SheetRef, object: CopiedEmbedded): string {
  const { entry, file, picture, shapeType } = object;
  const add = (parts: StagedParts, from: string, { name, type, bytes, kind }: CarriedPart) =>
    parts.relate(from, kind, parts.add(name, fromBase64(bytes), type));
  const shape = parseElement(object.shape);
  // Set inside the callback below and used after it for the sheet's entry, so `editOlderDrawing`
  // has to run the callback before it returns.
  let id = '';
  editOlderDrawing(editor, ref, (older, parts) => {
    id = String(older.numbers.next());
    // An old `spid` would still tell the original's number, beside the new one in `id`.
    for (const [attributeName] of attributeEntries(shape))
      if (attributeName.endsWith(':spid')) removeAttribute(shape, attributeName);
    setAttribute(shape, 'id', `_x0000_s${id}`);
    const link = picture && pictureLink(shape);
    // The picture is linked from the older drawing, the file further down from the sheet. Each id
    // counts only within the part that holds the link, so the copied shape needs the new one.
    if (link) setAttribute(walk(shape, 'imagedata')[0]!, link[0], add(parts, older.part, picture));
    if (shapeType) older.ensureShapeType(attribute(parseElement(shapeType), 'id') ?? '', shapeType);
    older.root.children.push(shape);
  });
  const { part } = editor.sheet(ref);
  const link = changeParts(editor, parts => add(parts, part, file));
  editSheetMarkup(editor, ref, root => {
    // The prefix for the link's attribute is asked of this sheet's root, as the sheet copied from
    // may use another.
    const told = { ...entry, shapeId: id, [`${relationshipsPrefix(root)}:id`]: link };
    entriesIn(root).children.push(create(sameNamespace(root, 'oleObject'), told));
    return true;
  });
  return id;
}

/** The sheet's list of such objects, which is made where it has none. */
function entriesIn(root: LosslessNode): LosslessNode {
  const known = walk(root, 'oleObjects')[0];
  if (known) return known;
  const list = create(sameNamespace(root, 'oleObjects'));
  // The format prescribes the order of a worksheet's children, so a new list goes to its own place
  // and not simply to the end.
  root.children.splice(indexInOrder(root, 'oleObjects'), 0, list);
  return list;
}
