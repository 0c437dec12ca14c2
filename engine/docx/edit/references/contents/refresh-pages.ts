// The page numbers in tables of contents, where the entries themselves are right.

import { attribute } from '#core/lossless/attributes.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { textBody } from '#docx/edit/document/text-body.ts';
import { behindBreaks } from '#docx/edit/references/results/behind-breaks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { fieldTokens } from '#docx/read/fields/field-code.ts';
import { contentsToUpdate } from './find-contents.ts';
import type { PageOf } from './marked-entries.ts';

/** Puts the page numbers right after the table itself has moved the text behind it. */
export const refreshPages =
  (pageOf: PageOf): WordCommand =>
  edit => {
    const { document } = edit;
    const text = textBody(document);
    // Places are indexes into `text`, not into the edited document, so `pageOf` gets `text` along
    // with them.
    const places = bookmarkParagraphs(text);
    for (const { first: from, last } of contentsToUpdate(document, edit.selection)) {
      for (let index = from; index <= last; index++) {
        const changes = pageReferences(document.paragraph(index)!.node).map(({ target, texts }) => {
          const place = places.get(target);
          // A target without a bookmark has no page, and its old number stays.
          return {
            texts,
            page: place === undefined ? undefined : pageOf(place, behindBreaks(text, place), text),
          };
        });
        // Compared before anything is opened for editing, so a paragraph whose numbers are right
        // remains untouched.
        const isRight = changes.every(
          ({ texts, page }) => page === undefined || texts.map(({ text }) => text).join('') === page,
        );
        if (isRight) continue;
        // Read again from the paragraph being edited, since the nodes in `changes` belong to the
        // stored one. Both lists have the same order, so `at` pairs them.
        const fresh = pageReferences(edit.paragraph(index));
        for (const [at, { page }] of changes.entries()) {
          if (page === undefined) continue;
          // The first text takes the whole number and the others are emptied: "1" and "2" become
          // "15" and "". The runs and their formatting stay.
          for (const [which, { node }] of fresh[at]!.texts.entries()) {
            node.children = [which === 0 ? escapeText(page) : ''];
          }
        }
      }
    }
    return undefined;
  };

/**
 * Where a name occurs twice, the last paragraph that has it counts.
 */
const bookmarkParagraphs = ({ paragraphs }: WordEditingDocument): ReadonlyMap<string, number> =>
  new Map(
    paragraphs.flatMap(({ node }, index) =>
      walk(node, 'bookmarkStart').map(each => [attribute(each, 'name') ?? '', index] as const),
    ),
  );

interface PageReference {
  readonly target: string;
  /** The texts of its result, which may be cut into several. */
  readonly texts: readonly { readonly node: LosslessNode; readonly text: string }[];
}

/** The PAGEREF fields of a paragraph; a code may be cut into several runs too. */
function pageReferences(paragraph: LosslessNode): PageReference[] {
  const found: PageReference[] = [];
  // The fields begun but not yet ended, innermost last. A PAGEREF usually stands inside other
  // fields, and code and texts go only to the innermost, so an outer field never collects the page
  // number.
  const open: { code: string; texts: { node: LosslessNode; text: string }[]; isResult: boolean }[] = [];
  const visit = (node: LosslessNode) => {
    const field = open.at(-1);
    if (hasLocalName(node, 'fldChar')) {
      const type = attribute(node, 'fldCharType');
      if (type === 'begin') open.push({ code: '', texts: [], isResult: false });
      else if (field && type === 'separate') field.isResult = true;
      else if (type === 'end') {
        // The stack may be empty here: the last paragraph of a table can hold the end of a field
        // that began in an earlier paragraph. The defaults make that end count for nothing.
        const { code = '', texts = [] } = open.pop() ?? {};
        const [name, target] = fieldTokens(code);
        // A field is added when it ends, so one without an end in this paragraph isn't found.
        if (name?.toUpperCase() === 'PAGEREF' && target) found.push({ target, texts });
      }
    } else if (hasLocalName(node, 'instrText') && field && !field.isResult)
      field.code += node.children.join('');
    else if (hasLocalName(node, 't') && field?.isResult)
      field.texts.push({ node, text: node.children.join('') });
    else for (const each of elements(node)) visit(each);
  };
  visit(paragraph);
  return found;
}
