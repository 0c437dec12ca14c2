// A table of contents with its title, in the control by which other programs know and update it.
import { attribute } from '#core/lossless/attributes.ts';
import { creator } from '#core/lossless/edit.ts';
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
    const named = creator(prefix);
    const table = emptyTable(code, prefix);
    const gallery = named('docPartObj', {}, [
      named('docPartGallery', { val: 'Table of Contents' }),
      named('docPartUnique'),
    ]);
    const id = named('id', { val: Math.floor(1 + Math.random() * 0x7ffffffe) });
    const block = named('sdt', {}, [
      named('sdtPr', {}, [id, gallery]),
      named('sdtContent', {}, [title(edit), table]),
    ]);
    const holder = edit.holder(range.start.paragraph);
    const at = edit.current(document.paragraph(range.start.paragraph)!.node);
    holder.children.splice(holder.children.indexOf(at), 0, block);
    return { anchor: { paragraph: table, offset: 0 } };
  };

/** It looks like a heading, and has no number where headings have some. */
function title(edit: WordEdit): LosslessNode {
  const { prefix } = edit;
  const named = creator(prefix);
  const style = ensureStyle(edit, 'TOCHeading') ?? 'TOCHeading';
  const none = named('numPr', {}, [named('numId', { val: 0 })]);
  return named('p', {}, [
    named('pPr', {}, [named('pStyle', { val: style }), ...(isNumbered(edit, style) ? [none] : [])]),
    named('r', {}, textNodes(prefix, tr('Contents'))),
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
