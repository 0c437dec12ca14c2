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

/** As the object's name holds it; empty for an object that leads nowhere. */
export function clickMarkup({ properties }: ArtShape, ids: LinkIds): string {
  const data = properties.get(LINK)?.data;
  const link = data && tried(() => readStoredLink(data, kindBytes));
  if (!link) return '';
  const { target, location = '' } = link;
  // Some programs name the place in the address as well.
  const place = location && !target?.includes('#') ? `#${location}` : '';
  const id = target ? ids.outside(target + place) : ids.inside(location);
  const tip = textValue(properties, TIP);
  return `<a:hlinkClick${attributes({ 'r:id': id, tooltip: tip && attributeText(tip) })}/>`;
}
