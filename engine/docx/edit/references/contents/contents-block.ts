// A table of contents with its title, in the control by which other programs know and update it.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { tr } from '#types/tr.ts';
import { emptyTable } from './update-contents.ts';

/** Before the paragraph with the caret; the entries come with an update. */
export const insertContentsBlock =
  (code: string): WordCommand =>
  edit => {
    const { prefix, document, range } = edit;
    const named = (local: string, val?: string, children: readonly LosslessNode[] = []) =>
      create(`${prefix}:${local}`, val === undefined ? {} : { [`${prefix}:val`]: val }, children);
    const table = emptyTable(code, prefix);
    const gallery = named('docPartObj', undefined, [
      named('docPartGallery', 'Table of Contents'),
      named('docPartUnique'),
    ]);
    const id = named('id', String(Math.floor(1 + Math.random() * 0x7ffffffe)));
    const block = named('sdt', undefined, [
      named('sdtPr', undefined, [id, gallery]),
      named('sdtContent', undefined, [title(edit), table]),
    ]);
    const holder = edit.holder(range.start.paragraph);
    const at = edit.current(document.paragraph(range.start.paragraph)!.node);
    holder.children.splice(holder.children.indexOf(at), 0, block);
    return { anchor: { paragraph: table, offset: 0 } };
  };

/** It looks like a heading, and has no number where headings have some. */
function title(edit: WordEdit): LosslessNode {
  const { prefix } = edit;
  const named = (local: string, val: string) => create(`${prefix}:${local}`, { [`${prefix}:val`]: val });
  const style = ensureStyle(edit, 'TOCHeading') ?? 'TOCHeading';
  const none = create(`${prefix}:numPr`, {}, [named('numId', '0')]);
  return create(`${prefix}:p`, {}, [
    create(`${prefix}:pPr`, {}, [named('pStyle', style), ...(isNumbered(edit, style) ? [none] : [])]),
    create(`${prefix}:r`, {}, textNodes(prefix, tr('Contents'))),
  ]);
}

function isNumbered(edit: WordEdit, id: string): boolean {
  const root = mainPartRoot(edit, 'styles');
  const styles = new Map(root && elements(root, 'style').map(style => [attribute(style, 'styleId'), style]));
  const seen = new Set<LosslessNode>();
  for (let style = styles.get(id); style && !seen.has(style); ) {
    seen.add(style);
    const list = attribute(first(first(first(style, 'pPr'), 'numPr'), 'numId'), 'val');
    if (list !== undefined) return list !== '0';
    style = styles.get(attribute(first(style, 'basedOn'), 'val'));
  }
  return false;
}
