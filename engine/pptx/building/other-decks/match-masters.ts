// Finds the master of a deck that is the same as one of another deck, so that no design is brought in twice.
import { linkedPart } from '#pptx/building/package-links.ts';
import type { CatalogLayout, CatalogMaster, PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { nativeName, type PartSignature, partSignature, sameSignature } from './part-signature.ts';

/** The layouts of one master, each with the one of another master that stands for it. */
export type LayoutMatches = ReadonlyMap<string, string>;

/** The layouts of the first master that is identical to a master of another deck, with its theme and all layouts. */
export function matchIdenticalMaster(
  builder: PptxBuilder,
  source: PptxBuilder,
  master: CatalogMaster,
): LayoutMatches | undefined {
  const wanted = designOf(source.parts, master);
  if (wanted === undefined) return undefined;
  for (const candidate of builder.getSlideMasterCatalog()) {
    const design = designOf(builder.parts, candidate);
    const isSame = design?.every((part, index) => sameSignature(part, wanted[index]!));
    const layouts = isSame ? matchLayouts(builder.parts, candidate, source.parts, master) : undefined;
    if (layouts !== undefined) return layouts;
  }
  return undefined;
}

function designOf(parts: PartMap, { partPath }: CatalogMaster): PartSignature[] | undefined {
  const theme = linkedPart(parts, partPath, 'theme');
  return theme === undefined ? undefined : [partSignature(parts, partPath), partSignature(parts, theme)];
}

function matchLayouts(
  parts: PartMap,
  { layouts }: CatalogMaster,
  sourceParts: PartMap,
  source: CatalogMaster,
): LayoutMatches | undefined {
  const matches = new Map<string, string>();
  for (const layout of source.layouts) {
    const signature = partSignature(sourceParts, layout.partPath);
    const match = namesakes(layouts, layout.name).find(each =>
      sameSignature(partSignature(parts, each.partPath), signature),
    );
    if (match === undefined) return undefined;
    matches.set(layout.partPath, match.partPath);
  }
  return matches;
}

/** The layouts of that name; when there are none, those of which it could be a copy. */
export function namesakes(layouts: readonly CatalogLayout[], name: string): CatalogLayout[] {
  const plain = (text: string) => text.trim().toLowerCase();
  const same = layouts.filter(each => plain(each.name) === plain(name));
  return same.length > 0 ? same : layouts.filter(each => nativeName(each.name) === nativeName(name));
}
