// Numbers that paragraphs have by their style alone.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { namesStyle } from '#docx/edit/format/inherited-look.ts';
import { indents } from '#docx/edit/format/paragraph-changes.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import { resolveNumPr } from '#docx/read/numbering/paragraph-list.ts';
import type { DocumentScope } from '#docx/read/scope.ts';
import { nameList } from './list-levels.ts';

export interface StyledNumber {
  readonly numId: string;
  readonly level: number;
  /** The style that names the list: the paragraph's own, or one that it is based on. */
  readonly numberingStyleId?: string;
  readonly look: ParagraphStyle;
}

/** `id` is that of the paragraph's style; nothing for one without numbers. */
export function styledNumber(
  { styles, numbering: { lists } }: Pick<DocumentScope, 'styles' | 'numbering'>,
  id: string | undefined,
): StyledNumber | undefined {
  const own = namesStyle(id);
  const chain = styles.chain(styles.paragraphStyleId(own), 'paragraph');
  const list = resolveNumPr(chain, undefined, numId => ({ numId, ...(lists && { lists }) }));
  const level = list && lists?.readLevel(list.numId, list.level).definition;
  return level && { ...list, look: styles.paragraph(styles.bases, own, list, level).style };
}

/** Has the paragraph name the list itself, and stand where it stood by its style. */
export function nameStyledList(
  prefix: string,
  paragraph: LosslessNode,
  { numId, level, look }: StyledNumber,
): void {
  const properties = ensure(paragraph, `${prefix}:pPr`);
  const own = Number(attribute(first(first(properties, 'numPr'), 'ilvl'), 'val') ?? level);
  nameList(prefix, properties, numId, own);
  const { left, right, firstLine } = look;
  if (!first(properties, 'ind')) indents({ left, right, firstLine })(properties, prefix);
}
