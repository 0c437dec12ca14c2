// Stamps the saves of an open document, whose own package keeps the properties that it was opened with.
import { type CoreProperties, parseCoreProperties } from '#core/document-properties/core-properties.ts';
import type { DocumentProperties } from '#core/document-properties/package-properties.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { corePart } from './core-part.ts';
import { pendingTree } from './pending-parts.ts';
import { stampSaveProperties } from './stamp.ts';
import { withoutThumbnail } from './thumbnail.ts';

/** What a save writes about itself. */
export type SaveFacts = Pick<CoreProperties, 'revision' | 'modified' | 'lastModifiedBy'>;

export class DocumentStamps {
  #written: SaveFacts | undefined;
  #saved: SaveFacts | undefined;

  /**
   * The changed package as a save writes it; the given one stays as it is. A blank name is not written. Where the properties
   * are damaged, it goes unstamped: no work is lost over that.
   */
  stamped(pkg: OfficePackage, by: string | undefined, at = new Date()): OfficePackage {
    try {
      return this.#stamp(withoutThumbnail(pkg), by, at);
    } catch (error) {
      console.warn('[save] the properties can’t be stamped', error);
      return pkg;
    }
  }

  #stamp(pkg: OfficePackage, by: string | undefined, at: Date): OfficePackage {
    const parts = stampSaveProperties(pkg, {
      ...(by && { by }),
      at,
      revision: true,
      previousRevision: this.#saved?.revision ?? 0,
    });
    const { part } = corePart(pkg, parts);
    const { revision, modified, lastModifiedBy } = parseCoreProperties(
      serialize(pendingTree(pkg, parts, part)!),
    );
    this.#written = { revision, ...(modified && { modified }), lastModifiedBy };
    return OfficePackage.fromParts({ ...pkg.partVersions(), ...parts }, { template: pkg });
  }

  /** What was stamped last is on disk; the next save counts on from it. */
  saved(): void {
    this.#saved = this.#written;
  }

  /** What the document says of itself, with what its last save wrote. */
  told(properties: DocumentProperties): DocumentProperties {
    return this.#saved ? withLastSave(properties, this.#saved) : properties;
  }
}

/** Names that were taken out of a document stay out. */
export function withLastSave(properties: DocumentProperties, saved: SaveFacts): DocumentProperties {
  const { core } = properties;
  const isNameless = core.author === '' && core.lastModifiedBy === '';
  return { ...properties, core: { ...core, ...saved, ...(isNameless && { lastModifiedBy: '' }) } };
}
