// Links over several paragraphs: each is one field, since no other link can hold a paragraph's end.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { bracedCode, codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { touches, writeFieldCode } from '#docx/edit/references/fields/field-commands.ts';
import { type FieldRange, fieldRanges } from '#docx/edit/references/fields/field-ranges.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { endsHere, type LinkTarget, linkedField } from './link-fields.ts';

export interface LongLink extends FieldRange {
  readonly target: LinkTarget;
  readonly code: string;
  /** The place of its beginning among the items of its first paragraph. */
  readonly item: number;
}

/** The long link that a selection touches. */
export function longLinkAt(document: WordEditingDocument, selection: WordSelection): LongLink | undefined {
  // Only paragraphs with the text of such a link are worth a look at all fields.
  const model = paragraphModel(document, selection.focus.paragraph);
  if (!model?.runs.some(run => run.hyperlink && run.fieldId !== undefined)) return undefined;
  const { paragraphs } = document;
  for (const range of fieldRanges(paragraphs.map(({ node }) => node))) {
    const { start, end } = range;
    if (start.paragraph === end.paragraph || !touches(range, selection)) continue;
    const items = positioned(flattenInline(paragraphs[start.paragraph]!.node));
    const at = items.findIndex(
      item => item.start === start.offset && !endsHere(item) && linkedField(item) !== undefined,
    );
    if (at >= 0)
      return {
        ...range,
        item: at,
        target: linkedField(items[at]!)!,
        code: bracedCode(codePieces(items[at]!)!),
      };
  }
  return undefined;
}

/** Lets a long link lead elsewhere. Its frame and the way it opens stay. */
export function leadLongLink(edit: WordEdit, link: LongLink, address: string, tip: string): void {
  const quoted = (text: string) => `"${text.replace(/["\\]/g, '\\$&')}"`;
  const kept = link.code.match(/\\(?:[mn]\b|t\s+(?:"[^"]*"|\S+))/gi) ?? [];
  const code = [
    'HYPERLINK',
    address.startsWith('#') ? `\\l ${quoted(address.slice(1))}` : quoted(address),
    ...(tip ? [`\\o ${quoted(tip)}`] : []),
    ...kept,
  ];
  writeFieldCode(edit, { paragraph: link.start.paragraph, item: link.item }, code.join(' '));
}
