// Which shapes have letters of another size since an edit, because somebody chose it.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

type ChosenSizes = ReadonlyMap<string, string>;

/** The sizes that the texts of items state, by the items' ids. `root` is the document element of the data. */
export const chosenSizes = (root: LosslessNode): ChosenSizes =>
  new Map(walk(root, 'pt').map(point => [attribute(point, 'modelId') ?? '', sizesOf(point)]));

const sizesOf = (point: LosslessNode): string => {
  const text = first(point, 't');
  const sizes = text ? walk(text, 'rPr').flatMap(look => attribute(look, 'sz') ?? []) : [];
  return [...new Set(sizes)].join(' ');
};

/** By their ids in the drawing. Their items then say that the size isn't the layout's. */
export function resizedPlaces(root: LosslessNode, before: ChosenSizes): ReadonlySet<string> {
  const resized = new Set<string>();
  for (const point of walk(root, 'pt')) {
    const id = attribute(point, 'modelId') ?? '';
    const sizes = sizesOf(point);
    if (sizes === '' || sizes === (before.get(id) ?? sizes)) continue;
    resized.add(id);
    const set = first(point, 'prSet');
    if (set) setAttribute(set, 'custT', '1');
  }
  const links = resized.size > 0 ? walk(root, 'cxn') : [];
  const shown = links.filter(link => attribute(link, 'type') === 'presOf');
  return new Set(
    shown
      .filter(link => resized.has(attribute(link, 'srcId') ?? ''))
      .map(link => attribute(link, 'destId') ?? ''),
  );
}
