// Where a click on a drawn object leads.
import { tried } from '#legacy/shared/bytes.ts';
import { attributes, attributeText } from '#legacy/shared/markup.ts';
import { readStoredLink } from '#legacy/shared/stored-links.ts';
import { textValue } from './properties.ts';
import type { ArtShape } from './shape.ts';

const LINK = 0x382;
const TIP = 0x38d;
const kindBytes = 16;

/** The ids of relationships by which a part leads to an address, and to a place in its own document. */
export interface LinkIds {
  outside(address: string): string;
  inside(place: string): string;
}

interface Click {
  /** Of a place in its own document, the name behind "#". */
  readonly address: string;
  readonly tip?: string;
}

/** Nothing for an object that leads nowhere. */
export function clickOf({ properties }: ArtShape): Click | undefined {
  const data = properties.get(LINK)?.data;
  const link = data && tried(() => readStoredLink(data, kindBytes));
  if (!link) return undefined;
  const { target = '', location } = link;
  // Some programs name the place in the address as well.
  const place = location && !target.includes('#') ? `#${location}` : '';
  const tip = textValue(properties, TIP);
  return { address: target + place, ...(tip && { tip }) };
}

/** As the object's name holds it; empty for an object that leads nowhere. */
export function clickMarkup(shape: ArtShape, ids: LinkIds): string {
  const click = clickOf(shape);
  if (!click) return '';
  const { address, tip } = click;
  const id = address.startsWith('#') ? ids.inside(address.slice(1)) : ids.outside(address);
  return `<a:hlinkClick${attributes({ 'r:id': id, tooltip: tip && attributeText(tip) })}/>`;
}

/** A member that leads where its group does, unless it has a link of its own. */
export function linkedAs({ properties: group }: ArtShape, member: ArtShape): ArtShape {
  if (!group.has(LINK) || member.properties.has(LINK)) return member;
  const taken = [LINK, TIP].flatMap(number => {
    const value = group.get(number);
    return value ? [[number, value] as const] : [];
  });
  return { ...member, properties: new Map([...member.properties, ...taken]) };
}
