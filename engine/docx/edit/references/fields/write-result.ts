// Writes what a field shows, in the look that its result had.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { InlineItem } from '#docx/edit/text/inline-items.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { fieldMarks } from './scan-fields.ts';

/** The number of the part behind the field's own separator; nothing for a field without a result. */
export function resultStart(parts: readonly InlineItem[]): number | undefined {
  let depth = 0;
  for (const [at, part] of parts.entries()) {
    for (const mark of fieldMarks(part.node)) {
      if (mark === 'begin') depth++;
      if (mark === 'end') depth--;
      if (mark === 'separate' && depth === 1) return at + 1;
    }
  }
  return undefined;
}

/**
 * The field with another result. The first run of the old result gives the look; marks of ranges stay. What isn't text comes
 * with a run of its own.
 */
export function withResult(item: InlineItem, text: string, prefix: string, given?: LosslessNode): InlineItem {
  const { node, parts } = item;
  if (!parts) {
    const run = given ?? runLike(elements(node, 'r')[0], text, prefix);
    const data = elements(node).filter(each => localName(each) === 'fldData');
    return { ...item, text, node: { ...cloneTree(node), children: [...data, run] } };
  }
  const from = resultStart(parts);
  const end = parts.at(-1)!;
  const old = from === undefined ? [] : parts.slice(from, -1);
  const like = old.find(part => hasLocalName(part.node, 'r'));
  const separator: InlineItem[] =
    from === undefined ? [{ ...end, node: markRun(end.node, 'separate', prefix) }] : [];
  const head = parts.slice(0, from ?? -1);
  const result: InlineItem = {
    node: given ?? runLike(like?.node ?? parts[0]!.node, text, prefix),
    text,
    wrappers: (like ?? end).wrappers,
  };
  const marks = old.filter(({ node }) => /(?:Start|End)$/.test(localName(node)));
  const isEnd = ({ node }: InlineItem) => /End$/.test(localName(node));
  return {
    ...item,
    text,
    parts: [
      ...head,
      ...separator,
      ...marks.filter(each => !isEnd(each)),
      result,
      ...marks.filter(isEnd),
      end,
    ],
  };
}

function runLike(run: LosslessNode | undefined, text: string, prefix: string): LosslessNode {
  const look = first(run, 'rPr');
  return create(`${prefix}:r`, {}, [...(look ? [cloneTree(look)] : []), ...textNodes(prefix, text)]);
}

/** A run with one of the marks of a field. */
export function markRun(like: LosslessNode | undefined, type: string, prefix: string): LosslessNode {
  const look = first(like, 'rPr');
  const mark = create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: type });
  return create(`${prefix}:r`, {}, [...(look ? [cloneTree(look)] : []), mark]);
}
