// Stamps the saves of an open document, whose own package keeps the properties that it was opened with.
import { first } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { corePart } from './core-part.ts';
import { pendingTree } from './pending-parts.ts';
import { coreRevision, stampSaveProperties } from './stamp.ts';

export class DocumentStamps {
  #written = 0;
  #saved = 0;

  /**
   * The package as a save writes it; the given one stays as it is. A blank name is not written. Where the properties
   * are damaged, it goes unstamped: no work is lost over that.
   */
  stamped(pkg: OfficePackage, by: string | undefined, at = new Date()): OfficePackage {
    try {
      return this.#stamp(pkg, by, at);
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
      previousRevision: this.#saved,
    });
    const { part } = corePart(pkg, parts);
    const root = first(pendingTree(pkg, parts, part));
    this.#written = root ? coreRevision(root) : this.#saved;
    return OfficePackage.fromParts({ ...pkg.partVersions(), ...parts }, { template: pkg });
  }

  /** What was stamped last is on disk; the next save counts on from it. */
  saved(): void {
    this.#saved = this.#written;
  }
}
