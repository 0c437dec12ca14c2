// Comments on a copied sheet. Entries are known by their ids throughout the workbook, so that the copy needs new ones: else
// an answer written there would go to the comment that was copied.
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { elementChildren, rawChild, rawChildren, rawText, setChildren } from '#xlsx/raw-xml/element.ts';
import { newId } from './write-threads.ts';

/** Call it within the step that copies the sheet; `part` is that of the copy. */
export function renewThreads(editor: WorkbookEditor, part: string): void {
  changeParts(editor, parts => {
    const threads = parts.related(part, 'threadedComment');
    if (!threads) return;
    const renewed = new Map<string, string>();
    const entries = elementChildren(parts.tree(threads).root);
    for (const { attrs } of entries) renewed.set(attrs.get('id') ?? '', newId());
    for (const { attrs } of entries) {
      for (const name of ['id', 'parentId']) {
        const id = renewed.get(attrs.get(name) ?? '');
        if (id && attrs.has(name)) attrs.set(name, id);
      }
    }
    const comments = parts.related(part, 'comments');
    if (!comments) return;
    // The notes that stand for them in older programs name them, too.
    const { root } = parts.tree(comments);
    for (const author of rawChildren(rawChild(root, 'authors'), 'author')) {
      const id = renewed.get(rawText(author).replace(/^tc=/, ''));
      if (id) setChildren(author, [`tc=${id}`]);
    }
    for (const { attrs } of rawChildren(rawChild(root, 'commentList'), 'comment')) {
      const name = [...attrs.keys()].find(each => each.endsWith(':uid'));
      const id = name && renewed.get(attrs.get(name)!);
      if (id) attrs.set(name, id);
    }
  });
}
