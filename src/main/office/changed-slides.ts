import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';

/** Which slides an edit made or changed. `before` is the file as it was, if there was one. */
export function changedSlides(now: PptxBuilder, before?: Uint8Array) {
  const old = before && new PptxBuilder(new LazyPartMap(before));
  return ({ partPath }: { readonly partPath: string }): boolean =>
    old?.getPartXml(partPath) !== now.getPartXml(partPath);
}
