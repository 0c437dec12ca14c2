// While the text is edited, headers and footers are pale, and the other way round.
import type { WordSection } from '#docx/model/section.ts';
import type { Primitive } from '#types/scene.ts';
import { marginParts } from './margin-edges.ts';

export interface PageLayers {
  /** Painted first, and then covered by a veil. */
  readonly pale: readonly Primitive[];
  readonly plain: readonly Primitive[];
}

/** The layers of a painted page stay the same lists while the same part is edited, since painting knows lists again. */
const lastLayers = new WeakMap<readonly Primitive[], PageLayers & { readonly edited: string }>();

/**
 * Divides what a page shows; `edited` is the part that is being edited. The color of the paper is in neither layer: it
 * is the first thing on the page where the document has one.
 */
export function pageLayers(
  primitives: readonly Primitive[],
  section: Pick<WordSection, 'headers' | 'footers'>,
  edited: string,
  isColored = false,
): PageLayers {
  const known = lastLayers.get(primitives);
  if (known?.edited === edited) return known;
  const margins = marginParts(section);
  const isPale = ({ source }: Primitive) =>
    margins.has(edited) ? source?.part !== edited : margins.has(source?.part);
  const { pale = [], plain = [] } = Object.groupBy(primitives.slice(isColored ? 1 : 0), item =>
    isPale(item) ? 'pale' : 'plain',
  );
  const layers = { pale, plain, edited };
  lastLayers.set(primitives, layers);
  return layers;
}
