// Paragraphs whose ends a view leaves out show as one: between its places and those of the stored ones.
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';

interface StoredPlace {
  readonly paragraph: SourceRef;
  readonly offset: number;
}

export function storedPlace({ source, joined }: WordParagraph, offset: number): StoredPlace {
  const part = joined?.findLast(({ start }) => start <= offset);
  return part ? { paragraph: part.source, offset: offset - part.start } : { paragraph: source, offset };
}

/** The place of a stored paragraph in the one that shows it; no place behind its text is in the next one. */
export function shownOffset({ joined = [] }: WordParagraph, address: string, offset: number): number {
  const at = joined.findIndex(({ source }) => source.address === address);
  if (at < 0) return offset;
  return Math.min(joined[at]!.start + offset, joined[at + 1]?.start ?? Number.POSITIVE_INFINITY);
}

/** The stored paragraphs that one shows. */
export const storedParagraphs = ({ source, joined }: WordParagraph): readonly SourceRef[] =>
  joined?.map(part => part.source) ?? [source];
