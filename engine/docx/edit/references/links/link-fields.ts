// Links that are written as fields: `HYPERLINK "address" \l "place" \o "tip"`.

import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { fieldParts } from '#docx/read/fields/field-code.ts';

export interface LinkTarget {
  readonly address?: string;
  /** The name of a bookmark. */
  readonly anchor?: string;
  readonly tooltip?: string;
  /** Where it opens, such as `_blank`. */
  readonly frame?: string;
}

/** Where a code leads; nothing for codes of other fields, and for links that lead nowhere. */
function hyperlinkFieldTarget(code: string): LinkTarget | undefined {
  const { name, args } = fieldParts(code);
  const option = (letter: string) => {
    const at = args.findIndex(each => each.toLowerCase() === letter);
    return at < 0 ? undefined : args[at + 1];
  };
  const address = args[0]?.startsWith('\\') ? undefined : args[0];
  const [anchor, tooltip] = [option('\\l'), option('\\o')];
  const frame = option('\\t') ?? (args.includes('\\n') ? '_blank' : undefined);
  if (name !== 'HYPERLINK' || !(address || anchor)) return undefined;
  return {
    ...(address && { address }),
    ...(anchor && { anchor }),
    ...(tooltip && { tooltip }),
    ...(frame && { frame }),
  };
}

/** The target of an item that is a link's field. */
export function linkedField(item: InlineItem): LinkTarget | undefined {
  const code = codePieces(item);
  return code?.every(piece => typeof piece === 'string') ? hyperlinkFieldTarget(code.join('')) : undefined;
}

/** Whether a field's text ends in the paragraph in which it begins. */
export const endsHere = ({ parts }: InlineItem): boolean =>
  !parts || attribute(markOf(parts.at(-1)!.node), 'fldCharType') === 'end';

/** What a field shows, as text of its own. */
export function fieldResult({ node, parts, wrappers }: InlineItem): readonly InlineItem[] {
  if (!parts)
    return flattenInline(node).map(item => ({ ...item, wrappers: [...wrappers, ...item.wrappers] }));
  const mark = (type: string) => (part: InlineItem) => attribute(markOf(part.node), 'fldCharType') === type;
  const begun = parts.findIndex(mark('separate'));
  return begun < 0 ? [] : parts.slice(begun + 1, parts.findLastIndex(mark('end')));
}

const markOf = (node: LosslessNode) => (hasLocalName(node, 'r') ? first(node, 'fldChar') : undefined);
