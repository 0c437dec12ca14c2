// Links and checks of input that lie on copied cells and come along with them. The file keeps them beside the cells.

import { linkId, relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { firstCell } from '#xlsx/edit/data/rules/stored-rules.ts';
import { editParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { joinedRanges, rangesBeside } from '#xlsx/edit/markup/range-lists.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangesTouch, rangeText } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import {
  cloneRaw,
  elementChildren,
  ensureChild,
  isElement,
  type RawElement,
  type RawNode,
  rawChild,
  rawElement,
  renamedRaw,
  sameNamespace,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import type { CarriedLink } from './carried-belongings.ts';
import { type CopiedCells, fromSheet, sheetRange, sourceSheet } from './copied-cells.ts';
import { clearNewerChecks, pasteNewerChecks } from './paste-newer-checks.ts';
import { landings, type Placement, placedRanges } from './placement.ts';

/** The lists, and the attribute that holds the cells of their entries. */
const lists = [
  { name: 'dataValidations', place: 'sqref' },
  { name: 'hyperlinks', place: 'ref' },
] as const;

/**
 * The literal names in `lists` make this a closed set, so `wanted` accepts no other name.
 */
type List = (typeof lists)[number];

/** The target gets what lay on the copied cells in place of its own. Call it within the step that pastes. */
export function pastePlaces(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
  wanted: readonly List['name'][] = lists.map(({ name }) => name),
): void {
  const source = sourceSheet(copied);
  // What was copied is read from the old version, but what lies on the target from the workbook as
  // it is now.
  const root = markupOf(copied.book, source);
  const home = markupOf(editor.book, editor.sheet(ref));
  const moves = fromSheet(copied, placement);
  const targets = placedRanges(placement);
  for (const list of lists.filter(({ name }) => wanted.includes(name))) {
    const entries = sourceEntries(root, list, copied);
    const isTaken = targets.some(target => entriesOn(home, list, target).length > 0);
    // With nothing to bring and nothing to clear, the markup of the sheet stays unedited. The
    // newer checks after the loop are handled regardless.
    if (entries.length === 0 && !isTaken) continue;
    // A cut clears its old place before the target is written, or an overlap would lose entries
    // that had just landed.
    if (copied.cut) editSheetMarkup(editor, copied.sheet, each => clearPlaces(each, list, [copied.range]));
    // Carried entries take on the target sheet's names for their namespaces; others keep their
    // names.
    const named = (entry: RawElement) =>
      copied.carried ? renamedRaw(entry, name => sameNamespace(home, name)) : entry;
    const landed = entries.flatMap(({ entry, address }) => {
      const made = landedEntry(named(entry), list, moves);
      // Each landed link gets a relationship of its own on the target sheet. Links without an
      // outside address are left without one.
      for (const link of made) if (address !== undefined) relink(editor, ref, link, address);
      return made;
    });
    editSheetMarkup(editor, ref, each => {
      // relink writes the id as r:id, but this sheet may use another prefix for relationships;
      // with the prefix rel it becomes rel:id.
      const prefix = list.name === 'hyperlinks' && relationshipsPrefix(each);
      if (prefix && prefix !== 'r') for (const entry of landed) renamePrefix(entry, prefix);
      // The target's own entries go first, since clearing after the push would remove the new ones
      // as well.
      const cleared = clearPlaces(each, list, targets);
      // Clearing may have removed the emptied list, so it is created again if needed, at its place
      // in the order of the worksheet's elements.
      if (landed.length > 0) ensureChild(each, list.name, worksheetOrder).children.push(...landed);
      count(each, list);
      return cleared || landed.length > 0;
    });
  }
  // Uses the markup of the copied version again, as checks in the extensions aren't part of
  // `lists`.
  if (wanted.includes('dataValidations')) pasteNewerChecks(editor, ref, root, copied, placement);
}

/** Takes links and checks off the cells. Call it within a step. */
export function clearPlacesOn(editor: WorkbookEditor, ref: SheetRef, area: Range): void {
  const home = markupOf(editor.book, editor.sheet(ref));
  for (const list of lists) {
    // Lists that have nothing on the area aren't edited.
    if (entriesOn(home, list, area).length > 0) {
      editSheetMarkup(editor, ref, root => clearPlaces(root, list, [area]));
    }
  }
  clearNewerChecks(editor, ref, home, area);
}

const emptyRoot = () => rawElement('worksheet');

/**
 * A sheet whose part isn't in the package counts as an empty worksheet, so lookups in it simply
 * find nothing.
 */
const markupOf = ({ package: source }: Workbook, { part }: Sheet): RawElement =>
  source.has(part) ? sheetMarkup(source.partPeekBytes(part)).root : emptyRoot();

/** What lies on the copied cells, with the address to which a link leads. */
function sourceEntries(root: RawElement, list: List, copied: CopiedCells): readonly CarriedLink[] {
  const { book, carried } = copied;
  // Carried links already hold their addresses, so no relationships are looked up for them.
  if (carried) {
    return list.name === 'hyperlinks' ? carried.links : carried.checks.map(entry => ({ entry }));
  }
  const entries = entriesOn(root, list, sheetRange(copied));
  if (list.name !== 'hyperlinks' || entries.length === 0) return entries.map(entry => ({ entry }));
  // A relationship id has a meaning only within its own part, so it is resolved in the copied
  // workbook, for the sheet the cells came from.
  const links = book.package.relationships(sourceSheet(copied).part);
  return entries.map(entry => {
    const id = linkId(entry);
    // A link without an id, such as one to a place in the workbook, gets no address.
    const address = id && links.find(each => each.id === id)?.target;
    return { entry, ...(address && { address }) };
  });
}

const rangesOf = (entry: RawElement, { place }: List): readonly Range[] =>
  rangesIn(entry.attrs.get(place) ?? '');

/**
 * Entries that merely overlap the area count too; landedEntry works out which of their cells come
 * along.
 */
const entriesOn = (root: RawElement, list: List, area: Range): readonly RawElement[] =>
  elementChildren(rawChild(root, list.name)).filter(entry => rangesTouch(rangesOf(entry, list), area));

/** The entry as it lies on the target: one for all cells, or one for each link, which has a single area. */
function landedEntry(entry: RawElement, list: List, moves: Placement): readonly RawElement[] {
  const landed = joinedRanges(rangesOf(entry, list).flatMap(range => landings(range, moves)));
  if (landed.length === 0) return [];
  if (list.name === 'hyperlinks') {
    // A link pasted to two places that don't join becomes two entries, each with one area.
    return landed.map(range => {
      const link = cloneRaw(entry);
      link.attrs.set('ref', rangeText(range));
      // The relationship id is valid for the source sheet alone, so it goes together with the
      // unique identifier; relink sets a new one where there is an address.
      for (const name of link.attrs.keys()) if (/:(?:uid|id)$/.test(name)) link.attrs.delete(name);
      return link;
    });
  }
  // Changes are made to a clone, because the entry itself may still be part of the copied markup.
  const made = cloneRaw(entry);
  for (const name of made.attrs.keys()) if (name.endsWith(':uid')) made.attrs.delete(name);
  // Formulas are relative to the first cell: a check that lands three rows lower has its relative
  // references moved by three rows.
  const [before, after] = [firstCell(rangesOf(entry, list)), firstCell(landed)];
  changeFormulas(made, formula =>
    formulaTranslator(formula)(after.row - before.row, after.column - before.column),
  );
  // A check holds all its areas in one attribute, parted by spaces, as in B2:B5 D2:D5.
  made.attrs.set(list.place, landed.map(rangeText).join(' '));
  return [made];
}

/**
 * Links without an outside address have no r:id and are left alone.
 */
function renamePrefix({ attrs }: RawElement, prefix: string): void {
  const id = attrs.get('r:id');
  if (id === undefined) return;
  attrs.delete('r:id');
  attrs.set(`${prefix}:id`, id);
}

/** Takes areas out of the cells of all entries; whether one lay on them. */
function clearPlaces(root: RawElement, list: List, areas: readonly Range[]): boolean {
  const parent = rawChild(root, list.name);
  if (!parent) return false;
  let changed = false;
  // One node can become none, one or several, which is why this isn't a plain filter.
  const kept = parent.children.flatMap((node): readonly RawNode[] => {
    if (!isElement(node)) return [node];
    const before = rangesOf(node, list);
    const left = rangesBeside(before, areas);
    // The same array coming back means that no area lay on the entry.
    if (left === before) return [node];
    changed = true;
    // Taking B1 out of a link on A1:C1 leaves two links, on A1 and on C1. Both keep the
    // relationship id, as they stay on the same sheet.
    if (list.name === 'hyperlinks') {
      return left.map(range => {
        const part = cloneRaw(node);
        part.attrs.set('ref', rangeText(range));
        return part;
      });
    }
    if (left.length === 0) return [];
    // If the first cell itself was cleared, the formulas must be restated for the first one that
    // remains; otherwise the shift is zero.
    const [first, next] = [firstCell(before), firstCell(left)];
    changeFormulas(node, formula =>
      formulaTranslator(formula)(next.row - first.row, next.column - first.column),
    );
    node.attrs.set(list.place, left.map(rangeText).join(' '));
    return [node];
  });
  parent.children.splice(0, parent.children.length, ...kept);
  // Brings the stored number of entries up to date, or removes the list if none is left.
  count(root, list);
  return changed;
}

/** Names the link's address as the sheet does where it lies now. */
function relink(editor: WorkbookEditor, ref: SheetRef, link: RawElement, address: string): void {
  const { part } = editor.sheet(ref);
  // Runs within the paste, after landedEntry has deleted the old id and before the entry is added
  // to the sheet.
  link.attrs.set(
    'r:id',
    editParts(editor, parts => parts.relateOutside(part, 'hyperlink', address)),
  );
}

function count(root: RawElement, { name }: List): void {
  const parent = rawChild(root, name);
  const entries = elementChildren(parent).length;
  // An empty list isn't valid in a worksheet, so the whole element goes. Checks otherwise get a
  // count in every case, links only where the attribute was there already.
  if (parent && entries === 0) setRawChild(root, undefined, name, worksheetOrder);
  else if (parent?.attrs.has('count') || name === 'dataValidations')
    parent?.attrs.set('count', String(entries));
}
