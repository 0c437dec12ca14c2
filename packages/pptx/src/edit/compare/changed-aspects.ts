// In which ways two versions of a shape differ.
import { decodeXmlEntities } from '#core/xml/entities.ts';

export type Aspect = 'text' | 'position' | 'size' | 'formatting';

/** A shape's text without what no person sees: ids, proofing marks and blanks between tags. */
export function normalizedShapeXml(xml: string, targets: ReadonlyMap<string, string>): string {
  return xml
    .replace(
      /(\sr:(?:id|link|embed|dm|lo|qs|cs|pict)=)("[^"]*"|'[^']*')/g,
      (_, name: string, value: string) => `${name}"${targets.get(value.slice(1, -1)) ?? value.slice(1, -1)}"`,
    )
    .replace(/\s(?:dirty|err|smtClean)=(?:"[^"]*"|'[^']*')/g, '')
    .replace(/(<p:cNvPr\b[^>]*?)\sid=(?:"[^"]*"|'[^']*')/, '$1')
    .replace(/(<a:t(?:\s[^>]*)?>[\s\S]*?<\/a:t>)|>\s+</g, (whole, text: string | undefined) =>
      text === undefined ? '><' : whole,
    );
}

/** All text that a shape shows, its paragraphs on lines of their own. */
export function shapeText(xml: string): string {
  return xml
    .split(/<\/a:p>/)
    .map(paragraph =>
      Array.from(paragraph.matchAll(/<a:t(?:\s[^>]*)?>([\s\S]*?)<\/a:t>/g), found => found[1]!).join(''),
    )
    .map(decodeXmlEntities)
    .join('\n')
    .trim();
}

const frameOf = (xml: string) => /<([ap]):xfrm\b[\s\S]*?<\/\1:xfrm>/.exec(xml)?.[0] ?? '';
const tagIn = (xml: string, name: string) => new RegExp(`<a:${name}\\b[^>]*>`).exec(xml)?.[0];

/** The aspects in which two normalized texts differ; a difference that none of them explains is one of formatting. */
export function changeAspects(before: string, after: string): readonly Aspect[] {
  const [old, now] = [frameOf(before), frameOf(after)];
  const rest = (xml: string) => xml.replace(frameOf(xml), '').replace(/<a:t>[\s\S]*?<\/a:t>|<a:t\/>/g, '');
  const aspects: Aspect[] = [];
  if (shapeText(before) !== shapeText(after)) aspects.push('text');
  if (tagIn(old, 'off') !== tagIn(now, 'off')) aspects.push('position');
  if (tagIn(old, 'ext') !== tagIn(now, 'ext')) aspects.push('size');
  if (rest(before) !== rest(after)) aspects.push('formatting');
  return aspects.length > 0 ? aspects : ['formatting'];
}
