// Puts a slicer or a timeline over a sheet: the frame, its entry in the sheet's list, and the cache that says what it
// filters.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, serialize } from '#core/lossless/node.ts';
import type { Box } from '#types/scene.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { cacheNames, framesOn } from '#xlsx/slicers/frame-parts.ts';

/**
 * Bound to the prefix x14 wherever extensionList makes an extension, and the default namespace of
 * the slicer parts that addToSheet creates.
 */
export const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
export const newest = 'http://schemas.microsoft.com/office/spreadsheetml/2010/11/main';
/**
 * Stem of the relationship types; the year and the word of a kind complete it, so a timeline's
 * cache gets the ending /2011/relationships/timelineCache.
 */
const links = 'http://schemas.microsoft.com/office';
const types = 'application/vnd.ms-excel';

/** Where a program looks for the parts of each kind: an extension with a list, whose entries name them. */
interface Listed {
  /**
   * Identifies the extension among its siblings: findList compares it as exact text, so its mixed
   * case has to stay as written.
   */
  readonly uri: string;
  /**
   * The list and entry names carry their prefix because they are written as they stand; a search
   * drops it through localOf.
   */
  readonly list: string;
  readonly entry: string;
}

interface FrameKind {
  /** In names of parts, types and elements. */
  readonly word: 'slicer' | 'timeline';
  readonly namespace: string;
  readonly year: number;
  readonly inWorkbook: Listed;
  readonly inSheet: Listed;
}

/**
 * Table and pivot slicers share the word, the namespace and the year, so their frames can go into
 * the same kind of part. They differ in the extensions that list them, and a table's caches stand
 * in an x15 list although the entries are x14.
 */
const frameKinds = {
  table: {
    word: 'slicer',
    namespace: newer,
    year: 2007,
    inWorkbook: {
      uri: '{46BE6895-7355-4a93-B00E-2C351335B9C9}',
      list: 'x15:slicerCaches',
      entry: 'x14:slicerCache',
    },
    inSheet: { uri: '{3A4CF648-6AED-40f4-86FF-DC5316D8AED3}', list: 'x14:slicerList', entry: 'x14:slicer' },
  },
  pivot: {
    word: 'slicer',
    namespace: newer,
    year: 2007,
    inWorkbook: {
      uri: '{BBE1A952-AA13-448e-AADC-164F8A28A991}',
      list: 'x14:slicerCaches',
      entry: 'x14:slicerCache',
    },
    inSheet: { uri: '{A8765BA9-456A-4dab-B4F3-ACF838C121DE}', list: 'x14:slicerList', entry: 'x14:slicer' },
  },
  timeline: {
    word: 'timeline',
    namespace: newest,
    year: 2011,
    inWorkbook: {
      uri: '{D0CA8CA8-9F24-4464-BF8E-62219DCF47F9}',
      list: 'x15:timelineCacheRefs',
      entry: 'x15:timelineCacheRef',
    },
    inSheet: {
      uri: '{7E03D99C-DC04-49d9-9315-930204A7B6E9}',
      list: 'x15:timelineRefs',
      entry: 'x15:timelineRef',
    },
  },
} as const satisfies Readonly<Record<string, FrameKind>>;

export type NewFrameKind = keyof typeof frameKinds;

/**
 * What differs between the kinds of frames; names, parts and relationships are worked out here
 * from the kind and the caption.
 */
export interface NewFrame {
  readonly kind: NewFrameKind;
  /** Those of the entry in the sheet's list, beside its name and cache. */
  readonly attributes: Readonly<Record<string, string | number>>;
  readonly caption: string;
  readonly box: Box;
  /** The cache's root, for the name that it gets. */
  readonly cache: (name: string) => LosslessNode;
}

/** Call it within a step; gives the frame's id. `geometry` is in points. */
export function addFrame(
  editor: WorkbookEditor,
  ref: SheetRef,
  step: string,
  { kind, attributes, caption, box, cache }: NewFrame,
  geometry: SheetGeometry,
): string {
  // The order matters: the sheet's entry has to name the cache, and the drawn object has to carry
  // the name that the entry got, which can differ from the caption.
  const cacheName = addCache(editor, kind, caption, cache);
  const name = listFrame(editor, ref, kind, caption, { cache: cacheName, caption, ...attributes });
  return insertObject(editor, ref, step, { kind: 'slicer', filters: kind, label: name, box }, geometry);
}

/** Gives the name by which the sheet's list has the frame now. Call it within a step. */
export function listFrame(
  editor: WorkbookEditor,
  ref: SheetRef,
  kind: NewFrameKind,
  caption: string,
  attributes: Readonly<Record<string, string | number>>,
): string {
  const name = freeName(editor.book, caption);
  // The name comes last in the spread, so it replaces one among the given attributes, as when a
  // copied frame brings its old name along.
  addToSheet(editor, ref, frameKinds[kind], { ...attributes, name });
  return name;
}

/** Slicers and timelines share their names in the whole workbook. */
function freeName(book: Workbook, wanted: string): string {
  const all = book.sheets.flatMap(sheet => [
    ...framesOn(book, sheet, 'slicer'),
    ...framesOn(book, sheet, 'timeline'),
  ]);
  // Names are compared in lower case, so "region" blocks "Region". With "Region" and "Region 1"
  // taken, the loop ends at "Region 2". The caption stays as it was, since a number goes to the
  // name alone.
  const taken = new Set(all.map(({ name }) => name.toLowerCase()));
  let name = wanted;
  for (let number = 1; taken.has(name.toLowerCase()); number++) name = `${wanted} ${number}`;
  return name;
}

/** Gives the cache's name, which is also one of the workbook's defined names. Call it within a step. */
export function addCache(
  editor: WorkbookEditor,
  kind: NewFrameKind,
  caption: string,
  cache: NewFrame['cache'],
): string {
  const { word, year, inWorkbook } = frameKinds[kind] satisfies FrameKind;
  const prefix = kind === 'timeline' ? 'NativeTimeline' : 'Slicer';
  // A defined name can't hold spaces and most signs, so whatever isn't a letter, a digit, a low
  // line or a dot turns into a low line: a slicer captioned "Order Date" wants Slicer_Order_Date,
  // and gets Slicer_Order_Date1 if that is taken.
  const wanted = `${prefix}_${caption.replace(/[^\p{L}\p{N}_.]/gu, '_')}`;
  const { names } = editor.book;
  // The name has to be free in both places, because it serves as a defined name and as the name of
  // the cache.
  const taken = new Set(
    [...names.map(each => each.name), ...cacheNames(editor.book)].map(each => each.toLowerCase()),
  );
  let name = wanted;
  for (let number = 1; taken.has(name.toLowerCase()); number++) name = `${wanted}${number}`;
  // The markup is built only now, because the root has to contain the final name.
  const markup = cache(name);
  // The defined name refers to no cells; it holds an error value as its formula and keeps the name
  // occupied for the next search.
  editor.changeBook({ names: [...names, { name, formula: '#N/A', hidden: false }] });
  changeParts(editor, parts => {
    const made = parts.add(
      `xl/${word}Caches/${word}Cache1.xml`,
      serialize(markup),
      `${types}.${word}Cache+xml`,
    );
    // A cache is reached in two steps: the workbook's relationship points at the part, and the
    // entry in the extension list quotes the relationship's id.
    const id = parts.relate(editor.book.part, `${links}/${year}/relationships/${word}Cache`, made);
    const workbook = parts.root(editor.book.part);
    const list = extensionList(ensureChild(workbook, 'extLst'), inWorkbook);
    list.children.push(create(inWorkbook.entry, { [`${relationshipsPrefix(workbook)}:id`]: id }));
  });
  return name;
}

/** One part for all of a kind on a sheet. */
function addToSheet(
  editor: WorkbookEditor,
  ref: SheetRef,
  { word, namespace, year, inSheet }: FrameKind,
  attributes: Readonly<Record<string, string | number>>,
): void {
  const { part } = editor.sheet(ref);
  let link = '';
  // A first pass that just looks up the part in use; it returns false because the sheet's markup
  // isn't to change here. The first entry is enough, as new frames join the part that it names.
  editSheetMarkup(editor, ref, root => {
    const list = findList(ensureChild(root, 'extLst'), inSheet);
    const entry = elements(list)[0];
    // The prefix of the relationships namespace can vary between files, so the attribute is
    // recognised by its ending.
    link = [...attributeEntries(entry)].find(([name]) => name.endsWith(':id'))?.[1] ?? '';
    return false;
  });
  // Gives the id of a new relationship, or undefined where an existing part took the frame in.
  const added = changeParts(editor, parts => {
    const known = parts.relationships(part).find(({ id }) => id === link);
    // The element takes the namespace of the root it joins, so it fits a part that was read as
    // well as one made below.
    const named = (root: LosslessNode) => create(sameNamespace(root, word), attributes);
    if (known) {
      const root = parts.root(known.target);
      root.children.push(named(root));
      return undefined;
    }
    const root = create(`${word}s`, { xmlns: namespace });
    root.children.push(named(root));
    const made = parts.add(`xl/${word}s/${word}1.xml`, serialize(root), `${types}.${word}+xml`);
    return parts.relate(part, `${links}/${year}/relationships/${word}`, made);
  });
  // The sheet already lists the part that was extended, and a second entry would name it twice.
  if (added === undefined) return;
  // This second edit has to follow the making of the part, because the entry quotes the id that
  // relate gave.
  editSheetMarkup(editor, ref, root => {
    const list = extensionList(ensureChild(root, 'extLst'), inSheet);
    list.children.push(create(inSheet.entry, { [`${relationshipsPrefix(root)}:id`]: added }));
    return true;
  });
}

/**
 * Turns x14:slicerList into slicerList; a name without a colon stays whole, since indexOf gives -1
 * and the slice starts at 0.
 */
const localOf = (name: string) => name.slice(name.indexOf(':') + 1);

/**
 * Searches by local name inside the extension with the right uri, so a file that uses other
 * prefixes is matched too. Gives undefined if the extension or its list is absent.
 */
const findList = (extensions: LosslessNode, { uri, list }: Listed): LosslessNode | undefined => {
  const known = elements(extensions).find(each => attribute(each, 'uri') === uri);
  return walk(known, localOf(list))[0];
};

/**
 * Gives the list that is there, or appends an extension with an empty one. Both prefixes are
 * declared on the new extension, because list and entry can use different ones and the root may
 * declare neither.
 */
function extensionList(extensions: LosslessNode, listed: Listed): LosslessNode {
  const found = findList(extensions, listed);
  if (found) return found;
  const list = create(listed.list);
  const spaces = { 'xmlns:x14': newer, 'xmlns:x15': newest };
  extensions.children.push(create(sameNamespace(extensions, 'ext'), { uri: listed.uri, ...spaces }, [list]));
  return list;
}
