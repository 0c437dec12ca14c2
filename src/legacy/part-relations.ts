// What a part of the new workbook leads to, written at once: with thousands of links, one after another would take long.
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';

const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packageRelationships = 'http://schemas.openxmlformats.org/package/2006/relationships';
const contentType = 'application/vnd.openxmlformats-package.relationships+xml';

export class PartRelations {
  readonly #ids = new Map<string, string>();

  /** The id of the relationship to an address outside of the package. */
  outside(kind: string, address: string): string {
    return this.#id(`Type="${relationships}/${kind}" Target="${escapeXml(address)}" TargetMode="External"`);
  }

  /** The same to a part, whose name counts from the root. */
  part(kind: string, name: string): string {
    return this.#id(`Type="${relationships}/${kind}" Target="/${escapeXml(name)}"`);
  }

  #id(relationship: string): string {
    const id = this.#ids.get(relationship) ?? `rId${this.#ids.size + 1}`;
    this.#ids.set(relationship, id);
    return id;
  }

  /** Stores them beside the part. */
  store(parts: StagedParts, part: string): void {
    if (this.#ids.size === 0) return;
    const elements = [...this.#ids].map(([each, id]) => `<Relationship Id="${id}" ${each}/>`);
    const markup = `<Relationships xmlns="${packageRelationships}">${elements.join('')}</Relationships>`;
    const name = part.replace(/[^/]+$/, '_rels/$&.rels');
    parts.take(name, new TextEncoder().encode(markup));
    parts.setContentType(name, contentType);
  }
}
