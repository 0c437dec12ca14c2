// Objects in a text that is compared: pictures, equations, fields, chosen values. Each stands as a sign of its own, and
// equal ones have the same sign, so that a text tells where another picture came in.
import { samePartBytes } from '#core/bytes/same-bytes.ts';
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import { attributeEntries } from '#core/lossless/attributes.ts';
import { type LosslessNode, localName, withoutPrefix } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { ResolvedRelationship } from '#core/package/relationships.ts';

/** The part that an object stands in, and what its ids lead to. */
export interface ObjectPlace {
  readonly package: OfficePackage;
  readonly links: ReadonlyMap<string, ResolvedRelationship>;
}

export const objectPlace = (pkg: OfficePackage, part: string): ObjectPlace => ({
  package: pkg,
  links: new Map(pkg.relationships(part).map(link => [link.id, link])),
});

/** Signs for private use, which texts hold as objects alone. */
const FIRST = 0xe000;
const COUNT = 0xf900 - FIRST;

/** What says nothing of an object: ids, its looks as text, and what a program noted while it saved. */
const PASSED_OVER = new Set(
  `rPr proofErr lastRenderedPageBreak bookmarkStart bookmarkEnd commentRangeStart commentRangeEnd commentReference
  footnoteRef endnoteRef ctrlPr sdtEndPr`.split(/\s+/),
);
const IDS = /^(?:rsid\w*|paraId|textId|editId|anchorId|name|id|space|shapeid|objectid|spid|gfxdata)$/i;
const LINK = /^(?:r|relationships|o):/;

export class ObjectSigns {
  readonly #signs = new Map<string, string>();
  /** Every part that an object has named so far, once. */
  readonly #parts: PartBytes[] = [];

  signOf(nodes: readonly LosslessNode[], place: ObjectPlace): string {
    return this.signFor(nodes.map(node => this.#textOf(node, place)).join(''));
  }

  /** One character for what an object says. After 6,400 different ones, signs are used again. */
  signFor(said: string): string {
    let sign = this.#signs.get(said);
    if (!sign) this.#signs.set(said, (sign = String.fromCharCode(FIRST + (this.#signs.size % COUNT))));
    return sign;
  }

  /** The text of a box is compared by itself: what was tracked in it counts as accepted (`isInBox`). */
  #textOf(node: LosslessNode, place: ObjectPlace, isInBox = false): string {
    const name = localName(node);
    if (PASSED_OVER.has(name) || (isInBox && /^(?:del|moveFrom|pPrChange)$/.test(name))) return '';
    // Notes are compared by themselves.
    if (/^(?:foot|end)noteReference$/.test(name)) return `<${name}>`;
    const inside = node.children
      .map(each =>
        typeof each === 'string' ? each : this.#textOf(each, place, isInBox || name === 'txbxContent'),
      )
      .join('');
    // Every save cuts runs anew.
    if (/^(?:#document|r|t|delText|instrText|delInstrText)$/.test(name)) return inside;
    if (isInBox && /^(?:ins|moveTo)$/.test(name)) return inside;
    const says = attributeEntries(node).flatMap(([key, value]) => {
      const local = withoutPrefix(key);
      const link = LINK.test(key) ? place.links.get(value) : undefined;
      if (link) return [`${local}=${this.#nameOf(link, place.package)}`];
      return IDS.test(local) || key.startsWith('xmlns') ? [] : [`${local}=${value}`];
    });
    return `<${name} ${says.sort().join(' ')}>${inside}</>`;
  }

  /** Parts are the same where their bytes are, whatever they are called. */
  #nameOf({ external, target }: ResolvedRelationship, pkg: OfficePackage): string {
    if (external || !pkg.has(target)) return target;
    const bytes = pkg.partPeekBytes(target);
    const known = this.#parts.findIndex(each => samePartBytes(each, bytes));
    return String(known < 0 ? this.#parts.push(bytes) - 1 : known);
  }
}
