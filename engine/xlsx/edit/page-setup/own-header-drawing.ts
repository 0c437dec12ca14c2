// Sheets may share the drawing with the pictures of their headers. Whoever changes one gives its sheet a drawing of its own.
import { attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { attr, child } from '#core/xml/node.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { renumberShapes } from '#xlsx/edit/sheets/copied-shapes.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { tabsInOrder } from '#xlsx/model/tabs.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';

const type = 'application/vnd.openxmlformats-officedocument.vmlDrawing';

/** Call it within a step. */
export function ownHeaderDrawing(editor: WorkbookEditor, ref: SheetRef): void {
  const { book } = editor;
  const { package: source } = book;
  const { part } = editor.sheet(ref);
  // A sheet whose part isn't in the package has no stored drawing to share.
  if (!source.has(part)) return;
  const id = attr(child(storedShell(source, part), 'legacyDrawingHF'), 'id');
  const shared = source.relationships(part).find(link => link.id === id && !link.external)?.target;
  if (!shared || !source.has(shared)) return;
  const leadsThere = (from: string) => source.relationships(from).some(({ target }) => target === shared);
  // Copies only while another sheet's part still leads to the drawing; the last one to use it
  // keeps it.
  if (!tabsInOrder(book).some(tab => tab.part !== part && source.has(tab.part) && leadsThere(tab.part)))
    return;
  const made = changeParts(editor, parts => {
    const copy = parts.add('xl/drawings/vmlDrawing1.vml', parts.bytes(shared), type);
    // The copy needs links of its own to the pictures, and their ids may differ from the old ones.
    // The map leads from old to new, for the references in the text.
    const pictures = new Map(
      parts
        .relationships(shared)
        .map(({ id: old, target, external }) => [
          old,
          external ? parts.relateOutside(copy, 'image', target) : parts.relate(copy, 'image', target),
        ]),
    );
    // An id without a link stays as it is.
    const renamed = (_: string, start: string, old: string) => start + (pictures.get(old) ?? old);
    parts.setText(copy, parts.text(copy).replace(/(\brelid=["'])([^"']*)/g, renamed));
    parts.unlink(part, new Set([id]));
    return { copy, link: parts.relate(part, 'vmlDrawing', copy) };
  });
  // The sheet's markup still names the link that was just removed, so it has to take the new one.
  // The attribute is found by its ending, whatever its prefix.
  editSheetMarkup(editor, ref, root => {
    const element = first(root, 'legacyDrawingHF')!;
    for (const [name] of attributeEntries(element))
      if (name.endsWith(':id')) setAttribute(element, name, made.link);
    return true;
  });
  // The copy repeats the shape numbers of the original, while a block of numbers belongs to one
  // drawing only.
  renumberShapes(editor, editor.sheet(ref), [made.copy]);
}
