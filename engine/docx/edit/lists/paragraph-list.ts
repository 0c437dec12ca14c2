// Which list a stored paragraph belongs to, by itself or through its style.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { child } from '#core/xml/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { valOf } from '#docx/read/markup.ts';

export interface StoredList {
  readonly numId: string;
  readonly level: number;
  /** The paragraph's style puts it into the list. */
  readonly fromStyle: boolean;
}

/** Nothing for a paragraph outside lists. */
export function listOf({ model }: WordEditingDocument, paragraph: LosslessNode): StoredList | undefined {
  const properties = first(paragraph, 'pPr');
  const own = first(properties, 'numPr');
  const ownId = attribute(first(own, 'numId'), 'val');
  const ownLevel = attribute(first(own, 'ilvl'), 'val');
  const styled = styledList(model, attribute(first(properties, 'pStyle'), 'val'));
  const numId = ownId ?? styled.numId;
  if (numId === undefined || numId === '0') return undefined;
  const level = Number(ownLevel ?? styled.level ?? 0) || 0;
  return { numId, level, fromStyle: ownId === undefined };
}

/** What a paragraph's style says of lists, as it is stored; without an id, the usual style. */
export function styledList(
  model: WordDocumentModel,
  id: string | undefined,
): { readonly numId: string | undefined; readonly level: string | undefined } {
  const styles = stylesOf(model);
  const chain = styles
    .chain(id ?? styles.defaultParagraphStyle, 'paragraph')
    .map(each => child(each.props, 'numPr'));
  const said = (name: string) =>
    valOf(
      chain.findLast(each => valOf(each, name) !== undefined),
      name,
    );
  return { numId: said('numId'), level: said('ilvl') };
}
