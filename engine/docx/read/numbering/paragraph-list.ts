// Which list and level a paragraph belongs to.
import { child, type XmlNode } from '#core/xml/node.ts';
import { valOf } from '#docx/read/markup.ts';
import type { ListDefinitions } from './lists/levels.ts';

export interface ParagraphList {
  readonly numId: string;
  readonly level: number;
  /** The paragraph itself names the list. */
  readonly explicitNumId: boolean;
  /** The style that named the list or level last; absent when the paragraph itself did. */
  readonly numberingStyleId?: string;
}

/**
 * The list of a paragraph, from its styles (the most basic first) and its own properties; later ones win. Nothing
 * for a paragraph that no list numbers.
 */
export function resolveNumPr(
  styles: readonly { readonly id: string; readonly props: XmlNode | undefined }[],
  own: XmlNode | undefined,
  listsOf: (numId: string) => { readonly lists?: ListDefinitions; readonly numId: string },
): ParagraphList | undefined {
  let numId: string | undefined;
  let level: string | undefined;
  let explicitNumId = false;
  let numberingStyleId: string | undefined;
  for (const { id, props } of [...styles, { id: undefined, props: own }]) {
    const numPr = child(props, 'numPr');
    const ownNumId = valOf(numPr, 'numId');
    const ownLevel = valOf(numPr, 'ilvl');
    if (ownNumId !== undefined) {
      numId = ownNumId;
      explicitNumId = id === undefined;
    }
    if (ownLevel !== undefined) level = ownLevel;
    if (ownNumId !== undefined || ownLevel !== undefined) numberingStyleId = id;
  }
  if (numId === undefined) return undefined;
  const styleId = styles.at(-1)?.id;
  const linked =
    level === undefined && !explicitNumId && styleId !== undefined
      ? linkedLevel(listsOf(numId), styleId)
      : undefined;
  return {
    numId,
    level: linked ?? (Number.parseInt(level ?? '0', 10) || 0),
    explicitNumId,
    ...(numberingStyleId !== undefined && { numberingStyleId }),
  };
}

const linkedLevel = (
  { lists, numId }: { readonly lists?: ListDefinitions; readonly numId: string },
  styleId: string,
) => lists?.styleLinkedLevel(numId, styleId);
