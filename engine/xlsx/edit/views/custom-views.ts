// Custom views: what a workbook looks like under a name, with hidden lines, filters, selections and how it is printed.
// A view is told in three places by one id: in the workbook, in each sheet, and in hidden names.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, attributeEntries, removeAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, putChild, removeChildren } from '#core/lossless/child-order.ts';
import { contentKey } from '#core/lossless/content-key.ts';
import { cloneTree, create, keepChildren, renamedTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, child, children } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { putSheetFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import type { LineSpan } from '#xlsx/edit/lines/line-span.ts';
import { setLinesHidden } from '#xlsx/edit/lines/sizes.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { hasCriteria } from '#xlsx/filters/column-filter.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import type { Sheet, SheetView } from '#xlsx/model/sheet.ts';
import type { DefinedName, Workbook } from '#xlsx/model/workbook.ts';
import { printAreaName, printTitlesName } from '#xlsx/print/page-setup.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { hiddenLines, lineReference, referencedLines } from './view-lines.ts';
import { readLook, writeLook } from './view-look.ts';

/**
 * `front` is the id of a sheet, not its place among the tabs, and the sheet may be gone by now.
 * How each sheet looks isn't held here: showSheet finds that by `id`.
 */
export interface CustomView {
  readonly id: string;
  readonly name: string;
  /** The sheet that is in front. */
  readonly front: number;
}

/**
 * Elements are pushed into a view in this order, behind its pane and selection and ahead of its
 * filter, as the format wants them within customSheetView. In a worksheet the same elements stand
 * in another order.
 */
const printElements = ['rowBreaks', 'colBreaks', 'pageMargins', 'printOptions', 'pageSetup', 'headerFooter'];

/**
 * Serves for ids and for view names; the hex digits of a guid may come in either case. A missing
 * id matches nothing.
 */
const sameId = (one: string | undefined, other: string) => one?.toLowerCase() === other.toLowerCase();

export const customViews = ({ package: source, part }: Workbook): readonly CustomView[] =>
  children(child(source.xml(part), 'customWorkbookViews'), 'customWorkbookView').map(view => ({
    id: attr(view, 'guid'),
    name: attr(view, 'name'),
    front: Number(attr(view, 'activeSheetId')),
  }));

/** The hidden names of a view begin so. */
const prefixOf = (id: string) => `z_${id.replace(/[{}]/g, '').replaceAll('-', '_')}_.wvu.`.toLowerCase();

/**
 * Maps the end of each name, in lower case, to its formula: `Z_…_.wvu.PrintArea` is found under
 * `printarea`. Only names that belong to this sheet count, as each sheet has its own with the same
 * ends.
 */
const namesOf = (names: readonly DefinedName[], id: string, sheet: number) =>
  new Map(
    names.flatMap(({ name, formula, sheet: home }) =>
      home === sheet && name.toLowerCase().startsWith(prefixOf(id))
        ? [[name.slice(prefixOf(id).length).toLowerCase(), formula] as const]
        : [],
    ),
  );

/** Keeps what the window shows now; a view of the same name is replaced. */
export function addCustomView(editor: WorkbookEditor, name: string): void {
  if (!name.trim()) throw new UserFacingError(tr('Give the view a name.'));
  // The views of the sheets follow the window only when asked, and keepSheet copies `sheet.view`;
  // without this call it would keep an older zoom or selection.
  editor.options.keepViews?.();
  const id = newGuid();
  editor.transact(tr('Add Custom View'), () => {
    // Deleting joins the open step, so one undo takes back the new view and brings back the one it
    // replaced.
    for (const view of customViews(editor.book))
      if (sameId(view.name, name)) deleteCustomView(editor, view.id);
    editPart(editor, editor.book.part, root => {
      const list = ensureChild(root, 'customWorkbookViews');
      // The format requires a width and a height of the window. These are fixed values, not
      // measured ones, and showCustomView doesn't read them.
      const size = { maximized: 1, windowWidth: 1920, windowHeight: 1080 };
      const view = { name, guid: id, ...size, activeSheetId: editor.book.activeSheet };
      list.children.push(create(sameNamespace(list, 'customWorkbookView'), view));
      return true;
    });
    for (const { id: sheet } of editor.book.sheets) keepSheet(editor, sheet, id);
  });
}

function keepSheet(editor: WorkbookEditor, ref: number, id: string): void {
  const sheet = editor.sheet(ref);
  const own = (name: string) =>
    editor.book.names.find(each => each.name === name && each.sheet === ref)?.formula ?? '';
  // The keys end up as the ends of the hidden names, and showSheet looks them up in lower case. An
  // empty text means that there is nothing to keep.
  const kept = {
    Rows: lineReference(sheet, hiddenLines(editor.book, sheet, 'row'), 'row'),
    Cols: lineReference(sheet, hiddenLines(editor.book, sheet, 'column'), 'column'),
    PrintArea: own(printAreaName),
    PrintTitles: own(printTitlesName),
  };
  // Must agree with prefixOf but for case, or the names are neither found nor deleted later. The
  // slice takes off the braces: a shortened id `{1A2B-3C}` gives `Z_1A2B_3C_.wvu.`, and the hidden
  // rows go under `Z_1A2B_3C_.wvu.Rows`.
  const stem = `Z_${id.slice(1, -1).replaceAll('-', '_')}_.wvu.`;
  const added = Object.entries(kept).flatMap(([suffix, formula]): DefinedName[] =>
    formula ? [{ name: stem + suffix, formula, sheet: ref, hidden: true }] : [],
  );
  if (added.length > 0) editor.changeBook({ names: [...editor.book.names, ...added] });
  editSheetMarkup(editor, ref, root => {
    const list = ensureChild(root, 'customSheetViews');
    const filter = first(root, 'autoFilter');
    // Empty texts and a missing filter spread to nothing, so their flags are left out. A filter
    // with criteria sets both `filter` and `showAutoFilter`; one that only shows its buttons sets
    // just the latter.
    const flags = {
      ...(kept.PrintArea && { printArea: 1 }),
      ...(kept.Rows && { hiddenRows: 1 }),
      ...(kept.Cols && { hiddenColumns: 1 }),
      ...(hasCriteria(filter) && { filter: 1 }),
      ...(filter && { showAutoFilter: 1 }),
    };
    const view = writeLook(sameNamespace(list, 'customSheetView'), { guid: id, ...flags }, sheet.view);
    for (const name of printElements) {
      const stored = first(root, name);
      if (stored) view.children.push(withoutLinks(stored));
    }
    if (filter) view.children.push(cloneTree(filter));
    list.children.push(view);
    return true;
  });
}

/** The settings of a printer lie in a part that only the sheet leads to. */
function withoutLinks(element: LosslessNode): LosslessNode {
  const copy = cloneTree(element);
  // Matched by its end, since the prefix of the namespace can differ between files. A plain `id`
  // without a prefix stays.
  for (const [name] of attributeEntries(copy)) if (name.endsWith(':id')) removeAttribute(copy, name);
  return copy;
}

export function showCustomView(editor: WorkbookEditor, id: string): void {
  const view = customViews(editor.book).find(each => sameId(each.id, id));
  if (!view) return;
  // showSheet compares the stored look with `sheet.view` and writes only what differs. Were that
  // view out of date, a difference from what the window really shows could be missed.
  editor.options.keepViews?.();
  editor.transact(tr('Show Custom View'), () => {
    for (const { id: ref } of editor.book.sheets) showSheet(editor, ref, id);
  });
  // Comes after the step, so undo doesn't bring back the earlier tab. If the sheet has been
  // deleted since, the present tab stays in front.
  if (editor.book.sheets.some(sheet => sheet.id === view.front)) editor.showSheet(view.front);
}

function showSheet(editor: WorkbookEditor, ref: number, id: string): void {
  const stored = children(
    child(storedShell(editor.book.package, editor.sheet(ref).part), 'customSheetViews'),
    'customSheetView',
  );
  const view = stored.find(each => sameId(attr(each, 'guid'), id));
  // A sheet that was added after the view was made has no entry and stays as it is.
  if (!view) return;
  // Goes before the hidden lines: hiddenLines leaves out the rows that a filter answers for, so
  // the new filter must be in force first. The sheet is fetched afterwards because a change puts a
  // new object in its place.
  showFilter(editor, ref, id);
  const { book } = editor;
  const sheet = editor.sheet(ref);
  const names = namesOf(book.names, id, ref);
  for (const [axis, suffix] of [
    ['row', 'rows'],
    ['column', 'cols'],
  ] as const) {
    const before = hiddenLines(editor.book, sheet, axis);
    const wanted: readonly LineSpan[] = referencedLines(names.get(suffix) ?? '', axis);
    if (lineReference(sheet, before, axis) === lineReference(sheet, wanted, axis)) continue;
    // Showing comes before hiding, or lines in both lists would end up visible. With rows 3 to 4
    // hidden and 4 to 6 wanted, 3 to 4 are shown, then 4 to 6 hidden, which leaves row 3 visible.
    if (before.length > 0) setLinesHidden(editor, ref, axis, before, false);
    if (wanted.length > 0) setLinesHidden(editor, ref, axis, wanted, true);
  }
  // A view without any of these elements leaves the sheet's printing alone, its print area and
  // titles included.
  if (printElements.some(name => child(view, name))) {
    applyPrinting(editor, sheet, id);
    const area = attr(view, 'printArea') === '1' ? names.get('printarea') : undefined;
    nameFor(editor, ref, printAreaName, area);
    nameFor(editor, ref, printTitlesName, names.get('printtitles'));
  }
  // What looks so already isn't written anew.
  const isOther = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(sheet.view[name as keyof SheetView]);
  // The look is read into new objects, so values are compared as JSON and not by identity. An
  // entry that is undefined counts too: a view without frozen panes releases those of the sheet.
  const look = Object.entries(readLook(view)).filter(isOther);
  if (look.length > 0) editor.changeView(ref, Object.fromEntries(look));
}

/** What was asked of the list when the view was made is asked of its present rows. */
function showFilter(editor: WorkbookEditor, ref: number, id: string): void {
  const { root } = sheetMarkup(editor.book.package.partPeekBytes(editor.sheet(ref).part));
  const [now, wanted] = [root, storedView(root, id)].map(each => first(each, 'autoFilter'));
  const isSame = (now && contentKey(now)) === (wanted && contentKey(wanted));
  // With no filter in the view, a present one that has no criteria stays, as it hides no rows.
  if (!isSame && (wanted || hasCriteria(now))) putSheetFilter(editor, ref, wanted);
}

function nameFor(editor: WorkbookEditor, ref: number, name: string, formula: string | undefined): void {
  const others = editor.book.names.filter(each => each.name !== name || each.sheet !== ref);
  const added: readonly DefinedName[] = formula ? [{ name, formula, sheet: ref, hidden: false }] : [];
  // Without a name to drop or a formula to add, the book must stay the same object: transact
  // records a step as soon as the book is another one.
  if (others.length !== editor.book.names.length || formula)
    editor.changeBook({ names: [...others, ...added] });
}

const storedView = (root: LosslessNode, id: string): LosslessNode | undefined =>
  elements(first(root, 'customSheetViews'), 'customSheetView').find(each =>
    sameId(attribute(each, 'guid'), id),
  );

function applyPrinting(editor: WorkbookEditor, { id: ref }: Sheet, id: string): void {
  editSheetMarkup(editor, ref, root => {
    // Looked up anew in the tree that is being edited, since the node that showSheet holds belongs
    // to a tree for reading only.
    const view = storedView(root, id);
    for (const name of printElements) {
      const own = first(view, name);
      putChild(root, name, own && withoutLinks(renamedTree(own, each => each)));
    }
    return true;
  });
}

export function deleteCustomView(editor: WorkbookEditor, id: string): void {
  editor.transact(tr('Delete Custom View'), () => {
    editPart(editor, editor.book.part, root => dropViews(root, 'customWorkbookViews', id));
    // Not tied to one sheet: the names that the view has in any sheet go at once. An unknown id
    // matches none, and the list is left as it is.
    const names = editor.book.names.filter(({ name }) => !name.toLowerCase().startsWith(prefixOf(id)));
    if (names.length !== editor.book.names.length) editor.changeBook({ names });
    for (const { id: ref, part } of editor.book.sheets) {
      if (!child(storedShell(editor.book.package, part), 'customSheetViews')) continue;
      editSheetMarkup(editor, ref, root => dropViews(root, 'customSheetViews', id));
    }
  });
}

/**
 * Serves the list in the workbook and those in the sheets, as both tell their entries apart by
 * `guid`. Gives false when nothing was dropped.
 */
function dropViews(root: LosslessNode, name: string, id: string): boolean {
  const list = first(root, name);
  if (!list || !keepChildren(list, each => !sameId(attribute(each, 'guid'), id))) return false;
  // The format wants at least one entry in such a list, so an empty one goes as a whole.
  if (list.children.length === 0) removeChildren(root, name);
  return true;
}
