// Links and checks of input that lie on copied cells and come along with them. The file keeps them beside the cells.

import { linkId, relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { cutRange, firstCell } from '#xlsx/edit/data/rules/stored-rules.ts';
import { editParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { commonRange, type Range, rangeText } from '#xlsx/model/address.ts';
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
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import type { CopiedCells } from './copied-cells.ts';
import { pasteNewerChecks } from './paste-newer-checks.ts';
import { landings } from './pasted-area.ts';

/** The lists, and the attribute that holds the cells of their entries. */
const lists = [
  { name: 'dataValidations', place: 'sqref' },
  { name: 'hyperlinks', place: 'ref' },
] as const;

type List = (typeof lists)[number];

/** The target gets what lay on the copied cells in place of its own. Call it within the step that pastes. */
export function pastePlaces(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  target: Range,
  wanted: readonly List['name'][] = lists.map(({ name }) => name),
): void {
  const source = copied.book.sheets.find(({ id }) => id === copied.sheet);
  if (!source || copied.joined) return;
  const root = markupOf(copied.book, source);
  const home = markupOf(editor.book, editor.sheet(ref));
  for (const list of lists.filter(({ name }) => wanted.includes(name))) {
    const entries = entriesOn(root, list, copied.range);
    if (entries.length === 0 && entriesOn(home, list, target).length === 0) continue;
    if (copied.cut) editSheetMarkup(editor, copied.sheet, each => clearPlaces(each, list, copied.range));
    const landed = entries.map(entry => landedEntry(entry, list, copied.range, target));
    if (list.name === 'hyperlinks') for (const entry of landed.flat()) relink(editor, ref, entry, copied);
    editSheetMarkup(editor, ref, each => {
      const prefix = list.name === 'hyperlinks' && relationshipsPrefix(each);
      if (prefix && prefix !== 'r') for (const entry of landed.flat()) renamePrefix(entry, prefix);
      const cleared = clearPlaces(each, list, target);
      if (landed.length > 0) ensureChild(each, list.name, worksheetOrder).children.push(...landed.flat());
      count(each, list);
      return cleared || landed.length > 0;
    });
  }
  if (wanted.includes('dataValidations')) pasteNewerChecks(editor, ref, root, copied, target);
}

const markupOf = ({ package: source }: Workbook, { part }: Sheet): RawElement =>
  sheetMarkup(source.has(part) ? source.partPeekBytes(part) : undefined).root;

const rangesOf = (entry: RawElement, { place }: List): readonly Range[] =>
  rangesIn(entry.attrs.get(place) ?? '');

const entriesOn = (root: RawElement, list: List, area: Range): readonly RawElement[] =>
  elementChildren(rawChild(root, list.name)).filter(entry =>
    rangesOf(entry, list).some(range => commonRange(range, area)),
  );

/** The entry as it lies on the target: one for all cells, or one for each link, which has a single area. */
function landedEntry(entry: RawElement, list: List, copied: Range, target: Range): readonly RawElement[] {
  const landed = rangesOf(entry, list).flatMap(range => {
    const part = commonRange(range, copied);
    return part ? [...landings(part, copied, target)] : [];
  });
  if (list.name === 'hyperlinks') {
    return landed.map(range => {
      const link = cloneRaw(entry);
      link.attrs.set('ref', rangeText(range));
      for (const name of link.attrs.keys()) if (name.endsWith(':uid')) link.attrs.delete(name);
      return link;
    });
  }
  const made = cloneRaw(entry);
  for (const name of made.attrs.keys()) if (name.endsWith(':uid')) made.attrs.delete(name);
  const [before, after] = [firstCell(rangesOf(entry, list)), firstCell(landed)];
  changeFormulas(made, formula =>
    formulaTranslator(formula)(after.row - before.row, after.column - before.column),
  );
  made.attrs.set(list.place, landed.map(rangeText).join(' '));
  return [made];
}

function renamePrefix({ attrs }: RawElement, prefix: string): void {
  const id = attrs.get('r:id');
  if (id === undefined) return;
  attrs.delete('r:id');
  attrs.set(`${prefix}:id`, id);
}

/** Takes an area out of the cells of all entries; whether one lay on it. */
function clearPlaces(root: RawElement, list: List, area: Range): boolean {
  const parent = rawChild(root, list.name);
  if (!parent) return false;
  let changed = false;
  const kept = parent.children.flatMap((node): readonly RawNode[] => {
    if (!isElement(node)) return [node];
    const before = rangesOf(node, list);
    const left = before.flatMap(range => cutRange(range, area));
    if (left.length === before.length && left.every((range, at) => range === before[at])) return [node];
    changed = true;
    if (list.name === 'hyperlinks') {
      return left.map(range => {
        const part = cloneRaw(node);
        part.attrs.set('ref', rangeText(range));
        return part;
      });
    }
    if (left.length === 0) return [];
    const [first, next] = [firstCell(before), firstCell(left)];
    changeFormulas(node, formula =>
      formulaTranslator(formula)(next.row - first.row, next.column - first.column),
    );
    node.attrs.set(list.place, left.map(rangeText).join(' '));
    return [node];
  });
  parent.children.splice(0, parent.children.length, ...kept);
  count(root, list);
  return changed;
}

/** The link's address, under its id on the sheet where it lies now. */
function relink(
  editor: WorkbookEditor,
  ref: SheetRef,
  link: RawElement,
  { book, sheet: id }: CopiedCells,
): void {
  const stored = linkId(link);
  if (stored === undefined) return;
  const source = book.sheets.find(sheet => sheet.id === id)!;
  const target = book.package.relationships(source.part).find(each => each.id === stored)?.target;
  for (const name of link.attrs.keys()) if (name.endsWith(':id')) link.attrs.delete(name);
  if (target === undefined) return;
  const { part } = editor.sheet(ref);
  const next = editParts(editor, parts => parts.relateOutside(part, 'hyperlink', target));
  link.attrs.set('r:id', next);
}

function count(root: RawElement, { name }: List): void {
  const parent = rawChild(root, name);
  const entries = elementChildren(parent).length;
  if (parent && entries === 0) setRawChild(root, undefined, name, worksheetOrder);
  else if (parent?.attrs.has('count') || name === 'dataValidations')
    parent?.attrs.set('count', String(entries));
}
