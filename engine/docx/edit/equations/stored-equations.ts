// The equations of a stored paragraph, each a character of its text.
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';

export interface StoredEquation {
  /** Its `oMath` element. */
  readonly node: LosslessNode;
  readonly offset: number;
  /** The `oMathPara` element of one that stands on lines of its own. */
  readonly display?: LosslessNode;
  /** The links, controls and tracked changes around it, outermost first. */
  readonly wrappers: readonly LosslessNode[];
  /** Somebody took it out with changes tracked: nobody writes there. */
  readonly isDeleted: boolean;
}

export function equationsIn(paragraph: LosslessNode): readonly StoredEquation[] {
  return positioned(flattenInline(paragraph)).flatMap(({ node, wrappers, start }) => {
    const isDeleted = wrappers.some(each => /^(?:del|moveFrom)$/.test(localName(each)));
    const around = { wrappers, isDeleted };
    if (hasLocalName(node, 'oMath')) return [{ node, offset: start, ...around }];
    if (!hasLocalName(node, 'oMathPara')) return [];
    // There is a line break between those of one paragraph of equations.
    return elements(node, 'oMath').map((equation, at) => ({
      node: equation,
      offset: start + 2 * at,
      display: node,
      ...around,
    }));
  });
}

export const equationAt = (paragraph: LosslessNode, offset: number): StoredEquation | undefined =>
  equationsIn(paragraph).find(each => each.offset === offset && !each.isDeleted);

/** The control that asks for an equation, around one in which nothing was written yet. */
export const promptAround = ({ wrappers }: StoredEquation): LosslessNode | undefined =>
  wrappers.findLast(each => {
    const properties = hasLocalName(each, 'sdt') ? first(each, 'sdtPr') : undefined;
    return first(properties, 'equation') !== undefined && first(properties, 'showingPlcHdr') !== undefined;
  });
