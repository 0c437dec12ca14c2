// Comments on a copied sheet. Entries are known by their ids throughout the workbook, so that the copy needs new ones: else
// an answer written there would go to the comment that was copied.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { escapeText } from '#core/xml/entities.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';

/** Call it within the step that copies the sheet; `part` is that of the copy. */
export function renewThreads(editor: WorkbookEditor, part: string): void {
  changeParts(editor, parts => {
    const threads = parts.related(part, 'threadedComment');
    if (!threads) return;
    const renewed = new Map<string, string>();
    const entries = elements(parts.root(threads));
    for (const entry of entries) renewed.set(attribute(entry, 'id') ?? '', newGuid());
    for (const entry of entries) {
      for (const name of ['id', 'parentId']) {
        const id = renewed.get(attribute(entry, name) ?? '');
        if (id && attribute(entry, name) !== undefined) setAttribute(entry, name, id);
      }
    }
    const comments = parts.related(part, 'comments');
    if (!comments) return;
    // The notes that stand for them in older programs name them, too.
    const root = parts.root(comments);
    for (const author of elements(first(root, 'authors'), 'author')) {
      const id = renewed.get(textContent(author).replace(/^tc=/, ''));
      if (id) author.children = [escapeText(`tc=${id}`)];
    }
    for (const entry of elements(first(root, 'commentList'), 'comment')) {
      const [name, known] = attributeEntries(entry).find(([each]) => each.endsWith(':uid')) ?? [];
      const id = known && renewed.get(known);
      if (id) setAttribute(entry, name!, id);
    }
  });
}
