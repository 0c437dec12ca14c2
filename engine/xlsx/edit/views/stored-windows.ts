// The windows that a workbook opens with in programs that show it in several. Here it has one.
import { newGuid } from '#core/bytes/new-guid.ts';
import { optionalBoolean } from '#core/checks/value-checks.ts';
import { attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, child } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Whether other programs open the workbook without showing it. */
export const isWindowHidden = ({ package: source, part }: Pick<Workbook, 'package' | 'part'>): boolean =>
  attr(child(child(source.xml(part), 'bookViews'), 'workbookView'), 'visibility', 'visible') !== 'visible';

/** One more window that shows what the first one does. Call it within a step. */
function addWindow(editor: WorkbookEditor): void {
  // Set while the workbook part is edited and read by the loop over the sheets, so the workbook
  // must come first.
  let number = 0;
  editPart(editor, editor.book.part, root => {
    const windows = ensureChild(root, 'bookViews');
    // Made if missing, and before the count, so that it is counted too. A workbook without any
    // window gets its first one here, `number` becomes 1, and the copy is the second window.
    const firstWindow = firstOf(windows, 'workbookView');
    number = elements(windows).length;
    const copy = cloneTree(firstWindow);
    // These ids must differ from window to window, so the copy gets new ones, whatever prefix the
    // file uses.
    for (const [name] of attributeEntries(copy))
      if (name.endsWith(':uid')) setAttribute(copy, name, newGuid());
    windows.children.push(copy);
    return true;
  });
  for (const sheet of editor.book.sheets) {
    editSheetMarkup(editor, sheet, root => {
      const views = ensureChild(root, 'sheetViews');
      const copy = cloneTree(firstOf(views, 'sheetView', { workbookViewId: 0 }));
      // Sheets refer to windows by their place, counted from 0, which is why the count before the
      // copy was added is the right number.
      setAttribute(copy, 'workbookViewId', number);
      views.children.push(copy);
      return true;
    });
  }
}

/** A hidden window is there, and shows once somebody asks for it. Call it within a step. */
function hideWindow(editor: WorkbookEditor, hidden: boolean): void {
  editPart(editor, editor.book.part, root => {
    const known = first(first(root, 'bookViews'), 'workbookView');
    // Visible is the default, so taking the attribute away is enough, and no window is made just
    // to be shown. Hiding needs an element that can carry the attribute and makes one if there is
    // none.
    if (!hidden) return removeAttribute(known, 'visibility');
    const window = known ?? firstOf(ensureChild(root, 'bookViews'), 'workbookView');
    setAttribute(window, 'visibility', 'hidden');
    return true;
  });
}

/**
 * The result already lies in the list, so callers may change it but mustn't add it again.
 * `attributes` count only for an element that is made here; one that was found stays as it is.
 */
function firstOf(list: LosslessNode, name: string, attributes = {}): LosslessNode {
  const known = first(list, name);
  if (known) return known;
  const made = create(sameNamespace(list, name), attributes);
  list.children.push(made);
  return made;
}

export const windowKinds = {
  add_window: kind({
    fields: {},
    step: () => tr('New Window'),
    anywhere: always,
    run: editor => addWindow(editor),
    help: 'Other programs open the workbook in one more window.',
  }),
  hide_window: kind<{ readonly hidden?: boolean }>({
    fields: { hidden: optionalBoolean },
    step: () => tr('Hide Window'),
    anywhere: always,
    // Without the field the window is hidden; only an explicit false shows it again.
    run: (editor, _place, { hidden = true }) => hideWindow(editor, hidden),
    help: 'Whether other programs hide the workbook’s window when they open it.',
  }),
};
