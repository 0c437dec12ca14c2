// Which list a stored paragraph belongs to, by itself or through its style.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { child } from '#core/xml/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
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
  const styles = stylesOf(model);
  const styleId = attribute(first(properties, 'pStyle'), 'val') ?? styles.defaultParagraphStyle;
  const chain = styles.chain(styleId, 'paragraph').map(each => child(each.props, 'numPr'));
  const styled = (name: string) =>
    valOf(
      chain.findLast(each => valOf(each, name) !== undefined),
      name,
    );
  const numId = ownId ?? styled('numId');
  if (numId === undefined || numId === '0') return undefined;
  const level = Number(ownLevel ?? styled('ilvl') ?? 0) || 0;
  return { numId, level, fromStyle: ownId === undefined };
}
