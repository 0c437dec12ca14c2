// Whether an edit of a chart's numbers left everything else in the presentation as it was.
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

const chartPart = /^\/ppt\/charts\/(?:chart|chartEx)\d*\.xml$/i;
/** The numbers themselves, and what every save writes anew. */
const changing = /^\/(?:ppt\/embeddings\/|docProps\/)/;

/** Each part that differs, and what became of it. */
export function changedBeside(before: PartMap, after: PartMap): readonly string[] {
  const paths = [...new Set([...before.keys(), ...after.keys()])].filter(path => !changing.test(path));
  return paths.sort().flatMap(path => {
    if (!before.has(path)) return [`${path} was added`];
    if (!after.has(path)) return [`${path} was removed`];
    const textOf = (parts: PartMap) =>
      chartPart.test(path)
        ? withoutData(getPartXml(parts, path)!)
        : Buffer.from(parts.get(path)!).toString('latin1');
    return textOf(before) === textOf(after) ? [] : [`${path} was changed`];
  });
}

/** The markup of a chart without its texts, formulas and the numbers that it keeps of its cells. */
const withoutData = (chart: string): string =>
  chart
    .replace(/<c:(str|num|multiLvlStr)(Cache|Lit)>.*?<\/c:\1\2>/gs, '')
    .replace(/<cx:(str|num)Dim\b[^>]*>.*?<\/cx:\1Dim>/gs, '')
    .replace(/>\s+</g, '><')
    .replace(/<(a:t|c:f|c:v|cx:f|cx:v)\b([^>]*)>[^<]*</g, '<$1$2><');
