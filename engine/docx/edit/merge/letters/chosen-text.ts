// The text that an IF field chooses, as it was written between its quotation marks: with its looks, pictures and fields.
import { cloneTree, create, renamed } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { codeText, fieldMarks } from '#docx/edit/references/fields/scan-fields.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { runText, textNodes } from '#docx/edit/text/run-text.ts';
import { tokenPlaces, unquoted } from '#docx/read/fields/field-code.ts';
import { isParagraphEnd } from './long-fields.ts';

/** Stands in the code for an object or a field. */
const OBJECT = '\uE000';

/** A stretch of a code: a run's text, or items that stay as they are. */
interface Stretch {
  readonly text: string;
  readonly run?: InlineItem;
  readonly items?: readonly InlineItem[];
}

/** The argument with this number, counted behind the field's name; nothing for a code that has none. */
export function chosenText(
  { parts = [] }: InlineItem,
  argument: number,
  prefix: string,
): readonly InlineItem[] | undefined {
  const code = stretches(parts);
  const place = tokenPlaces(code.map(({ text }) => text).join(''))[argument + 1];
  if (!place) return undefined;
  let end = 0;
  return code.flatMap(({ text, run, items = [] }) => {
    const start = end;
    end += text.length;
    const isInside = text === '' ? start > place.start : end > place.start;
    if (!isInside || start >= place.end) return [];
    return run
      ? [asText(run, text.slice(Math.max(0, place.start - start), place.end - start), prefix)]
      : items;
  });
}

/** `parts` are those of a field, from its beginning on. */
function stretches(parts: readonly InlineItem[]): readonly Stretch[] {
  const found: Stretch[] = [];
  let isQuoted = false;
  let inner: LosslessNode[] = [];
  let depth = 0;
  for (const part of parts.slice(1)) {
    const { node } = part;
    const [mark] = hasLocalName(node, 'r') ? fieldMarks(node) : [];
    if (depth === 0 && (mark === 'separate' || mark === 'end')) break;
    if (mark === 'begin') depth++;
    if (depth > 0) {
      inner.push(node);
      if (mark !== 'end' || --depth > 0) continue;
      found.push({
        text: isQuoted ? OBJECT : `"${OBJECT}"`,
        items: flattenInline(create('field', {}, inner)),
      });
      inner = [];
      continue;
    }
    const text = hasLocalName(node, 'r') ? codeText(node) : '';
    if ((text.match(/(?<!\\)"/g)?.length ?? 0) % 2 === 1) isQuoted = !isQuoted;
    if (text !== '') found.push({ text, run: part });
    else if (hasLocalName(node, 'tbl'))
      found.push({ text: OBJECT, items: [{ ...part, node: asTable(node) }] });
    else found.push({ text: isParagraphEnd(node) ? '\r' : part.marker ? '' : OBJECT, items: [part] });
  }
  return found;
}

function asText({ node, wrappers }: InlineItem, code: string, prefix: string): InlineItem {
  const look = first(node, 'rPr');
  const text = unquoted(code).replaceAll('\r', '\n');
  const run = create(`${prefix}:r`, {}, [...(look ? [cloneTree(look)] : []), ...textNodes(prefix, text)]);
  return { node: run, wrappers, text: runText(run) };
}

/** What stands in its cells is code, too, but for fields of their own. */
function asTable(table: LosslessNode): LosslessNode {
  let depth = 0;
  for (const run of walk(table, 'r')) {
    for (const mark of fieldMarks(run)) depth += mark === 'begin' ? 1 : mark === 'end' ? -1 : 0;
    if (depth === 0)
      run.children = run.children.map(each =>
        typeof each !== 'string' && hasLocalName(each, 'instrText') ? renamed(each, 't') : each,
      );
  }
  return table;
}
