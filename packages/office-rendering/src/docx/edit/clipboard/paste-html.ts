// Web pages, mails and other programs' text at the selection.

import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { putInList } from '#docx/edit/lists/list-levels.ts';
import { newList } from '#docx/edit/lists/new-list.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { htmlBlocks } from '#docx/read/embedded/import/html-blocks.ts';
import { type PastedBlocks, putBlocks } from './paste-document.ts';

/**
 * Turns HTML into paragraphs and other blocks of the open document and puts them at the selection.
 * The imported trees are first rewritten as lossless nodes under the document's prefix, then their
 * styles and bullets are tied to it. That needs the running edit, since styles and a list may have
 * to be added, so `webBlocks` returns a function that `putBlocks` receives with its result already
 * made.
 */
export const pasteHtml =
  (html: string): WordCommand =>
  edit =>
    putBlocks(edit, webBlocks(html)(edit));

export const webBlocks =
  (html: string): PastedBlocks =>
  edit => {
    const blocks = htmlBlocks(html).map(block => lossless(block, edit.prefix));
    for (const block of blocks) {
      // The style named by the import gives way to the id that `ensureStyle` returns; without an
      // id the value stays.
      for (const style of walk(block, 'pStyle')) {
        const id = ensureStyle(edit, attribute(style, 'val') ?? '');
        if (id) setAttribute(style, attributeName(style, 'val')!, id);
      }
    }
    bulletsAsList(edit, blocks);
    return blocks;
  };

function lossless(node: XmlNode, prefix: string): LosslessNode {
  const named = (name: string) => (prefix === '' ? name : `${prefix}:${name}`);
  // Imported names carry no prefix, so each gets the document's: under `w`, `val` becomes `w:val`.
  // Only `space` belongs to XML itself.
  const attributes = Object.entries(node.attributes).map(([name, value]) => [
    name === 'space' ? 'xml:space' : named(name),
    value,
  ]);
  // Imported text is decoded, while strings in a lossless tree are markup, so it is escaped again.
  const children = node.children.map(child =>
    child.name === '#text' ? escapeText(child.text) : lossless(child, prefix),
  );
  return create(named(node.name), Object.fromEntries(attributes), children);
}

/** List items come with a bullet written before their text, which becomes a list's own. */
function bulletsAsList(edit: WordEdit, blocks: readonly LosslessNode[]): void {
  // Looks at top-level blocks only, not at paragraphs inside tables.
  const items = blocks.filter(block => hasLocalName(block, 'p') && paragraphText(block).startsWith('•\t'));
  if (items.length === 0) return;
  // All items of one paste share this list.
  const numId = newList(edit, 'bullet');
  for (const item of items) {
    const run = elements(item, 'r')[0]!;
    // The first two elements after any run properties are taken as the bullet and its tab.
    const [bullet, tab] = elements(run).filter(part => !hasLocalName(part, 'rPr'));
    run.children = run.children.filter(each => each !== bullet && each !== tab);
    // A run left with nothing but its properties goes too.
    if (!elements(run).some(part => !hasLocalName(part, 'rPr')))
      item.children = item.children.filter(each => each !== run);
    const own = first(item, 'pPr') ?? create(`${edit.prefix}:pPr`);
    // Paragraph properties have to come before the paragraph's other content.
    if (!item.children.includes(own)) opened(item).children.unshift(own);
    putInList(edit, opened(own), numId, 0);
  }
}
