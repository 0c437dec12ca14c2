// Tables with their titles, in the controls by which other programs know and update them.
import { attribute } from '#core/lossless/attributes.ts';
import { creator } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { NodeSelection } from '#docx/edit/document/positions.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { tr } from '#types/tr.ts';
import { placeTable } from './place-table.ts';
import { emptyTable } from './update-contents.ts';

/** At the caret; the entries come with an update. */
export const insertContentsBlock =
  (code: string): WordCommand =>
  edit => {
    // The same node goes in as content and as `table`, so that the caret can be set in it after
    // insertion.
    const table = emptyTable(code, edit.prefix);
    return insertBlock(edit, 'Table of Contents', [title(edit, 'TOCHeading', tr('Contents')), table], table);
  };

/** The same for the list of what is cited. */
export const insertBibliography =
  (code: string): WordCommand =>
  edit => {
    const table = emptyTable(code, edit.prefix);
    const named = creator(edit.prefix);
    // The list gets a control of its own inside the outer one, which also holds the title. The
    // inner control is marked `bibliography`, the outer one carries the gallery name.
    const list = control(edit.prefix, named('bibliography'), [table]);
    return insertBlock(edit, 'Bibliographies', [title(edit, 'Heading1', tr('Bibliography')), list], table);
  };

function control(prefix: string, kind: LosslessNode, content: readonly LosslessNode[]): LosslessNode {
  const named = creator(prefix);
  // `Math.random()` stays below 1, so the id lies between 1 and 2147483646: never zero, and within
  // a signed 32-bit integer.
  const id = named('id', { val: Math.floor(1 + Math.random() * 0x7ffffffe) });
  return named('sdt', {}, [named('sdtPr', {}, [id, kind]), named('sdtContent', {}, [...content])]);
}

function insertBlock(
  edit: WordEdit,
  gallery: string,
  content: readonly LosslessNode[],
  table: LosslessNode,
): NodeSelection {
  const { prefix } = edit;
  const named = creator(prefix);
  const part = named('docPartObj', {}, [named('docPartGallery', { val: gallery }), named('docPartUnique')]);
  // Placed before the selection is returned, because the caret points into `table`, which is part
  // of the document only from here on.
  placeTable(edit, control(prefix, part, content));
  return { anchor: { paragraph: table, offset: 0 } };
}

/** It has no number where headings have some. */
function title(edit: WordEdit, builtIn: string, text: string): LosslessNode {
  const { prefix } = edit;
  const named = creator(prefix);
  // Settled before `isNumbered` is asked, which looks the style up by this id. The built-in name
  // serves as the id when `ensureStyle` gives none.
  const style = ensureStyle(edit, builtIn) ?? builtIn;
  // A `numId` of 0 switches off the numbering that a paragraph would take from its style.
  const none = named('numPr', {}, [named('numId', { val: 0 })]);
  return named('p', {}, [
    named('pPr', {}, [named('pStyle', { val: style }), ...(isNumbered(edit, style) ? [none] : [])]),
    named('r', {}, textNodes(prefix, text)),
  ]);
}

/**
 * Follows `basedOn` upwards until a style names a list; the nearest one decides. If Heading1 names
 * none but its base has `numId` 3, the answer is true. If Heading1 itself has 0, it is false
 * whatever the base says. Without a styles part the map is empty and the answer is false.
 */
function isNumbered(edit: WordEdit, id: string): boolean {
  const root = mainPartRoot(edit, 'styles');
  const styles = new Map(root && elements(root, 'style').map(style => [attribute(style, 'styleId'), style]));
  const seen = new Set<LosslessNode>();
  // `seen` ends the walk when styles are based on each other in a circle.
  for (let style = styles.get(id); style && !seen.has(style); ) {
    seen.add(style);
    const list = attribute(first(first(first(style, 'pPr'), 'numPr'), 'numId'), 'val');
    if (list !== undefined) return list !== '0';
    style = styles.get(attribute(first(style, 'basedOn'), 'val'));
  }
  return false;
}
