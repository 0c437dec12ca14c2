// What a part of the new workbook leads to, written at once: with thousands of links, one after another would take long.
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';

const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packageRelationships = 'http://schemas.openxmlformats.org/package/2006/relationships';
const contentType = 'application/vnd.openxmlformats-package.relationships+xml';

export class PartRelations {
  readonly #ids = new Map<string, string>();

  /** The id of the relationship to an address outside of the package, or to a file by its path. */
  outside(kind: string, address: string): string {
    const target = escapeXml(targetOf(address));
    return this.#id(`Type="${relationships}/${kind}" Target="${target}" TargetMode="External"`);
  }

  /** The same to a part, whose name counts from the root. */
  part(kind: string, name: string): string {
    return this.#id(`Type="${relationships}/${kind}" Target="/${escapeXml(name)}"`);
  }

  /** The same to a place in the document, such as cells by their address. */
  place(location: string): string {
    const place = location.replace(/[%\s]/g, encodeURIComponent);
    return this.#id(`Type="${relationships}/hyperlink" Target="#${escapeXml(place)}"`);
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

/** Without blanks, and with the scheme of files before a whole path. */
function targetOf(address: string): string {
  const isPath = /^[a-z]:\\|^\\\\/i.test(address);
  return (isPath ? `file:///${address}` : address).replace(
    /[\s"<>^`{|}]/g,
    sign => `%${sign.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')}`,
  );
}
