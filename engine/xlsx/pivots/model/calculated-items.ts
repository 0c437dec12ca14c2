// Items that are calculated from others of their field: East less West.
import { attr, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';

export interface ItemTerm {
  readonly sign: 1 | -1;
  readonly name: string;
}

export interface CalculatedItem {
  readonly field: number;
  /** The number of the item among those of its field. */
  readonly item: number;
  readonly formula: string;
}

/** In the order in which they are calculated. */
export const readCalculatedItems = (cache: XmlNode): readonly CalculatedItem[] =>
  children(child(cache, 'calculatedItems'), 'calculatedItem').flatMap(node => {
    const reference = descendants(node, 'reference')[0];
    const item = numberAttr(child(reference, 'x'), 'v');
    const field = numberAttr(node, 'field') ?? numberAttr(reference, 'field');
    if (item === undefined || field === undefined) return [];
    return [{ field, item, formula: decodeXstring(attr(node, 'formula')) }];
  });

const name = String.raw`'(?:[^']|'')*'|[\p{L}\p{N}_.]+(?:\s+[\p{L}\p{N}_.]+)*`;
const term = new RegExp(String.raw`\s*([+-]?)\s*(${name})\s*(?:\[\s*(${name})\s*\])?\s*`, 'uy');
const unquoted = (text: string) => (text.startsWith("'") ? text.slice(1, -1).replaceAll("''", "'") : text);

/** Items that are added and taken away, such as =East+'New York'-Region[West]. */
export function itemTerms(formula: string): readonly ItemTerm[] {
  const text = formula.trim().replace(/^=/, '').trim();
  if (text === '') throw new UserFacingError(tr('The formula is empty.'));
  const terms: ItemTerm[] = [];
  term.lastIndex = 0;
  while (term.lastIndex < text.length) {
    const found = term.exec(text);
    if (!found || (terms.length > 0 && found[1] === '')) {
      throw new UserFacingError(tr('Only calculated items that add or subtract items are supported yet.'));
    }
    terms.push({ sign: found[1] === '-' ? -1 : 1, name: unquoted(found[3] ?? found[2]!) });
  }
  return terms;
}
