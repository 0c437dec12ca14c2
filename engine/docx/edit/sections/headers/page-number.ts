// The number of the page in a header or footer: in a paragraph of its own, and taken out again.

import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { alignment } from '#docx/edit/format/paragraph-changes.ts';
import { codeText } from '#docx/edit/references/fields/scan-fields.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { replaceAll, type TextMatch } from '#docx/edit/typing/replace-all.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import type { Alignment } from '#docx/model/new-content.ts';

/**
 * Builds a simple field around one run. The `1` is only the stored result, shown until a program
 * works out the real number.
 */
function numberField(prefix: string): LosslessNode {
  const text = create(`${prefix}:t`, {}, ['1']);
  const run = create(`${prefix}:r`, {}, [text]);
  return create(`${prefix}:fldSimple`, { [`${prefix}:instr`]: ' PAGE ' }, [run]);
}

/** Below what a header or footer says already; one that has a number keeps it. */
export const addPageNumber =
  (align: Alignment): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    // One PAGE field anywhere in the open story is enough to leave everything as it is, so a
    // second call adds nothing.
    if (pageNumbers(document).length > 0) return undefined;
    const last = document.paragraphCount - 1;
    const end = { paragraph: last, offset: document.paragraph(last)!.text.length };
    const number = { content: [numberField(prefix)] };
    // The empty first line joins the text that stands last, and the number gets the paragraph
    // after it. An empty last paragraph takes the number itself, so no blank line stays above it.
    const lines = end.offset > 0 ? [{ content: [] }, number] : [number];
    const { caret } = replaceWith(edit, { start: end, end }, lines);
    // The caret now stands in the paragraph of the number, so the text before it keeps its own
    // alignment.
    alignment(align)(opened(ensure(caret.paragraph, `${prefix}:pPr`)), prefix);
    return { anchor: caret };
  };

export const removePageNumbers: WordCommand = edit => replaceAll(pageNumbers(edit.document))(edit);

/**
 * `\b` keeps PAGEREF out and `^` keeps NUMPAGES out, while ` PAGE ` and `page \* roman` match.
 */
const pageNumbers = ({ paragraphs }: WordEditingDocument): readonly TextMatch[] =>
  paragraphs.flatMap(({ node }, paragraph) =>
    positioned(flattenInline(node))
      .filter(item => item.atomic && /^\s*PAGE\b/i.test(codeOf(item.node)))
      .map(({ start, end }) => ({ paragraph, start, end })),
  );

/**
 * A simple field holds its code in an attribute; without one, the empty code matches nothing.
 */
const codeOf = (node: LosslessNode) =>
  hasLocalName(node, 'fldSimple') ? (attribute(node, 'instr') ?? '') : codeText(node);
