// Axes write their numbers as the cells do. Their part keeps that format, too, for programs that don't look into the caches.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

type Formats = ReadonlyMap<string, string>;

const plotIn = (root: LosslessNode) => first(first(root, 'chart'), 'plotArea') ?? root;
const idOf = (axis: LosslessNode | undefined) => attribute(axis, 'val') ?? '';

function formatIn(series: LosslessNode | undefined, names: readonly string[]): string | undefined {
  const cache = names.flatMap(name => first(first(first(series, name), 'numRef'), 'numCache') ?? [])[0];
  return textContent(first(cache, 'formatCode') ?? '') || undefined;
}

/** By axis: that of the first series on it. */
export function linkedFormats(root: LosslessNode): Formats {
  const found = new Map<string, string>();
  for (const group of elements(plotIn(root)).filter(each => localName(each).endsWith('Chart'))) {
    const series = first(group, 'ser');
    const formats = [formatIn(series, ['cat', 'xVal']), formatIn(series, ['val', 'yVal'])];
    for (const [at, id] of elements(group, 'axId').map(idOf).entries()) {
      const format = formats[at];
      if (format !== undefined && !found.has(id)) found.set(id, format);
    }
  }
  return found;
}

/** Whether an axis writes its numbers as its cells do. */
export const isLinked = (format: LosslessNode | undefined): format is LosslessNode =>
  /^(?:1|true)$/.test(attribute(format, 'sourceLinked') ?? '');

/** Has axes follow their cells, whose formats were others before; those of a new chart had none. */
export function followFormats(root: LosslessNode, before: Formats): void {
  const now = linkedFormats(root);
  for (const axis of elements(plotIn(root)).filter(each => localName(each).endsWith('Ax'))) {
    const id = idOf(first(axis, 'axId'));
    const format = first(axis, 'numFmt');
    const code = now.get(id);
    if (!isLinked(format) || code === undefined) continue;
    const isNew = !before.has(id) && attribute(format, 'formatCode') === 'General';
    if (isNew || (before.has(id) && before.get(id) !== code)) setAttribute(format, 'formatCode', code);
  }
}
