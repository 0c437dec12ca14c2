// Slides whose layout is missing from the package get the one that fits them best among those that are left.
import { elementsNamed, plainAttribute } from '#pptx/building/find-elements.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { readableRoot } from '#pptx/stored/markup/readable-parts.ts';

/** Every layout may have these, and slides show them or not. */
const besideContent = new Set(['dt', 'ftr', 'sldNum']);

/** The layout with most of the slide's placeholders, and of these the one with the fewest others. */
export function bestLayoutFor(builder: PptxBuilder, slide: string): string | undefined {
  const wanted = placeholdersOf(builder, slide);
  const layouts = builder.getSlideMasterCatalog().flatMap(master => master.layouts);
  const scores = layouts.map(({ partPath }) => {
    const own = placeholdersOf(builder, partPath);
    return 1000 * own.intersection(wanted).size - own.difference(wanted).size;
  });
  return layouts[scores.indexOf(Math.max(...scores))]?.partPath;
}

function placeholdersOf(builder: PptxBuilder, path: string): ReadonlySet<string> {
  const all = elementsNamed(readableRoot(builder.getPartXml(path)!), 'ph').map(each => {
    const type = plainAttribute(each, 'type') ?? 'obj';
    return besideContent.has(type) ? type : `${type} ${plainAttribute(each, 'idx') ?? 0}`;
  });
  return new Set(all.filter(key => !besideContent.has(key)));
}
