import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';

/** Which slides an edit made or changed, not only moved to another number. `before` is the file as it was, if there was one. */
export function changedSlides(now: PptxBuilder, before?: Uint8Array) {
  const old = before && new PptxBuilder(new LazyPartMap(before));
  return ({ partPath }: { readonly partPath: string }): boolean => {
    const [was, is] = [old?.getPartXml(partPath), now.getPartXml(partPath)];
    return was !== is && withoutNumber(was) !== withoutNumber(is);
  };
}

const numberText = /(<[\w.-]+:fld\b[^>]*\stype="slidenum"[^>]*>(?:(?!<\/[\w.-]+:fld>)[\s\S])*?:t>)[^<]*/g;

const withoutNumber = (slide: string | undefined) => slide?.replace(numberText, '$1');
