// Links that are fields around text of its own: those over several paragraphs always are, since no other link can hold a
// paragraph's end.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { ordered, type WordSelection } from '#docx/edit/document/positions.ts';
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

/** The long links that a selection touches. */
export function longLinksAt(document: WordEditingDocument, selection: WordSelection): readonly LongLink[] {
  // Only paragraphs with the text of such a link are worth a look at all fields.
  const { start: from, end: to } = ordered(selection);
  let paragraph = from.paragraph;
  while (paragraph <= to.paragraph && !showsFieldLink(document, paragraph)) paragraph++;
  if (paragraph > to.paragraph) return [];
  const { paragraphs } = document;
  return fieldRanges(paragraphs.map(({ node }) => node)).flatMap((range): LongLink[] => {
    if (!touches(range, selection)) return [];
    const { start } = range;
    const items = positioned(flattenInline(paragraphs[start.paragraph]!.node));
    const item = items.findIndex(
      each => each.start === start.offset && !endsHere(each) && linkedField(each) !== undefined,
    );
    if (item < 0) return [];
    const found = items[item]!;
    return [{ ...range, item, target: linkedField(found)!, code: bracedCode(codePieces(found)!) }];
  });
}

const showsFieldLink = (document: WordEditingDocument, paragraph: number): boolean =>
  paragraphModel(document, paragraph)?.runs.some(run => run.hyperlink && run.fieldId !== undefined) === true;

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
