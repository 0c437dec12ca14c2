// Links to slides that are gone stay in their texts, but lead nowhere.
import { EMPTY, START, XmlTokens } from '#core/xml/tokens.ts';
import { findStoredAttribute, patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';

const linkTag = /^<(?:[^\s:>]+:)?hlink(?:Click|Hover|MouseOver)\b/;
const jump = 'ppaction://hlinksldjump';
const nowhere = 'ppaction://noaction';

/** The text with every jump by one of these relationship ids made to do nothing. */
export function deactivateSlideJumps(xml: string, ids: ReadonlySet<string>): string {
  if (ids.size === 0) return xml;
  const tokens = new XmlTokens(xml);
  const splices: Splice[] = [];
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind !== START && kind !== EMPTY) continue;
    const { start, end } = tokens;
    const tag = xml.slice(start, end);
    const id = findStoredAttribute(tag, 'r:id');
    if (id === undefined || !ids.has(id.value)) continue;
    const action = findStoredAttribute(tag, 'action')?.value;
    const isJump = linkTag.test(tag) && (action === undefined || action === jump);
    const emptied = patchXmlAttribute(tag, 'r:id', '');
    splices.push({ start, end, text: isJump ? patchXmlAttribute(emptied, 'action', nowhere) : emptied });
  }
  return spliced(xml, splices);
}
